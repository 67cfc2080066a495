#pragma once

#include "engine/canvas/label.h"
#include "engine/canvas/scroll_view.h"
#include "framework/ui/menu/menu_controller.h"
#include "framework/ui/menu/sliding_menu.h"
#include "framework/ui/parts/widget.h"
#include "game/money/gems.h"

/// The shop is a list of sections with offers. A new kind of offer is a class and its place in templates/ui/shop_menu.
namespace game {

class AwayService;
class CitySystem;
class MoneyMultiplierService;

/// Something that is sold.
class ShopOffer : public BaseWidget {
public:
    /// Called when the shop refreshes, as when gems were spent or given.
    virtual void Refresh() = 0;
};

class OpensShop;
class TabButtonsGroup;

class ShopMenu final : public SlidingMenu {
public:
    /// Brings a section to the middle when the menu appears the next time; by its name in the template.
    void FocusOn(std::string_view section);
    /// The same while it is open.
    void ScrollTo(std::string_view section);

    void Refresh() override;
    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void DisposeInternal() override;
    void PreShow() override;
    void PostShow() override { savedFocus = {}; }

    void TickInternal(float deltaTime) override;

    engine::SceneObject* FindSection(std::string_view name) const;
    /// In the middle, or from its beginning if it is longer than the screen.
    void Center(const engine::SceneObject& section);
    template <class Event>
    void OnNews(const Event&) {
        Refresh();
    }

    engine::Ref<engine::Label> offlineLimitLabel, incomeBonusLabel;
    engine::Ref<engine::ScrollView> scrollView;
    std::vector<engine::Ref<engine::SceneObject>> staffNotes; // say where staff works, to whoever is elsewhere
    engine::Ref<TabButtonsGroup> tabs; // each leads to a section; the one that is seen is selected

    engine::Tween scrolling;
    std::vector<engine::Ref<OpensShop>> sectionButtons;
    std::vector<engine::Ref<ShopOffer>> offers;
    engine::Ref<engine::SceneObject> savedFocus;
    engine::Injected<AwayService> _awayService;
    engine::Injected<MoneyMultiplierService> _moneyMultiplierService;
    engine::Injected<CitySystem> _citySystem;
};

class ShopMenuController final : public MenuController<ShopMenu> {
public:
    void ShowTimeShop() { ShowSection("Time").Detach(); }
    void ShowMoneyShop() { ShowSection("Money").Detach(); }
    engine::Flow<> ShowCardsShop() { return ShowSection("Cards"); }
    engine::Flow<> ShowEventGachaShop() { return ShowSection("EventGacha"); }
    engine::Flow<> ShowSection(std::string section);
};

/// Makes the button beside it lead to a section of the shop, also from within the shop.
class OpensShop final : public BaseWidget {
public:
    const std::string& Section() const { return section; }
    void List(engine::Fields& f) override { f("section", section); }

private:
    void InitializeInternal() override;
    void Open() { _shopMenuController->ShowSection(section).Detach(); }

    std::string section;
    engine::Injected<ShopMenuController> _shopMenuController;
};

} // namespace game
