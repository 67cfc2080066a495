#pragma once

#include <vector>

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
    void Add(Handler<Args...> handler) { _handlers.push_back(std::move(handler)); }

    /// Removes the first handler equal to this one, if there is any.
    void Remove(const Handler<Args...>& handler) {
        for (auto& other : _handlers) {
            if (!(other == handler)) continue;
            other = {};
            break;
        }
        Tidy();
    }

    void Clear() {
        for (auto& handler : _handlers) handler = {};
        Tidy();
    }

    void Raise(Args... args) {
        struct Raising {
            Event& event;
            explicit Raising(Event& e) : event(e) { ++event._raising; }
            ~Raising() {
                --event._raising;
                event.Tidy();
            }
        } raising(*this);
        const size_t count = _handlers.size();
        for (size_t i = 0; i < count; ++i) {
            const Handler<Args...> handler = _handlers[i]; // the list may move while the handler runs
            handler(args...);
        }
    }

    bool IsEmpty() const {
        for (auto& handler : _handlers)
            if (handler.IsAlive()) return false;
        return true;
    }

private:
    void Tidy() {
        if (_raising == 0) std::erase_if(_handlers, [](const auto& handler) { return !handler.IsAlive(); });
    }

    std::vector<Handler<Args...>> _handlers;
    int _raising = 0;
};

} // namespace engine
