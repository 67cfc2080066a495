#pragma once

#include <glm/gtc/quaternion.hpp>
#include <glm/mat4x4.hpp>
#include <glm/vec3.hpp>
#include <string>
#include <vector>

#include "engine/scene/component.h"

namespace engine {

class Rect;

enum class Include { Active, Inactive };

/// A thing in a scene: a place, a name, components that say what it does, and children. Its parent owns it.
class SceneObject final : public Object {
public:
    SceneObject(std::string name, Container* container);

    // Who it is

    const std::string& Name() const { return _name; }
    void SetName(std::string name) { _name = std::move(name); }
    std::string tag;
    std::string layer;
    /// The names from the scene down to here, with slashes between.
    std::string Path() const;

    bool IsActiveSelf() const { return _activeSelf; }
    /// Active with all its parents.
    bool IsActive() const { return _active; }
    void SetActive(bool active);
    /// Out of sight: it keeps its place among its like, but isn't active. Lists do this with their rows.
    bool IsAsleep() const { return _asleep; }
    void SetAsleep(bool asleep);

    /// Destroys it with its whole subtree, in this call. Memory lasts until the frame ends, so a thing may destroy
    /// itself.
    void Destroy();
    /// True while it or something above it is taken down, for what is told to stop then.
    bool IsBeingDestroyed() const;

    // Family

    SceneObject* Parent() const { return _parent; }
    const std::vector<Owned<SceneObject>>& Children() const { return _children; }
    SceneObject& AddChild(std::string name);
    /// Takes in a tree that stands by itself and wakes it.
    SceneObject& Adopt(Owned<SceneObject> child);
    enum class Keep { Local, World };
    /// Moves it below another parent, as the last child. What is being destroyed stays where it is.
    void SetParent(SceneObject& parent, Keep place = Keep::World);
    size_t SiblingIndex() const;
    void SetSiblingIndex(size_t index);
    bool IsBelow(const SceneObject& other) const;

    // Components

    /// Adds a component, made in this object's container.
    template <class T, class... Args>
    T& Add(Args&&... args) {
        Container::Scope scope(*_container, TypeName<T>());
        Owned<T> made(new T(std::forward<Args>(args)...));
        T& component = *made;
        component._updates = Updates<T>;
        Attach(std::move(made));
        Wake(component);
        return component;
    }
    const std::vector<Owned<Component>>& Components() const { return _components; }
    void Remove(Component& component);

    template <class T>
    T* Get() const {
        for (const auto& component : _components)
            if (T* found = dynamic_cast<T*>(component.get())) return found;
        return nullptr;
    }
    /// The same for what can't do without it: an error names this object and what it lacks.
    template <class T>
    T& Need() const {
        T* found = Get<T>();
        if (!found) FailFor(TypeName<T>());
        return *found;
    }
    /// The first one on this object or below: parents before children, siblings in order.
    template <class T>
    T* GetBelow(Include which = Include::Active) const {
        T* found = nullptr;
        Visit(which, [&found](SceneObject& object) { return (found = object.Get<T>()) != nullptr; });
        return found;
    }
    template <class T>
    std::vector<T*> AllBelow(Include which = Include::Active) const {
        std::vector<T*> all;
        Visit(which, [&all](SceneObject& object) {
            for (const auto& component : object._components)
                if (T* found = dynamic_cast<T*>(component.get())) all.push_back(found);
            return false;
        });
        return all;
    }
    /// The nearest one on this object or its parents.
    template <class T>
    T* GetAbove() const {
        for (const SceneObject* object = this; object; object = object->_parent)
            if (T* found = object->Get<T>()) return found;
        return nullptr;
    }

    // Searches below this object; itself not included

    /// By name, or by a path of names of which each is a child of the one before.
    SceneObject* Find(std::string_view path, Include which = Include::Active) const;
    SceneObject* FindByTag(std::string_view wanted) const;
    /// Calls the visitor for this object and all below it until that answers true. Tells whether it did. A visitor that
    /// destroys or moves an object misses the next one beside it: gather them first.
    template <class Visitor>
    bool Visit(Include which, Visitor&& visitor) const {
        if (which == Include::Active && !_active) return false;
        if (visitor(const_cast<SceneObject&>(*this))) return true;
        for (size_t i = 0; i < _children.size(); ++i)
            if (_children[i]->Visit(which, visitor)) return true;
        return false;
    }

    // Place. Local is seen from the parent; y is up, +z is the front

    const glm::vec3& Position() const { return _position; }
    const glm::quat& Rotation() const { return _rotation; }
    const glm::vec3& Scale() const { return _scale; }
    void SetPosition(const glm::vec3& position) {
        _position = position;
        MarkMoved();
    }
    void SetRotation(const glm::quat& rotation) {
        _rotation = rotation;
        if (_rect) TellRectOfTurn();
        MarkMoved();
    }
    void SetScale(const glm::vec3& scale) {
        _scale = scale;
        if (_rect) TellRectOfTurn();
        MarkMoved();
    }
    const glm::mat4& World() const {
        if (_moved) UpdateWorld();
        return _world;
    }
    /// Takes position, rotation and scale from a matrix without skew.
    void SetLocal(const glm::mat4& local);
    glm::vec3 WorldPosition() const { return glm::vec3(World()[3]); }
    glm::quat WorldRotation() const;
    void SetWorldPosition(const glm::vec3& position);
    void SetWorldRotation(const glm::quat& rotation);

    /// Things of the interface have their place from this instead; null for all others.
    Rect* GetRect() const { return _rect; }
    void SetRect(Rect* rect) { _rect = rect; }

    /// The container that answers the needs of this object's components.
    Container& Home() const { return *_container; }
    void SetHome(Container& container) { _container = container; }
    bool IsAtHomeIn(const Container& container) const { return _container == &container; }

private:
    friend class Component;
    friend class Scenes;
    friend class Template;

    void Attach(Owned<Component> component);
    void Wake(Component& component);
    bool Refresh();
    void RefreshParts();
    void Die();
    Owned<SceneObject> LetGo(const SceneObject& child);
    void ForgetOrder() const;
    [[noreturn]] void FailFor(std::string_view missing) const;
    void MarkMoved() {
        if (_moved) return;
        _moved = true;
        for (const auto& child : _children) child->MarkMoved();
    }
    void UpdateWorld() const;
    bool HasRoom() const;
    void TellRectOfTurn();
    void TellRectOfFamily();

    std::string _name;
    Ref<Container> _container;
    SceneObject* _parent = nullptr;
    Rect* _rect = nullptr;
    std::vector<Owned<SceneObject>> _children;
    std::vector<Owned<Component>> _components;

    glm::vec3 _position{0};
    glm::quat _rotation{1, 0, 0, 0};
    glm::vec3 _scale{1};
    mutable glm::mat4 _world{1};
    mutable bool _moved = true; // then all its children are, too
    bool _activeSelf = true;
    bool _asleep = false;
    bool _active = false;
    bool _dying = false;
};

} // namespace engine
