#pragma once

#include "game/cases/criminal_case_type.h"
#include "game/people/person.h"
#include "game/people/sentence.h"

namespace game {

struct CriminalCaseSaveModel;
struct CriminalSaveModel;

/// Somebody who was arrested.
class CriminalController : public PeopleQuillanController {
public:
    using PeopleQuillanController::PeopleQuillanController;

    CriminalSentenceSubController sentence{*this};
    CriminalCaseType criminalType = CriminalCaseType::Unknown;
    bool SelectedForInterrogatory = false; ///< from then on for good

    /// What they would bring in during the whole hours that they have yet to sit.
    double CalculateMoneyLeft() const;
    /// The case is theirs, and known also when it is closed. Prisoners without one are gone after a load, unless they
    /// were wanted.
    void ArrestFor(CriminalCaseController& criminalCase);
    /// In a cell's record. What they were arrested for is kept, also when the case itself is closed.
    CriminalSaveModel Save() const;
    /// The sentence goes on when their machine starts it.
    void Load(const CriminalSaveModel& saveModel);

protected:
    void DisposeInternal() override;

private:
    std::shared_ptr<const CriminalCaseSaveModel> _criminalCase; // as it was when they were arrested, or saved
};

} // namespace game
