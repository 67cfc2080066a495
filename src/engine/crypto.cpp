#include "engine/crypto.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <memory>
#include <stdexcept>

namespace engine {
namespace {

constexpr size_t nonceSize = 12, tagSize = 16, keySize = 32;

unsigned char* Bytes(std::string& text) {
    return reinterpret_cast<unsigned char*>(text.data());
}
const unsigned char* Bytes(std::string_view text) {
    return reinterpret_cast<const unsigned char*>(text.data());
}
int Size(std::string_view text) {
    if (text.size() > INT32_MAX) throw std::length_error("too long for the cipher");
    return static_cast<int>(text.size());
}

void Check(bool worked) {
    if (!worked) throw std::runtime_error("the cryptography library failed");
}

std::string Digest(const EVP_MD* kind, std::string_view text) {
    std::string digest(static_cast<size_t>(EVP_MD_get_size(kind)), '\0');
    Check(EVP_Digest(text.data(), text.size(), Bytes(digest), nullptr, kind, nullptr) == 1);
    return digest;
}

struct FreeCipher {
    void operator()(EVP_CIPHER_CTX* cipher) const { EVP_CIPHER_CTX_free(cipher); }
};
using Cipher = std::unique_ptr<EVP_CIPHER_CTX, FreeCipher>;

/// One run of the cipher over everything but its end; `encipher` is 1 or 0.
Cipher Run(int encipher, std::string_view key, std::string_view nonce, std::string_view purpose, std::string_view from,
           unsigned char* to) {
    if (key.size() != keySize) throw std::invalid_argument("a key has 32 bytes");
    Cipher cipher(EVP_CIPHER_CTX_new());
    int size = 0;
    Check(EVP_CipherInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, Bytes(key), Bytes(nonce), encipher) == 1);
    Check(EVP_CipherUpdate(cipher.get(), nullptr, &size, Bytes(purpose), Size(purpose)) == 1);
    Check(EVP_CipherUpdate(cipher.get(), to, &size, Bytes(from), Size(from)) == 1);
    return cipher;
}

} // namespace

std::string Md5(std::string_view text) {
    return ToHex(Digest(EVP_md5(), text));
}
std::string Sha256(std::string_view text) {
    return Digest(EVP_sha256(), text);
}

std::string ToHex(std::string_view bytes) {
    std::string hex;
    hex.reserve(bytes.size() * 2);
    for (const char byte : bytes) {
        hex += "0123456789abcdef"[static_cast<unsigned char>(byte) >> 4];
        hex += "0123456789abcdef"[byte & 15];
    }
    return hex;
}

std::string RandomBytes(size_t count) {
    std::string bytes(count, '\0');
    Check(RAND_bytes(Bytes(bytes), Size(bytes)) == 1);
    return bytes;
}

std::string ToBase64(std::string_view bytes) {
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0'); // the library adds a zero
    text.resize(static_cast<size_t>(EVP_EncodeBlock(Bytes(text), Bytes(bytes), Size(bytes))));
    return text;
}

std::optional<std::string> FromBase64(std::string_view text) {
    if (text.size() % 4 != 0) return std::nullopt;
    const size_t padding = text.ends_with("==") ? 2 : text.ends_with('=') ? 1 : 0;
    if (text.substr(0, text.size() - padding).find('=') != text.npos) return std::nullopt;
    std::string bytes(text.size() / 4 * 3, '\0');
    if (EVP_DecodeBlock(Bytes(bytes), Bytes(text), Size(text)) != static_cast<int>(bytes.size())) return std::nullopt;
    bytes.resize(bytes.size() - padding);
    return bytes;
}

std::string Seal(std::string_view bytes, std::string_view key, std::string_view purpose) {
    std::string sealed = RandomBytes(nonceSize);
    sealed.resize(nonceSize + bytes.size() + tagSize);
    const auto nonce = std::string_view(sealed).substr(0, nonceSize);
    const Cipher cipher = Run(1, key, nonce, purpose, bytes, Bytes(sealed) + nonceSize);
    unsigned char* tag = Bytes(sealed) + nonceSize + bytes.size();
    int size = 0;
    Check(EVP_CipherFinal_ex(cipher.get(), tag, &size) == 1);
    Check(EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, tagSize, tag) == 1);
    return sealed;
}

std::optional<std::string> Unseal(std::string_view sealed, std::string_view key, std::string_view purpose) {
    if (sealed.size() < nonceSize + tagSize) return std::nullopt;
    const auto enciphered = sealed.substr(nonceSize, sealed.size() - nonceSize - tagSize);
    std::string tag(sealed.substr(sealed.size() - tagSize));
    std::string bytes(enciphered.size() + 1, '\0'); // never empty: the library wants a place to write to
    const Cipher cipher = Run(0, key, sealed.substr(0, nonceSize), purpose, enciphered, Bytes(bytes));
    int size = 0;
    Check(EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, tagSize, tag.data()) == 1);
    if (EVP_CipherFinal_ex(cipher.get(), Bytes(bytes) + enciphered.size(), &size) != 1) return std::nullopt;
    bytes.pop_back();
    return bytes;
}

} // namespace engine
