#include "framework/server/crypt/ciphers.h"

#include <openssl/evp.h>

#include <algorithm>
#include <memory>
#include <stdexcept>

#include "engine/crypto.h"
#include "framework/server/crypt/rijndael.h"

namespace game {
namespace {

constexpr int derivationIterations = 1000;
constexpr size_t aesBlock = 16;
constexpr size_t stringCipherStart = 2 * Rijndael::size; // behind the salt and the iv

unsigned char* Bytes(std::string& text) {
    return reinterpret_cast<unsigned char*>(text.data());
}
const unsigned char* Bytes(std::string_view text) {
    return reinterpret_cast<const unsigned char*>(text.data());
}

/// `encipher` is 1 or 0. Nothing if the end isn't padded as it should be.
std::optional<std::string> RunAes(int encipher, std::string_view from, std::string_view key, std::string_view iv) {
    if (key.size() != 32 || iv.size() != aesBlock) throw std::invalid_argument("AES wants a key of 32 bytes");
    if (from.size() > INT32_MAX - aesBlock) throw std::length_error("too long for the cipher");
    const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> cipher(EVP_CIPHER_CTX_new(),
                                                                                 &EVP_CIPHER_CTX_free);
    std::string to(from.size() + aesBlock, '\0');
    int size = 0, last = 0;
    const bool good =
        EVP_CipherInit_ex(cipher.get(), EVP_aes_256_cbc(), nullptr, Bytes(key), Bytes(iv), encipher) == 1 &&
        EVP_CipherUpdate(cipher.get(), Bytes(to), &size, Bytes(from), static_cast<int>(from.size())) == 1 &&
        EVP_CipherFinal_ex(cipher.get(), Bytes(to) + size, &last) == 1;
    if (!good) return std::nullopt;
    to.resize(static_cast<size_t>(size + last));
    return to;
}

/// The padding's length, which its every byte tells; 0 if there is none.
size_t PaddingOf(std::string_view bytes) {
    const size_t length = bytes.empty() ? 0 : static_cast<unsigned char>(bytes.back());
    if (length > Rijndael::size || length > bytes.size()) return 0;
    const std::string_view padding = bytes.substr(bytes.size() - length);
    return std::ranges::count(padding, bytes.back()) == static_cast<ptrdiff_t>(length) ? length : 0;
}

Rijndael::Block BlockAt(std::string_view bytes, size_t at = 0) {
    Rijndael::Block block;
    std::ranges::copy(bytes.substr(at, Rijndael::size), block.begin());
    return block;
}

void Mix(Rijndael::Block& block, const Rijndael::Block& with) {
    for (size_t i = 0; i < block.size(); ++i) block[i] ^= with[i];
}

void CheckStart(std::string_view iv) {
    if (iv.size() != Rijndael::size) throw std::invalid_argument("the chain begins with 32 bytes");
}

} // namespace

std::string DeriveKey(std::string_view passPhrase, std::string_view salt, size_t size) {
    std::string key(size, '\0');
    if (PKCS5_PBKDF2_HMAC_SHA1(passPhrase.data(), static_cast<int>(passPhrase.size()), Bytes(salt),
                               static_cast<int>(salt.size()), derivationIterations, static_cast<int>(size),
                               Bytes(key)) != 1)
        throw std::runtime_error("the cryptography library failed");
    return key;
}

std::string EncipherAes(std::string_view bytes, std::string_view key, std::string_view iv) {
    const auto enciphered = RunAes(1, bytes, key, iv);
    if (!enciphered) throw std::runtime_error("the cryptography library failed");
    return *enciphered;
}

std::optional<std::string> DecipherAes(std::string_view bytes, std::string_view key, std::string_view iv) {
    return RunAes(0, bytes, key, iv);
}

std::string EncipherRijndael(std::string_view bytes, std::string_view key, std::string_view iv) {
    CheckStart(iv);
    const Rijndael cipher(key);
    const size_t padding = Rijndael::size - bytes.size() % Rijndael::size;
    std::string text(bytes);
    text.append(padding, static_cast<char>(padding));
    Rijndael::Block before = BlockAt(iv);
    for (size_t at = 0; at < text.size(); at += Rijndael::size) {
        Mix(before, BlockAt(text, at));
        cipher.Encipher(before);
        std::ranges::copy(before, text.begin() + static_cast<ptrdiff_t>(at));
    }
    return text;
}

std::optional<std::string> DecipherRijndael(std::string_view bytes, std::string_view key, std::string_view iv) {
    CheckStart(iv);
    if (bytes.size() % Rijndael::size != 0) return std::nullopt;
    const Rijndael cipher(key);
    std::string text;
    text.reserve(bytes.size());
    Rijndael::Block before = BlockAt(iv);
    for (size_t at = 0; at < bytes.size(); at += Rijndael::size) {
        const Rijndael::Block enciphered = BlockAt(bytes, at);
        Rijndael::Block block = enciphered;
        cipher.Decipher(block);
        Mix(block, before);
        text.append(block.begin(), block.end());
        before = enciphered;
    }
    const size_t padding = PaddingOf(text);
    if (padding == 0) return std::nullopt;
    text.resize(text.size() - padding);
    return text;
}

std::string StringCipher::Encrypt(std::string_view plainText, std::string_view passPhrase) {
    const std::string salt = engine::RandomBytes(Rijndael::size), iv = engine::RandomBytes(Rijndael::size);
    const std::string key = DeriveKey(passPhrase, salt, Rijndael::size);
    return engine::ToBase64(salt + iv + EncipherRijndael(plainText, key, iv));
}

std::optional<std::string> StringCipher::Decrypt(std::string_view cipherText, std::string_view passPhrase) {
    const std::optional<std::string> bytes = engine::FromBase64(cipherText);
    if (!bytes || bytes->size() < stringCipherStart) return std::nullopt;
    const std::string_view all = *bytes;
    const std::string key = DeriveKey(passPhrase, all.substr(0, Rijndael::size), Rijndael::size);
    return DecipherRijndael(all.substr(stringCipherStart), key, all.substr(Rijndael::size, Rijndael::size));
}

} // namespace game
