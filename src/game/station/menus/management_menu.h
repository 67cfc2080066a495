#pragma once

#include "framework/ui/menu/menu_controller.h"
#include "framework/ui/menu/sliding_menu.h"
#include "game/station/menus/department_cards.h"

namespace game {

class MoneyBalanceCalculatorService;
class MoneyService;
class QuillanUISystem;
class TotalBalanceWidget;
class ZoneMenuController;

/// The station: its balance, and a card for each department below the headline of its category.
class ManagementMenu final : public SlidingMenu {
public:
    /// Gives each department the card that goes with its state.
    void Refresh() override;
    /// When it appears the next time, a department's card is in the middle.
    void FocusOn(ZoneQuillanController& zone) { _focus = zone; }

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void DisposeInternal() override { DespawnDepartments(); }
    void PreShow() override { ShowOffer(); }
    void PreHide() override;
    void TickInternal(float deltaTime) override;

    /// Of a card: the one that goes with the department's state.
    enum Form { NotBuilt, Building, Built };
    static Form FormFor(const ZoneQuillanController& zone);

    /// Brings the department that was asked for into view, else the first that can be built now: the button that led
    /// here promises one.
    void ShowOffer();
    std::vector<ZoneQuillanController*> GetDepartments() const;
    /// A department's state has changed since it got its card, or the language has.
    bool IsOutdated() const;
    void SpawnDepartments();
    void ShowBalance();
    void DespawnDepartments();
    DepartmentCategoryWidget& GetCategoryWidget(const std::string& categoryName);
    template <class Event>
    void OnNews(const Event&) {
        Refresh();
    }

    engine::Ref<ZoneQuillanController> _focus;
    engine::Ref<TotalBalanceWidget> totalBalanceWidget;
    engine::Ref<engine::SceneObject> _container; // of what is shown
    engine::Ref<engine::Label> _townLabel;       // the rest of the income, below the departments'
    engine::TemplateName _notBuiltPrefab, _buildingPrefab, _builtPrefab, _categoryPrefab;

    engine::Injected<ZonesSystem> _zonesSystem;
    engine::Injected<MoneyBalanceCalculatorService> _moneyBalanceService;
    std::vector<engine::Owned<InternalPool<DepartmentWidget>>> _pools; // one for each form
    engine::Owned<InternalPool<DepartmentCategoryWidget>> _categoriesPool;
    struct Card {
        engine::Ref<ZoneQuillanController> zone;
        Form form;
        engine::Ref<DepartmentWidget> widget;
    };
    std::vector<Card> _cards;                    // in the order of the departments; kept while it is closed
    const engine::Language* _language = nullptr; // theirs
    engine::OrderedMap<std::string, engine::Ref<DepartmentCategoryWidget>> _categoriesByName;
};

/// Builds departments for whoever taps on their cards.
class ManagementMenuController final : public MenuController<ManagementMenu> {
public:
    /// Buys a department's first level, unless it is built or being built. Ask HaveEnoughtToUpgrade first.
    void OnBuildButtonClicked(ZoneQuillanController& zone);
    /// Has it finished at once, for gems.
    void OnFinishBuildButtonClicked(ZoneQuillanController& zone);
    /// What that costs.
    int GemsToFinish(const ZoneQuillanController& zone) const;
    /// Leads to a department that works.
    void OnDepartmentClicked(ZoneQuillanController& zone);

private:
    /// In the world, over the department.
    void PlayBuildAnimation(const ZoneQuillanController& zone, bool usesGems);

    engine::Injected<QuillanUISystem> _uiSystem;
    engine::Injected<MoneyService> _moneyService;
    engine::Injected<GemsService> _gemsService;
    engine::Injected<ZoneMenuController> _zoneMenuController;
    engine::Injected<ISoundService> _soundService;
};

} // namespace game
