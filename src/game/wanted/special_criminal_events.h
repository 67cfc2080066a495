#pragma once

#include "engine/flow/flow.h"
#include "game/quests/quests.h"

namespace game {

class GoalSystem;
class LoadingPopupController;
class MoneyBalanceCalculatorService;
class ProgressService;
class QuillanGameStaticModel;
class QuillanUISystem;
class SimplePopupController;
class SpecialCriminalController;
class SpecialCriminalMenuController;
class SpecialCriminalSystem;
class UIFxService;
struct IReviewService;

/// What the player sees, hears and gets when something happens to a wanted criminal.
class SpecialCriminalEventsListener final : public engine::Object, public IQuestEventListener {
public:
    static constexpr const char* ARREST_LABEL = "SPECIAL_CRIMINAL"; ///< of the money

    /// Nothing while the player is shown something else: the criminal is detected another time then.
    void OnSpecialCriminalDetected(SpecialCriminalController& criminal);
    /// Whoever closes the message that tells of somebody is led to their card.
    void OnLastMenuClosed();
    void OnSpecialCriminalQuestClaimStart();
    engine::Flow<> OnSpecialCriminalQuestClaimFinished(engine::Ref<SpecialCriminalController> criminal);
    void OnSpecialCriminalArrestFinished(SpecialCriminalController& criminal);

private:
    void OnQuestGoalCompleted(const QuestController& quest, int goalIndex) override;
    void OnQuestRewarded(const QuestStaticModel& quest) override;
    engine::Flow<> ShowGems(int gems);
    engine::Flow<> EndConnecting();
    engine::Flow<> Present(engine::Ref<SpecialCriminalController> criminal);

    engine::Flow<> _presenting;
    engine::Ref<SpecialCriminalController> _presented; ///< as long as the message is there
    engine::Injected<QuillanGameStaticModel> _gameStaticModel;
    engine::Injected<SpecialCriminalSystem> _specialCriminals;
    engine::Injected<SpecialCriminalMenuController> _menuController;
    engine::Injected<SimplePopupController> _simplePopupController;
    engine::Injected<LoadingPopupController> _loadingPopupController;
    engine::Injected<QuillanUISystem> _uiSystem;
    engine::Injected<UIFxService> _uiFxService;
    engine::Injected<GoalSystem> _goalSystem;
    engine::Injected<ProgressService> _progressService;
    engine::Injected<MoneyBalanceCalculatorService> _moneyBalanceService;
    engine::Injected<IReviewService> _reviewService;
};

} // namespace game
