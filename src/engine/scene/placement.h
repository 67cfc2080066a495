#pragma once

#include <glm/gtc/quaternion.hpp>
#include <glm/mat4x4.hpp>
#include <glm/vec3.hpp>

#include "engine/text/content.h"

/// Places as scenes, templates and models give them. Angles in degrees.
namespace engine {

glm::vec3 ReadVector(Line& line);
/// What follows `turn`: one angle about the vertical, or one about each axis.
glm::vec3 ReadTurn(Line& line);
/// What follows `size`: one for all axes, or one for each.
glm::vec3 ReadSize(Line& line);

/// The rotation that three angles mean: first about z, then x, then y.
glm::mat4 Turned(const glm::vec3& degrees);
/// The one about the vertical.
glm::quat TurnedBy(float degrees);

} // namespace engine
