#include "game/people/sentence.h"

#include "engine/machine/call.h"
#include "game/clock/time_service.h"
#include "game/money/hourly_balance.h"
#include "game/people/criminal.h"
#include "game/people/people_system.h"
#include "game/quests/gameplay_statistics.h"
#include "game/station/zone_cells.h"

namespace game {

void CriminalSentenceSubController::AssignCell(ZoneCellController& cell) {
    criminal.SetVariable("CellId", cell.model.id);
    if (Cell() == &cell) return;
    FreeCell();
    _cell = cell;
    cell.Add(criminal);
    const bool isNew = _sentenceRemainingGameTime == 0; // else it was counted before the game was saved
    if (isNew && criminal.criminalType != CriminalCaseType::Unknown)
        _statisticsService->OnCriminalCaseFinished(criminal.criminalType);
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

// What machines do with it

namespace {

using engine::ActionType;
using engine::Call;
using Sentence = CriminalSentenceSubController;

/// Something that changes what the cells earn.
template <auto Do>
void ChangeSentence(CriminalController& criminal, MoneyBalanceCalculatorService& moneyBalance) {
    (criminal.sentence.*Do)();
    moneyBalance.CalculateMoneyBalance();
}

const ActionType* const actions[] = {
    &ActionType::Of<Call<ChangeSentence<&Sentence::StartSentence>>>("CriminalStartSentence"),
    &ActionType::Of<Call<ChangeSentence<&Sentence::FinishSentence>>>("CriminalFinishSentence"),
    &ActionType::Of<Call<ChangeSentence<&Sentence::FreeCell>>>("CriminalFreeCellAction"),
    &ActionType::Of<Call<&CriminalController::sentence, &Sentence::HasFinished>>("CriminalHasFinishedSentence"),
    &ActionType::Of<Call<&CriminalController::SelectedForInterrogatory>>("CriminalIsSelectedForInterrogatory"),
};

} // namespace

void PassMinuteOfSentences(const PeopleSystem& people) {
    for (CriminalController* criminal : people.FindAll<CriminalController>()) criminal->sentence.OnGameMinuteElapsed();
}

} // namespace game
