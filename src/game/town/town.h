#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/scene/scene_object.h"
#include "engine/world/model_view.h"

/// The streets round a station: people with a place for everything they do, and traffic.
namespace game {

class Resident;

/// A place for one person at a time, by the name of the model's point.
struct Spot {
    glm::vec3 position;
    glm::quat rotation;
    std::string clip; ///< what somebody there plays; may be empty
    engine::Ref<Resident> holder;
};

/// So many people of one kind.
struct Folk {
    std::string name; ///< "Passer-by": the objects are called "Passer-by 1" …
    std::string look; ///< models/people/LOOK_01 …
    int looks = 1;    ///< how many of these there are
    int count = 1;
    std::string machine; ///< how they behave, in data/machines
    int last = 0;        ///< which look the one had who came last
    void List(engine::Fields& f) { f("name", name)("look", look)("looks", looks)("count", count)("machine", machine); }
};

/// Knows the places in the streets of the city model on its object, and lets people live there.
class Town final : public engine::Component {
public:
    void List(engine::Fields& f) override { f("folk", folk); }
    std::vector<Folk> folk;

    /// A free spot of this name, drawn by chance. Null if all are taken.
    Spot* FindFree(std::string_view name);
    const std::vector<Resident*>& People() const { return _people; }
    std::vector<const engine::SceneObject*> cars; ///< on the roads

    void OnAwake() override;

private:
    void AddPeople(Folk& kind);
    void Report(engine::Json& people);

    std::map<std::string, std::vector<Spot>, std::less<>> _spots; // never changes once it stands: people keep pointers
    std::vector<Resident*> _people;
};

} // namespace game
