#pragma once

#include "framework/assets/bundles.h"

namespace game {

class GameStaticModel;
struct CoreServerSettings;

/// Fetches bundles from the game server's files, once: they are kept on the device under their hash. A bundle is a JSON
/// object of files, by their paths below data/. One with another hash or checksum than the game data say isn't opened.
///
/// A scene that installs it has all bundles of the game data: they come while it begins, and the preferences note which
/// assets each holds.
class DownloadedBundles final : public engine::Object, public IBundleSource, public engine::Initializable {
public:
    void Initialize() override { FetchAll().Detach(); }
    std::unique_ptr<IBundleRequest> Request(const std::string& url, const Hash128& hash, uint32_t crc) override;

    static Hash128 HashOf(std::string_view bundle);
    static uint32_t CrcOf(std::string_view bundle); ///< CRC-32; 0 in the game data: it isn't looked at

private:
    engine::Flow<> FetchAll();

    engine::Injected<CoreServerSettings> _settings;
    engine::Injected<GameStaticModel> _gameData;
};

} // namespace game
