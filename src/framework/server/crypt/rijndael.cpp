#include "framework/server/crypt/rijndael.h"

#include <algorithm>
#include <bit>
#include <stdexcept>

namespace game {
namespace {

using Block = Rijndael::Block;

constexpr size_t rowShifts[] = {0, 1, 3, 4}; // in columns

/// Bytes are polynomials; these are reduced by x^8 + x^4 + x^3 + x + 1.
constexpr uint8_t Twice(uint8_t a) {
    return static_cast<uint8_t>(a << 1 ^ (a & 0x80 ? 0x1b : 0));
}
constexpr uint8_t Times(uint8_t a, uint8_t b) {
    uint8_t product = 0;
    for (; b; b >>= 1, a = Twice(a))
        if (b & 1) product ^= a;
    return product;
}

struct Substitution {
    std::array<uint8_t, 256> there, back;
};
constexpr Substitution substitution = [] {
    Substitution made{};
    uint8_t power = 1, inverse = 1; // every byte but 0 is a power of 3
    do {
        power = Times(power, 3);
        inverse = Times(inverse, 0xf6);
        const auto turned = [&](int bits) { return std::rotl(inverse, bits); };
        made.there[power] = static_cast<uint8_t>(inverse ^ turned(1) ^ turned(2) ^ turned(3) ^ turned(4) ^ 0x63);
    } while (power != 1);
    made.there[0] = 0x63;
    for (size_t i = 0; i < 256; ++i) made.back[made.there[i]] = static_cast<uint8_t>(i);
    return made;
}();

void Substitute(Block& block, const std::array<uint8_t, 256>& table) {
    for (uint8_t& byte : block) byte = table[byte];
}

void Add(Block& block, const Block& key) {
    for (size_t i = 0; i < block.size(); ++i) block[i] ^= key[i];
}

/// `direction` is 1 to encipher and -1 to decipher.
void ShiftRows(Block& block, int direction) {
    const Block from = block;
    for (size_t i = 0; i < block.size(); ++i) {
        const size_t shift = 4 * rowShifts[i % 4];
        block[i] = from[(i + (direction > 0 ? shift : from.size() - shift)) % from.size()];
    }
}

void MixColumns(Block& block, const std::array<uint8_t, 4>& factors) {
    const Block from = block;
    for (size_t i = 0; i < block.size(); ++i) {
        const size_t column = i / 4 * 4;
        block[i] = 0;
        for (size_t row = 0; row < 4; ++row) block[i] ^= Times(from[column + row], factors[(row + 4 - i % 4) % 4]);
    }
}

} // namespace

Rijndael::Rijndael(std::string_view key) {
    if (key.size() != size) throw std::invalid_argument("a key has 32 bytes");
    std::ranges::copy(key, _roundKeys[0].begin());
    uint8_t roundConstant = 1;
    for (size_t round = 1; round <= rounds; ++round, roundConstant = Twice(roundConstant)) {
        const Block& before = _roundKeys[round - 1];
        Block& next = _roundKeys[round];
        for (size_t i = 0; i < size; ++i) {
            uint8_t last = 0; // of the column before this one
            if (i < 4)
                last = substitution.there[before[size - 4 + (i + 1) % 4]] ^ (i == 0 ? roundConstant : 0);
            else
                last = i / 4 == 4 ? substitution.there[next[i - 4]] : next[i - 4];
            next[i] = before[i] ^ last;
        }
    }
}

void Rijndael::Encipher(Block& block) const {
    Add(block, _roundKeys[0]);
    for (size_t round = 1; round <= rounds; ++round) {
        Substitute(block, substitution.there);
        ShiftRows(block, 1);
        if (round < rounds) MixColumns(block, {2, 3, 1, 1});
        Add(block, _roundKeys[round]);
    }
}

void Rijndael::Decipher(Block& block) const {
    for (size_t round = rounds; round > 0; --round) {
        Add(block, _roundKeys[round]);
        if (round < rounds) MixColumns(block, {14, 11, 13, 9});
        ShiftRows(block, -1);
        Substitute(block, substitution.back);
    }
    Add(block, _roundKeys[0]);
}

} // namespace game
