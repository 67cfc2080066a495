#include "kit/buildings/building_menu.h"

#include <fmt/format.h>

#include "framework/server/error_codes.h"

namespace game::kit {
namespace {

const auto& menu = engine::ComponentType::Of<CityBuildingMenu>("CityBuildingMenu");
const auto& row = engine::ComponentType::Of<BuildingCellView>("BuildingCellView");

constexpr const char* nothingSelected = "NO BUILDING SELECTED";

} // namespace

// BuildingCellView

void BuildingCellView::OnAwake() {
    Host().Need<engine::Button>().clicked.Add(engine::On<&BuildingCellView::OnCellViewClick>(*this));
}

void BuildingCellView::SetData(Building& building) {
    _building = building;
    _text->SetText("Building " + building.Id());
}

void BuildingCellView::OnCellViewClick() {
    if (_building) Host().GetAbove<CityBuildingMenu>()->SetSelectedBuilding(*_building);
}

// CityBuildingMenu

void CityBuildingMenu::List(engine::Fields& f) {
    Menu::List(f);
    f("buildingsScroller", _buildingsScroller)("buildingsCellViewPrefab", _buildingsCellViewPrefab);
    f("templateIdDropdown", _templateIdDropdown)("timeLeftLabel", _timeLeftLabel)("statsLabel", _statsLabel);
    f("resultLabel", _resultLabel)("resourcesLabel", _resourcesLabel);
}

void CityBuildingMenu::InitializeInternal() {
    using engine::On;
    const auto use = [this](const char* name, const engine::Handler<>& onClick) {
        Use(Host().Find(name, engine::Include::Inactive)->Need<ButtonBase>(), onClick);
    };
    use("CreateButton", On<&CityBuildingMenu::OnCreateButtonClick>(*this));
    use("CreateInstantlyButton", On<&CityBuildingMenu::OnCreateInstantlyButtonClick>(*this));
    use("BuildButton", On<&CityBuildingMenu::OnBuildButtonClick>(*this));
    use("BuildInstantlyButton", On<&CityBuildingMenu::OnBuildInstantlyButtonClick>(*this));
    use("CancelButton", On<&CityBuildingMenu::OnCancelButtonClick>(*this));
    use("FinishBuildInstantlyButton", On<&CityBuildingMenu::OnFinishBuildInstantlyButtonClick>(*this));
    use("CollectResourcesButton", On<&CityBuildingMenu::OnCollectResourcesButtonClick>(*this));
    use("BoostProductionButton", On<&CityBuildingMenu::OnBoostProductionButtonClick>(*this));

    _buildingSystem->Init();
    _templateIdDropdown->SetOptions(_gameData->Buildings());
    _resultLabel->SetText("");
}

void CityBuildingMenu::ReloadList() {
    engine::SceneObject& list = _buildingsScroller->content->Host();
    size_t count = 0;
    for (Building& building : *_buildings) {
        if (!_buildingSystem->IsThere(building.Id())) continue;
        if (count == list.Children().size())
            _buildingsCellViewPrefab.Create(list).SetName("Cell " + std::to_string(count));
        list.Children()[count++]->Need<BuildingCellView>().SetData(building);
    }
    while (list.Children().size() > count) list.Children().back()->Destroy();
    _buildingsScroller->SetOffset({0, 0});
}

void CityBuildingMenu::OnUpdate() {
    FinishWhatIsDue();
    RefreshTimeLeft();
    RefreshStats();
    RefreshResources();
}

void CityBuildingMenu::FinishWhatIsDue() {
    _buildingSystem->UpdateTime();
    for (const Building& building : *_buildings) {
        if (building.IsBuilding() && _buildingSystem->CheckBuildCompletion(building.Id()))
            RefreshResultLabel(_buildingSystem->FinishBuild(building.Id()));
        else if (building.IsBoosted())
            _buildingSystem->UpdateBoostState(building.Id());
    }
}

void CityBuildingMenu::RefreshTimeLeft() {
    if (!_selected) return _timeLeftLabel->SetText(nothingSelected);
    const std::string& id = _selected->Id();
    const int build =
        _selected->IsBuilding() ? _buildingSystem->CalculateBuildRemainingTime(id, _selected->Level() + 1) : 0;
    const int boost = _selected->IsBoosted() ? _buildingSystem->CalculateRemainingBoostTime(id) : 0;
    _timeLeftLabel->SetText(fmt::format("BUILD TIME LEFT: {}s, BOOST TIME LEFT: {}s", build, boost));
}

void CityBuildingMenu::RefreshStats() {
    _statsLabel->SetText(_selected ? fmt::format("{}, template: {}, level: {}", _selected->Id(),
                                                 _selected->TemplateId(), _selected->Level())
                                   : nothingSelected);
}

void CityBuildingMenu::RefreshResources() {
    std::string text;
    for (const auto& [id, definition] : _gameData->resources)
        text += fmt::format("{}{}: {}", text.empty() ? "" : ", ", id, _userController->GetResourceAmount(id));
    _resourcesLabel->SetText(text);
}

void CityBuildingMenu::RefreshResultLabel(int error) {
    _resultLabel->SetText(error == ErrorCodes::BuildingsNone ? "SUCCESS" : fmt::format("ERROR: {}", error));
}

void CityBuildingMenu::Create(int (BuildingSystem::*create)(BuildingSystem::Id id, BuildingSystem::Id templateId,
                                                            bool spends)) {
    const std::string& templateId = _templateIdDropdown->Selected();
    if (templateId.empty()) return;
    const int error = ((*_buildingSystem).*create)(_buildingSystem->GetNewBuildingId(templateId), templateId, true);
    RefreshResultLabel(error);
    if (error == ErrorCodes::BuildingsNone) ReloadList();
}

bool CityBuildingMenu::IsSelected() {
    if (!_selected) _resultLabel->SetText(fmt::format("ERROR: {}", nothingSelected));
    return _selected.Get() != nullptr;
}

void CityBuildingMenu::OnBuildButtonClick() {
    if (IsSelected()) RefreshResultLabel(_buildingSystem->Build(_selected->Id(), _selected->Level()));
}

void CityBuildingMenu::OnBuildInstantlyButtonClick() {
    if (IsSelected()) RefreshResultLabel(_buildingSystem->BuildInstantly(_selected->Id(), _selected->Level()));
}

void CityBuildingMenu::OnFinishBuildInstantlyButtonClick() {
    if (IsSelected()) RefreshResultLabel(_buildingSystem->FinishBuildInstantly(_selected->Id()));
}

void CityBuildingMenu::OnBoostProductionButtonClick() {
    if (IsSelected()) RefreshResultLabel(_buildingSystem->BoostProduction(_selected->Id()));
}

void CityBuildingMenu::OnCancelButtonClick() {
    if (!IsSelected()) return;
    const int error = _buildingSystem->CancelBuild(_selected->Id());
    RefreshResultLabel(error);
    if (error == ErrorCodes::BuildingsNone && _selected->Level() < 0) {
        _selected = nullptr;
        ReloadList();
    }
}

void CityBuildingMenu::OnCollectResourcesButtonClick() {
    if (!IsSelected()) return;
    const int amount = _buildingSystem->CollectResources(_selected->Id());
    _resultLabel->SetText(fmt::format("SUCCESS, resources collected: {}, resource id: {}", amount,
                                      AtLevel(_selected->Template.resource_produced, _selected->Level())));
}

} // namespace game::kit
