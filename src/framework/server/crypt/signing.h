#pragma once

#include "engine/inject/container.h"

namespace game {

struct CoreServerSettings;

/// Signs what the game server is sent: an MD5 of the text and the secret that both know.
class CallSecuritySigner final : public engine::Object {
public:
    std::string Sign(std::string_view text) const;
    bool Check(std::string_view text, std::string_view signature) const;
    std::string Md5(std::string_view text) const;

private:
    engine::Injected<CoreServerSettings> _serverSettings;
};
using ISecuritySigner = CallSecuritySigner;

} // namespace game
