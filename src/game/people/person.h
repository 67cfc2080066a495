#pragma once

#include "game/people/people_type.h"
#include "game/people/person_parts.h"
#include "game/people/walking/people_navigation.h"

namespace game {

class PeopleView;
class PeopleViewsPoolService;

struct PeopleQuillanModel {
    PeopleQuillanModel(int id, const PeopleQuillanStaticModel& staticModel);

    const int id; ///< from 1 on, in this run of the game only
    const PeopleQuillanStaticModel& quillanStaticModel;
    const PeopleType& type;
};

/// Somebody: a citizen, a criminal, a worker. What they do is told by the machine of their view, which works with these
/// parts. PeopleSystem owns everybody.
class PeopleQuillanController : public engine::Object {
public:
    PeopleQuillanController(int id, const PeopleQuillanStaticModel& staticModel) : model(id, staticModel) {}

    PeopleQuillanModel model;
    PeopleNavigationSubController Navigation{*this};
    PeopleAnimationSubController Animation{*this};
    PeopleSlotsSubController Slots{*this};
    PeopleJobSubController Job{*this};
    PeopleCriminalCaseSubController CriminalCase;
    PeopleGroupSubController Group{*this};

    /// What is seen of them; null while they aren't in the world.
    PeopleView* View() const { return _view.Get(); }
    /// The machine of their view; null without one.
    engine::Machine* Fsm() const;
    /// To their machine; nothing happens without one.
    void SendEvent(std::string_view eventName) const;
    /// A variable of their machine. Nothing happens without one, or if it has none of that type and name.
    template <class T>
    void SetVariable(std::string_view name, const T& value) const {
        if (engine::Machine* machine = Fsm()) machine->Set(name, value);
    }

    /// They stand in the world, and their machine begins.
    void SpawnInWorld();
    /// Their machine forgets its variables, such as the department of staff. View()->Hide() only hides them.
    void DespawnFromWorld();
    /// Everything they hold is free again. PeopleSystem::Remove calls it.
    void Dispose();
    void Tick(float deltaTime);

protected:
    /// Their machine is set up, but doesn't run yet.
    virtual void SpawnInWorldInternal() {}
    virtual void TickInternal(float /*deltaTime*/) {}
    /// Called while they still have everything. An override also calls that of its base.
    virtual void DisposeInternal();

private:
    engine::Ref<PeopleView> _view;
    bool _isDisposed = false;
    engine::Injected<PeopleViewsPoolService> _viewsPool;
};

} // namespace game
