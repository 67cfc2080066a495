#pragma once

#include "framework/assets/assets.h"
#include "framework/server/accounts/authentication.h"
#include "framework/server/server_time.h"
#include "framework/ui/menu/main_menu.h"
#include "game/city/city_progress_widget.h"
#include "game/hud/badges.h"
#include "game/hud/counters.h"
#include "game/hud/game_buttons.h"
#include "game/hud/notices.h"

namespace game {

class CitiesMenuController;
class CitySystem;
class ManagementMenuController;
class MapMenuController;
class SettingsMenuController;
class SpecialCriminalMenuController;
struct ITimeService;

/// What the shop sells at this moment.
struct IShopItemAvailabilityService {
    virtual ~IShopItemAvailabilityService() = default;
    virtual bool IsAvailable(std::string_view productId) const = 0;
};

/// The HUD. It keeps nothing of the game: whoever changes a value tells it, and it shows the last one that it was told.
/// Durations in seconds.
class QuillanMainMenu final : public MainMenu, public INoAdsOffer {
public:
    void ShowMoney(double money, float duration) { moneyWidget->ShowAmount(money, duration); }
    void ShowMoneyBalance(double moneyDelta, float duration) { moneyBalanceWidget->ShowDelta(moneyDelta, duration); }
    void ShowGems(int gems, float duration) { gemsWidget->ShowAmount(gems, duration); }
    void ShowTime(int unifiedTime);
    /// Hidden while there is none.
    void ShowEnergy(int used, int capacity) { energyWidget->Show(used, capacity); }
    void ShowTech(int used, int capacity) { techWidget->Show(used, capacity); }
    /// How many steps the current city has.
    void SetCityProgressData(int progressSteps) { progressWidget->SetData(progressSteps); }
    /// From 0 to 1.
    void ShowCityProgress(float progress, bool animated) { progressWidget->ShowProgress(progress, animated); }
    /// Money that was just collected rises from the middle of the screen.
    void SpawnMoneyLabel(double money);

    // What depends on the current city, for whoever has prepared it

    void RefreshCriminalsButton();
    void RefreshProgressWidget();
    void RefreshMultiplierWidgets();
    /// Also when somebody has something to confess, and when they were heard.
    void RefreshPendingConfessionWidget() { pendingConfessionWidget->Refresh(); }

    // What depends on purchases, videos and the games service

    void RefreshNoAds() override;
    void RefreshOffers();
    void RefreshAndroidButton();

    /// Every second by itself; at once after whatever may change one.
    void RefreshAlertIndicators();

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void DisposeInternal() override;
    void SubscribeToEventsInternal() override;
    void UnSubscribeToEventsInternal() override;
    void PreShow() override { RefreshAndroidButton(); }
    void PostShow() override { RefreshOffers(); }

    /// Each button with what it opens: nothing if that isn't there yet.
    std::vector<std::pair<ButtonBase*, engine::Handler<>>> Buttons();
    std::vector<BaseWidget*> Widgets() const;
    void OpenMap();
    void OpenCities();
    void OpenCriminals();
    void OpenManagement();
    void OpenSettings();
    void OnGPGSButtonClicked();
    void OnSecondElapsed(const SecondElapsedEvent&) { RefreshAlertIndicators(); }

    engine::Ref<MoneyWidget> moneyWidget;
    engine::Ref<MoneyDeltaWidget> moneyBalanceWidget;
    engine::Ref<GemsWidget> gemsWidget;
    engine::Ref<EnergyWidget> energyWidget;
    engine::Ref<TechWidget> techWidget;
    engine::Ref<CityProgressWidget> progressWidget;
    engine::Ref<BaseWidget> incomeBonusWidget;
    engine::Ref<PendingConfessionWidget> pendingConfessionWidget;
    engine::Ref<engine::Label> timeLabel;
    engine::Ref<ButtonBase> mapButton, managementButton, citiesButton, criminalsButton, shopButton, settingsButton,
        gpgsButton, collectionButton, noAdsButton, offersButton, eventSummaryButton;
    engine::Ref<engine::Image> googlePlayIcon, cityIcon;
    engine::Ref<engine::CanvasGroup> _spawnedMoneyCanvas;
    engine::Ref<engine::Label> _spawnedMoneyLabel;
    std::vector<engine::Ref<AlertIndicator>> _alertIndicators;

    engine::Injected<IAuthenticationSystem> authenticationSystem;
    engine::Injected<ITimeService> timeService;
    engine::Injected<IMessageBus> _messageBus;
    engine::Injected<IAssetProvider> assetProvider;
    engine::Injected<SettingsMenuController> settingsMenuController;
    engine::Injected<ManagementMenuController> managementMenuController;
    engine::Injected<MapMenuController> mapMenuController;
    engine::Injected<CitiesMenuController> citiesMenuController;
    engine::Injected<SpecialCriminalMenuController> specialCriminalsMenuController;
    engine::Injected<CitySystem> citySystem;
    engine::MaybeInjected<IVideoService> videoService;
    engine::MaybeInjected<IShopItemAvailabilityService> shopItemAvailabilityService;
};

} // namespace game
