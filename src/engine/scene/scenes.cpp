#include "engine/scene/scenes.h"

#include "engine/base/log.h"
#include "engine/scene/template.h"

namespace engine {
namespace {

/// The container of a scene that has one of its own.
struct SceneContext final : Component {
    explicit SceneContext(Container& outer) : container(MakeOwned<Container>(&outer)) {}
    void OnDestroy() override { container->Dispose(); }
    Owned<Container> container;
};

void End(SceneObject& scene) {
    // Services end while all that they hold in the scene still stands.
    if (auto* context = scene.Get<SceneContext>()) context->container->Dispose();
    scene.Destroy();
}

} // namespace

Scenes& Scenes::The() {
    static Scenes& scenes = *new Scenes; // outlives everything that is still in it at the end
    return scenes;
}

Scenes::Scenes() {
    Clear();
}

void Scenes::Clear() {
    if (_root) {
        UnloadAll();
        _root->Destroy();
    }
    _root = MakeOwned<SceneObject>("", &_nothing);
    _root->_active = true;
    _persistent = &_root->AddChild("Persistent");
    ForgetOrder();
}

SceneObject& Scenes::Make(const std::string& name, Container& container) {
    auto scene = MakeOwned<SceneObject>(name, &container);
    return _root->Adopt(std::move(scene));
}

SceneObject& Scenes::Load(const std::string& name, Mode mode, Container& container) {
    if (mode == Mode::Replace) UnloadAll();
    SceneObject& scene = Make(name, container);
    if (mode == Mode::Replace || !_current) _current = &scene;
    const auto file = Template::Get("scenes/" + name);
    if (!file) return scene;
    SceneContext* own = file->HasInstallers() ? &scene.Add<SceneContext>(container) : nullptr;
    if (own) {
        scene.SetHome(*own->container);
        file->Install(*own->container);
    }
    file->CreateAll(scene);
    if (own) own->container->Start();
    return scene;
}

std::shared_ptr<SceneLoading> Scenes::LoadAsync(std::string name, Mode mode, Container& container) {
    auto loading = std::make_shared<SceneLoading>();
    RunLoading(std::move(name), mode, &container, loading).Detach();
    return loading;
}

Flow<> Scenes::RunLoading(std::string name, Mode mode, Ref<Container> container,
                          std::shared_ptr<SceneLoading> loading) {
    co_await NextFrame();
    // Reading and building are two steps, so that a picture comes in between.
    Guarded(name, [&name] { Template::Get("scenes/" + name); });
    loading->progress = 0.5f;
    co_await NextFrame();
    if (container) Guarded(name, [&] { loading->scene = Load(name, mode, *container); });
    loading->progress = 1;
    loading->isDone = true;
}

void Scenes::UnloadAll() {
    const auto& scenes = _root->Children();
    for (size_t i = scenes.size(); i-- > 0;) // one that ends may end others, too
        if (i < scenes.size() && scenes[i].get() != _persistent) End(*scenes[i]);
}

void Scenes::Unload(const std::string& name) {
    if (SceneObject* scene = Find(name)) End(*scene);
}

SceneObject* Scenes::Find(std::string_view name) const {
    for (const auto& scene : _root->Children())
        if (scene->Name() == name && scene.get() != _persistent) return scene.get();
    return nullptr;
}

SceneObject* Scenes::Active() const {
    if (_current) return _current.Get();
    for (const auto& scene : _root->Children())
        if (scene.get() != _persistent) return scene.get();
    return nullptr;
}

void Scenes::Update() {
    if (!_orderKnown) {
        for (Component* component : _order)
            if (component) component->_turn = -1;
        _order.clear();
        _root->Visit(Include::Active, [this](SceneObject& object) {
            for (const auto& component : object._components) {
                if (!component->_active || !component->_updates) continue;
                component->_turn = static_cast<int>(_order.size());
                _order.push_back(component.get());
            }
            return false;
        });
        _orderKnown = true;
    }
    for (size_t i = 0; i < _order.size(); ++i)
        if (_order[i] && _order[i]->_active && _order[i]->_updates) _order[i]->RunUpdate();
}

} // namespace engine
