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
    /// One of them; the end if there is none.
    template <class List>
    auto Any(List& list) {
        return list.begin() + Int(0, static_cast<int>(list.size()));
    }

private:
    uint64_t _state = 0x9E3779B97F4A7C15u;
};

} // namespace engine
