#pragma once

#include <cmath>
#include <utility>

namespace engine {

/// Exponential smoothing, for what slows down as it nears its goal: the share of the remaining way that a frame covers.
/// Thousands ask for it in the same frame, so it is worked out once.
class Smoothing {
public:
    explicit Smoothing(float seconds) : _seconds(seconds) {}

    float Share(float delta) {
        if (std::exchange(_delta, delta) != delta) _share = 1 - std::exp(-delta / _seconds);
        return _share;
    }

private:
    float _seconds, _delta = 0, _share = 0;
};

} // namespace engine
