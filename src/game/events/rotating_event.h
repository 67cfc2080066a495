#pragma once

#include "engine/flow/flow.h"
#include "engine/inject/container.h"
#include "game/cases/criminal_case_type.h"
#include "game/gamedata/records.h"

namespace game {

class CitySystem;
class GameplayStatisticsService;
class QuillanGameStaticModel;
class QuillanUserModel;
class RotatingEventController;
class RotatingEventsRewardsService;
struct IAnalyticsProvider;
struct ITimeService;
struct RotatingEventRewardResult;

/// What a prize of an event is.
enum class RotatingEventRewardType { None, Gacha, Gems, PremiumResearch };

/// An event as the server had planned it when the game was entered.
struct RotatingEventModel {
    const RotatingEventStaticModel& staticModel;
    RotatingEventDynamicModel dynamicModel;
    std::vector<const RotatingEventRewardStaticModel*> rewards; ///< one for each goal; null where there is none
    std::vector<std::string> inAppsPurchased;                   ///< for this event; the store's ids
};

/// What is asked for in an event, and what it brings. Its criminals are counted from 0 on, the boss is the last; so are
/// the goals of each, the last of which is the arrest. That is reached when the prizes of the others are claimed.
class RotatingEventProgressSubController final : public engine::Object {
public:
    static constexpr int NO_CRIMINAL_INDEX = -1, NO_GOAL_INDEX = -1;

    explicit RotatingEventProgressSubController(RotatingEventController& event);

    // The criminals

    int CriminalsCount() const;
    int GetBossIndex() const { return CriminalsCount() - 1; }
    std::string GetCriminalStaticId(int criminal) const; ///< empty if there is none
    int GetCriminalIndexByStaticId(std::string_view id) const;
    bool IsCriminalArrested(int criminal) const;
    /// The first one is at large from the beginning, each other once the one before is arrested.
    bool IsCriminalRevealed(int criminal) const;
    float GetCriminalProgress(int criminal) const;             ///< 0 to 1
    std::string GetCriminalProgressString(int criminal) const; ///< "1/3"
    /// Their crimes. Whoever has the type Any commits those of all minions.
    std::vector<CriminalCaseType> GetCriminalCaseTypes(int criminal) const;

    // Their goals

    int GetCriminalGoalsCount(int criminal) const;
    int GetArrestGoalIndex(int criminal) const { return GetCriminalGoalsCount(criminal) - 1; }
    std::string_view GetGoalType(int criminal, int goal) const; ///< the statistic that is counted; empty: no such goal
    int GetGoalTargetAmount(int criminal, int goal) const;
    int GetGoalCurrentAmount(int criminal, int goal) const;
    float GetGoalProgress(int criminal, int goal) const; ///< 0 to 1
    bool IsGoalCompleted(int criminal, int goal) const;  ///< also when its prize is claimed
    /// It is completed, and its prize has yet to be claimed.
    bool IsGoalClaimable(int criminal, int goal) const;
    bool HasGoalToClaim() const; ///< any of all

    // Their prizes

    const RotatingEventRewardStaticModel* GetGoalReward(int criminal, int goal) const; ///< null if there is none
    const RotatingEventRewardStaticModel* GetReward(std::string_view rewardId) const;  ///< the same
    bool IsRewardClaimed(int criminal, int goal) const;
    /// Over when the player has seen what it brings. None if there is no such prize. The goal has to be claimable: the
    /// server doesn't check that.
    engine::Flow<std::optional<RotatingEventRewardResult>> ClaimGoal(int criminal, int goal) const;

private:
    const RotatingEventStaticModel& Template() const;
    int ClaimedGoals(int criminal) const;
    /// Among those of all criminals.
    int CalculateGlobalGoalIndex(int criminal, int goal) const;

    const RotatingEventController& _event;
    engine::Injected<CitySystem> _citySystem;
    engine::Injected<GameplayStatisticsService> _statisticsService;
    engine::Injected<QuillanGameStaticModel> _gameStaticModel;
    engine::Injected<QuillanUserModel> _userModel;
    engine::Injected<RotatingEventsRewardsService> _rewardsService;
    engine::Injected<IAnalyticsProvider> _analyticsProvider;
};

/// A live event. While it runs, the player has one more city, with criminals, crimes and goals of its own.
class RotatingEventController final : public engine::Object {
public:
    explicit RotatingEventController(RotatingEventModel model) : model(std::move(model)) {}

    RotatingEventModel model;
    RotatingEventProgressSubController Goals{*this};

    const std::string& UniqueId() const { return model.dynamicModel.id; } ///< of this time
    const std::string& SharedId() const { return model.staticModel.id; }  ///< of all times that it comes

    // By the server's clock

    bool IsActive() const { return TimeToStart() <= 0 && !HasFinished(); }
    bool HasStarted() const { return TimeToStart() < 0; }
    bool HasFinished() const { return TimeToFinish() <= 0; }
    /// What only helps there is offered no more: it would be gone before it is of any use.
    bool IsAlmostOver() const { return TimeToFinish() <= lastMinutes; }
    int TimeToStart() const { return SecondsUntil(model.dynamicModel.startTimestamp); }   ///< below 0 from then on
    int TimeToFinish() const { return SecondsUntil(model.dynamicModel.finishTimestamp); } ///< the same

private:
    static constexpr int lastMinutes = 120; ///< in seconds: an advert, and some time to spend what it brings

    int SecondsUntil(int64_t timestamp) const;

    engine::Injected<ITimeService> _timeService;
};

} // namespace game
