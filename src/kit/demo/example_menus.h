#pragma once

#include "framework/ui/menu/main_menu.h"
#include "framework/ui/menu/ui_system.h"
#include "kit/demo/gacha_prize_views.h"

namespace game {
class IMessageBus;
struct EventGachaCallSuccessful;
} // namespace game

/// Menus that show how menus are made. They stand in the scene "Template" alone.
namespace game::kit {

/// Stays at the top while the others come and go.
class ExampleMainMenu final : public MainMenu {
    void InitializeInternal() override { _restY = Group().GetRect().Position().y; }
    engine::Tween ShowInternal() override;
    engine::Tween HideInternal() override;
    void ShowInstantlyInternal() override { Group().SetAlpha(1); }
    void HideInstantlyInternal() override { Group().SetAlpha(0); }

    float _restY = 0; // where it was drawn
};

/// Leads to the others.
class ExampleNavigationMenu final : public Menu {
public:
    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    engine::Tween ShowInternal() override;
    engine::Tween HideInternal() override;
    void ShowInstantlyInternal() override { Group().SetAlpha(1); }
    void HideInstantlyInternal() override { Group().SetAlpha(0); }

    void OnGachaClicked();
    void OnSalesClicked();

    engine::Ref<ButtonBase> _gachaButton, _salesButton;
    engine::Injected<UISystem> _uiSystem;
};

/// Lays out the prizes of a spin: resources as icons, and above them the character that was won.
class ExampleGachaMenu final : public Menu {
public:
    /// Adds them to the prizes that are there; all go once the menu is hidden. Only resources and characters are shown.
    void AssociatePrizes(const std::vector<GachaPrizesModel>& prizes);

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    engine::Tween ShowInternal() override;
    engine::Tween HideInternal() override;
    void ShowInstantlyInternal() override { Group().SetAlpha(1); }
    void HideInstantlyInternal() override { Group().SetAlpha(0); }
    void PreShow() override;
    void PostHide() override;

    void ShowHint() { _hint->SetActive(_iconsCreated.empty() && !_characterCreated); }

    engine::Ref<engine::SceneObject> _iconsGrid, _characterPlaceHolder;
    engine::Ref<engine::SceneObject> _hint;          ///< says where prizes come from, while there are none
    engine::Ref<engine::SceneObject> _previewCamera; ///< on only while the menu is
    engine::TemplateName _iconGachaView, _characterGachaView;
    std::vector<engine::Ref<engine::SceneObject>> _iconsCreated;
    engine::Ref<engine::SceneObject> _characterCreated; // the last one
};

/// The menus of the scene. Whatever the server draws is laid out; the back key or "1" brings the navigation menu back.
class ExampleUISystem final : public UISystem {
public:
    void ShowNavigationMenu() { ShowMenu(*_navigationMenu); }
    void ShowGachaMenu() { ShowMenu(*_gachaMenu); }
    void ShowSalesMenu() { ShowMenu(*_salesMenu); }
    /// Of a spin.
    engine::Flow<> ShowPrizes(std::vector<GachaPrizesModel> prizes);

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void DisposeInternal() override;
    void TickInternal(float deltaTime) override;
    void ShowCloseGamePopup() override { ShowNavigationMenu(); }
    void OnMenuShowStarted(Menu& menu) override;
    void OnPrizesDrawn(const EventGachaCallSuccessful& event);

    engine::Injected<IMessageBus> _messageBus;
    engine::Ref<ExampleNavigationMenu> _navigationMenu;
    engine::Ref<ExampleGachaMenu> _gachaMenu;
    engine::Ref<Menu> _salesMenu;
};

} // namespace game::kit
