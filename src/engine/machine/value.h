#pragma once

#include <any>
#include <glm/gtc/quaternion.hpp>
#include <glm/vec3.hpp>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace engine {

/// The name of something that happened, which may move a machine to another state. Cheap to copy and to compare.
class MachineEvent {
public:
    /// None: sending it does nothing.
    MachineEvent() = default;
    explicit MachineEvent(std::string_view name);

    explicit operator bool() const { return _name != nullptr; }
    const std::string& Name() const { return *_name; }
    friend bool operator==(MachineEvent, MachineEvent) = default;

private:
    const std::string* _name = nullptr; // the same one for every event of that name
};

/// `2..4` in the text: a number to be drawn anew at each use. A plain number is a range without width.
struct Range {
    float low = 0;
    float high = 0;
    float Draw() const;
};

/// What machines keep in variables and give to actions, by the types of their text: int, float, bool, string, point,
/// rotation, object, strings and objects, range. An object is a Ref<SceneObject>, the name of one as a text, or
/// something that only those who store and read it know.
using Value =
    std::variant<int, float, bool, std::string, glm::vec3, glm::quat, std::any, std::vector<std::string>, Range>;

/// What the text gives for one parameter of an action: a variable, a constant or an event.
struct Argument {
    int variable = -1;
    Value constant;
    MachineEvent event;
};

} // namespace engine
