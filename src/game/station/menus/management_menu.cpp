#include "game/station/menus/management_menu.h"

#include <algorithm>

#include "engine/scene/scenes.h"
#include "engine/text/localization.h"
#include "framework/text/words.h"
#include "game/hud/quillan_ui_system.h"
#include "game/hud/values.h"
#include "game/money/gems.h"
#include "game/money/hourly_balance.h"
#include "game/money/money_service.h"
#include "game/money/money_utils.h"
#include "game/station/menus/zone_menu.h"
#include "game/station/menus/zone_widgets.h"
#include "game/station/zone_view.h"
#include "game/station/zones_system.h"

namespace game {
namespace {

using engine::On;

const auto& managementMenu = engine::ComponentType::Of<ManagementMenu>("ManagementMenu");

} // namespace

// The view

void ManagementMenu::List(engine::Fields& f) {
    SlidingMenu::List(f);
    f("totalBalanceWidget", totalBalanceWidget)("_container", _container)("_townLabel", _townLabel);
    f("_notBuiltPrefab", _notBuiltPrefab)("_buildingPrefab", _buildingPrefab)("_builtPrefab", _builtPrefab);
    f("_categoryPrefab", _categoryPrefab);
}

void ManagementMenu::InitializeInternal() {
    Subscribe(On<&ManagementMenu::OnNews<MoneyBusEvent>>(*this));
    Subscribe(On<&ManagementMenu::OnNews<MoneyBalanceEvent>>(*this));
    // The list is used again in the next city, but how far it was scrolled means nothing there.
    _container->GetAbove<engine::ScrollView>()->SetOffset(glm::vec2(0));
    if (_categoriesPool) return;
    const auto makePool = [this]<class Widget>(engine::Owned<InternalPool<Widget>>& pool,
                                               const engine::TemplateName& prefab, size_t initialSize) {
        engine::SceneObject& spare = Host().AddChild(prefab.name);
        spare.SetActive(false);
        pool = engine::MakeOwned<InternalPool<Widget>>(prefab, spare, initialSize);
    };
    _pools.resize(3);
    makePool(_pools[NotBuilt], _notBuiltPrefab, 5);
    makePool(_pools[Building], _buildingPrefab, 5);
    makePool(_pools[Built], _builtPrefab, 5);
    makePool(_categoriesPool, _categoryPrefab, 4);
}

/// While it appears nothing on it can be pressed.
void ManagementMenu::Refresh() {
    if (_cards.empty() || IsOutdated()) {
        DespawnDepartments();
        SpawnDepartments();
    }
    for (const Card& card : _cards) {
        card.widget->Refresh();
        IsVisible() ? card.widget->RefreshButtons() : card.widget->DisableInteraction();
    }
    ShowBalance();
}

void ManagementMenu::ShowBalance() {
    totalBalanceWidget->RefreshData();
    _townLabel->SetText(engine::FillText(engine::Text("UI_INCOME_FROM_TOWN", "UI"),
                                         MoneyUtils::ToReadableMoney(_moneyBalanceService->CalculateTownIncome())));
}

void ManagementMenu::ShowOffer() {
    const auto isOffered = [focus = std::exchange(_focus, {})](const Card& card) {
        return focus ? card.zone == focus : card.form == NotBuilt && card.zone->HaveEnoughtToUpgrade();
    };
    const auto offered = std::ranges::find_if(_cards, isOffered);
    if (offered != _cards.end()) _container->GetAbove<engine::ScrollView>()->Center(*offered->widget->Host().GetRect());
}

void ManagementMenu::PreHide() {
    for (const Card& card : _cards) card.widget->DisableInteraction();
}

void ManagementMenu::TickInternal(float deltaTime) {
    if (!IsHiding() && IsOutdated()) Refresh();
    for (const Card& card : _cards) card.widget->Tick(deltaTime);
}

std::vector<ZoneQuillanController*> ManagementMenu::GetDepartments() const {
    auto departments = _zonesSystem->FindAll([](const ZoneQuillanController& zone) { return zone.IsDepartment(); });
    SortZones(departments);
    return departments;
}

ManagementMenu::Form ManagementMenu::FormFor(const ZoneQuillanController& zone) {
    return zone.IsBuilt() ? Built : zone.build.IsBuilding() ? Building : NotBuilt;
}

bool ManagementMenu::IsOutdated() const {
    return _language != &engine::Localization::The().Current() ||
           std::ranges::any_of(_cards, [](const Card& card) { return !card.zone || card.form != FormFor(*card.zone); });
}

void ManagementMenu::SpawnDepartments() {
    _language = &engine::Localization::The().Current();
    for (ZoneQuillanController* zone : GetDepartments()) {
        const Form form = FormFor(*zone);
        DepartmentWidget& widget = _pools[form]->Spawn();
        GetCategoryWidget(zone->model.quillanStaticModel.category).AddWidget(widget);
        widget.Initialize();
        widget.SetData(*zone);
        _cards.push_back({*zone, form, widget});
    }
    _townLabel->Host().SetSiblingIndex(_container->Children().size() - 1);
}

void ManagementMenu::DespawnDepartments() {
    for (const Card& card : _cards) {
        card.widget->Dispose();
        _pools[card.form]->Despawn(*card.widget);
    }
    _cards.clear();
    for (const auto& [name, category] : _categoriesByName) _categoriesPool->Despawn(*category);
    _categoriesByName = {};
}

DepartmentCategoryWidget& ManagementMenu::GetCategoryWidget(const std::string& categoryName) {
    auto& category = _categoriesByName[categoryName];
    if (!category) {
        category = _categoriesPool->Spawn();
        category->Host().SetParent(*_container, engine::SceneObject::Keep::Local);
        category->SetCategoryName(engine::Text("CATEGORY_" + ToUpper(categoryName), "ZONES"));
    }
    return *category;
}

// The controller

void ManagementMenuController::OnBuildButtonClicked(ZoneQuillanController& zone) {
    if (zone.IsBuilt() || zone.build.IsBuilding()) return;
    _moneyService->SpendMoney(zone.money.CalculateBuildCost(zone.model.level + 1), "BUILD");
    zone.build.LevelUp();
    _uiSystem->quillanMainMenu->RefreshAlertIndicators();
    _uiSystem->AddNewDepartmentBuiltNotification(zone);
    _uiSystem->ShowPendingContructionNotifications();
    PlayBuildAnimation(zone, false);
}

void ManagementMenuController::OnFinishBuildButtonClicked(ZoneQuillanController& zone) {
    if (!zone.build.IsBuilding() || !_gemsService->SpendGems(GemsToFinish(zone))) return;
    zone.build.FinishBuildingProcess();
    _uiSystem->quillanMainMenu->RefreshAlertIndicators();
    PlayBuildAnimation(zone, true);
    _uiSystem->ShowPendingContructionNotifications();
}

int ManagementMenuController::GemsToFinish(const ZoneQuillanController& zone) const {
    return _gemsService->CalculateGemsCost(zone.build.RemainingTime());
}

void ManagementMenuController::OnDepartmentClicked(ZoneQuillanController& zone) {
    if (_menu->IsTransitioning() || _menu->IsHiding()) return;
    _soundService->PlaySound(Sounds::Click);
    HideMenu().Detach();
    _zoneMenuController->ShowMenu(zone);
}

void ManagementMenuController::PlayBuildAnimation(const ZoneQuillanController& zone, bool usesGems) {
    const ZoneView* view = zone.View();
    if (!view) return;
    Fsm& effect = *_uiSystem->_buildZoneFSM;
    effect.Disable(); // one that still plays begins anew
    effect.Host().SetWorldPosition(view->BuildIndicatorPivot());
    effect.Host().SetActive(true);
    effect.SetGameObject("Zone", effect.Host());
    effect.SetBool("UsesGems", usesGems);
    effect.Enable();
}

} // namespace game
