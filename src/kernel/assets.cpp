#include "kernel/assets.h"

#include <filesystem>

#include "engine/base/files.h"
#include "engine/inject/installer.h"
#include "engine/preferences.h"
#include "kernel/text/words.h"

namespace game {

const engine::Installer installer("DIBundleInstaller", [](engine::Container& container) {
    container.Bind<CustomAtlasSettings>().To<CustomAtlasSettings>();
    container.Bind<SpriteAtlas>().To<SpriteAtlas>();
    container.Bind<IAssetProvider>().To<AssetManager>().AtOnce();
});

void AssetManager::OnMade() {
    _bus->Subscribe(engine::On<&AssetManager::OnExitScene>(*this));
    for (const std::string& atlas : _settings->Atlases.BuildAtlases)
        for (const char* ending : {".svg", ".png"})
            for (const std::string& path : engine::DataFiles("sprites/" + atlas, ending)) AddFile(path);
    for (const std::string& atlas : _settings->Atlases.BundleAtlasesNames) FromBundle(ToLower(atlas), false);
}

void AssetManager::AddFile(const std::string& path) {
    const auto sprite = std::filesystem::path(path).lexically_relative("sprites").replace_extension();
    _files.emplace(sprite.stem().string(), sprite.string());
    _files.emplace(ToLower(sprite.stem().string()), sprite.string());
}

engine::Sprite AssetManager::ProvideResourceByName(std::string_view name, bool closeBundle, CleanType cleanType) {
    const std::string key = ToLower(name);
    if (const engine::Sprite sprite = FromBundle(key, closeBundle)) {
        if (cleanType == CleanType::ON_EXIT_SCENE) _toCleanOnExitScene.insert(key);
        return sprite;
    }
    if (const engine::Sprite sprite = FromFiles(name)) return sprite;
    for (const auto& data : _atlas->spritesData)
        if (ToLower(data.name) == key) return data.sprite;
    return engine::Sprite(name);
}

engine::Sprite AssetManager::FromFiles(std::string_view name) const {
    name = name.substr(name.rfind('/') + 1);
    const std::string small = ToLower(name);
    // Some paths put "icon_" before a name that its file doesn't have.
    for (const std::string_view file :
         {name, std::string_view(small), std::string_view(small).substr(small.starts_with("icon_") ? 5 : 0)})
        if (const auto found = _files.find(file); found != _files.end()) return engine::Sprite::Find(found->second);
    return {};
}

engine::Sprite AssetManager::FromBundle(const std::string& key, bool closeBundle) {
    if (!_bundles) return {};
    const std::string id = engine::Preferences::The().GetString(key);
    if (const auto opened = _openedBundles.find(id); opened != _openedBundles.end()) {
        ++opened->second.assetsCount;
        return opened->second.bundle->Load(key);
    }
    const BundleModel* model = id.empty() ? nullptr : _gameModel->GetBundleModel(id);
    auto bundle = model ? _bundles->Open(*model) : nullptr;
    const engine::Sprite sprite = bundle ? bundle->Load(key) : engine::Sprite();
    if (sprite && !closeBundle) _openedBundles[id] = {std::move(bundle), 1};
    return sprite;
}

bool AssetManager::UnloadResource(std::string_view name) {
    std::string key = ToLower(name);
    key.resize(std::min(key.size(), key.find("(clone)")));
    const auto opened = _openedBundles.find(engine::Preferences::The().GetString(key));
    if (opened == _openedBundles.end()) return false;
    if (--opened->second.assetsCount <= 0) _openedBundles.erase(opened);
    return true;
}

void AssetManager::OnExitScene(const ExitSceneEvent&) {
    for (const std::string& key : std::exchange(_toCleanOnExitScene, {})) UnloadResource(key);
}

void AssetManager::Dispose() {
    _bus->UnSubscribe(engine::On<&AssetManager::OnExitScene>(*this));
    _openedBundles.clear();
}

} // namespace game
