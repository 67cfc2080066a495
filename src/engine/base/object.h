#pragma once

#include <concepts>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

namespace engine {

class Object;

/// Outlives its object for as long as anyone refers to it, so that references can tell.
class Life {
public:
    bool alive = true;

    void Hold() { ++_holders; }
    void Release() {
        if (--_holders == 0) delete this;
    }

private:
    int _holders = 0;
};

/// Base of everything that one owner frees and others refer to: scene objects, components, services, entities.
class Object {
public:
    Object();
    /// A part of a whole, and as long-lived: it counts as destroyed when the whole does.
    explicit Object(Object& whole);
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;
    virtual ~Object();

    /// False from the moment it is destroyed, though its memory lasts until the frame ends.
    bool IsAlive() const { return _life->alive; }

protected:
    /// Called once by the container that made this object, as soon as the object can be found in it. The place for
    /// what needs injected members; a constructor only declares them.
    virtual void OnMade() {}

private:
    friend class Container;
    friend struct Bury;
    template <class T>
    friend class Ref;
    friend class LifeRef;

    Life* _life;
    bool _isPart = false;
};

/// Marks an object as destroyed now and frees it at the end of the frame.
struct Bury {
    void operator()(Object* object) const;
};

/// The one owner of an object. Letting go of it destroys the object.
template <class T>
using Owned = std::unique_ptr<T, Bury>;

template <class T, class... Args>
Owned<T> MakeOwned(Args&&... args) {
    return Owned<T>(new T(std::forward<Args>(args)...));
}

/// Frees what was destroyed since the last call, and all that this destroys in turn, each after its flows. The last
/// step of a frame before it is drawn.
void FreeDestroyed();

/// Whether an object still lives, without knowing its type.
class LifeRef {
public:
    LifeRef() = default;
    LifeRef(const Object* object) : _life(object ? object->_life : nullptr) {
        if (_life) _life->Hold();
    }
    LifeRef(const LifeRef& other) : _life(other._life) {
        if (_life) _life->Hold();
    }
    LifeRef(LifeRef&& other) noexcept : _life(std::exchange(other._life, nullptr)) {}
    LifeRef& operator=(LifeRef other) noexcept {
        std::swap(_life, other._life);
        return *this;
    }
    ~LifeRef() {
        if (_life) _life->Release();
    }

    bool IsSet() const { return _life != nullptr; }
    bool IsAlive() const { return _life && _life->alive; }
    friend bool operator==(const LifeRef&, const LifeRef&) = default;

private:
    Life* _life = nullptr;
};

/// Thrown where a reference is used whose target is none or destroyed.
class MissingObject : public std::runtime_error {
public:
    explicit MissingObject(std::string_view type);
};

/// The readable name of a type, for messages. Files of settings and the enumerations of machines are found by it, too.
template <class T>
constexpr std::string_view TypeName() {
    std::string_view text = __PRETTY_FUNCTION__;
    text.remove_prefix(text.find("T = ") + 4);
    return text.substr(0, text.rfind(']'));
}

namespace detail {
/// An interface is no Object itself, but whatever stands behind it has to be one.
template <class T>
const Object* ObjectOf(T* target) {
    if constexpr (std::is_base_of_v<Object, T>) {
        return target;
    } else {
        const auto* object = dynamic_cast<const Object*>(target);
        if (target && !object) throw std::logic_error("no Object stands behind this " + std::string(TypeName<T>()));
        return object;
    }
}
} // namespace detail

/// Refers to an object that someone else owns, by its class or by an interface. Reads as none once that is destroyed;
/// using it then throws.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* target) : _target(target), _life(detail::ObjectOf(target)) {}
    Ref(T& target) : Ref(&target) {}
    template <class U>
        requires std::convertible_to<U*, T*>
    Ref(const Ref<U>& other) : _target(other.Get()), _life(other._life) {}

    T* Get() const { return _life.IsAlive() ? _target : nullptr; }
    explicit operator bool() const { return _life.IsAlive(); }
    T* operator->() const { return &**this; }
    T& operator*() const {
        if (!_life.IsAlive()) throw MissingObject(TypeName<T>());
        return *_target;
    }

    friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }
    friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }

private:
    template <class U>
    friend class Ref;

    T* _target = nullptr;
    LifeRef _life;
};

} // namespace engine
