#pragma once

#include "engine/base/live_list.h"
#include "engine/base/object.h"

namespace engine {

/// Calls a method of an object for as long as that lives. Two handlers made from the same object and method are equal,
/// so a listener can be removed with a handler made anew.
template <class... Args>
class Handler {
public:
    using Call = void (*)(void*, Args...);

    Handler() = default;
    Handler(void* object, LifeRef life, Call call) : _object(object), _life(std::move(life)), _call(call) {}

    /// False once its object is destroyed.
    bool IsAlive() const { return _call && (!_life.IsSet() || _life.IsAlive()); }
    void operator()(Args... args) const {
        if (IsAlive()) _call(_object, std::forward<Args>(args)...);
    }
    explicit operator bool() const { return _call != nullptr; }
    friend bool operator==(const Handler& a, const Handler& b) { return a._object == b._object && a._call == b._call; }

private:
    void* _object = nullptr;
    LifeRef _life;
    Call _call = nullptr;
};

namespace detail {
template <auto Method, class C, class... Args>
Handler<Args...> MakeHandler(C& object, void (C::*)(Args...)) {
    LifeRef life;
    if constexpr (std::is_base_of_v<Object, C>) life = LifeRef(&object);
    return {&object, life,
            [](void* target, Args... args) { (static_cast<C*>(target)->*Method)(std::forward<Args>(args)...); }};
}
template <auto Function, class... Args>
Handler<Args...> MakeHandler(void (*)(Args...)) {
    return {nullptr, {}, [](void*, Args... args) { Function(std::forward<Args>(args)...); }};
}
} // namespace detail

/// `On<&Door::Open>(door)` is the handler that opens that door.
template <auto Method, class C>
auto On(C& object) {
    return detail::MakeHandler<Method>(object, Method);
}
template <auto Function>
auto On() {
    return detail::MakeHandler<Function>(Function);
}

/// A list of handlers, called in the order in which they were added. It may change while it is raised: what is removed
/// is not called any more, what is added is called from the next time on.
template <class... Args>
class Event {
public:
    void Add(Handler<Args...> handler) { _handlers.Add(std::move(handler)); }
    /// Removes the first handler equal to this one, if there is any.
    void Remove(const Handler<Args...>& handler) {
        _handlers.RemoveFirst([&](const auto& other) { return other == handler; });
    }
    void Clear() { _handlers.Clear(); }
    void Raise(Args... args) {
        _handlers.Walk([&](const auto& handler) { handler(args...); });
    }
    bool IsEmpty() const { return _handlers.Count() == 0; }

private:
    LiveList<Handler<Args...>> _handlers;
};

} // namespace engine
