#include "people/groups/people_group.h"

#include <algorithm>

#include "crime/criminal_case.h"
#include "people/person.h"

namespace game {

void PeopleGroupController::SetCriminalCase(CriminalCaseController& criminalCase) {
    _criminalCase = criminalCase;
    for (PeopleQuillanController* person : _people) person->CriminalCase.AssignCriminalCase(criminalCase);
}

void PeopleGroupController::Add(PeopleQuillanController& person) {
    if (_people.empty()) _leader = &person;
    _people.push_back(&person);
    if (_criminalCase) person.CriminalCase.AssignCriminalCase(*_criminalCase);
}

void PeopleGroupController::Remove(PeopleQuillanController& person) {
    if (_leader == &person) _leader = nullptr;
    std::erase(_people, &person);
    // The arrested are still asked what they did.
    if (KindOf(person.model.peopleType) != PeopleKind::Criminal) person.CriminalCase.FreeCriminalCase();
}

} // namespace game
