#include "framework/views/pools.h"

#include <algorithm>

namespace game {

const auto objectPool = engine::ComponentType::Of<ObjectPool>("ObjectPool");

void ObjectPool::List(engine::Fields& f) {
    f("pooledPosition", pooledPosition)("initialElements", initialElements)("reparentOnFree", reparentOnFree);
    f("pooledParent", pooledParent)("prefab", prefab)("pooledElements", pooledElements);
}

void ObjectPool::Initialize() {
    if (std::exchange(_initialized, true)) return;
    ForgetDestroyed();
    for (size_t i = 0; i < pooledElements.size(); ++i) {
        pooledElements[i].isUsed = false;
        Park(*pooledElements[i].sceneObject);
    }
    Expand(initialElements - static_cast<int>(pooledElements.size()));
}

engine::SceneObject& ObjectPool::Provide() {
    PoolElement& element = NextFree();
    engine::SceneObject& object = *element.sceneObject; // waking, it may make the list grow
    element.isUsed = true;
    object.SetActive(true);
    return object;
}

bool ObjectPool::Free(engine::SceneObject& object) {
    if (!Find(object)) return false;
    object.SetActive(false); // still marked as used: what this sets off may ask for a free one
    if (reparentOnFree) Place(object);
    if (PoolElement* element = Find(object)) element->isUsed = object.IsBeingDestroyed();
    return true;
}

void ObjectPool::FreeAll() {
    for (const PoolElement& element : std::vector(pooledElements))
        if (element.sceneObject) Free(*element.sceneObject);
}

engine::SceneObject& ObjectPool::Expand() {
    engine::SceneObject& made = engine::CreateInactive(prefab.name, *pooledParent);
    Register(made);
    return made;
}

void ObjectPool::Expand(int amount) {
    for (; amount > 0; --amount) Expand();
}

void ObjectPool::Register(engine::SceneObject& object) {
    Park(object);
    pooledElements.push_back({object, false});
}

bool ObjectPool::Unregister(engine::SceneObject& object) {
    if (std::erase_if(pooledElements, [&](const PoolElement& held) { return held.sceneObject == &object; }) == 0)
        return false;
    object.Destroy();
    return true;
}

ObjectPool::PoolElement* ObjectPool::Find(const engine::SceneObject& object) {
    for (PoolElement& element : pooledElements)
        if (element.sceneObject == &object) return &element;
    return nullptr;
}

ObjectPool::PoolElement& ObjectPool::NextFree() {
    ForgetDestroyed();
    if (!FindFree()) Expand();
    return *FindFree();
}

ObjectPool::PoolElement* ObjectPool::FindFree() {
    for (PoolElement& element : pooledElements)
        if (!element.isUsed) return &element;
    return nullptr;
}

void ObjectPool::Dispose() {
    for (const PoolElement& element : std::exchange(pooledElements, {}))
        if (element.sceneObject) element.sceneObject->Destroy();
}

void ObjectPool::ForgetDestroyed() {
    std::erase_if(pooledElements, [](const PoolElement& element) { return !element.sceneObject; });
}

void ObjectPool::Park(engine::SceneObject& object) const {
    object.SetActive(false);
    Place(object);
}

void ObjectPool::Place(engine::SceneObject& object) const {
    object.SetParent(*pooledParent);
    object.SetWorldPosition(pooledPosition);
}

} // namespace game
