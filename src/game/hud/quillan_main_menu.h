#pragma once

#include "engine/canvas/label.h"
#include "framework/server/accounts/authentication.h"
#include "framework/ui/menu/main_menu.h"
#include "framework/ui/parts/widget.h"

namespace game {

class AlertIndicator;

/// The HUD. It knows only what stands on it: each widget hears on the message bus what it shows, and each button says
/// by itself what it opens (OpensMenu). So what is new on it needs nothing but its place in ui/hud.
class QuillanMainMenu final : public MainMenu {
public:
    /// Money that was just collected rises from the middle of the screen.
    void SpawnMoneyLabel(double money);
    /// To be called when somebody signs in to the games service or out of it.
    void RefreshAndroidButton();
    /// Done anyway every second, in a new city, and when money, gems or a statistic change; to be called after anything
    /// else that may change a badge.
    void RefreshAlertIndicators();
    void Refresh() override { RefreshAlertIndicators(); }

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void DisposeInternal() override;
    void PreShow() override { RefreshAndroidButton(); }

    void OnGPGSButtonClicked();
    template <class Event>
    void OnNews(const Event&) {
        RefreshAlertIndicators();
    }

    engine::Ref<ButtonBase> gpgsButton;
    engine::Ref<engine::Image> googlePlayIcon;
    engine::Ref<engine::CanvasGroup> _spawnedMoneyCanvas;
    engine::Ref<engine::Label> _spawnedMoneyLabel;
    std::vector<engine::Ref<BaseWidget>> _widgets;
    std::vector<engine::Ref<AlertIndicator>> _alertIndicators;

    engine::Injected<IAuthenticationSystem> _authenticationSystem;
};

} // namespace game
