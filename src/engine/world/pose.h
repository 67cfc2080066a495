#pragma once

#include <glm/mat4x4.hpp>

#include "engine/base/four.h"
#include "engine/world/model.h"

/// The arithmetic of poses, in a header so that the loops that run it thousands of times a frame can inline it.
namespace engine {

/// The sine of each angle in whole turns, to five digits.
inline Four Sines(const Four& turns) {
    constexpr float roundsToWhole = 12582912;
    const Four turn = turns - ((turns + roundsToWhole) - roundsToWhole);
    const Four x = 0.25f - (turn < 0 ? -turn : turn), square = x * x; // from the top of the wave
    const Four sines = 1 + square * (-19.739208f + square * (64.939396f + square * (-85.450172f + square * 58.9f)));
    return turn < 0 ? -sines : sines;
}

/// Where something stands, as the shader reads it: the upper three rows of its matrix.
struct PlaceRows {
    Four rows[3];

    /// What stands at `inner`, seen from here.
    PlaceRows operator*(const PlaceRows& inner) const {
        PlaceRows place;
        for (int i = 0; i < 3; ++i)
            place.rows[i] = rows[i][0] * inner.rows[0] + rows[i][1] * inner.rows[1] + rows[i][2] * inner.rows[2] +
                            Four{0, 0, 0, rows[i][3]};
        return place;
    }
    /// This place moved by `way`, which is given along its own axes.
    PlaceRows Shifted(const glm::vec3& way) const {
        PlaceRows place = *this;
        for (Four& row : place.rows) row[3] += row[0] * way.x + row[1] * way.y + row[2] * way.z;
        return place;
    }
    glm::vec4* Write(glm::vec4* to) const {
        for (const Four& row : rows) *to++ = {row[0], row[1], row[2], row[3]};
        return to;
    }
};

inline PlaceRows ToRows(const glm::mat4& matrix) {
    PlaceRows place;
    for (int i = 0; i < 3; ++i) place.rows[i] = Four{matrix[0][i], matrix[1][i], matrix[2][i], matrix[3][i]};
    return place;
}
inline glm::mat4 ToMatrix(const PlaceRows& place) {
    glm::mat4 matrix(1);
    for (int column = 0; column < 4; ++column)
        for (int row = 0; row < 3; ++row) matrix[column][row] = place.rows[row][column];
    return matrix;
}

/// How a part stands that is moved like this from `rest`: turned about z, then x, then y.
inline PlaceRows Posed(const glm::vec3& rest, const PartPose& pose) {
    const Four turns = Four{pose.turn.x, pose.turn.y, pose.turn.z, 0} * (1.0f / 360);
    const Four s = Sines(turns), c = Sines(turns + 0.25f);
    const Four z{s[2], c[2], 1, 0}, side{c[2], -s[2], 0, 0};
    const Four up = z * Four{c[0], c[0], -s[0], 0}, front = z * Four{s[0], s[0], c[0], 0};
    const Four size{pose.size.x, pose.size.y, pose.size.z, 0};
    const glm::vec3 at = rest + pose.shift;
    return {{(c[1] * side + s[1] * front) * size + Four{0, 0, 0, at.x}, up * size + Four{0, 0, 0, at.y},
             (c[1] * front - s[1] * side) * size + Four{0, 0, 0, at.z}}};
}

/// The places of all parts of a model that stands at `world`.
inline void PlaceParts(const Model& model, const glm::mat4& world, const PartPose* poses, PlaceRows* places) {
    const PlaceRows whole = ToRows(world);
    for (size_t i = 0; i < model.parts.size(); ++i) {
        const Model::Part& part = model.parts[i];
        const PlaceRows& parent = part.parent < 0 ? whole : places[part.parent];
        const glm::vec3 rest(part.rest[3]);
        if (!part.hangsStraight) // as few do
            places[i] = parent * ToRows(part.rest) * Posed(glm::vec3(0), poses[i]);
        else if (poses[i].turn == glm::vec3(0) && poses[i].size == glm::vec3(1))
            places[i] = parent.Shifted(rest + poses[i].shift); // a tenth of the work
        else
            places[i] = parent * Posed(rest, poses[i]);
    }
}

} // namespace engine
