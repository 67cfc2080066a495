#include "game/money/money_balance.h"
#include "people/criminal.h"
#include "people/verbs/person_action.h"

/// What prisoners do with their time.
namespace game {
namespace {

using engine::ActionType;
using engine::MachineEvent;
using engine::Parameters;

/// A sentence that begins or ends changes what the station earns.
template <void (CriminalSentenceSubController::*Change)()>
struct ChangeSentence final : PersonAction<CriminalController> {
    engine::Injected<MoneyBalanceCalculatorService> moneyBalanceService;
    void OnEnterInternal(CriminalController& criminal) override {
        (criminal.sentence.*Change)();
        moneyBalanceService->CalculateMoneyBalance();
    }
};

struct CriminalFreeCellAction final : PersonAction<CriminalController> {
    void OnEnterInternal(CriminalController& criminal) override { criminal.sentence.FreeCell(); }
};

constexpr char onFinished[] = "onFinishedEvent", onNotFinished[] = "onNotFinishedEvent";
constexpr char onYes[] = "onYesEvent", onNo[] = "onNoEvent";

template <bool (*IsSo)(const CriminalController&), const auto& yesName, const auto& noName>
struct Question final : PersonAction<CriminalController> {
    MachineEvent yes, no;

    void List(Parameters& p) override {
        PersonAction::List(p);
        p(yesName, yes)(noName, no);
    }
    void OnEnterInternal(CriminalController& criminal) override { Send(IsSo(criminal) ? yes : no); }
};
bool HasFinished(const CriminalController& criminal) {
    return criminal.sentence.HasFinished();
}
bool IsSelected(const CriminalController& criminal) {
    return criminal.SelectedForInterrogatory;
}

const ActionType* const actions[] = {
    &ActionType::Of<ChangeSentence<&CriminalSentenceSubController::StartSentence>>("CriminalStartSentence"),
    &ActionType::Of<ChangeSentence<&CriminalSentenceSubController::FinishSentence>>("CriminalFinishSentence"),
    &ActionType::Of<CriminalFreeCellAction>("CriminalFreeCellAction"),
    &ActionType::Of<Question<HasFinished, onFinished, onNotFinished>>("CriminalHasFinishedSentence"),
    &ActionType::Of<Question<IsSelected, onYes, onNo>>("CriminalIsSelectedForInterrogatory"),
};

} // namespace
} // namespace game
