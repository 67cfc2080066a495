#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/scene/scene_object.h"
#include "engine/world/model_view.h"

/// The first life of a city: people with a place for everything they do, doors that open for them, and traffic.
namespace game {

class Resident;

/// A place for one person at a time: behind a desk, on a chair, in a corner of the hall.
struct Spot {
    std::string name; ///< whose it is, and what it is for there: "desk/Use", "RECEPTION/Vesk", "street/Home"
    glm::vec3 position;
    glm::quat rotation;
    std::string clip;                       ///< what somebody there plays; may be empty
    engine::Ref<engine::SceneObject> thing; ///< the furniture, if it has a look of its own
    int number;                             ///< among the places of its name there, from 1 on
    engine::Ref<Resident> holder;
    engine::Ref<engine::ModelView> file; ///< what lies there, in a cabinet's rack
};

/// So many people of one kind.
struct Folk {
    std::string name; ///< "Detective": the objects are called "Detective 1" …
    std::string look; ///< models/people/LOOK_01 …
    int looks = 1;    ///< how many of these there are; 0: there is but the one, without a number
    int count = 1;
    std::string machine; ///< how they behave, in data/machines
    std::string behind;  ///< the kind of those whom they follow wherever they go
    int last = 0;        ///< which look the one had who came last
    void List(engine::Fields& f) {
        f("name", name)("look", look)("looks", looks)("count", count)("machine", machine)("behind", behind);
    }
};

/// Knows all places of the city model on its object, and lets people live there.
class Town final : public engine::Component {
public:
    void List(engine::Fields& f) override { f("folk", folk)("from", from)("to", to); }
    std::vector<Folk> folk;
    glm::vec2 from{0}, to{0}; ///< the corners of the ground on which people walk

    /// A free spot whose name is among these, divided by blanks; drawn by chance. Null if all are taken.
    Spot* FindFree(std::string_view names);
    /// Places of one name are a line, the first one its head. The foremost to which somebody who has `own`, or none yet,
    /// can go without passing others; null if there is none.
    Spot* FindInLine(std::string_view line, const Spot* own);
    bool IsFirst(const Spot* place, std::string_view line) const;
    /// Somebody puts a file into a cabinet, or takes one out.
    void MoveFile(const engine::SceneObject& cabinet, bool arrives);
    const std::vector<Resident*>& People() const { return _people; }
    std::vector<const engine::SceneObject*> cars; ///< on the roads; people wait until they have passed

    void OnAwake() override;

private:
    void AddSpots(engine::SceneObject& object);
    void AddPeople(Folk& kind);
    void AddDoor(engine::SceneObject& door);
    void AddFiles();
    void Report(engine::Json& people);

    std::vector<Spot> _spots; // never changes once it stands: people keep pointers
    std::map<std::string, std::vector<Spot*>, std::less<>> _named;
    std::vector<Resident*> _people;
};

} // namespace game
