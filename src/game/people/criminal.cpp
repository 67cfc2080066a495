#include "game/people/criminal.h"

#include "engine/record/enum_names.h"
#include "game/cases/criminal_case.h"
#include "game/clock/time_service.h"
#include "game/money/money_balance.h"
#include "game/people/people_system.h"
#include "game/people/verbs/person_action.h"
#include "game/people/verbs/simple_actions.h"
#include "game/quests/gameplay_statistics.h"
#include "game/station/zone_cells.h"

namespace game {

const auto criminalClass = PeopleClass::Of<CriminalController>(PeopleKind::Criminal);

// The sentence

void CriminalSentenceSubController::AssignCell(ZoneCellController& cell) {
    criminal.SetVariable("CellId", cell.model.id);
    if (Cell() == &cell) return;
    FreeCell();
    _cell = cell;
    cell.Add(criminal);
    const bool isNew = _sentenceRemainingGameTime == 0; // else it was counted before the game was saved
    if (isNew && criminal.criminalType != CriminalCaseType::Unknown)
        statisticsService->OnCriminalCaseFinished(criminal.criminalType);
}

void CriminalSentenceSubController::FreeCell() {
    if (_cell) _cell->Remove(criminal);
    _cell = nullptr;
}

void CriminalSentenceSubController::StartSentence() {
    if (_sentenceRemainingGameTime == 0)
        _sentenceRemainingGameTime = criminal.model.quillanStaticModel.sentenceGameDuration;
    _isSentenced = true;
    _hasFinished = false;
    criminal.SendEvent("SENTENCE_STARTED");
}

void CriminalSentenceSubController::FinishSentence() {
    if (!_isSentenced) return;
    _isSentenced = false;
    _hasFinished = true;
    _sentenceRemainingGameTime = 0;
    FreeCell();
    criminal.SendEvent("SENTENCE_FINISHED");
}

void CriminalSentenceSubController::AdvanceSentenceTime(int unifiedDuration) {
    if (!_isSentenced) return;
    _sentenceRemainingGameTime = TimeService::SubstractDurationToDuration(_sentenceRemainingGameTime, unifiedDuration);
    if (_sentenceRemainingGameTime == 0) FinishSentence();
}

void CriminalSentenceSubController::OnGameMinuteElapsed() {
    if (_cell) AdvanceSentenceTime(TimeService::UNIFIED_MINUTE);
}

// The criminal

double CriminalController::CalculateMoneyLeft() const {
    return model.quillanStaticModel.moneyGenerated * (sentence.SentenceRemainingGameTime() / TimeService::UNIFIED_HOUR);
}

void CriminalController::ArrestFor(CriminalCaseController& criminalCase) {
    CriminalCase.AssignCriminalCase(criminalCase);
    _criminalCase = criminalCase.Save();
}

CriminalSaveModel CriminalController::Save() const {
    const CriminalCaseController* known = CriminalCase.CriminalCase();
    return {model.quillanStaticModel.id, known ? known->Save() : _criminalCase, sentence.SentenceRemainingGameTime()};
}

void CriminalController::Load(const CriminalSaveModel& saveModel) {
    if (saveModel.criminalCase) _criminalCase = *saveModel.criminalCase;
    sentence.Load(saveModel.sentenceRemainingTime);
}

void CriminalController::DisposeInternal() {
    PeopleQuillanController::DisposeInternal();
    sentence.FreeCell();
}

// What machines do with them

namespace {

using CriminalAction = PersonAction<CriminalController>;

/// Something that changes what the cells earn.
template <void (CriminalSentenceSubController::*Do)()>
struct Sentencing final : CriminalAction {
    engine::Injected<MoneyBalanceCalculatorService> moneyBalanceService;
    void OnEnterInternal(CriminalController& criminal) override {
        (criminal.sentence.*Do)();
        moneyBalanceService->CalculateMoneyBalance();
    }
};

bool HasFinishedSentence(const CriminalController& criminal) {
    return criminal.sentence.HasFinished();
}

constexpr char onFinishedEvent[] = "onFinishedEvent", onNotFinishedEvent[] = "onNotFinishedEvent";
constexpr char onYesEvent[] = "onYesEvent", onNoEvent[] = "onNoEvent";
using HasFinished = Question<CriminalAction, HasFinishedSentence, onFinishedEvent, onNotFinishedEvent>;
using IsSelected = Question<CriminalAction, &CriminalController::SelectedForInterrogatory, onYesEvent, onNoEvent>;

const engine::ActionType* const actions[] = {
    &engine::ActionType::Of<Sentencing<&CriminalSentenceSubController::StartSentence>>("CriminalStartSentence"),
    &engine::ActionType::Of<Sentencing<&CriminalSentenceSubController::FinishSentence>>("CriminalFinishSentence"),
    &engine::ActionType::Of<Sentencing<&CriminalSentenceSubController::FreeCell>>("CriminalFreeCellAction"),
    &engine::ActionType::Of<HasFinished>("CriminalHasFinishedSentence"),
    &engine::ActionType::Of<IsSelected>("CriminalIsSelectedForInterrogatory"),
};

} // namespace
} // namespace game
