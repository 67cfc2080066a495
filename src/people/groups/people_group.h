#pragma once

#include <vector>

#include "engine/base/object.h"

namespace game {

class CriminalCaseController;
class PeopleQuillanController;

/// A few people who act as one: a squad on its way to an arrest, or a questioning. They join and leave by their own
/// PeopleGroupSubController.
class PeopleGroupController final : public engine::Object {
public:
    explicit PeopleGroupController(int id) : id(id) {}

    const int id; ///< from 1 on, in this run of the game only

    /// In the order in which they joined.
    const std::vector<PeopleQuillanController*>& People() const { return _people; }
    /// Whoever joined first; null once they have left.
    PeopleQuillanController* Leader() const { return _leader; }
    /// All who belong to it have this case. Officers give it back when they leave.
    void SetCriminalCase(CriminalCaseController& criminalCase);

private:
    friend class PeopleGroupSubController;
    void Add(PeopleQuillanController& person);
    void Remove(PeopleQuillanController& person);

    std::vector<PeopleQuillanController*> _people;
    PeopleQuillanController* _leader = nullptr;
    engine::Ref<CriminalCaseController> _criminalCase;
};

} // namespace game
