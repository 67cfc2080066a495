#include "game/station/menus/zone_widgets.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/canvas/scroll_view.h"
#include "engine/text/localization.h"
#include "framework/text/amounts.h"
#include "framework/ui/camera/camera_service.h"
#include "framework/ui/menu/ui_animations.h"
#include "game/cases/criminal_case.h"
#include "game/city/city_system.h"
#include "game/hud/values.h"
#include "game/lessons/tutorial.h"
#include "game/money/money_service.h"
#include "game/money/money_utils.h"
#include "game/quests/gameplay_events.h"
#include "game/station/menus/zone_menu.h"
#include "game/station/zone_cells.h"
#include "game/station/zone_stats.h"

namespace game {
namespace {

using engine::ComponentType;
using engine::On;
using engine::Text;

const ComponentType* const types[] = {
    &ComponentType::Of<BuildWidget>("BuildWidget"),
    &ComponentType::Of<SelectZoneButton>("SelectZoneButton"),
    &ComponentType::Of<SelectSubzoneWidget>("SelectSubzoneWidget"),
    &ComponentType::Of<CabinetWidget>("CabinetWidget"),
    &ComponentType::Of<WorkersWidget>("WorkersWidget"),
    &ComponentType::Of<ZoneResourcesUsedWidget>("ZoneResourcesUsedWidget"),
    &ComponentType::Of<PaginationWidget>("PaginationWidget"),
    &ComponentType::Of<ZoneMenuBackground>("ZoneMenuBackground"),
};

constexpr const char* ZONES_SHEET = "ZONES";

/// The camera goes to what the menu speaks of: midway between the city's bar and the sheet, on screens of all shapes.
void CenterOn(ICameraService& camera, const ZoneQuillanController& zone, const engine::SceneObject& menu) {
    constexpr float duration = 0.5f;
    const float offset = 0.1f + 165 / menu.GetAbove<engine::Canvas>()->Room().y; // above the screen's middle
    if (const ZoneView* view = zone.View()) {
        camera.CenterOn(view->ZoomPoint(), duration, offset);
    } else {
        engine::log::Error("The zone {} doesn't have any ZoneView attached.", zone.NameKey());
    }
}

} // namespace

/// As std::stable_sort, which clang refuses: what the library calls there is deprecated.
void SortZones(std::vector<ZoneQuillanController*>& zones) {
    for (auto next = zones.begin(); next != zones.end(); ++next)
        std::rotate(std::upper_bound(zones.begin(), next, *next, CompareZonesByOrder), next, next + 1);
}

// What they have in common

void ZoneQuillanControllerWidget::SetData(ZoneQuillanController& zone) {
    DisposeData();
    _hasData = true;
    Zone = zone;
    SetDataInternal();
    Refresh();
}

void ZoneQuillanControllerWidget::DisposeData() {
    if (std::exchange(_hasData, false)) DisposeDataInternal();
    Zone = nullptr;
}

void ZoneQuillanControllerWidget::Refresh() {
    if (Zone) RefreshInternal();
}

// The chosen element

void BuildWidget::List(engine::Fields& f) {
    f("icon", icon)("title", title)("description", description)("levelLabel", levelLabel);
    f("buildLabel", buildLabel)("price", price)("buildButton", buildButton)("maxFakeButton", maxFakeButton);
    f("moneyStat", moneyStat)("capacityStat", capacityStat)("speedStat", speedStat);
    f("energyStat", energyStat)("techStat", techStat);
}

void BuildWidget::InitializeInternal() {
    Use(*buildButton, On<&BuildWidget::OnBuildButtonClicked>(*this));
    for (const auto& stat : {moneyStat, capacityStat, speedStat, energyStat, techStat}) stat->Initialize();
}

void BuildWidget::DisposeInternal() {
    for (const auto& stat : {moneyStat, capacityStat, speedStat, energyStat, techStat}) stat->Dispose();
}

void BuildWidget::SetData(SelectZoneButton& button) {
    Host().SetActive(true);
    buttonAsociated = button;
    const ZoneQuillanController& zone = *button.Zone();
    icon->SetSprite(button.CurrentIcon());
    title->SetText(Text(zone.NameKey(), ZONES_SHEET));
    description->SetText(Text(zone.DescriptionKey(), ZONES_SHEET));
    RefreshLabels();
    RefreshButtons();
}

void BuildWidget::Clear() {
    buttonAsociated = nullptr;
    Host().SetActive(false);
}

void BuildWidget::RefreshButtons() {
    if (!buttonAsociated) return;
    const ZoneQuillanController& zone = *buttonAsociated->Zone();
    price->Show(zone);
    buildButton->Host().SetActive(!zone.IsAtMaxLevel());
    maxFakeButton->SetActive(zone.IsAtMaxLevel());
    buildButton->SetInteractable(zone.HaveEnoughtToUpgrade());
    RefreshStats(); // prisoners come and go
}

void BuildWidget::OnBuildButtonClicked() {
    if (!buttonAsociated) return;
    ZoneQuillanController& zone = *buttonAsociated->Zone();
    SelectSubzoneWidget::HideZoneHighlight(zone);
    _controller->OnZoneElementUpgradeButtonClicked(zone);
    SelectSubzoneWidget::ShowZoneHighlight(zone);
    buttonAsociated->RefreshData();
    RefreshLabels();
}

void BuildWidget::RefreshLabels() {
    const ZoneQuillanController& zone = *buttonAsociated->Zone();
    buildLabel->SetText(Text(zone.IsBuilt() ? "UI_UPGRADE" : "UI_BUILD"));
    levelLabel->SetText(engine::FillText(Text("UI_LEVEL_FORMAT"), zone.model.level));
    levelLabel->Host().Parent()->SetActive(zone.IsBuilt()); // "Lv 0" tells nobody anything
}

void BuildWidget::RefreshStats() {
    const ZoneQuillanController& zone = *buttonAsociated->Zone();
    const ZoneQuillanModel& model = zone.model;
    const int current = zone.IsBuilt() ? model.level : ZoneQuillanModel::NOT_BUILT_LEVEL, next = model.level + 1;
    const auto earned = [&zone](int level) {
        return zone.money.CalculateMoneyGenerated(level) - zone.money.CalculateMoneySpend(level);
    };
    const auto* cell = dynamic_cast<const ZoneCellController*>(&zone);
    const auto places = [&](int level) { return cell ? cell->Capacity(level) : model.GetWorkersCapacity(level); };
    moneyStat->ShowMoney(earned(current), earned(next));
    capacityStat->ShowInt(places(current), places(next));
    speedStat->ShowPercentage(model.GetWorkerSpeedBonus(current) / 100, model.GetWorkerSpeedBonus(next) / 100);

    const auto showSource = [&](StatDisplayerWidget& stat, auto used) {
        const int given = -(model.*used)(current), givenNext = -(model.*used)(next);
        const bool isSource = given > 0 || givenNext > 0;
        stat.ShowInt(isSource ? given : 0, isSource ? givenNext : 0);
    };
    showSource(*energyStat, &ZoneQuillanModel::EnergyUsed);
    showSource(*techStat, &ZoneQuillanModel::TechUsed);
}

// An element in the row

void SelectZoneButton::List(engine::Fields& f) {
    f("background", background)("icon", icon);
    f("levelUpPanel", levelUpPanel)("levelZeroPanel", levelZeroPanel)("levelMaxPanel", levelMaxPanel);
    f("levelUpLabel", levelUpLabel)("levelMaxLabel", levelMaxLabel);
    f("looks", looks);
}

void SelectZoneButton::OnAwake() {
    Host().Need<ButtonBase>().onClick.Add(On<&SelectZoneButton::OnClick>(*this));
}

void SelectZoneButton::OnClick() {
    if (zone) OnSelectButtonPressed.Raise(*this);
}

void SelectZoneButton::SetData(ZoneQuillanController* newZone) {
    Host().Need<ButtonBase>().Initialize(); // gives the background its own picture: before ours
    zone = newZone;
    isSelected = false;
    Host().SetActive(newZone != nullptr);
    if (!newZone) return;
    const std::string& iconId = newZone->model.quillanStaticModel.iconID;
    icon->SetSprite(_assetProvider->ProvideResourceByName("Quillan/UI/Icons/" + iconId));
    RefreshData();
}

void SelectZoneButton::SetSelected(bool value) {
    isSelected = value;
    if (zone) RefreshData();
}

void SelectZoneButton::RefreshData() {
    const bool canGrow = zone->HaveEnoughtToUpgrade();
    levelMaxPanel->SetActive(!canGrow);
    levelUpPanel->SetActive(canGrow && zone->IsBuilt());
    levelZeroPanel->SetActive(canGrow && !zone->IsBuilt());
    for (const auto& label : {levelUpLabel, levelMaxLabel}) label->SetText(std::to_string(zone->model.level));

    const Look& look = looks[isSelected ? 2 : zone->IsBuilt() ? 1 : 0];
    background->SetSprite(look.background);
    icon->SetColour(look.icon);
}

// The row

void SelectSubzoneWidget::List(engine::Fields& f) {
    f("poolContainer", poolContainer)("buttonPrefab", buttonPrefab)("buildWidget", buildWidget);
}

void SelectSubzoneWidget::InitializeInternal() {
    constexpr size_t usualAmount = 12;
    pool.emplace(buttonPrefab, *poolContainer, usualAmount);
}

void SelectSubzoneWidget::DisposeInternal() {
    buttonsInScene.clear();
    pool.reset();
}

void SelectSubzoneWidget::SetDataInternal() {
    if (!pool) return;
    while (!buttonsInScene.empty()) {
        SelectZoneButton& button = *buttonsInScene.back();
        button.OnSelectButtonPressed.Remove(On<&SelectSubzoneWidget::OnButtonPressed>(*this));
        pool->Despawn(button);
        buttonsInScene.pop_back();
    }
    auto elements = Zone->GetAllSubControllersExceptCabinet();
    SortZones(elements);
    for (ZoneQuillanController* element : elements) {
        SelectZoneButton& button = pool->Spawn();
        button.Host().SetSiblingIndex(poolContainer->Children().size() - 1);
        button.SetData(element);
        button.OnSelectButtonPressed.Add(On<&SelectSubzoneWidget::OnButtonPressed>(*this));
        buttonsInScene.emplace_back(button);
    }
    Host().Need<engine::ScrollView>().SetOffset(glm::vec2(0));
    if (elements.empty()) {
        engine::log::Error("Zone without child zones. That should not be possible.");
        buildWidget->Clear();
    } else {
        SelectButton(*buttonsInScene.front());
    }
}

void SelectSubzoneWidget::DisposeDataInternal() {
    DeselectCurrent();
}

void SelectSubzoneWidget::RefreshInternal() {
    for (const auto& button : buttonsInScene) button->RefreshData();
}

void SelectSubzoneWidget::OnButtonPressed(SelectZoneButton& button) {
    _soundService->PlaySound(AudioConstants::ELEMENT_SELECTED);
    SelectButton(button);
}

void SelectSubzoneWidget::Select(const ZoneQuillanController& element) {
    const auto button = std::ranges::find(buttonsInScene, &element, &SelectZoneButton::Zone);
    if (button == buttonsInScene.end()) return;
    SelectButton(**button);
    Host().Need<engine::ScrollView>().Center(*(*button)->Host().GetRect());
}

void SelectSubzoneWidget::SelectButton(SelectZoneButton& button) {
    DeselectCurrent();
    selectedButton = button;
    button.SetSelected(true);
    CenterOn(*_cameraService, *button.Zone(), Host());
    ShowZoneHighlight(*button.Zone());
    buildWidget->SetData(button);
    _gameplayEventsListener->OnSubZoneSelectedInMenu(*button.Zone());
}

void SelectSubzoneWidget::DeselectCurrent() {
    if (!selectedButton) return;
    if (const ZoneQuillanController* zone = selectedButton->Zone()) HideZoneHighlight(*zone);
    selectedButton->SetSelected(false);
    selectedButton = nullptr;
}

void SelectSubzoneWidget::ShowZoneHighlight(const ZoneQuillanController& zone) {
    ZoneView* view = zone.View();
    if (!view || zone.build.IsBuilding()) return;
    zone.IsBuilt() ? view->ShowSelectionHighlight() : view->ShowPlaceholder();
}

void SelectSubzoneWidget::HideZoneHighlight(const ZoneQuillanController& zone) {
    ZoneView* view = zone.View();
    if (!view || zone.build.IsBuilding()) return;
    zone.IsBuilt() ? view->HideSelectionHighlight() : view->HidePlaceholder();
}

// Its files

void CabinetWidget::List(engine::Fields& f) {
    f("capacityLabel", capacityLabel)("price", price)("upgradeButton", upgradeButton)("crimes", crimes);
    f("noFiles", noFiles);
}

void CabinetWidget::InitializeInternal() {
    Use(*upgradeButton, On<&CabinetWidget::OnButtonReleased>(*this));
}

void CabinetWidget::SetDataInternal() {
    cabinetZone = Zone->FindCabinetInTheHierachy();
    Host().SetActive(bool(cabinetZone));
    if (cabinetZone) cabinetZone->criminalCases.OnCaseCountChanged.Add(On<&CabinetWidget::RefreshInternal>(*this));
}

void CabinetWidget::DisposeDataInternal() {
    if (cabinetZone) cabinetZone->criminalCases.OnCaseCountChanged.Remove(On<&CabinetWidget::RefreshInternal>(*this));
    cabinetZone = nullptr;
}

void CabinetWidget::RefreshInternal() {
    if (!cabinetZone) return;
    const ZoneCriminalCaseSubController& files = cabinetZone->criminalCases;
    capacityLabel->SetText(fmt::format("{}/{}", files.StoredCriminalCases().size(), files.Capacity()));
    ShowCriminalFiles();
    const double cost = cabinetZone->money.CalculateBuildCost(cabinetZone->model.level + 1);
    price->Show(*cabinetZone);
    upgradeButton->Host().SetActive(!cabinetZone->IsAtMaxLevel());
    upgradeButton->SetInteractable(cost <= _moneyService->Money() && !cabinetZone->build.IsBuilding());
}

/// In the order in which the first one of each crime came.
void CabinetWidget::ShowCriminalFiles() {
    engine::OrderedMap<CriminalCaseType, int> count;
    for (const CriminalCaseController* file : cabinetZone->criminalCases.StoredCriminalCases())
        ++count[file->model.type];
    noFiles->SetActive(count.IsEmpty());
    const auto iconedLabels = crimes->AllBelow<IconedLabelWidget>(engine::Include::Inactive);
    auto next = iconedLabels.begin();
    for (const auto& [type, number] : count) {
        const auto* setup = _iconManager->FindSetup(type);
        if (!setup) engine::log::Error("Setup not found for case: {}", engine::EnumName(type));
        if (!setup || next == iconedLabels.end()) continue;
        (*next)->Host().SetActive(true);
        (*next++)->Configure(std::to_string(number), setup->icon);
    }
    for (; next != iconedLabels.end(); ++next) (*next)->Host().SetActive(false);
}

void CabinetWidget::OnButtonReleased() {
    if (cabinetZone) _controller->OnZoneElementUpgradeButtonClicked(*cabinetZone);
}

// Its staff

void WorkersWidget::List(engine::Fields& f) {
    f("hireButton", hireButton)("fireButton", fireButton)("workerIcon", workerIcon)("titleLabel", titleLabel);
    f("workersCountLabel", workersCountLabel)("speedLabel", speedLabel)("salariesLabel", salariesLabel);
    f("hiredGroup", hiredGroup)("casesPerHourGroup", casesPerHourGroup)("salariesGroup", salariesGroup);
    f("arrivalsGroup", arrivalsGroup)("arrivalsLabel", arrivalsLabel);
}

void WorkersWidget::InitializeInternal() {
    Use(*hireButton, On<&WorkersWidget::OnHireButtonClicked>(*this));
    Use(*fireButton, On<&WorkersWidget::OnFireButtonClicked>(*this));
}

void WorkersWidget::RefreshInternal() {
    Host().SetActive(Zone->HasWorkerType());
    if (!Zone->HasWorkerType()) return;
    const ZoneWorkersSubController& workers = Zone->workers;
    titleLabel->SetText(Text(Zone->WorkerTypeKey(), "PEOPLE"));
    workerIcon->SetSprite(_assetProvider->ProvideResourceByName("Quillan/UI/Icons/" + Zone->WorkerIconName()));
    const float casesPerHour = _zoneStatsService->CalculateProcessedCasesPerHour(*Zone);
    const float arrivalsPerHour = _zoneStatsService->CalculateArrivalsPerHour(*Zone);
    const std::string hired = fmt::format("{}/{}", workers.WorkersHired(), workers.WorkersCapacity());
    ShowStat(*hiredGroup, *workersCountLabel, hired);
    ShowStat(*casesPerHourGroup, *speedLabel, ToDotSeparated(casesPerHour, "0.#"));
    arrivalsGroup->SetActive(arrivalsPerHour > 0);
    ShowStat(*arrivalsGroup, *arrivalsLabel, ToDotSeparated(arrivalsPerHour, "0.##")); // of calls there are few
    ShowStat(*salariesGroup, *salariesLabel, MoneyUtils::ToReadableMoney(Zone->money.CalculateSalaries()));
    hireButton->SetInteractable(workers.CanHireWorkers());
    fireButton->SetInteractable(workers.WorkersHired() > 0);
}

void WorkersWidget::ShowStat(engine::SceneObject& group, engine::Label& label, const std::string& text) const {
    if (StatsAnimationEnabled && label.Text() != text) UIAnimations::Punch(group);
    label.SetText(text);
}

void WorkersWidget::OnHireButtonClicked() {
    if (Zone) _controller->OnZoneHireWorkerButtonClicked(*Zone);
}

void WorkersWidget::OnFireButtonClicked() {
    if (Zone) _controller->OnZoneFireWorkerButtonClicked(*Zone);
}

// What it brings in

void ZoneResourcesUsedWidget::List(engine::Fields& f) {
    f("moneyLabel", moneyLabel)("energyLabel", energyLabel)("techLabel", techLabel);
}

void ZoneResourcesUsedWidget::RefreshInternal() {
    double money = 0;
    int energy = 0, tech = 0;
    for (const ZoneQuillanController* element : Zone->hierarchy.Children()) {
        const int level = element->model.level;
        money += element->money.CalculateMoneyGenerated(level) - element->money.CalculateMoneySpend(level);
        energy += element->model.GetEnergyGenerated(level);
        tech += element->model.GetTechGenerated(level);
    }
    moneyLabel->SetResourceValue(money, true);
    energyLabel->SetResourceValue(energy, true);
    techLabel->SetResourceValue(tech, true);
}

// Other departments

void PaginationWidget::List(engine::Fields& f) {
    f("previousZoneButton", previousZoneButton)("nextZoneButton", nextZoneButton)("swippableArea", swippableArea);
}

void PaginationWidget::InitializeInternal() {
    Use(*previousZoneButton, On<&PaginationWidget::PaginateToPreviousZone>(*this));
    Use(*nextZoneButton, On<&PaginationWidget::PaginateToNextZone>(*this));
    for (const auto& button : {previousZoneButton, nextZoneButton}) button->Host().SetActive(false);
}

void PaginationWidget::SetDataInternal() {
    engine::Gestures::The().swipeEnd.Add(On<&PaginationWidget::OnSwipeEnd>(*this));
}

void PaginationWidget::DisposeDataInternal() {
    engine::Gestures::The().swipeEnd.Remove(On<&PaginationWidget::OnSwipeEnd>(*this));
}

void PaginationWidget::RefreshInternal() {
    std::vector<ZoneQuillanController*> rootZones;
    for (ZoneQuillanController* zone : _citySystem->CurrentCity()->zones.Zones())
        if (!zone->hierarchy.ParentZone() && zone->IsBuilt()) rootZones.push_back(zone);
    const size_t count = rootZones.size();
    const auto here = static_cast<size_t>(std::ranges::find(rootZones, Zone.Get()) - rootZones.begin());
    const bool hasOthers = count > 1 && here < count;
    nextZone = hasOthers ? rootZones[(here + count - 1) % count] : nullptr;
    previousZone = hasOthers ? rootZones[(here + 1) % count] : nullptr;
    const bool isFree = hasOthers && !_tutorialService->IsAnyTutorialRunning();
    for (const auto& button : {previousZoneButton, nextZoneButton}) {
        engine::SceneObject& object = button->Host();
        if (object.IsActiveSelf() == isFree) continue;
        auto& group = object.Need<engine::CanvasGroup>();
        isFree ? UIAnimations::BouncyScaleIn(group) : UIAnimations::BouncyScaleOut(group);
    }
}

void PaginationWidget::PaginateTo(const engine::Ref<ZoneQuillanController>& zone) {
    if (zone) _controller->OnZoneChanged(*zone);
}

void PaginationWidget::OnSwipeEnd(const engine::Gesture& gesture) {
    if (gesture.isOfSeveral) return; // two fingers that want to see the room from nearer
    const engine::Placement toArea = swippableArea->ToScreen().Inverse();
    if (!swippableArea->Area().Has(toArea * gesture.startPosition) || _tutorialService->IsAnyTutorialRunning()) return;
    const glm::vec2 way = gesture.position - gesture.startPosition;
    const auto& there = way.x > 0 ? previousZone : nextZone;
    if (std::abs(way.x) > std::abs(way.y) && there) {
        _soundService->PlaySound(way.x > 0 ? Sounds::PaginateLeft : Sounds::PaginateRight);
        PaginateTo(there);
    } else {
        CenterOn(*_cameraService, *Zone, Host());
    }
}

// The city behind

void ZoneMenuBackground::OnPointerClick(engine::Pointer& pointer) {
    constexpr float threshold = 25; // pixels
    if (glm::distance(pointer.position, pointer.pressPosition) < threshold) onClick.Raise(pointer.position);
}

} // namespace game
