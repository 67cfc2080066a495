#pragma once

#include "engine/machine/action.h"
#include "people/people_system.h"

namespace game {

class CriminalController;

/// What a machine does with a person: the one whose machine it is, if it says nothing else. Nothing happens once they are
/// gone, and the action finishes.
template <class Person = PeopleQuillanController>
class PersonAction : public engine::Action {
public:
    void List(engine::Parameters& p) override {
        p(std::is_same_v<Person, CriminalController> ? "criminalId" : "peopleId", _peopleId);
    }
    void OnEnter() final {
        if (Person* person = FindPerson())
            OnEnterInternal(*person);
        else
            Finish();
    }

protected:
    virtual void OnEnterInternal(Person& person) = 0;
    /// Null if there is nobody of that id and class.
    Person* FindPerson() const { return _peopleSystem->Find<Person>(_peopleId); }

private:
    engine::In<int> _peopleId;
    engine::Injected<PeopleSystem> _peopleSystem;
};

} // namespace game
