#pragma once

#include "engine/canvas/colour.h"
#include "engine/scene/template.h"

/// Small helps with objects and colours.
namespace game::kit::Tools {

/// A copy of a template at that place, turned so: of the world, or as seen from the parent.
engine::SceneObject& Instantiate(const engine::TemplateName& prefab, engine::SceneObject& parent,
                                 const glm::vec3& position, const glm::quat& rotation, bool worldPositionStays = true);
/// A copy in the middle of the current scene.
engine::SceneObject& Instantiate(const engine::TemplateName& prefab);
/// The component of such a copy; null if it has none.
template <class T, class... Place>
T* Instantiate(const engine::TemplateName& prefab, Place&&... place) {
    return Instantiate(prefab, std::forward<Place>(place)...).template Get<T>();
}

/// The first six digits, red, green and blue, without "#"; opaque.
engine::Colour HexToRGB(std::string_view hex);
/// Six digits in capitals.
std::string ColorToHex(const engine::Colour& color);
/// How far red, green and blue are apart, in steps of 1/255.
int Distance(const engine::Colour& a, const engine::Colour& b);
/// How different two colours look (CIE94); 1 is just to be seen.
float ColorDistance(const engine::Colour& a, const engine::Colour& b);
/// What the eye gets of a colour; white has a y of 100.
glm::vec3 RGBToXYZ(const engine::Colour& color);
/// Lightness, and how red and how yellow.
glm::vec3 XYZToCIE_LAB(const glm::vec3& xyz);

} // namespace game::kit::Tools
