#pragma once

#include <array>
#include <cstdint>
#include <string_view>

namespace game {

/// Rijndael as it was published, for blocks and keys of 32 bytes: the size that AES left out.
class Rijndael {
public:
    static constexpr size_t size = 32;       ///< of a block and of the key, in bytes
    using Block = std::array<uint8_t, size>; ///< eight columns of four bytes

    explicit Rijndael(std::string_view key);
    void Encipher(Block& block) const;
    void Decipher(Block& block) const;

private:
    static constexpr size_t rounds = 14;
    std::array<Block, rounds + 1> _roundKeys;
};

} // namespace game
