#pragma once

#include "framework/ui/menu/menu_controller.h"
#include "framework/ui/parts/drop_down.h"
#include "kit/buildings/building_system.h"

/// A town to try out the rules with: all that can be done with buildings, and what comes of it.
namespace game::kit {

/// A building in the list. A tap selects it.
class BuildingCellView final : public engine::Component {
public:
    void SetData(Building& building);
    void List(engine::Fields& f) override { f("text", _text); }

private:
    void OnAwake() override;
    void OnCellViewClick();

    engine::Ref<engine::Label> _text;
    engine::Ref<Building> _building;
};

class CityBuildingMenu final : public Menu {
public:
    void SetSelectedBuilding(Building& building) { _selected = building; }
    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void PreShow() override { ReloadList(); } // others build, too
    void OnUpdate() override;

    void FinishWhatIsDue();
    void RefreshTimeLeft();
    void RefreshStats();
    void RefreshResources();
    /// Of an operation: one of the ErrorCodes.
    void RefreshResultLabel(int error);
    /// Begins at its top again.
    void ReloadList();

    void OnCreateButtonClick() { Create(&BuildingSystem::Create); }
    void OnCreateInstantlyButtonClick() { Create(&BuildingSystem::CreateInstantly); }
    void Create(int (BuildingSystem::*create)(BuildingSystem::Id id, BuildingSystem::Id templateId, bool spends));
    // With the selected building
    void OnBuildButtonClick();
    void OnBuildInstantlyButtonClick();
    void OnCancelButtonClick();
    void OnFinishBuildInstantlyButtonClick();
    void OnCollectResourcesButtonClick();
    void OnBoostProductionButtonClick();
    /// Tells if there is none.
    bool IsSelected();

    engine::Ref<engine::ScrollView> _buildingsScroller;
    engine::TemplateName _buildingsCellViewPrefab;
    engine::Ref<DropDown> _templateIdDropdown;
    engine::Ref<engine::Label> _timeLeftLabel, _statsLabel, _resultLabel, _resourcesLabel;
    engine::Ref<Building> _selected;

    engine::Injected<BuildingSystem> _buildingSystem;
    engine::Injected<BuildingWarehouse> _buildings;
    engine::Injected<GameStaticModel> _gameData;
    engine::Injected<UserController> _userController;
};

class CityBuildingMenuController final : public MenuController<CityBuildingMenu> {};

} // namespace game::kit
