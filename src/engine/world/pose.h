#pragma once

#include <glm/mat4x4.hpp>

#include "engine/world/model.h"

/// The arithmetic of poses, in the open for the loops that run it thousands of times a frame.
namespace engine {

/// Sines and cosines of three angles in degrees, to five digits.
inline void SinCos(const glm::vec3& degrees, float (&sines)[3], float (&cosines)[3]) {
    float turns[6];
    for (int i = 0; i < 3; ++i) {
        turns[i] = degrees[i] * (1.0f / 360);
        turns[i + 3] = turns[i] + 0.25f;
    }
    for (float& turn : turns) { // the same for all six, so that the compiler does them side by side
        constexpr float roundsToWhole = 12582912;
        float x = turn - ((turn + roundsToWhole) - roundsToWhole);
        const float folded = (x < 0 ? -0.5f : 0.5f) - x;
        x = x * x > 0.0625f ? folded : x; // the second quarter mirrors the first
        const float square = x * x;
        turn = x * (6.2831853f +
                    square * (-41.341702f + square * (81.605249f + square * (-76.705860f + square * 42.058694f))));
    }
    for (int i = 0; i < 3; ++i) {
        sines[i] = turns[i];
        cosines[i] = turns[i + 3];
    }
}

/// Where a part stands that hangs at this place.
inline glm::mat4 Posed(const glm::mat4& hangs, const PartPose& pose) {
    float s[3], c[3];
    SinCos(pose.turn, s, c);
    const glm::vec3 x =
        glm::vec3(c[1] * c[2] + s[1] * s[0] * s[2], c[0] * s[2], c[1] * s[0] * s[2] - s[1] * c[2]) * pose.size.x;
    const glm::vec3 y =
        glm::vec3(s[1] * s[0] * c[2] - c[1] * s[2], c[0] * c[2], s[1] * s[2] + c[1] * s[0] * c[2]) * pose.size.y;
    const glm::vec3 z = glm::vec3(s[1] * c[0], -s[0], c[1] * c[0]) * pose.size.z;
    return {hangs[0] * x.x + hangs[1] * x.y + hangs[2] * x.z, hangs[0] * y.x + hangs[1] * y.y + hangs[2] * y.z,
            hangs[0] * z.x + hangs[1] * z.y + hangs[2] * z.z,
            hangs[0] * pose.shift.x + hangs[1] * pose.shift.y + hangs[2] * pose.shift.z + hangs[3]};
}

/// The places of all parts of a model that stands at `world`.
inline void PlaceParts(const Model& model, const glm::mat4& world, const PartPose* poses, glm::mat4* places) {
    for (size_t i = 0; i < model.parts.size(); ++i) {
        const Model::Part& part = model.parts[i];
        const glm::mat4& parent = part.parent < 0 ? world : places[part.parent];
        places[i] = Posed(parent * part.rest, poses[i]);
    }
}

/// A place as the shader reads it: the upper three rows.
inline glm::vec4* WriteRows(const glm::mat4& place, glm::vec4* to) {
    for (int row = 0; row < 3; ++row) *to++ = {place[0][row], place[1][row], place[2][row], place[3][row]};
    return to;
}

} // namespace engine
