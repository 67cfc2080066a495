#include "game/hud/quillan_main_menu.h"

#include "engine/base/log.h"
#include "game/city/cities_menu.h"
#include "game/city/city_system.h"
#include "game/city/map_menu.h"
#include "game/clock/time_service.h"
#include "game/hud/settings_menu.h"
#include "game/money/money_utils.h"
#include "game/station/menus/management_menu.h"
#include "game/wanted/special_criminal_menu.h"

namespace game {
namespace {

using engine::CanvasGroup;
using engine::On;

const auto& type = engine::ComponentType::Of<QuillanMainMenu>("QuillanMainMenu");

constexpr int videosBeforeNoAds = 9; // watched, before the player is offered to remove them
constexpr const char* packs[] = {"quillan_starter_pack", "quillan_advanced_pack", "quillan_corporate_pack",
                                 "quillan_all_i_ever_wanted"};

} // namespace

void QuillanMainMenu::List(engine::Fields& f) {
    MainMenu::List(f);
    f("moneyWidget", moneyWidget)("moneyBalanceWidget", moneyBalanceWidget)("gemsWidget", gemsWidget);
    f("energyWidget", energyWidget)("techWidget", techWidget)("progressWidget", progressWidget);
    f("incomeBonusWidget", incomeBonusWidget)("timeLabel", timeLabel);
    f("pendingConfessionWidget", pendingConfessionWidget);
    f("mapButton", mapButton)("managementButton", managementButton)("citiesButton", citiesButton);
    f("criminalsButton", criminalsButton)("shopButton", shopButton)("settingsButton", settingsButton);
    f("gpgsButton", gpgsButton)("collectionButton", collectionButton)("noAdsButton", noAdsButton);
    f("offersButton", offersButton)("eventSummaryButton", eventSummaryButton);
    f("googlePlayIcon", googlePlayIcon)("cityIcon", cityIcon);
    f("_spawnedMoneyCanvas", _spawnedMoneyCanvas)("_spawnedMoneyLabel", _spawnedMoneyLabel);
}

std::vector<std::pair<ButtonBase*, engine::Handler<>>> QuillanMainMenu::Buttons() {
    return {
        {&*mapButton, On<&QuillanMainMenu::OpenMap>(*this)},
        {&*managementButton, On<&QuillanMainMenu::OpenManagement>(*this)},
        {&*citiesButton, On<&QuillanMainMenu::OpenCities>(*this)},
        {&*criminalsButton, On<&QuillanMainMenu::OpenCriminals>(*this)},
        {&*shopButton, {}},
        {&*settingsButton, On<&QuillanMainMenu::OpenSettings>(*this)},
        {&*gpgsButton, On<&QuillanMainMenu::OnGPGSButtonClicked>(*this)},
        {&*collectionButton, {}},
        {&*noAdsButton, {}},
        {&*offersButton, {}},
        {&*eventSummaryButton, {}},
    };
}

std::vector<BaseWidget*> QuillanMainMenu::Widgets() const {
    return {&*gemsWidget, &*moneyWidget,    &*moneyBalanceWidget, &*energyWidget,
            &*techWidget, &*progressWidget, &*incomeBonusWidget,  &*pendingConfessionWidget};
}

void QuillanMainMenu::InitializeInternal() {
    for (BaseWidget* widget : Widgets()) widget->Initialize();
    for (const auto& [button, opens] : Buttons()) {
        button->Initialize();
        button->SetInteractable(bool(opens));
        if (const engine::SceneObject* icon = button->Host().Find("Icon", engine::Include::Inactive))
            icon->Need<engine::Image>().SetGrey(!opens);
    }
    for (AlertIndicator* indicator : Host().AllBelow<AlertIndicator>(engine::Include::Inactive)) {
        _alertIndicators.emplace_back(indicator);
        indicator->Initialize();
    }
    RefreshNoAds();
}

void QuillanMainMenu::DisposeInternal() {
    for (BaseWidget* widget : Widgets()) widget->Dispose();
    for (const auto& [button, opens] : Buttons()) button->Dispose();
    for (const auto& indicator : std::exchange(_alertIndicators, {})) indicator->Dispose();
}

void QuillanMainMenu::SubscribeToEventsInternal() {
    for (const auto& [button, opens] : Buttons())
        if (opens) button->onClick.Add(opens);
    _messageBus->Subscribe(On<&QuillanMainMenu::OnSecondElapsed>(*this));
}

void QuillanMainMenu::UnSubscribeToEventsInternal() {
    for (const auto& [button, opens] : Buttons()) button->onClick.Remove(opens);
    _messageBus->UnSubscribe(On<&QuillanMainMenu::OnSecondElapsed>(*this));
}

void QuillanMainMenu::OpenMap() {
    mapMenuController->ShowMenu().Detach();
}
void QuillanMainMenu::OpenCities() {
    citiesMenuController->ShowMenu().Detach();
}
void QuillanMainMenu::OpenCriminals() {
    specialCriminalsMenuController->ShowMenu().Detach();
}
void QuillanMainMenu::OpenManagement() {
    managementMenuController->ShowMenu().Detach();
}
void QuillanMainMenu::OpenSettings() {
    settingsMenuController->ShowMenu().Detach();
}

void QuillanMainMenu::ShowTime(int unifiedTime) {
    timeLabel->SetText(timeService->ToReadableGameTime(unifiedTime));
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

// What is there, and what isn't

void QuillanMainMenu::RefreshCriminalsButton() {
    eventSummaryButton->Host().SetActive(citySystem->IsInEventCity());
    criminalsButton->Host().SetActive(!citySystem->IsInEventCity());
}

void QuillanMainMenu::RefreshProgressWidget() {
    progressWidget->Host().SetActive(!citySystem->IsInEventCity());
    if (const CityController* city = citySystem->CurrentCity())
        cityIcon->SetSprite(assetProvider->ProvideResourceByName(
            fmt::format("Quillan/UI/Icons/CityIcons/{:02}_round", city->model.level)));
}

void QuillanMainMenu::RefreshMultiplierWidgets() {
    incomeBonusWidget->Host().SetActive(!citySystem->IsInEventCity());
}

void QuillanMainMenu::RefreshNoAds() {
    const bool isOffered =
        videoService && videoService->TotalVideosWatched() > videosBeforeNoAds && !videoService->HasNoAds();
    noAdsButton->Host().SetActive(isOffered);
}

void QuillanMainMenu::RefreshOffers() {
    const auto isAvailable = [this](const char* pack) { return shopItemAvailabilityService->IsAvailable(pack); };
    offersButton->Host().SetActive(shopItemAvailabilityService && std::ranges::any_of(packs, isAvailable));
}

void QuillanMainMenu::RefreshAlertIndicators() {
    for (const auto& indicator : _alertIndicators) indicator->Refresh();
}

// The games service

void QuillanMainMenu::RefreshAndroidButton() {
    googlePlayIcon->SetGrey(!authenticationSystem->IsAuthenticated());
}

void QuillanMainMenu::OnGPGSButtonClicked() {
    if (authenticationSystem->IsAuthenticated()) return authenticationSystem->ShowAchievements();
    authenticationSystem->Authenticate(
        [self = engine::Ref(this)](const std::string&) {
            if (!self) return;
            self->RefreshAndroidButton();
            self->authenticationSystem->ShowAchievements();
        },
        [](const std::string& error) { engine::log::Info("OnGooglePlayButtonClick Authenticate fail: {}", error); });
}

} // namespace game
