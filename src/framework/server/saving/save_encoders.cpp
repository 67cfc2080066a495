#include "framework/server/saving/save_encoders.h"

#include "engine/crypto.h"
#include "framework/server/crypt/ciphers.h"

namespace game {

AESDataEncoder::AESDataEncoder(std::string_view passPhrase, std::string_view salt) {
    const std::string derived = DeriveKey(engine::Sha256(passPhrase), salt, 48);
    _key = derived.substr(0, 32);
    _iv = derived.substr(32);
}

std::string AESDataEncoder::EncodeData(std::string_view text) const {
    return EncipherAes(text, _key, _iv);
}

std::string AESDataEncoder::DecodeData(std::string_view bytes) const {
    std::optional<std::string> text = DecipherAes(bytes, _key, _iv);
    if (!text) throw std::runtime_error("the file can't be deciphered");
    return *std::move(text);
}

} // namespace game
