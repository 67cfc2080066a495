#pragma once

#include "engine/canvas/label.h"
#include "framework/ui/menu/menu_controller.h"
#include "framework/ui/menu/sliding_menu.h"
#include "framework/ui/parts/widget.h"
#include "game/adverts/video_button.h"

namespace game {

class AwayService;
class CitySystem;
class EventBoosterInfoMenuController;
class GemsService;
class IconedLabelWidget;
class ShopMenuController;
class WelcomeBackMenuController;
struct CriminalCasesUISettings;
struct GemsBusEvent;
struct IRotatingEventsService;
struct ISpecialWorkersSystem;
struct ISaveService;
struct ITimeService;
struct SecondElapsedEvent;

/// What was earned and spent, and one way to make more of it.
class WelcomeBalanceWidget final : public BaseWidget {
public:
    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void DisposeInternal() override;
    void OnGems(const GemsBusEvent&);
    void OnSecondElapsed(const SecondElapsedEvent&);
    void ShowOffer();
    void ShowAmounts();
    void OnLiquidated();
    void OnDoubled();
    void OnTripled();
    /// One offer a summary, whatever else fingers or videos bring.
    void Take(void (WelcomeBackMenuController::*offer)(), std::string_view text);

    engine::Ref<engine::Label> infoLabel, incomeLabel, expensesLabel, balanceLabel, appliedLabel, gemsPriceLabel;
    engine::Ref<engine::SceneObject> liquidatePanel, multiplyPanel, appliedPanel;
    engine::Ref<engine::SceneObject> positiveBackground, negativeBackground;
    engine::Ref<VideoButton> liquidateButton, multiplyX2Button;
    engine::Ref<ButtonBase> multiplyX3Button;
    engine::Colour positiveColor, negativeColor;
    engine::Injected<WelcomeBackMenuController> _listener;
    engine::Injected<AwayService> _awayService;
    engine::Injected<GemsService> _gemsService;
    engine::Injected<IRotatingEventsService> _rotatingEvents;
    engine::Injected<IVideoService> _videoService;
};

/// How long the station works alone, whether that was too short, and the way to more. Staff hired meanwhile counts from
/// now on.
class WelcomeLimitWidget final : public BaseWidget {
public:
    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void ShowLimit();
    void OnStaff(const AdvertsBusEvent&) { ShowLimit(); }
    void OnSecondElapsed(const SecondElapsedEvent&) { ShowLimit(); }
    void OnGetMoreButtonClicked();

    engine::Ref<engine::Label> clockLabel, warningLabel;
    engine::Ref<engine::SceneObject> getMorePanel, warningIcon;
    engine::Ref<ButtonBase> getMoreButton;
    engine::Colour positiveColor, negativeColor;
    int64_t _limitAway = 0; // as it was for the absence
    engine::Injected<AwayService> _awayService;
    engine::Injected<CitySystem> _citySystem;
    engine::Injected<ISpecialWorkersSystem> _specialWorkers;
    engine::Injected<IRotatingEventsService> _rotatingEvents;
    engine::Injected<ShopMenuController> _shop;
    engine::Injected<EventBoosterInfoMenuController> _keyInfo;
};

/// Those who were caught, by what they did; hidden if there is nobody.
class WelcomeBackCriminalsCaptured final : public BaseWidget {
public:
    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;

    engine::TemplateName countPrefab;
    engine::Ref<engine::SceneObject> row;
    std::vector<engine::Ref<IconedLabelWidget>> labels; // as many as were ever needed
    engine::Injected<AwayService> _awayService;
    engine::Injected<CriminalCasesUISettings> _icons;
};

/// Sums up what happened while the player was away.
class WelcomeBackMenu final : public SlidingMenu {
public:
    void List(engine::Fields& f) override;

private:
    void PreShow() override;
    void PostHide() override;

    engine::Ref<WelcomeBalanceWidget> balanceWidget;
    engine::Ref<WelcomeLimitWidget> limitWidget;
    engine::Ref<WelcomeBackCriminalsCaptured> criminalsWidget;
    engine::Ref<engine::Label> stationTimeLabel;
    engine::Injected<AwayService> _awayService;
    engine::Injected<ITimeService> _timeService;
};

/// Makes the balance better. Each change is credited and saved at once, so nobody pays for it in vain.
class WelcomeBackMenuController final : public MenuController<WelcomeBackMenu> {
public:
    static constexpr int MULTIPLY_GEMS_COST = 250;

    void OnLiquidateButtonClicked();
    void OnMultiplyX2ButtonClicked();
    void OnMultiplyX3ButtonClicked();

private:
    /// What the player has made of the balance.
    void Credit();

    engine::Injected<AwayService> _awayService;
    engine::Injected<GemsService> _gemsService;
    engine::Injected<ISaveService> _saveService;
};

} // namespace game
