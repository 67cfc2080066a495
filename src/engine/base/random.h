#pragma once

#include <cstdint>

namespace engine {

/// The one source of chance. The same seed gives the same game.
class Random {
public:
    static Random& The();

    void Seed(uint64_t seed);
    uint64_t Bits();
    /// From `from` up to, but without, `below`. `from` where there is no room between them.
    int Int(int from, int below);
    /// From `from` up to and with `to`.
    float Float(float from, float to);
    float Float() { return Float(0, 1); }

private:
    uint64_t _state = 0x9E3779B97F4A7C15u;
};

} // namespace engine
