#pragma once

#include <optional>
#include <string>
#include <string_view>

/// The ciphers of the server's secret and of saved games. Both formats are fixed by what was written with them before.
/// Bytes travel in strings; the ends are padded as PKCS#7 says, so that the last block is always whole. Only the
/// padding shows that a key is wrong: about one wrong key in 250 passes, and gives random bytes instead of nothing.
namespace game {

/// A key, or more bytes, from a pass phrase (PBKDF2 with HMAC-SHA1, 1000 rounds).
std::string DeriveKey(std::string_view passPhrase, std::string_view salt, size_t size);

/// AES with a key of 32 bytes, in a chain of blocks that begins with `iv` (16 bytes).
std::string EncipherAes(std::string_view bytes, std::string_view key, std::string_view iv);
/// Nothing if the key is another one or bytes are missing.
std::optional<std::string> DecipherAes(std::string_view bytes, std::string_view key, std::string_view iv);

/// Rijndael with blocks of 32 bytes, which AES left out: key and `iv` have 32 bytes, too.
std::string EncipherRijndael(std::string_view bytes, std::string_view key, std::string_view iv);
std::optional<std::string> DecipherRijndael(std::string_view bytes, std::string_view key, std::string_view iv);

/// Texts under a pass phrase, as Base64. The same text gives another one each time, as salt and iv are drawn anew.
namespace StringCipher {
std::string Encrypt(std::string_view plainText, std::string_view passPhrase);
/// Nothing if it wasn't made by Encrypt under this pass phrase.
std::optional<std::string> Decrypt(std::string_view cipherText, std::string_view passPhrase);
} // namespace StringCipher

} // namespace game
