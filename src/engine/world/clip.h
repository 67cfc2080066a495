#pragma once

#include <glm/common.hpp>
#include <glm/vec3.hpp>
#include <memory>
#include <string>
#include <vector>

namespace engine {

/// How a part stands against its model at rest. Angles in degrees: first about z, then x, then y.
struct PartPose {
    glm::vec3 turn{0};
    glm::vec3 shift{0};
    glm::vec3 size{1};
};

/// A movement, from data/models/clips/NAME.txt:
///
///     length 2                                  # seconds
///     loop
///     even                                      # without easing in and out, for what turns round and round
///     turn head  0 0 0 0   1 0 22 0   2 0 0 0   # a part, then times with angles; also shift and size
struct Clip {
    struct Key {
        float time;
        glm::vec3 value;
        float rate; ///< 1 / the time to the next key
    };
    struct Track {
        std::string part;
        glm::vec3 PartPose::* what;
        std::vector<Key> keys;
        int line;

        glm::vec3 At(float time, bool even) const {
            const Key* key = keys.data();
            const Key* last = key + keys.size() - 1;
            while (key != last && key[1].time < time) ++key;
            if (key == last || time <= key->time) return key->value;
            float share = (time - key->time) * key->rate;
            if (!even) share *= share * (3 - 2 * share);
            return key->value + (key[1].value - key->value) * share;
        }
    };

    std::string name;
    float length = 1;
    bool loops = false;
    bool even = false;
    std::vector<Track> tracks;

    /// Reads a clip once. One that can't be used is reported and moves nothing.
    static std::shared_ptr<const Clip> Get(const std::string& name);
    static void ForgetAll();
};

} // namespace engine
