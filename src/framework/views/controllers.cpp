#include "framework/views/controllers.h"

#include "engine/base/log.h"
#include "engine/inject/installer.h"
#include "engine/scene/scenes.h"

namespace game {

const auto genericPooledController = engine::ComponentType::Of<GenericPooledController>("GenericPooledController");
const auto pooledByTypeController = engine::ComponentType::Of<PooledByTypeController>("PooledByTypeController");

const engine::Installer installer("DIControllerInstaller", [](engine::Container& container) {
    container.Bind<PooledByTypeController>().From(&engine::InScene<PooledByTypeController>);
});

IUpdatableView* detail::FindView(const ObjectPool& pool, const IModel& model) {
    for (const auto& element : pool.pooledElements) {
        auto* view = element.sceneObject ? element.sceneObject->Get<IUpdatableView>() : nullptr;
        if (view && view->BaseModel() == &model) return view;
    }
    return nullptr;
}

void GenericPooledController::Initialize() {
    if (std::exchange(_initialized, true)) return;
    Pool = Host().Get<ObjectPool>();
    Pool->Initialize();
}

void GenericPooledController::Dispose() {
    if (Pool) Pool->Dispose();
    _initialized = false;
}

IUpdatableView* GenericPooledController::Show(IModel* model) {
    Initialize();
    auto& view = Pool->ProvideWith<IUpdatableView>();
    view.UpdateView(model);
    return &view;
}

bool GenericPooledController::FreeView(IUpdatableView* view) {
    if (!view) return true;
    engine::SceneObject& object = view->ViewObject();
    view->Clean();
    return Pool && Pool->Free(object);
}

bool GenericPooledController::FreeView(IModel* model) {
    if (!model) return true;
    IUpdatableView* view = Pool ? detail::FindView(*Pool, *model) : nullptr;
    return view && FreeView(view);
}

void GenericPooledController::FreeAll() {
    Initialize();
    std::vector<IUpdatableView*> views;
    detail::FindUsed(*Pool, [&views](const engine::SceneObject& object) {
        if (auto* view = object.Get<IUpdatableView>()) views.push_back(view);
        return false;
    });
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
    Initialize();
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
