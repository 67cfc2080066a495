#pragma once

#include <optional>
#include <string>

#include "engine/flow/activity.h"
#include "engine/flow/flow.h"
#include "engine/inject/container.h"
#include "framework/gamedata/dynamic_records.h"

namespace game {

class CallFactory;
class CardPacksOpenerService;
class CardsSystem;
class GemsService;
class LoadingPopupController;
class MoneyBalanceCalculatorService;
class RotatingEventsService;
class SimplePopupController;
class SpecialCriminalMenuController;
class SpecialCriminalSystem;
class UIFxService;
struct IAnalyticsProvider;

/// What came of a claim.
struct RotatingEventRewardResult {
    std::string eventId, rewardId;
    bool isSuccess = false;               ///< the server gives it
    int gems = 0;                         ///< 0 for cards
    std::vector<GachaPrizesModel> prizes; ///< the cards that were drawn; the player has them already
};

/// Gives the prizes of a live event and catches its criminals, while the player watches.
class RotatingEventsRewardsService final : public engine::Object {
public:
    /// Over when the player has seen it. None if there is no such prize. What the server refuses can be claimed again.
    engine::Flow<std::optional<RotatingEventRewardResult>> ClaimReward(std::string eventId, std::string rewardId);
    /// For a criminal whose other prizes are all claimed: first the film, then the prize, and they sit in a special
    /// cell. Without a free one the player is only told so.
    engine::Flow<> ArrestCriminal(int criminal);
    /// From the first step of either to the last.
    bool IsBusy() const { return _work.IsUnderWay(); }

private:
    engine::Activity _work;
    engine::Injected<RotatingEventsService> _eventsService;
    engine::Injected<SpecialCriminalSystem> _specialCriminalSystem;
    engine::Injected<SpecialCriminalMenuController> _specialCriminalMenuController;
    engine::Injected<LoadingPopupController> _loadingPopupController;
    engine::Injected<SimplePopupController> _simplePopupController;
    engine::Injected<CallFactory> _callFactory;
    engine::Injected<UIFxService> _uiFxService;
    engine::Injected<GemsService> _gemsService;
    engine::Injected<CardsSystem> _cardsSystem;
    engine::Injected<CardPacksOpenerService> _cardPacksOpenerService;
    engine::Injected<IAnalyticsProvider> _analyticsProvider;
    engine::Injected<MoneyBalanceCalculatorService> _moneyBalanceService;
};

} // namespace game
