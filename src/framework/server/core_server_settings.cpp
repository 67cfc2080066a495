#include "framework/server/core_server_settings.h"

#include <algorithm>

#include "framework/server/crypt/ciphers.h"
#include "framework/server/crypt/secrets.h"

namespace game {

void CoreServerSettings::List(engine::Fields& f) {
    f("serverList", serverList, engine::Replace)("_selectedServer", _selectedServer);
    f("_productionServer", _productionServer)("_S3BucketURL", _S3BucketURL)("_entryPoint", _entryPoint);
    f("geoIpURL", geoIpURL)("_avoidSocialLinking", _avoidSocialLinking)("isDebugBuild", isDebugBuild);
}

bool CoreServerSettings::IsBuiltIn() const {
    return _secrets->serverAddress.empty();
}

std::string CoreServerSettings::Address() const {
    if (!IsBuiltIn()) return _secrets->serverAddress + (_secrets->serverAddress.ends_with('/') ? "" : "/");
    const auto chosen =
        std::ranges::find(serverList, isDebugBuild ? _selectedServer : _productionServer, &Server::server);
    return chosen == serverList.end() ? "" : chosen->address;
}

std::string CoreServerSettings::Whole(const std::string& address) const {
    return address.find("://") == address.npos ? Address() + address : address;
}

const std::string& CoreServerSettings::serverHash() const {
    if (_decryptedServerHash.empty())
        _decryptedServerHash = StringCipher::Decrypt(_secrets->serverHash, _secrets->KEY).value_or("");
    return _decryptedServerHash;
}

} // namespace game
