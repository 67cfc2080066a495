#include <fmt/format.h>

#include "engine/inject/installer.h"
#include "framework/server/calls/call_events.h"
#include "kit/buildings/building_menu.h"
#include "kit/services/service_section.h"
#include "kit/warehouses/warehouse_filler.h"

/// All that a player can do with buildings, for developers: with what the server says to it.
namespace game::kit {
namespace {

using namespace GameEditorUI;

/// The buttons speak of the building that was tapped last.
class BuildingsSection final : public ServiceSection {
public:
    BuildingsSection() : ServiceSection("Buildings") {}

    void Draw() override {
        Label(_serverAnswer);
        const bool isWatched = Toggle("Finish by themselves", _dispatcher->IsEnabled());
        if (isWatched != _dispatcher->IsEnabled()) isWatched ? _dispatcher->Enable() : _dispatcher->Disable();

        _template = ListPicker("Template", _template, _gameData->Buildings(), _isPicking);
        StartRow();
        const auto newId = [&] { return _system->GetNewBuildingId(_template); };
        if (Button("Create")) Tell("Create", _system->Create(newId(), _template));
        if (Button("Create now")) Tell("Create now", _system->CreateInstantly(newId(), _template));
        EndRow();
        if (_selected) DrawSelected(*_selected);
        for (Building& building : *_buildings)
            if (Button(fmt::format("{}, level {}", building.Template.name, building.Level()))) _selected = building;
    }

private:
    void OnMade() override {
        _messageBus->Subscribe(engine::On<&BuildingsSection::OnSuccess>(*this));
        _messageBus->Subscribe(engine::On<&BuildingsSection::OnError>(*this));
    }
    void OnSuccess(const CallSuccessEvent& event) { TellAnswer(event.Call); }
    void OnError(const CallServerErrorEvent& event) { TellAnswer(event.Call); }
    void TellAnswer(const CallBase& call) {
        if (call.Command().find("BuildingService") == std::string::npos) return;
        _serverAnswer = fmt::format("{}: {}, {}", call.Command(), call.result, call.errorCode);
    }

    void DrawSelected(const Building& building) {
        const BuildingDynamicModel& record = *building.Data;
        const std::string& id = building.Id();
        const int next = building.Level() + 1;
        Box(fmt::format("{}, level {} of {}", id, building.Level(), building.MaxLevel()));
        if (building.IsBuilding()) Label(fmt::format("{} s left", _system->CalculateBuildRemainingTime(id, next)));
        if (building.IsBoosted()) Label(fmt::format("boosted for {} s", _system->CalculateRemainingBoostTime(id)));
        Label(fmt::format("holds {}, made until {}", record.storedResources, record.lastProductionTime));
        if (building.Level() < building.MaxLevel()) Label("next: " + PriceOf(building, next));
        StartRow();
        if (Button("Level up")) Tell("Level up", _system->Build(id, building.Level()));
        if (Button("Level up now")) Tell("Level up now", _system->BuildInstantly(id, building.Level()));
        EndRow();
        StartRow();
        if (Button("Finish")) Tell("Finish", _system->FinishBuild(id));
        if (Button("Finish now")) Tell("Finish now", _system->FinishBuildInstantly(id));
        if (Button("Cancel")) Tell("Cancel", _system->CancelBuild(id));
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
    void Tell(const char* what, int code) { answer = fmt::format("{}: {}", what, code); }

    engine::Injected<GameStaticModel> _gameData;
    engine::Injected<BuildingWarehouse> _buildings;
    engine::Injected<BuildingSystem> _system;
    engine::Injected<BuildingsEventsDispatcher> _dispatcher;
    engine::Injected<IMessageBusGlobalSubscriber> _messageBus;
    engine::Ref<Building> _selected;
    std::string _template = "MAIN_BUILDING", _serverAnswer;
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
    container.Bind<engine::Each<ServiceSection>>().To<BuildingsSection>();
});

const engine::Installer dispatcher("DIBuildingsEventsDispatcher", [](engine::Container& container) {
    container.Bind<BuildingsEventsDispatcher>().To<BuildingsEventsDispatcher>();
});

} // namespace game::kit
