#pragma once

#include "engine/record/settings.h"
#include "framework/debug.h"

namespace game {

struct SecurityInternalSettings;

/// Where the game server is, and what the game shares with it.
struct CoreServerSettings : engine::Settings<CoreServerSettings> {
    enum class eSelectedServer { local, development, development_remote, production };
    struct Server {
        eSelectedServer server = eSelectedServer::local;
        std::string address; ///< with a "/" at its end
        void List(engine::Fields& f) { f("server", server)("address", address); }
    };

    std::vector<Server> serverList;
    eSelectedServer _selectedServer = eSelectedServer::local;   ///< for developers …
    eSelectedServer _productionServer = eSelectedServer::local; ///< … and for everybody else
    std::string _S3BucketURL; ///< below the server's address, or a whole one, as geoIpURL; with a "/" at its end
    std::string _entryPoint = "index";
    std::string geoIpURL; ///< tells a player's country; empty: nobody is asked
    bool _avoidSocialLinking = false;
    bool isDebugBuild = Debug::isDebugBuild; ///< for developers

    std::string session;       ///< of the last login; empty once it is lost
    bool keepsAnswers = false; ///< the server knows calls by their ids, and does none twice

    /// What a call's command is appended to.
    std::string serverURL() const { return Address() + _entryPoint + ".php/"; }
    /// Game data and saved games lie below it as files.
    std::string S3URL() const { return Whole(_S3BucketURL); }
    std::string GeoIpURL() const { return geoIpURL.empty() ? "" : Whole(geoIpURL); }
    const std::string& EntryPoint() const { return _entryPoint; }
    bool AvoidSocialLinking() const { return isDebugBuild && _avoidSocialLinking; }
    /// The address of the chosen server; the one in the secrets counts before all others.
    std::string Address() const;
    /// Whether no other server is named in the secrets.
    bool IsBuiltIn() const;
    /// What calls are signed with. Empty if it can't be deciphered.
    const std::string& serverHash() const;

    void List(engine::Fields& f);

private:
    std::string Whole(const std::string& address) const;

    engine::Injected<SecurityInternalSettings> _secrets;
    mutable std::string _decryptedServerHash;
};

} // namespace game
