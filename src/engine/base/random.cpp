#include "engine/base/random.h"

namespace engine {

Random& Random::The() {
    static Random random;
    return random;
}

void Random::Seed(uint64_t seed) {
    _state = seed;
    _state = Bits(); // or the next seed would give the same numbers, one later
}

uint64_t Random::Bits() { // splitmix64
    uint64_t z = (_state += 0x9E3779B97F4A7C15u);
    z = (z ^ (z >> 30)) * 0xBF58476D1CE4E5B9u;
    z = (z ^ (z >> 27)) * 0x94D049BB133111EBu;
    return z ^ (z >> 31);
}

int Random::Int(int from, int below) {
    if (below <= from) return from;
    const uint64_t span = static_cast<uint64_t>(static_cast<int64_t>(below) - from);
    return static_cast<int>(from + static_cast<int64_t>(Bits() % span));
}

float Random::Float(float from, float to) {
    constexpr uint32_t top = (1u << 24) - 1;
    return from + (to - from) * (static_cast<float>(Bits() >> 40) / static_cast<float>(top));
}

} // namespace engine
