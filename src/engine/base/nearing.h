#pragma once

#include <cmath>
#include <utility>

namespace engine {

/// Exponential smoothing, for what nears its goal ever slower: the share of what is left that it covers in a frame.
/// Thousands ask for it in the same frame, so it is worked out once.
class Nearing {
public:
    explicit Nearing(float seconds) : _seconds(seconds) {}

    float Share(float delta) {
        if (std::exchange(_delta, delta) != delta) _share = 1 - std::exp(-delta / _seconds);
        return _share;
    }

private:
    float _seconds, _delta = 0, _share = 0;
};

} // namespace engine
