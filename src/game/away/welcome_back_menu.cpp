#include "game/away/welcome_back_menu.h"

#include <cmath>

#include "engine/inject/installer.h"
#include "engine/scene/scenes.h"
#include "engine/text/localization.h"
#include "engine/text/numbers.h"
#include "framework/server/server_time.h"
#include "framework/start/tasks.h"
#include "framework/text/durations.h"
#include "game/away/away_service.h"
#include "game/city/city_system.h"
#include "game/clock/time_service.h"
#include "game/events/event_summary_menu.h"
#include "game/events/rotating_events.h"
#include "game/hud/ui_fx_service.h"
#include "game/hud/values.h"
#include "game/lessons/tutorial.h"
#include "game/money/gems.h"
#include "game/money/money_utils.h"
#include "game/save/save_service.h"
#include "game/shop/shop_menu.h"
#include "game/special_workers/special_workers_system.h"

namespace game {
namespace {

using engine::ComponentType;
using engine::FillText;
using engine::On;
using engine::Text;

/// The player reads what happened before the game goes on.
class TaskWelcomeBack final : public Task {
    void DoStart() override {
        if (!_awayService->Result() || _tutorialService->IsAnyTutorialRunning()) return Complete();
        _menu->onHide.Add(On<&TaskWelcomeBack::OnMenuHidden>(*this));
        _awayService->BeginSummary();
        _controller->ShowMenu().Detach();
    }
    void OnMenuHidden(Menu&) {
        _menu->onHide.Remove(On<&TaskWelcomeBack::OnMenuHidden>(*this));
        _awayService->ProcessTimeAtSummary();
        if (_awayService->Result()->MoneyBalance() > 0) {
            _fxService->ShowMoneyExplosion();
            _fxService->AddMoneyAnimated(0, glm::vec2(0), "Simulation"); // credited before; now it is seen to come
        }
        Complete();
    }

    engine::Injected<AwayService> _awayService;
    engine::Injected<WelcomeBackMenu> _menu;
    engine::Injected<WelcomeBackMenuController> _controller;
    engine::Injected<UIFxService> _fxService;
    engine::Injected<ITutorialService> _tutorialService;
};

const ComponentType* const types[] = {
    &ComponentType::Of<WelcomeBalanceWidget>("WelcomeBalanceWidget"),
    &ComponentType::Of<WelcomeLimitWidget>("WelcomeLimitWidget"),
    &ComponentType::Of<WelcomeBackCriminalsCaptured>("WelcomeBackCriminalsCaptured"),
    &ComponentType::Of<WelcomeBackMenu>("WelcomeBackMenu"),
    &ComponentType::Of<TaskWelcomeBack>("TaskWelcomeBack"),
};

const engine::Installer installer("AwayGameInstaller", [](engine::Container& container) {
    BindMenu<WelcomeBackMenu, WelcomeBackMenuController>(container);
});

} // namespace

// The balance

void WelcomeBalanceWidget::List(engine::Fields& f) {
    f("infoLabel", infoLabel)("incomeLabel", incomeLabel)("expensesLabel", expensesLabel)("balanceLabel", balanceLabel);
    f("appliedLabel", appliedLabel)("gemsPriceLabel", gemsPriceLabel)("liquidatePanel", liquidatePanel);
    f("multiplyPanel", multiplyPanel)("appliedPanel", appliedPanel)("liquidateButton", liquidateButton);
    f("multiplyX2Button", multiplyX2Button)("multiplyX3Button", multiplyX3Button);
    f("positiveColor", positiveColor)("negativeColor", negativeColor);
    f("positiveBackground", positiveBackground)("negativeBackground", negativeBackground);
}

void WelcomeBalanceWidget::InitializeInternal() {
    appliedPanel->SetActive(false);
    ShowOffer();
    Use(*liquidateButton);
    Use(*multiplyX2Button);
    Use(*multiplyX3Button, On<&WelcomeBalanceWidget::OnTripled>(*this));
    liquidateButton->onVideoWatched.Add(On<&WelcomeBalanceWidget::OnLiquidated>(*this));
    multiplyX2Button->onVideoWatched.Add(On<&WelcomeBalanceWidget::OnDoubled>(*this));
    multiplyX2Button->context = "WELCOME_BACK";
    Subscribe(On<&WelcomeBalanceWidget::OnGems>(*this)); // the shop opens over the menu
    Subscribe(On<&WelcomeBalanceWidget::OnSecondElapsed>(*this));
    OnGems({});
    gemsPriceLabel->SetText(std::to_string(WelcomeBackMenuController::MULTIPLY_GEMS_COST));
    ShowAmounts();
}

void WelcomeBalanceWidget::DisposeInternal() {
    liquidateButton->onVideoWatched.Remove(On<&WelcomeBalanceWidget::OnLiquidated>(*this));
    multiplyX2Button->onVideoWatched.Remove(On<&WelcomeBalanceWidget::OnDoubled>(*this));
}

void WelcomeBalanceWidget::OnGems(const GemsBusEvent&) {
    multiplyX3Button->SetInteractable(_gemsService->HasEnoughtGems(WelcomeBackMenuController::MULTIPLY_GEMS_COST));
}

/// Its city may be about to close while the player reads. Whoever has taken the offer by then keeps what it brings.
void WelcomeBalanceWidget::OnSecondElapsed(const SecondElapsedEvent&) {
    const bool isTaken = appliedPanel->IsActiveSelf() || _videoService->IsWatching();
    if (!isTaken) ShowOffer();
}

void WelcomeBalanceWidget::ShowOffer() {
    const bool isGood = _awayService->Result()->MoneyBalance() >= 0;
    const bool isOffered = !_rotatingEvents->IsTooLateHere();
    liquidatePanel->SetActive(isOffered && !isGood);
    multiplyPanel->SetActive(isOffered && isGood);
    infoLabel->SetText(Text(!isOffered ? "UI_WELCOME_INFO_CLOSING"
                            : isGood   ? "UI_WELCOME_INFO_POSITIVE"
                                       : "UI_WELCOME_INFO_NEGATIVE"));
}

void WelcomeBalanceWidget::ShowAmounts() {
    const SimulationResult& result = *_awayService->Result();
    const double spent = std::trunc(result.MoneySpent);
    incomeLabel->SetText(MoneyUtils::ToReadableMoney(std::trunc(result.MoneyBalance()) + spent)); // so that it adds up
    expensesLabel->SetText(MoneyUtils::ToReadableMoney(spent));
    balanceLabel->SetText(MoneyUtils::ToReadableMoneyDelta(std::trunc(result.MoneyBalance())));
    const bool isGood = result.MoneyBalance() >= 0;
    balanceLabel->SetColour(isGood ? positiveColor : negativeColor);
    positiveBackground->SetActive(isGood);
    negativeBackground->SetActive(!isGood);
}

void WelcomeBalanceWidget::OnLiquidated() {
    Take(&WelcomeBackMenuController::OnLiquidateButtonClicked, "UI_LIQUIDATED");
}
void WelcomeBalanceWidget::OnDoubled() {
    Take(&WelcomeBackMenuController::OnMultiplyX2ButtonClicked, "UI_X2_APPLIED");
}
void WelcomeBalanceWidget::OnTripled() {
    const bool isDoubling = _videoService->IsWatching(); // another finger was first
    if (!isDoubling && _gemsService->HasEnoughtGems(WelcomeBackMenuController::MULTIPLY_GEMS_COST))
        Take(&WelcomeBackMenuController::OnMultiplyX3ButtonClicked, "UI_X3_APPLIED");
}

void WelcomeBalanceWidget::Take(void (WelcomeBackMenuController::*offer)(), std::string_view text) {
    if (appliedPanel->IsActiveSelf()) return;
    ((*_listener).*offer)();
    appliedPanel->SetActive(true); // first: a button that another finger holds is clicked when it is hidden
    liquidatePanel->SetActive(false);
    multiplyPanel->SetActive(false);
    appliedLabel->SetText(Text(text));
    infoLabel->SetText(""); // offers what was just taken
    ShowAmounts();
}

// The limit

void WelcomeLimitWidget::List(engine::Fields& f) {
    f("clockLabel", clockLabel)("warningLabel", warningLabel)("getMorePanel", getMorePanel);
    f("getMoreButton", getMoreButton)("positiveColor", positiveColor)("negativeColor", negativeColor);
    f("warningIcon", warningIcon);
}

void WelcomeLimitWidget::InitializeInternal() {
    const int64_t away = _awayService->CalculateRealTimeAway(), limit = _awayService->CalculateTimeAwayLimit();
    constexpr int parts = 3;
    constexpr auto lowest = TIME_UNIT::MINUTE;
    const bool isLimited = limit + 60 <= away; // less than a minute apart, both read alike
    warningLabel->SetText(
        isLimited ? FillText(Text("UI_TIME_LIMIT_INFO_LIMITED"), ToLongReadableTime(away, parts, lowest),
                             ToLongReadableTime(limit))
                  : FillText(Text("UI_TIME_LIMIT_INFO_UNLIMITED"), ToLongReadableTime(away, parts, lowest)));
    warningLabel->SetColour(isLimited ? negativeColor : positiveColor);
    warningIcon->SetActive(isLimited);
    _limitAway = limit;
    Use(*getMoreButton, On<&WelcomeLimitWidget::OnGetMoreButtonClicked>(*this));
    Subscribe(On<&WelcomeLimitWidget::OnStaff>(*this));         // the shop opens over the menu
    Subscribe(On<&WelcomeLimitWidget::OnSecondElapsed>(*this)); // its city may be about to close
    ShowLimit();
}

void WelcomeLimitWidget::ShowLimit() {
    const int limit = _awayService->CalculateTimeAwayLimit();
    const bool isUnlimited = _awayService->HasUnlimitedTime();
    clockLabel->SetText(isUnlimited ? Text("UI_UNLIMITED")
                                    : FillText(Text("UI_TIME_LIMIT"), ToLongReadableTime(limit)));
    getMorePanel->SetActive(_citySystem->IsInEventCity() ? !isUnlimited && !_rotatingEvents->IsTooLateHere()
                                                         : _specialWorkers->IsAnyLocked("Offline"));
    if (limit <= _limitAway) return;
    warningLabel->SetText(Text("UI_TIME_LIMIT_INFO_RAISED"));
    warningLabel->SetColour(positiveColor);
    warningIcon->SetActive(false);
}

/// In the event's city no staff adds hours, but its key does.
void WelcomeLimitWidget::OnGetMoreButtonClicked() {
    if (_citySystem->IsInEventCity())
        _keyInfo->ShowMenu().Detach();
    else
        _shop->ShowTimeShop();
}

// The catch

void WelcomeBackCriminalsCaptured::List(engine::Fields& f) {
    f("countPrefab", countPrefab)("row", row);
}

void WelcomeBackCriminalsCaptured::InitializeInternal() {
    const auto& caught = _awayService->Result()->CriminalsCaptured;
    Host().SetActive(!caught.IsEmpty());
    while (labels.size() < caught.Size()) labels.push_back(countPrefab.Create(*row).Need<IconedLabelWidget>());
    for (const auto& label : labels) label->Host().SetActive(false);
    auto label = labels.begin();
    for (const auto& [type, count] : caught) {
        const auto* setup = _icons->FindSetup(type);
        (*label)->Host().SetActive(true);
        (*label++)->Configure(std::to_string(count), setup ? setup->icon : engine::Sprite());
    }
}

// The menu

void WelcomeBackMenu::List(engine::Fields& f) {
    SlidingMenu::List(f);
    f("balanceWidget", balanceWidget)("limitWidget", limitWidget);
    f("criminalsWidget", criminalsWidget)("stationTimeLabel", stationTimeLabel);
}

void WelcomeBackMenu::PreShow() {
    balanceWidget->Initialize();
    limitWidget->Initialize();
    criminalsWidget->Initialize();
    const auto seconds = static_cast<double>(_awayService->CalculateLimitedTimeAway());
    const double hour = _timeService->ConvertUnifiedDurationToRealSeconds(TimeService::UNIFIED_HOUR);
    constexpr auto hours = TIME_UNIT::HOUR;
    stationTimeLabel->SetText(
        FillText(Text("UI_STATION_TIME"), ToLongReadableTime(seconds, 2, TIME_UNIT::MINUTE),
                 ToLongReadableTime(seconds / hour * GetTimeUnitDuration(hours), 1, hours, hours)));
}

void WelcomeBackMenu::PostHide() {
    balanceWidget->Dispose();
    limitWidget->Dispose();
    criminalsWidget->Dispose();
}

void WelcomeBackMenuController::OnLiquidateButtonClicked() {
    _awayService->Result()->MoneySpent = 0;
    Credit();
}

void WelcomeBackMenuController::OnMultiplyX2ButtonClicked() {
    SimulationResult& result = *_awayService->Result();
    result.MoneyGenerated += result.MoneyBalance();
    Credit();
}

void WelcomeBackMenuController::OnMultiplyX3ButtonClicked() {
    if (!_gemsService->SpendGems(MULTIPLY_GEMS_COST)) return;
    SimulationResult& result = *_awayService->Result();
    result.MoneyGenerated += 2 * result.MoneyBalance();
    Credit();
}

void WelcomeBackMenuController::Credit() {
    _awayService->PayResult();
    _saveService->Save();
}

} // namespace game
