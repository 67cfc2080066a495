#include "framework/server/crypt/signing.h"

#include "engine/crypto.h"
#include "framework/server/core_server_settings.h"

namespace game {

std::string CallSecuritySigner::Sign(std::string_view text) const {
    return engine::Md5(std::string(text) + _serverSettings->serverHash());
}

bool CallSecuritySigner::Check(std::string_view text, std::string_view signature) const {
    return Sign(text) == signature;
}

std::string CallSecuritySigner::Md5(std::string_view text) const {
    return engine::Md5(text);
}

} // namespace game
