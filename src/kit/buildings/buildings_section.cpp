#include <fmt/format.h>

#include "engine/inject/installer.h"
#include "framework/server/calls/call_events.h"
#include "framework/server/calls/catalogue.h"
#include "framework/start/restart_manager.h"
#include "kit/buildings/building_menu.h"
#include "kit/services/service_section.h"
#include "kit/warehouses/warehouse_filler.h"

/// All that a player can do with buildings, for developers.
namespace game::kit {
namespace {

using namespace GameEditorUI;

/// The buttons act on the building that was made or tapped last.
class BuildingsSection final : public ServiceSection {
public:
    using ServiceSection::ServiceSection;
    void Draw() override {
        const bool isWatched = Toggle("Finish by themselves", _dispatcher->IsEnabled());
        if (isWatched != _dispatcher->IsEnabled()) isWatched ? _dispatcher->Enable() : _dispatcher->Disable();

        _template = ListPicker("Template", _template, _gameData->Buildings(), _isPicking);
        StartRow();
        if (Button("Create")) Create("Create", &BuildingSystem::Create);
        if (Button("Create now")) Create("Create now", &BuildingSystem::CreateInstantly);
        EndRow();
        if (_selected && _system->IsThere(_selected->Id())) DrawSelected(*_selected);
        for (Building& building : *_buildings)
            if (_system->IsThere(building.Id()) && Button(building.Template.name + ", " + StateOf(building)))
                _selected = building;
    }

private:
    void OnMade() override { _messageBus->Subscribe(engine::On<&BuildingsSection::OnServerError>(*this)); }
    /// The system keeps what the server refuses. Whoever tries it out wants to see what is there: the game starts over.
    void OnServerError(const CallServerErrorEvent& event) {
        const std::string command = event.Call.Command();
        const bool isKept = command.find("BuildingService/") != command.npos && command != CallProduce.command &&
                            command != CallCollect.command;
        if (isKept) _messageBus->Notify(SyncErrorEvent{.ErrorCode = event.ErrorCode});
    }

    void Create(const char* what, int (BuildingSystem::*create)(const std::string&, const std::string&, bool)) {
        const std::string id = _system->GetNewBuildingId(_template);
        Tell(what, ((*_system).*create)(id, _template, true));
        if (Building* made = _buildings->Find(id)) _selected = made;
    }

    static std::string StateOf(const Building& building) {
        return building.Level() < 0 ? "not built yet" : fmt::format("level {}", building.Level());
    }

    void DrawSelected(const Building& building) {
        const BuildingDynamicModel& record = *building.Data;
        const std::string& id = building.Id();
        const int next = building.Level() + 1;
        Box(fmt::format("{}, {}, up to {}", building.Template.name, StateOf(building), building.MaxLevel()));
        if (building.IsBuilding()) Label(fmt::format("{} s left", _system->CalculateBuildRemainingTime(id, next)));
        if (building.IsBoosted()) Label(fmt::format("boosted for {} s", _system->CalculateRemainingBoostTime(id)));
        const std::string& made = AtLevel(building.Template.resource_produced, building.Level());
        if (building.Level() >= 0 && made != "none")
            Label(fmt::format("held {} {} when it was counted, {} s ago", record.storedResources, made,
                              _time->GetServerTimestamp() - record.lastProductionTime));
        if (building.Level() < building.MaxLevel()) Label("next: " + PriceOf(building, next));
        StartRow();
        if (building.IsBuilding()) {
            if (Button("Finish")) Tell("Finish", _system->FinishBuild(id));
            if (Button("Finish now")) Tell("Finish now", _system->FinishBuildInstantly(id));
            if (Button("Cancel")) Tell("Cancel", _system->CancelBuild(id));
        } else if (building.Level() < building.MaxLevel()) {
            if (Button("Level up")) Tell("Level up", _system->Build(id, building.Level()));
            if (Button("Level up now")) Tell("Level up now", _system->BuildInstantly(id, building.Level()));
        }
        EndRow();
        StartRow();
        if (Button("Collect")) answer = fmt::format("{} collected", _system->CollectResources(id));
        if (Button("Boost")) Tell("Boost", _system->BoostProduction(id));
        EndRow();
        if (Button("Produce and collect"))
            answer = fmt::format("{} collected", _system->ProduceAndCollectResources(id));
    }

    static std::string PriceOf(const Building& building, int level) {
        std::string price = fmt::format("{} s", AtLevel(building.Template.build_duration, level));
        for (const int index : {0, 1})
            if (const int cost = building.GetBuildCost(level, index))
                price += fmt::format(", {} {}", cost, building.GetBuildResource(level, index));
        return price;
    }

    engine::Injected<GameStaticModel> _gameData;
    engine::Injected<ServerTimeController> _time;
    engine::Injected<BuildingWarehouse> _buildings;
    engine::Injected<BuildingSystem> _system;
    engine::Injected<BuildingsEventsDispatcher> _dispatcher;
    engine::Injected<IMessageBusGlobalSubscriber> _messageBus;
    engine::Ref<Building> _selected;
    std::string _template = "MAIN_BUILDING";
    bool _isPicking = false;
};

void FillBuildings(engine::Container& container) {
    const auto& gameData = container.Get<GameStaticModel>();
    const auto make = [&](const SharedBuilding& record) {
        return engine::MakeOwned<Building>(gameData.GetBuilding(record->templateId), record);
    };
    FillFrom(container.Get<GameDynamicModel>().buildings, container.Get<BuildingWarehouse>(), make);
}

} // namespace

const engine::Installer buildings("DIBuildingInstaller", [](engine::Container& container) {
    container.Bind<BuildingWarehouse>().To<BuildingWarehouse>();
    container.Bind<BuildingSystem>().To<BuildingSystem>();
    BindMenu<CityBuildingMenu, CityBuildingMenuController>(container);
    container.Bind<engine::Each<WarehouseFiller>>().To<WarehouseFiller>(WarehouseFiller::Buildings, &FillBuildings);
    container.Bind<engine::Each<ServiceSection>>().To<BuildingsSection>("Buildings");
});

const engine::Installer dispatcher("DIBuildingsEventsDispatcher", [](engine::Container& container) {
    container.Bind<BuildingsEventsDispatcher>().To<BuildingsEventsDispatcher>();
});

} // namespace game::kit
