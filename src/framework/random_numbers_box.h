#pragma once

#include <vector>

#include "engine/base/log.h"
#include "engine/base/random.h"

namespace game {

/// Draws whole numbers from a range, each once before any comes again.
class RandomNumbersBox {
public:
    /// Both ends belong to the range.
    RandomNumbersBox(int initial, int final) : _initial(initial), _final(final) { Reset(); }

    void Reset() {
        _numbers.clear();
        for (int number = _initial; number <= _final; ++number) _numbers.push_back(number);
    }
    int PopRandomNumber() {
        if (_numbers.empty()) Reset();
        const auto drawn = engine::Random::The().Any(_numbers);
        const int number = *drawn;
        _numbers.erase(drawn);
        return number;
    }

private:
    int _initial, _final;
    std::vector<int> _numbers;
};

/// The number at that index; past the end of the list, its last one. The list must not be empty.
inline int GetOrMax(const std::vector<int>& array, size_t index) {
    if (index < array.size()) return array[index];
    engine::log::Warning("GetOrMax: Array index out of bounds.");
    return array.back();
}

} // namespace game
