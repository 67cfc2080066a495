#include "kernel/views/controllers.h"

#include "engine/base/log.h"
#include "engine/inject/installer.h"
#include "engine/scene/scenes.h"

namespace game {

const auto genericPooledController = engine::ComponentType::Of<GenericPooledController>("GenericPooledController");
const auto pooledByTypeController = engine::ComponentType::Of<PooledByTypeController>("PooledByTypeController");

const engine::Installer installer("DIControllerInstaller", [](engine::Container& container) {
    container.Bind<PooledByTypeController>().From(&engine::InScene<PooledByTypeController>);
});

void GenericPooledController::Initialize() {
    if (std::exchange(_initialized, true)) return;
    _pool = Host().Get<ObjectPool>();
    _pool->Initialize();
}

void GenericPooledController::Dispose() {
    if (_pool) _pool->Dispose();
    _initialized = false;
}

IUpdatableView* GenericPooledController::Show(IModel* model) {
    Initialize();
    auto* view = _pool->Provide().Get<IUpdatableView>();
    view->UpdateView(model);
    return view;
}

bool GenericPooledController::FreeView(IUpdatableView* view) {
    if (!view) return true;
    engine::SceneObject& object = view->ViewObject();
    view->Clean();
    return _pool && _pool->Free(object);
}

bool GenericPooledController::FreeView(IModel* model) {
    if (!model) return true;
    if (!_pool) return false;
    for (const auto& element : _pool->pooledElements)
        if (auto* view = element.sceneObject->Get<IUpdatableView>(); view && view->BaseModel() == model)
            return FreeView(view);
    return false;
}

void GenericPooledController::FreeAll() {
    Initialize();
    std::vector<IUpdatableView*> views;
    for (const auto& element : _pool->pooledElements)
        if (auto* view = element.isUsed ? element.sceneObject->Get<IUpdatableView>() : nullptr) views.push_back(view);
    for (IUpdatableView* view : views) FreeView(view);
}

void PooledByTypeController::Initialize() {
    if (std::exchange(_initialized, true)) return;
    for (const PoolByTypeNode& node : Pools) node.Pool->Initialize();
}

void PooledByTypeController::Dispose() {
    for (const PoolByTypeNode& node : Pools)
        if (node.Pool) node.Pool->Dispose();
    _initialized = false;
}

GenericPooledController* PooledByTypeController::FindPool(std::string_view type) const {
    for (const PoolByTypeNode& node : Pools)
        if (node.Type == type) return node.Pool.Get();
    engine::log::Warning("Controller {} does not support the type {}", Host().Name(), type);
    return nullptr;
}

IUpdatableView* PooledByTypeController::Show(std::string_view type, IModel* model) {
    GenericPooledController* pool = FindPool(type);
    return pool ? pool->Show(model) : nullptr;
}

bool PooledByTypeController::FreeView(IUpdatableView* view) {
    for (const PoolByTypeNode& node : Pools)
        if (node.Pool->FreeView(view)) return true;
    return false;
}

bool PooledByTypeController::FreeView(IModel* model) {
    for (const PoolByTypeNode& node : Pools)
        if (node.Pool->FreeView(model)) return true;
    return false;
}

void PooledByTypeController::FreeAll() {
    for (const PoolByTypeNode& node : Pools) node.Pool->FreeAll();
}

} // namespace game
