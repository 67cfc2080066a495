#include "game/people/criminal.h"

#include "game/cases/criminal_case.h"
#include "game/clock/time_service.h"
#include "game/people/people_system.h"
#include "game/save/city_records.h"

namespace game {

const auto criminalClass = PeopleClass::Of<CriminalController>(PeopleKind::Criminal);

double CriminalController::CalculateMoneyLeft() const {
    return model.quillanStaticModel.moneyGenerated * (sentence.SentenceRemainingGameTime() / TimeService::UNIFIED_HOUR);
}

void CriminalController::ArrestFor(CriminalCaseController& criminalCase) {
    CriminalCase.AssignCriminalCase(criminalCase);
    _criminalCase = std::make_shared<CriminalCaseSaveModel>(criminalCase.Save());
}

CriminalSaveModel CriminalController::Save() const {
    const CriminalCaseController* known = CriminalCase.CriminalCase();
    CriminalSaveModel saved{model.quillanStaticModel.id, {}, sentence.SentenceRemainingGameTime()};
    if (known) saved.criminalCase = known->Save();
    if (!known && _criminalCase) saved.criminalCase = *_criminalCase;
    return saved;
}

void CriminalController::Load(const CriminalSaveModel& saveModel) {
    if (saveModel.criminalCase) _criminalCase = std::make_shared<CriminalCaseSaveModel>(*saveModel.criminalCase);
    sentence.Load(saveModel.sentenceRemainingTime);
}

void CriminalController::DisposeInternal() {
    PeopleQuillanController::DisposeInternal();
    sentence.FreeCell();
}

} // namespace game
