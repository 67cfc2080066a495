#include "framework/assets/assets.h"

#include <filesystem>

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/inject/installer.h"
#include "engine/preferences.h"
#include "engine/scene/template.h"
#include "framework/assets/bundles.h"
#include "framework/gamedata/game_static_model.h"
#include "framework/text/words.h"

namespace game {

using engine::Sprite;

const engine::Installer installer("DIBundleInstaller", [](engine::Container& container) {
    container.Bind<CustomAtlasSettings>().To<CustomAtlasSettings>();
    container.Bind<Atlas>().To<Atlas>();
    container.Bind<IAssetProvider, IProvideFromAtlas>().To<AssetManager>().AtOnce();
});

namespace {

std::any Found(const Sprite& sprite) {
    return sprite ? std::any(sprite) : std::any();
}

} // namespace

// Atlas

void Atlas::Setup() {
    for (const SpriteData& data : spritesData) _atlasDict.emplace(ToLower(data.name), data.sprite);
}

void Atlas::AddSprite(const std::string& name, const Sprite& sprite) {
    const auto isNamed = [&name](const SpriteData& data) { return data.name == name; };
    if (std::none_of(spritesData.begin(), spritesData.end(), isNamed)) spritesData.push_back({name, sprite});
}

Sprite Atlas::GetSprite(std::string_view name) const {
    const auto found = _atlasDict.find(ToLower(name));
    return found == _atlasDict.end() ? Sprite() : found->second;
}

// The places

std::any AssetProvider::Provide(const AssetRequest& request) {
    std::any found = Look(request);
    return found.has_value() || !_nextProvider ? found : _nextProvider->Provide(request);
}

bool AssetProvider::UnloadResource(std::string_view name) {
    return _nextProvider && _nextProvider->UnloadResource(name);
}

class FromResourcesFolderProvider final : public AssetProvider {
    std::any Look(const AssetRequest& request) override {
        const std::string name(request.name);
        if (request.type == typeid(Sprite)) return Found(Sprite::Find(name));
        const bool isTemplate =
            request.type == typeid(engine::TemplateName) && engine::HasDataFile("templates/" + name + ".txt");
        return isTemplate ? std::any(engine::TemplateName{name}) : std::any();
    }
};

class FromAtlasProvider final : public AssetProvider {
public:
    using AssetProvider::AssetProvider;

private:
    std::any Look(const AssetRequest& request) override {
        return request.type == typeid(Sprite) ? Found(_atlas->GetSprite(request.name)) : std::any();
    }
    engine::Injected<Atlas> _atlas;
};

/// Knows pictures by the names of their files.
class FromTarvoNewAtlasSystemProvider final : public AssetProvider {
public:
    using AssetProvider::AssetProvider;
    void AddAtlas(const std::string& folder) {
        for (const char* ending : {".svg", ".png"}) {
            for (const std::string& path : engine::DataFiles("sprites/" + folder, ending)) {
                const auto sprite = std::filesystem::path(path).lexically_relative("sprites").replace_extension();
                _files.emplace(sprite.stem().string(), sprite.string());
                _files.emplace(ToLower(sprite.stem().string()), sprite.string());
            }
        }
    }

private:
    std::any Look(const AssetRequest& request) override {
        if (request.type != typeid(Sprite)) return {};
        const std::string_view name = request.name.substr(request.name.rfind('/') + 1);
        const std::string small = ToLower(name);
        // Some paths put "icon_" before a name that its file doesn't have.
        for (const std::string_view file :
             {name, std::string_view(small), std::string_view(small).substr(small.starts_with("icon_") ? 5 : 0)})
            if (const auto found = _files.find(file); found != _files.end()) return Found(Sprite::Find(found->second));
        return {};
    }
    std::map<std::string, std::string, std::less<>> _files; // the sprites' names by the names of their files
};

/// The device's preferences tell which bundle holds an asset.
class FromBundleProvider final : public AssetProvider {
public:
    using AssetProvider::AssetProvider;
    void Subscribe() { _bus->Subscribe(engine::On<&FromBundleProvider::OnExitScene>(*this)); }
    void Dispose() override {
        _bus->UnSubscribe(engine::On<&FromBundleProvider::OnExitScene>(*this));
        _openedBundles.clear();
    }
    /// Only a bundle that is called like its asset is given back; others stay open, since their assets are shared.
    bool UnloadResource(std::string_view name) override {
        std::string key = ToLower(name);
        key.resize(std::min(key.size(), key.find("(clone)")));
        const auto opened = _openedBundles.find(key);
        if (opened == _openedBundles.end()) return AssetProvider::UnloadResource(name);
        if (--opened->second.assetsCount <= 0) _openedBundles.erase(opened);
        return true;
    }

private:
    struct BundleData {
        std::unique_ptr<IAssetBundle> bundle;
        int assetsCount = 0; // how many were handed out
    };

    std::any Look(const AssetRequest& request) override {
        if (!_bundles) return {};
        const std::string key = ToLower(request.name);
        std::any found = Load(key, request);
        const bool isHeld = _openedBundles.contains(key);
        if (isHeld && request.cleanType == CleanType::ON_EXIT_SCENE) _toCleanOnExitSceneBundles.push_back(key);
        return found;
    }
    std::any Load(const std::string& key, const AssetRequest& request) {
        const std::string id = engine::Preferences::The().GetString(key);
        if (const auto opened = _openedBundles.find(id); opened != _openedBundles.end()) {
            ++opened->second.assetsCount;
            return opened->second.bundle->Load(request.type, key);
        }
        std::unique_ptr<IAssetBundle> bundle = id.empty() ? nullptr : Open(id);
        std::any found = bundle ? bundle->Load(request.type, key) : std::any();
        if (found.has_value() && request.closeBundle)
            _loaded[id] = bundle->Loaded();
        else if (found.has_value())
            _openedBundles[id] = {std::move(bundle), 1};
        return found;
    }
    std::unique_ptr<IAssetBundle> Open(const std::string& id) {
        const BundleModel* model = _gameModel->GetBundleModel(id);
        if (!model) return nullptr;
        const auto request = _bundles->Request(model->URL(), model->HASH(), model->CRC());
        request->Wait();
        return std::move(request->bundle);
    }
    void OnExitScene(const ExitSceneEvent&) {
        for (const std::string& key : std::exchange(_toCleanOnExitSceneBundles, {})) UnloadResource(key);
    }

    engine::Injected<IMessageBus> _bus;
    engine::Injected<IGameStaticModel> _gameModel;
    engine::MaybeInjected<IBundleSource> _bundles;
    std::map<std::string, BundleData> _openedBundles;
    std::map<std::string, std::shared_ptr<const void>> _loaded; // from bundles that were closed at once
    std::vector<std::string> _toCleanOnExitSceneBundles;        // a name for each time it was taken
};

// AssetManager

AssetManager::AssetManager()
    : _resourcesProvider(engine::MakeOwned<FromResourcesFolderProvider>()),
      _atlasProvider(engine::MakeOwned<FromAtlasProvider>(_resourcesProvider.get())),
      _newSystemAtlasProvider(engine::MakeOwned<FromTarvoNewAtlasSystemProvider>(_atlasProvider.get())),
      _bundleProvider(engine::MakeOwned<FromBundleProvider>(_newSystemAtlasProvider.get())) {}

AssetManager::~AssetManager() = default;

void AssetManager::OnMade() {
    if (HasAtlas()) _atlas->Setup();
    _bundleProvider->Subscribe();
    for (const std::string& atlas : _settings->Atlases.BuildAtlases) _newSystemAtlasProvider->AddAtlas(atlas);
    for (const std::string& atlas : _settings->Atlases.BundleAtlasesNames)
        _bundleProvider->Provide({typeid(Sprite), atlas, false, CleanType::MANUAL});
}

bool AssetManager::HasAtlas() const {
    const bool hasIt = !_atlas->spritesData.empty();
    if (!hasIt) engine::log::Error("#AssetManager# Atlas is not created!");
    return hasIt;
}

std::any AssetManager::Provide(const AssetRequest& request) {
    std::any found = _bundleProvider->Provide(request);
    return found.has_value() || request.type != typeid(Sprite) ? found : Sprite(request.name);
}

bool AssetManager::UnloadResource(std::string_view name) {
    return _bundleProvider->UnloadResource(name);
}

Sprite AssetManager::ProvideSpriteFromAtlasByName(std::string_view name) {
    return HasAtlas() ? _atlasProvider->ProvideResourceByName(name, false, CleanType::MANUAL) : Sprite();
}

void AssetManager::Dispose() {
    _bundleProvider->Dispose();
}

} // namespace game
