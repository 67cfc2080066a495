#include "engine/navigation/navigation.h"
#include "framework/debug.h"
#include "framework/server/accounts/account_events.h"
#include "framework/server/error_codes.h"
#include "framework/start/restart_manager.h"
#include "framework/start/tasks.h"
#include "game/away/away_service.h"
#include "game/city/city_system.h"
#include "game/events/rotating_events.h"
#include "game/game_system.h"
#include "game/hud/quillan_ui_system.h"
#include "game/lessons/tutorial.h"
#include "game/money/income_bonus.h"
#include "game/save/game_save_model.h"
#include "game/save/save_service.h"

/// How the game is entered and left.
namespace game {
namespace {

using engine::ComponentType;
using engine::Flow;
using engine::Injected;

class TaskDisableLogs final : public Task {
    void DoStart() override {
        if (!Debug::isDebugBuild) Debug::DisableLogs();
        Complete();
    }
};

/// Complete when the game was loaded or saved, or can't be; never while another device's newer game is out of reach.
class SaveTask : public Task, public ISaveEventsListener {
protected:
    Injected<ISaveService> _saveService;
    Injected<IMessageBusGlobalSubscriber> _messageBus;

private:
    void OnSaveDataLoadFinished(const GameSaveModel&) override { Complete(); }
    void OnSaveDataLoadFailed() override { Complete(); }
    void OnSaveDataOutOfReach() override {
        _messageBus->Notify(LoginErrorEvent{.errorCode = ErrorCodes::ConnectionError});
    }
    void OnSaveDataSaveFinished() override { Complete(); }
    void OnSaveDataSaveFailed() override { Complete(); }
};

class TaskLoadSaveData final : public SaveTask {
    void DoStart() override {
        _saveService->Initialize();
        _saveService->Load(*this);
    }
};

/// Not before a restart: after a long absence, its hours would count as played. Whoever restarts a game that is played
/// saves it first.
class TaskSaveGame final : public SaveTask {
    void DoStart() override { _restartManager->IsRestarting() ? Complete() : _saveService->Save(*this); }
    Injected<RestartManager> _restartManager;
};

/// Whoever can't enter a city goes on in the one that they played last. If that fails, too, the start ends here: a
/// new game would take the place of the old one.
class TaskLoadCurrentCity final : public Task {
    void DoStart() override { Load().Detach(); }
    Flow<> Load() {
        const std::string lastEvent = _saveService->SaveModel().rotatingEvent.eventId;
        LoadEvent();
        _saveService->ForgetFuture();
        const int wanted = ChooseCity(_saveService->SaveModel().rotatingEvent.eventId == lastEvent);
        const CityController* city = co_await Enter(wanted);
        const std::optional<int> played = city ? std::nullopt : _saveService->SaveModel().LastPlayedCity(wanted);
        if (played) city = co_await Enter(*played);
        if (!city) {
            engine::log::Error("The city to load was null. Aborting.");
            co_return;
        }
        if (played) _citySystem->SetCityToLoad(*played);
        _incomeBonusService->LoadRemainingTime(_saveService->SaveModel().incomeBonusRemainingSeconds);
        co_await engine::Until([] { return !engine::Navigation::The().IsBuilding(); });
        Complete();
    }
    /// The event city begins anew with each event.
    void LoadEvent() {
        _rotatingEvents->Load(*_saveService);
        const CitySaveModel newCity, *saved = _saveService->SaveModel().GetCitySaveModel(EVENT_CITY_LEVEL);
        if (CityController* city = _citySystem->FindCity(EVENT_CITY_LEVEL))
            city->persistendData.Load(saved ? *saved : newCity);
    }
    /// Where the player travels to, or else where the game was left. Whoever was at an event that is over goes on in
    /// the city played before, also if the next event has begun; if that is completed, in the first open one.
    int ChooseCity(bool isSameEvent) const {
        if (const CityController* chosen = _citySystem->CityToLoad()) return chosen->Level();
        const int savedLevel = _saveService->SaveModel().currentCityLevel;
        if (savedLevel != EVENT_CITY_LEVEL || (isSameEvent && _rotatingEvents->IsEventActive())) return savedLevel;
        const auto isOpen = [](const auto& city) {
            return !city->IsEventCity() && city->IsUnlocked() && !city->IsCompleted();
        };
        const auto open = std::ranges::find_if(_citySystem->Cities(), isOpen);
        std::optional<int> home = _saveService->SaveModel().LastPlayedCity(EVENT_CITY_LEVEL);
        const CityController* last = home ? _citySystem->FindCity(*home) : nullptr;
        if (open != _citySystem->Cities().end() && (!last || !isOpen(last))) home = (*open)->Level();
        if (home) _rotatingEvents->OnBroughtHome();
        return home.value_or(savedLevel);
    }
    /// Null if that fails.
    Flow<CityController*> Enter(int level) {
        try {
            co_return co_await _citySystem->GoToCity(level);
        } catch (const std::exception& error) {
            engine::log::Error("City {} can't be entered: {}", level, error.what());
        }
        co_return nullptr;
    }
    Injected<CitySystem> _citySystem;
    Injected<ISaveService> _saveService;
    Injected<IncomeBonusService> _incomeBonusService;
    engine::Injected<IRotatingEventsService> _rotatingEvents;
};

class TaskShowInitialUi final : public Task {
    void DoStart() override {
        _uiSystem->ShowMainMenu([self = engine::Ref(*this)] {
            if (!self) return;
            self->_uiSystem->ShowPendingContructionNotifications(); // what was finished meanwhile
            self->Complete();
        });
    }
    Injected<QuillanUISystem> _uiSystem;
};

const ComponentType* const tasks[] = {
    &ComponentType::Of<TaskDisableLogs>("TaskDisableLogs"),
    &ComponentType::Of<TaskLoadSaveData>("TaskLoadSaveData"),
    &ComponentType::Of<TaskCalling<&GameSystem::Initialize>>("TaskInitializeGame"),
    &ComponentType::Of<TaskLoadCurrentCity>("TaskLoadCurrentCity"),
    &ComponentType::Of<TaskCalling<&AwayService::ProcessTimeAway>>("TaskProcessAwayTime"),
    &ComponentType::Of<TaskCalling<&UISystem::PrepareMenus>>("TaskPrepareMenus"),
    &ComponentType::Of<TaskShowInitialUi>("TaskShowInitialUi"),
    &ComponentType::Of<TaskCalling<&GameSystem::Resume>>("TaskStartGame"),
    &ComponentType::Of<TaskCalling<&ITutorialService::TryStartAnyTutorial>>("TaskTryStartTutorial"),
    &ComponentType::Of<TaskSaveGame>("TaskSaveGame"),
    &ComponentType::Of<TaskCalling<&GameSystem::Pause>>("TaskPauseGame"),
    &ComponentType::Of<TaskCalling<&GameSystem::Dispose>>("TaskCleanGame"),
};

} // namespace
} // namespace game
