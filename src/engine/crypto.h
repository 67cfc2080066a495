#pragma once

#include <optional>
#include <string>
#include <string_view>

/// Cryptography as the game needs it. Bytes travel in strings.
namespace engine {

/// 32 lower-case hexadecimal digits.
std::string Md5(std::string_view text);
/// 32 bytes.
std::string Sha256(std::string_view text);
/// Two lower-case digits a byte.
std::string ToHex(std::string_view bytes);

/// From the system's source: good for keys, unlike Random.
std::string RandomBytes(size_t count);

/// With padding, in one line.
std::string ToBase64(std::string_view bytes);
/// Nothing if the text is not Base64.
std::optional<std::string> FromBase64(std::string_view text);

/// Enciphers bytes so that any change to them is noticed (AES-256-GCM). The key has 32 bytes. `purpose` isn't hidden,
/// but must be the same again: what was sealed for one purpose doesn't open for another.
std::string Seal(std::string_view bytes, std::string_view key, std::string_view purpose);
/// Nothing if the key or the purpose is another one, or if a single bit has changed.
std::optional<std::string> Unseal(std::string_view sealed, std::string_view key, std::string_view purpose);

} // namespace engine
