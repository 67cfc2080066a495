#pragma once

#include "engine/scene/template.h"

/// Pools keep scene objects between uses, so that a busy moment makes nothing anew. The first free one comes first, in
/// the order in which the pool got to know them.
namespace game {

/// Something that hands out components and takes them back.
template <class T>
class IPool {
public:
    virtual ~IPool() = default;
    /// Active; the caller places it. Grows the pool if all are in use.
    virtual T& Spawn() = 0;
    /// Switched off and back below the pool's container. One that the pool doesn't know is ignored.
    virtual void Despawn(const T& element) = 0;
};

/// The game's pool: components of one template's copies below one container.
template <class T>
class InternalPool final : public engine::Object, public IPool<T> {
public:
    /// Takes over what already stands below the container, and makes more up to the initial size.
    InternalPool(engine::TemplateName prefab, engine::SceneObject& container, size_t initialSize)
        : _prefab(std::move(prefab)), _container(container) {
        for (T* found : container.AllBelow<T>(engine::Include::Inactive)) Register(*found);
        while (Size() < initialSize) Expand();
    }
    ~InternalPool() override { Dispose(); }

    T& Spawn() override {
        PooledObject& entry = Free();
        T& element = *entry.sceneObject; // waking, it may make the list grow
        entry.isUsed = true;
        element.Host().SetActive(true);
        return element;
    }
    void Despawn(const T& element) override {
        if (!Find(element)) return;
        engine::SceneObject& object = element.Host();
        object.SetActive(false); // still marked as used: what this sets off may spawn one
        object.SetParent(*_container);
        if (PooledObject* entry = Find(element)) entry->isUsed = object.IsBeingDestroyed();
    }
    /// Destroys all of its objects.
    void Dispose() {
        for (PooledObject& entry : std::exchange(_pooledObjects, {}))
            if (entry.sceneObject) entry.sceneObject->Host().Destroy();
    }
    size_t Size() const { return _pooledObjects.size(); }

private:
    struct PooledObject {
        engine::Ref<T> sceneObject;
        bool isUsed = false;
    };

    PooledObject* Find(const T& element) {
        for (PooledObject& entry : _pooledObjects)
            if (entry.sceneObject == &element) return &entry;
        return nullptr;
    }
    PooledObject& Free() {
        for (PooledObject& entry : _pooledObjects) {
            if (entry.isUsed) continue;
            if (entry.sceneObject) return entry;
            entry.isUsed = true; // destroyed behind the pool's back: it is never free again
            break;
        }
        return Expand();
    }
    PooledObject& Expand() { return Register(_prefab.CreateInactive<T>(*_container)); }
    PooledObject& Register(T& element) {
        element.Host().SetActive(false);
        return _pooledObjects.emplace_back(element);
    }

    engine::TemplateName _prefab;
    engine::Ref<engine::SceneObject> _container;
    std::vector<PooledObject> _pooledObjects;
};

/// Whole scene objects, parked somewhere while they are free. A scene may list some that stand there already.
class ObjectPool : public engine::Component {
public:
    struct PoolElement {
        engine::Ref<engine::SceneObject> sceneObject;
        bool isUsed = false;
        void List(engine::Fields& f) { f("sceneObject", sceneObject); }
    };

    glm::vec3 pooledPosition{0};
    int initialElements = 0;
    bool reparentOnFree = true;
    engine::Ref<engine::SceneObject> pooledParent; ///< has to be set
    engine::TemplateName prefab;
    std::vector<PoolElement> pooledElements;

    void List(engine::Fields& f) override;

    /// Parks what is listed and grows to the initial number; only the first call does anything.
    void Initialize();
    /// An active object; grows the pool if all are in use.
    engine::SceneObject& Provide();
    /// The same for a component of it. A template without one is an error, and takes nothing from the pool.
    template <class T>
    T& ProvideWith() {
        T& component = NextFree().sceneObject->Need<T>();
        Provide();
        return component;
    }
    /// False if the pool doesn't hold it.
    bool Free(engine::SceneObject& object);
    void FreeAll();
    engine::SceneObject& Expand();
    void Expand(int amount);
    /// Takes over an object and parks it.
    void Register(engine::SceneObject& object);
    /// Destroys an object of the pool; false if it doesn't hold it.
    bool Unregister(engine::SceneObject& object);
    /// Null if there is none.
    PoolElement* Find(const engine::SceneObject& object);
    PoolElement* FindFree();
    /// Destroys all of its objects.
    void Dispose();

protected:
    /// Puts an object where free ones are.
    void Place(engine::SceneObject& object) const;
    void ForgetDestroyed();

private:
    void Park(engine::SceneObject& object) const;
    PoolElement& NextFree();

    bool _initialized = false;
};

/// The same for components of one type.
template <class T>
class Pool : public ObjectPool {
public:
    /// What is listed stays as active as it is. Every call begins anew.
    void Initialize() {
        ForgetDestroyed();
        for (PoolElement& element : pooledElements) {
            element.isUsed = false;
            Place(*element.sceneObject);
        }
        Expand(initialElements - static_cast<int>(pooledElements.size()));
    }
    T& Provide() { return ProvideWith<T>(); }
    bool Free(const T& element) { return ObjectPool::Free(element.Host()); }
    void Register(const T& element) { ObjectPool::Register(element.Host()); }
    bool Unregister(const T& element) { return ObjectPool::Unregister(element.Host()); }

private:
    void OnAwake() override { Initialize(); }
};

} // namespace game
