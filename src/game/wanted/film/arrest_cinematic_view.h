#pragma once

#include <map>

#include "engine/scene/scene_object.h"

namespace engine {
class Machine;
}

namespace game {

class CriminalArrestedMenuController;
class PeopleQuillanController;
class PeopleSystem;
class QuillanGameStaticModel;
class SpecialCriminalSystem;

/// The film of an arrest, on the set where it plays. Real people act in it: the culprit, "CRIMINAL", and the officers
/// "QUILLAN_1" and "QUILLAN_2". What they do, and what is seen of it, is told by the machine beside this.
class ArrestCinematicView final : public engine::Component {
public:
    /// False, and there is nothing to play, without such a criminal, the set, a camera or the machine.
    bool Initialize(const std::string& specialCriminalId);
    void Play();
    /// The machine says so.
    bool HasFinished() const;
    /// Everybody leaves, and the officers were only hired for the film.
    void Dispose();

    /// Null if nobody plays that part.
    PeopleQuillanController* GetPeopleQuillanController(std::string_view id) const;
    /// Puts somebody at a point of the set, where they do what that plays. Nothing happens if nobody plays that part.
    void Teleport(std::string_view id, const engine::SceneObject& point);

private:
    struct Actor {
        engine::Ref<PeopleQuillanController> person;
        std::string always; ///< the animation state that they are in for the whole film; empty: none
        std::string plays;  ///< what their last point wanted
    };
    engine::Machine& Fsm() const;
    void AddActor(const std::string& id, PeopleQuillanController* person, const std::string& always = "");

    std::map<std::string, Actor, std::less<>> _peopleDictionary;
    engine::Injected<SpecialCriminalSystem> _specialCriminalSystem;
    engine::Injected<PeopleSystem> _peopleSystem;
    engine::Injected<QuillanGameStaticModel> _gameStaticModel;
    engine::Injected<CriminalArrestedMenuController> _criminalArrestedMenuController;
};

} // namespace game
