#pragma once

#include <glm/vec3.hpp>
#include <glm/vec4.hpp>
#include <map>
#include <string>

namespace engine {

/// Numbers that everything drawn may depend on, by name. The game's clock sets "_CyclePosition", the share of the day
/// that has passed: the sun follows it.
class GlobalValues {
public:
    static GlobalValues& The();

    void Set(std::string_view name, const glm::vec4& value);
    void Set(std::string_view name, float value) { Set(name, glm::vec4(value, 0, 0, 0)); }
    /// 0 for a name that nobody set.
    glm::vec4 Get(std::string_view name) const;

    /// A shader that has a uniform of such a name gets the value.
    const std::map<std::string, glm::vec4, std::less<>>& All() const { return _values; }

private:
    std::map<std::string, glm::vec4, std::less<>> _values{{"_CyclePosition", glm::vec4(0.5f, 0, 0, 0)}};
};

/// The light at a time of the day, from data/models/light.txt.
struct Light {
    glm::vec3 sun{1}, sky{1}, ground{1};
    float lamps = 0; ///< how much the lamps are on: 0 by day, 1 at night

    /// 0 and 1 are midnight, 0.5 is noon.
    static Light At(float day);
};

} // namespace engine
