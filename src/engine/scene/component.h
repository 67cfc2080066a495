#pragma once

#include <string_view>

#include "engine/inject/container.h"
#include "engine/record/fields.h"

namespace engine {

class SceneObject;

/// What a scene object can do. The callbacks come in this order; an error in one is logged and ends only that one.
///
/// OnMade comes first, as for every object that a container makes: after the members are read, while the object may
/// still be inactive.
class Component : public Object {
public:
    ~Component() override;

    SceneObject& Host() const { return *_host; }
    bool IsEnabled() const { return _enabled; }
    void SetEnabled(bool enabled);
    /// Enabled, on an object that is active with all its parents.
    bool IsActive() const { return _active; }

    /// The members that scenes and templates may set.
    virtual void List(Fields&) {}

    /// Once, when it is active for the first time.
    virtual void OnAwake() {}
    /// Whenever it becomes active.
    virtual void OnEnable() {}
    /// Once, before its first update.
    virtual void OnStart() {}
    /// Every frame while it is active. A component that doesn't override it costs nothing.
    virtual void OnUpdate() { _updates = false; }
    /// Whenever it stops being active, also by being destroyed.
    virtual void OnDisable() {}
    /// Once, in the call that destroys it, if it ever was awake.
    virtual void OnDestroy() {}

protected:
    /// For a component that only needs updates at times.
    void SetUpdating(bool updates);

private:
    friend class ComponentType;
    friend class SceneObject;
    friend class Scenes;

    /// Tells it whether it is active, if it hasn't heard. False if there was nothing to tell.
    bool Refresh();
    /// Tells it that it is destroyed. False if it heard before, or never was awake.
    bool End();
    void TakeTurn();
    void RunUpdate();

    SceneObject* _host = nullptr;
    int _turn = -1; // in the scenes' order of updates; -1: it isn't in it
    bool _enabled = true;
    bool _active = false;
    bool _awake = false;
    bool _started = false;
    bool _updates = true;
};

/// Whether components of a class have anything to do in a frame. One that overrides privately counts, just in case.
template <class T>
inline constexpr bool Updates = !requires {
    requires std::is_same_v<decltype(&T::OnStart), void (Component::*)()>;
    requires std::is_same_v<decltype(&T::OnUpdate), void (Component::*)()>;
};

/// Makes a component known to scene files by its name. Stands once beside the class:
///
///     const auto door = ComponentType::Of<Door>("Door");
class ComponentType {
public:
    template <class T>
    static const ComponentType& Of(const char* name) {
        return Add(name, []() -> Owned<Component> {
            Owned<Component> made = MakeOwned<T>();
            made->_updates = Updates<T>;
            return made;
        });
    }
    /// Null if there is none of that name.
    static const ComponentType* Find(std::string_view name);

    const char* name;
    Owned<Component> (*make)();

    /// As its List names them.
    const std::vector<std::string_view>& Members() const;

private:
    static const ComponentType& Add(const char* name, Owned<Component> (*make)());

    mutable std::vector<std::string_view> _members; // filled at first use
};

} // namespace engine
