#include "game/hud/quillan_main_menu.h"

#include "engine/base/log.h"
#include "game/hud/badges.h"
#include "game/money/gems.h"
#include "game/money/money_service.h"
#include "game/money/money_utils.h"
#include "game/quests/statistics.h"

namespace game {

using engine::CanvasGroup;
using engine::On;

const auto& quillanMainMenu = engine::ComponentType::Of<QuillanMainMenu>("QuillanMainMenu");

void QuillanMainMenu::List(engine::Fields& f) {
    MainMenu::List(f);
    f("gpgsButton", gpgsButton)("googlePlayIcon", googlePlayIcon);
    f("_spawnedMoneyCanvas", _spawnedMoneyCanvas)("_spawnedMoneyLabel", _spawnedMoneyLabel);
}

void QuillanMainMenu::InitializeInternal() {
    for (BaseWidget* widget : Host().AllBelow<BaseWidget>(engine::Include::Inactive)) {
        _widgets.emplace_back(widget);
        if (auto* indicator = dynamic_cast<AlertIndicator*>(widget)) _alertIndicators.emplace_back(indicator);
    }
    for (const auto& widget : _widgets) engine::Guarded("HUD", [&] { widget->Initialize(); });
    Use(*gpgsButton, On<&QuillanMainMenu::OnGPGSButtonClicked>(*this));
    Subscribe(On<&QuillanMainMenu::OnNews<MoneyBusEvent>>(*this));
    Subscribe(On<&QuillanMainMenu::OnNews<GemsBusEvent>>(*this));
    Subscribe(On<&QuillanMainMenu::OnNews<StatisticBusEvent>>(*this));
    Subscribe(On<&QuillanMainMenu::OnNews<CityShownEvent>>(*this));
}

void QuillanMainMenu::DisposeInternal() {
    _alertIndicators.clear();
    for (const auto& widget : std::exchange(_widgets, {}))
        if (widget) widget->Dispose();
}

void QuillanMainMenu::RefreshAlertIndicators() {
    for (const auto& indicator : _alertIndicators) indicator->Refresh();
}

void QuillanMainMenu::SpawnMoneyLabel(double money) {
    constexpr float height = 500, duration = 1.5f;
    CanvasGroup& canvas = *_spawnedMoneyCanvas;
    engine::Rect& rect = canvas.GetRect();
    _spawnedMoneyLabel->SetText(MoneyUtils::ToReadableMoney(money));
    engine::Tweens::The().Kill(canvas);
    engine::Tweens::The().Kill(rect);
    canvas.Host().SetActive(true);
    canvas.SetAlpha(1);
    rect.SetPosition({0, 0});
    engine::Animate(rect, &engine::Rect::Position, &engine::Rect::SetPosition, glm::vec2(0, height), duration);
    engine::Animate(canvas, &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, 0.0f, duration)
        .SetEase(engine::Ease::InExpo)
        .OnComplete([&canvas] { canvas.Host().SetActive(false); });
}

// The games service

void QuillanMainMenu::RefreshAndroidButton() {
    gpgsButton->Host().SetActive(_authenticationSystem->IsAvailable());
    googlePlayIcon->SetGrey(!_authenticationSystem->IsAuthenticated());
}

void QuillanMainMenu::OnGPGSButtonClicked() {
    if (_authenticationSystem->IsAuthenticated()) return _authenticationSystem->ShowAchievements();
    _authenticationSystem->Authenticate(
        [self = engine::Ref(this)](const std::string&) {
            if (!self) return;
            self->RefreshAndroidButton();
            self->_authenticationSystem->ShowAchievements();
        },
        [](const std::string& error) { engine::log::Info("OnGooglePlayButtonClick Authenticate fail: {}", error); });
}

} // namespace game
