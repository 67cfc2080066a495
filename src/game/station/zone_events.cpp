#include "game/station/zone_events.h"

#include <algorithm>
#include <limits>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/inject/installer.h"
#include "engine/scene/scenes.h"
#include "framework/ui/world/select_service.h"
#include "game/city/city_progress.h"
#include "game/hud/quillan_ui_system.h"
#include "game/hud/ui_fx_service.h"
#include "game/interrogation/interrogatory_menu.h"
#include "game/lessons/tutorial.h"
#include "game/money/hourly_balance.h"
#include "game/money/resources.h"
#include "game/quests/gameplay_events.h"
#include "game/quests/gameplay_statistics.h"
#include "game/squads/people_group.h"
#include "game/station/jobs/building_sign.h"
#include "game/station/jobs/job_view.h"
#include "game/station/menus/zone_menu.h"
#include "game/station/zone_kinds.h"
#include "game/station/zone_stats.h"
#include "game/station/zones_system.h"
#include "game/vehicles/vehicles_system.h"

namespace game {
namespace {

/// What the rest of the game does when something happens to a zone.
class ZonesEventsListenerProxy final : public engine::Object,
                                       public IZonesEventsListenerProxy,
                                       public ISelectServiceEventsListener {
    void OnSceneObjectSelected(engine::SceneObject& tapped) override {
        const auto* view = tapped.GetAbove<ZoneView>(); // a sign stands for its room
        if (ZoneQuillanController* zone = view ? _zonesSystem->Find(view->id) : nullptr) OnZoneClicked(*zone);
    }

    void OnZoneClicked(ZoneQuillanController& zone) {
        engine::log::Info("Zone {} cliked.", zone.model.id);
        auto* room = dynamic_cast<ZoneInterrogationRoomController*>(&zone);
        if (room && HearOrCollect(*room)) return;
        if (IsSecondHalf()) return;
        // A lesson wants its own element chosen, which is the first one.
        const bool isLearning = _tutorialService->IsAnyTutorialRunning();
        ZoneQuillanController* department = zone.hierarchy.ParentZone();
        if (isLearning) return _zoneMenuController->ShowMenu(department ? *department : zone);
        _zoneMenuController->ShowMenu(department ? zone : FindUnderFinger(zone));
    }

    /// What stands there in a department, built or not; the department itself if that is nothing.
    ZoneQuillanController& FindUnderFinger(ZoneQuillanController& department) const {
        ZoneQuillanController* nearest = &department;
        float least = std::numeric_limits<float>::max();
        for (ZoneQuillanController* element : department.hierarchy.Children()) {
            const ZoneView* view = element->View();
            if (!view) continue;
            const float away = glm::distance(view->Host().WorldPosition(), _selectService->TappedGround());
            if (away >= std::min(least, view->Radius())) continue;
            least = away;
            nearest = element;
        }
        return *nearest;
    }

    /// Of a double click on money over a room: what lay below it isn't meant.
    bool IsSecondHalf() const {
        constexpr float near = 1.5f; // units
        const bool isNear = glm::distance(_selectService->TappedGround(), _collectedAt) < near;
        return isNear && engine::Clock::The().Now() - _timeCollected < 0.5;
    }

    /// What waits for the player in an interrogation room. False if nothing does. One confession is heard at a time.
    bool HearOrCollect(ZoneInterrogationRoomController& room) {
        if (room.HasConfession()) {
            PeopleGroupController* party = room.group.Group();
            if (party && !_interrogatoryMenu->IsTaken()) {
                party->SendEvent("USER_INTERACTION_FINISHED");
                room.RemoveConfessionPending();
            }
            return true;
        }
        if (room.AccumulatedMoney() <= 0) return false;
        const double money = room.PayAccumulatedMoney();
        _collectedAt = _selectService->TappedGround();
        _timeCollected = engine::Clock::The().Now();
        _fxService->ShowMoneyExplosion();
        _uiSystem->quillanMainMenu->SpawnMoneyLabel(money);
        return true;
    }

    void OnZoneBuildFinished(ZoneQuillanController& zone) override {
        if (const ZoneQuillanController* department = zone.hierarchy.ParentZone()) {
            department->workers.RefreshWorkers();
            for (ZoneQuillanController* neighbour : department->hierarchy.Children())
                if (neighbour->IsBuilt()) neighbour->jobs.RefreshSpeedFactor();
        } else {
            _uiSystem->AddNewDepartmentBuiltNotification(zone);
            if (_uiSystem->IsPlayerFree()) _uiSystem->ShowPendingContructionNotifications(); // else after the menu
        }
        if (auto* parkingSlot = dynamic_cast<ZoneParkingSlotController*>(&zone))
            _vehiclesSystem->CreateVehicles(*parkingSlot);
        _moneyBalanceService->CalculateMoneyBalance();
        _energyService->RefreshData();
        _techService->RefreshData();
        _progressService->RefreshProgress();
        _statisticsService->OnZoneLevelUp(zone);
        _gameplayEventsListener->OnZoneBuilt(zone);
        if (zone.View()) zone.View()->RefreshPathfinding(); // what is better takes more room
    }

    void OnWorkersHired() override {
        _moneyBalanceService->CalculateMoneyBalance();
        _gameplayEventsListener->OnZoneWorkersHired();
    }
    void OnWorkersFired() override { _moneyBalanceService->CalculateMoneyBalance(); }

    glm::vec3 _collectedAt{0};
    double _timeCollected = -1;
    engine::Injected<ZonesSystem> _zonesSystem;
    engine::Injected<QuillanUISystem> _uiSystem;
    engine::Injected<ZoneMenuController> _zoneMenuController;
    engine::Injected<ISelectService> _selectService;
    engine::Injected<InterrogatoryMiniGameMenuController> _interrogatoryMenu;
    engine::Injected<ITutorialService> _tutorialService;
    engine::Injected<UIFxService> _fxService;
    engine::Injected<MoneyBalanceCalculatorService> _moneyBalanceService;
    engine::Injected<EnergyService> _energyService;
    engine::Injected<TechService> _techService;
    engine::Injected<ProgressService> _progressService;
    engine::Injected<GameplayStatisticsService> _statisticsService;
    engine::Injected<VehiclesSystem> _vehiclesSystem;
    engine::Injected<GameplayEventsListener> _gameplayEventsListener;
};

const engine::Installer installer("ZonesGameInstaller", [](engine::Container& container) {
    container.Bind<ZoneSettings>().To<ZoneSettings>();
    container.Bind<ZonesSystem>().To<ZonesSystem>();
    container.Bind<JobsSystem>().To<JobsSystem>();
    container.Bind<ZoneGameplayStatsService>().To<ZoneGameplayStatsService>();
    container.Bind<IZonesEventsListenerProxy, ISelectServiceEventsListener>().To<ZonesEventsListenerProxy>();
    container.Bind<ZoneBuildJobViewsPool>().From(&engine::InScene<ZoneBuildJobViewsPool>);
    container.Bind<JobViewsPool>().From(&engine::InScene<JobViewsPool>);
});

} // namespace
} // namespace game
