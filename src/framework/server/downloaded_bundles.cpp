#include "framework/server/downloaded_bundles.h"

#include <fmt/format.h>

#include <set>

#include "engine/base/extra_files.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/canvas/sprite.h"
#include "engine/crypto.h"
#include "engine/inject/installer.h"
#include "engine/preferences.h"
#include "engine/web/web.h"
#include "framework/gamedata/game_static_model.h"
#include "framework/server/core_server_settings.h"
#include "framework/text/words.h"

namespace game {
namespace {

using Files = engine::ExtraDataFiles::Files;

/// Its assets are known by the names of their files.
class Bundle final : public IAssetBundle {
public:
    explicit Bundle(Files files) : _files(std::make_shared<engine::ExtraDataFiles>(std::move(files))) {}

    std::any Load(const std::type_info& type, std::string_view name) override {
        for (const auto& [path, content] : _files->All()) {
            const std::filesystem::path file(path);
            if (ToLower(file.stem().string()) != ToLower(name)) continue;
            const std::string folder = file.begin()->string();
            const std::string asset = file.lexically_relative(folder).replace_extension().generic_string();
            if (type == typeid(engine::TemplateName) && folder == "templates") return engine::TemplateName{asset};
            if (type == typeid(engine::Sprite) && folder == "sprites") return engine::Sprite(asset);
        }
        return {};
    }
    std::vector<std::string> GetAssetNames() const override {
        std::set<std::string> names; // a template and its picture may share one
        for (const auto& [path, content] : _files->All()) names.insert(std::filesystem::path(path).stem().string());
        return {names.begin(), names.end()};
    }
    /// All of it, since assets refer to others, and pictures are drawn from their files in each size.
    std::shared_ptr<const void> Loaded() const override { return _files; }

private:
    const std::shared_ptr<const engine::ExtraDataFiles> _files;
};

class Download final : public IBundleRequest {
public:
    Download(const std::string& url, const Hash128& hash, uint32_t crc)
        : _hash(hash),
          _crc(crc),
          _kept(engine::SaveFolder() / "bundles" / fmt::format("{:016x}{:016x}.json", hash[0], hash[1])) {
        const auto kept = engine::ReadFile(_kept);
        if (!kept || !Open(*kept)) _call = engine::Web::The().Get(url);
    }

    bool IsDone() const override {
        const_cast<Download&>(*this).Take();
        return !_call;
    }
    float Progress() const override { return IsDone() ? 1 : 0; }
    /// Frames can't pass within a call, so only what is kept on the device can be waited for.
    void Wait() override {
        if (!IsDone()) error = "it isn't there yet";
    }

private:
    void Take() {
        if (!_call || !_call->IsOver()) return;
        const engine::WebReply reply = _call->Reply();
        _call.reset();
        if (reply.IsNetworkError() || reply.IsHttpError())
            error = reply.IsHttpError() ? fmt::format("HTTP status {}", reply.status) : reply.error;
        else if (Open(reply.body))
            engine::WriteFile(_kept, reply.body);
    }
    bool Open(const std::string& text) {
        error = "it differs from what the game data say";
        if (DownloadedBundles::HashOf(text) != _hash || (_crc && DownloadedBundles::CrcOf(text) != _crc)) return false;
        error = "it isn't a bundle";
        engine::OrderedMap<std::string, std::string> read;
        if (!engine::Guarded("a bundle", [&] { engine::Codec<decltype(read)>::Read(engine::Json::Parse(text), read); }))
            return false;
        Files files;
        for (const auto& [path, content] : read) files[path] = content;
        bundle = std::make_unique<Bundle>(std::move(files));
        error.clear();
        return true;
    }

    const Hash128 _hash;
    const uint32_t _crc;
    const std::filesystem::path _kept;
    std::optional<engine::WebCall> _call; // none when it is over
};

} // namespace

const engine::Installer installer("DownloadedBundlesInstaller", [](engine::Container& container) {
    container.Bind<IBundleSource>().To<DownloadedBundles>();
});

Hash128 DownloadedBundles::HashOf(std::string_view bundle) {
    return BundleModel{.hash = engine::Md5(bundle)}.HASH();
}

uint32_t DownloadedBundles::CrcOf(std::string_view bundle) {
    uint32_t crc = ~0u;
    for (const char byte : bundle) {
        crc ^= static_cast<uint8_t>(byte);
        for (int bit = 0; bit < 8; ++bit) crc = crc >> 1 ^ (crc & 1 ? 0xEDB88320u : 0);
    }
    return ~crc;
}

std::unique_ptr<IBundleRequest> DownloadedBundles::Request(const std::string& url, const Hash128& hash, uint32_t crc) {
    const bool isWhole = url.find("://") != std::string::npos;
    return std::make_unique<Download>(isWhole ? url : _settings->S3URL() + url, hash, crc);
}

engine::Flow<> DownloadedBundles::FetchAll() {
    for (const std::string& id : _gameData->bundles.Keys()) {
        const BundleModel* model = _gameData->bundles.Find(id);
        if (!model) continue; // the tables were emptied meanwhile
        const auto request = Request(model->URL(), model->HASH(), model->CRC());
        co_await engine::Until([&request] { return request->IsDone(); });
        if (!request->bundle) {
            engine::log::Warning("The bundle {} can't be used: {}", id, request->error);
            continue;
        }
        for (const std::string& asset : request->bundle->GetAssetNames())
            engine::Preferences::The().SetString(ToLower(asset), id);
    }
}

} // namespace game
