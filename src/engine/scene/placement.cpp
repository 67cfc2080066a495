#include "engine/scene/placement.h"

#include <glm/gtc/matrix_transform.hpp>

namespace engine {

glm::vec3 ReadVector(Line& line) {
    const float x = line.Number("x"), y = line.Number("y");
    return {x, y, line.Number("z")};
}

glm::vec3 ReadTurn(Line& line) {
    const float first = line.Number("an angle");
    const auto second = line.MaybeNumber();
    return second ? glm::vec3(first, *second, line.Number("a third angle")) : glm::vec3(0, first, 0);
}

glm::vec3 ReadSize(Line& line) {
    const float first = line.Number("a size");
    const auto second = line.MaybeNumber();
    return second ? glm::vec3(first, *second, line.Number("a third size")) : glm::vec3(first);
}

glm::mat4 Turned(const glm::vec3& degrees) {
    const glm::vec3 angle = glm::radians(degrees);
    const glm::mat4 aboutY = glm::rotate(glm::mat4(1), angle.y, {0, 1, 0});
    return glm::rotate(glm::rotate(aboutY, angle.x, {1, 0, 0}), angle.z, {0, 0, 1});
}

glm::quat TurnedBy(float degrees) {
    return glm::angleAxis(glm::radians(degrees), glm::vec3(0, 1, 0));
}

} // namespace engine
