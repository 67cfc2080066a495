#pragma once

#include <algorithm>

#include "engine/base/random.h"
#include "engine/machine/action.h"
#include "game/people/people_system.h"
#include "game/station/zones_system.h"

namespace game {

class CriminalController;

/// What a machine does with a person: the one whose machine it is, if it says nothing else. Nothing happens once they are
/// gone, and the action finishes.
template <class Person = PeopleQuillanController>
class PersonAction : public engine::Action {
public:
    using Subject = Person;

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
    /// To be called at an animation's end: sends the event, if there is one.
    PeopleAnimationSubController::Listener Telling(engine::MachineEvent event) {
        if (!event) return {};
        return [visit = ThisVisit(), event] { visit.Send(event); };
    }

private:
    engine::In<int> _peopleId;
    engine::Injected<PeopleSystem> _peopleSystem;
};

/// One that looks for zones and for places in them.
class PlaceAction : public PersonAction<> {
protected:
    /// Null if there is none.
    ZoneQuillanController* FindZone(std::string_view zoneId) const { return zonesSystem->Find(zoneId); }
    /// Null if there is none; an error in the log if it is the zone that lacks it.
    SlotController* FindSlot(const std::string& zoneId, int slotId) const;
    /// Calls it with everything built of this type that stands in the zone.
    template <class F>
    void ForChildZones(const std::string& parentZoneId, const std::string& childType, F&& visit) const {
        const ZoneQuillanController* parent = FindZone(parentZoneId);
        if (!parent) return;
        for (ZoneQuillanController* child : parent->hierarchy.Children())
            if (child->ZoneType() == childType && child->IsBuilt()) visit(*child);
    }
    static bool IsOneOf(const ZoneQuillanController& zone, const std::vector<std::string>& zoneTypes) {
        return std::ranges::find(zoneTypes, zone.ZoneType()) != zoneTypes.end();
    }

    engine::Injected<ZonesSystem> zonesSystem;
};

/// Chooses one of those that are offered: the first, or any. It keeps no list, as people look for something all the time.
template <class T>
class Choice {
public:
    explicit Choice(bool isRandom) : _isRandom(isRandom) {}

    void Offer(T& candidate) {
        ++_count;
        if (!_chosen || (_isRandom && engine::Random::The().Int(0, _count) == 0)) _chosen = &candidate;
    }
    /// Null if nothing was offered.
    T* Chosen() const { return _chosen; }

private:
    const bool _isRandom;
    int _count = 0;
    T* _chosen = nullptr;
};

} // namespace game
