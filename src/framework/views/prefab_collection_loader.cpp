#include "framework/views/prefab_collection_loader.h"

#include "engine/base/log.h"

namespace game {

PrefabCollectionLoader::PrefabCollectionLoader(std::string folderPath, std::string prefix,
                                               engine::SceneObject& containerInScene)
    : _folderPath(std::move(folderPath)), _prefix(std::move(prefix)), _container(containerInScene) {
    if (!_folderPath.empty() && !_folderPath.ends_with('/')) _folderPath += '/';
    for (const auto& child : containerInScene.Children()) {
        if (child->Name().find(_prefix) == std::string::npos) continue;
        _instance = *child;
        break;
    }
}

std::string PrefabCollectionLoader::NameOf(std::string_view suffix) const {
    return fmt::format("{}{}{}", _prefix, _prefix.ends_with('_') ? "" : "_", suffix);
}

engine::SceneObject* PrefabCollectionLoader::Load(std::string_view suffix) {
    const std::string name = NameOf(suffix);
    if (IsShown(name)) return _instance.Get();
    Unload();
    return Instantiate(name);
}

engine::Flow<engine::Ref<engine::SceneObject>> PrefabCollectionLoader::LoadAsync(std::string suffix) {
    const std::string name = NameOf(suffix);
    if (!IsShown(name)) {
        Unload();
        const int request = _request;
        co_await engine::NextFrame();
        if (request == _request && _container) Instantiate(name);
    }
    co_return _instance;
}

engine::SceneObject* PrefabCollectionLoader::Instantiate(const std::string& name) {
    const std::string path = _folderPath + name;
    const auto found = engine::Template::Get("templates/" + path);
    if (!found) {
        engine::log::Error("No prefab found at path {}", path);
        return nullptr;
    }
    engine::SceneObject& made = found->Create(*_container);
    made.SetPosition({0, 0, 0});
    made.SetRotation({1, 0, 0, 0});
    made.SetName(name);
    _instance = made;
    return &made;
}

void PrefabCollectionLoader::Unload() {
    ++_request;
    if (_instance) _instance->Destroy();
    _instance = nullptr;
}

} // namespace game
