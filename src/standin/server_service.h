#pragma once

#include "engine/inject/container.h"
#include "standin/game_server.h"

namespace game {
struct CoreServerSettings;
}

namespace game::standin {

/// Lets this program answer at the game server's address, unless `secrets.json` names another server.
class ServerService final : public engine::Object, public engine::Initializable, public engine::Disposable {
public:
    void Initialize() override;
    void Dispose() override;
    /// Made when somebody asks it for the first time.
    GameServer& Server();
    const KitHalf* kit = nullptr; ///< if the server is for the kit, too

    static inline std::filesystem::path folder; ///< where it keeps its data; empty: beside the saved game

private:
    engine::Injected<CoreServerSettings> _settings;
    std::string _address;
    std::unique_ptr<GameServer> _server;
};

} // namespace game::standin
