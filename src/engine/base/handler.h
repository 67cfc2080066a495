#pragma once

#include "engine/base/live_list.h"
#include "engine/base/object.h"

namespace engine {

/// What all handlers have in common: an object and a method of it. They are equal if both are the same.
class AnyHandler {
public:
    /// False once its object is destroyed.
    bool IsAlive() const { return _call && (!_life.IsSet() || _life.IsAlive()); }
    explicit operator bool() const { return _call != nullptr; }
    friend bool operator==(const AnyHandler&, const AnyHandler&) = default;

protected:
    using Function = void (*)(); // of the type that the handler knows

    AnyHandler() = default;
    AnyHandler(void* object, LifeRef life, Function call) : _object(object), _life(std::move(life)), _call(call) {}

    void* _object = nullptr;
    LifeRef _life;
    Function _call = nullptr;
};

/// Calls a method of an object for as long as that lives. Two handlers made from the same object and method are equal,
/// so a listener can be removed with a handler made anew. A listener that is no Object has to be removed before it is
/// destroyed.
template <class... Args>
class Handler : public AnyHandler {
public:
    using Call = void (*)(void*, Args...);

    Handler() = default;
    Handler(void* object, LifeRef life, Call call)
        : AnyHandler(object, std::move(life), reinterpret_cast<Function>(call)) {}
    /// From a handler of this very type that was kept as an AnyHandler.
    explicit Handler(const AnyHandler& kept) : AnyHandler(kept) {}

    void operator()(Args... args) const {
        if (IsAlive()) reinterpret_cast<Call>(_call)(_object, std::forward<Args>(args)...);
    }
};

namespace detail {
template <auto Method, class C, class... Args>
Handler<Args...> MakeHandler(C& object, void (C::*)(Args...)) {
    LifeRef life;
    if constexpr (std::is_polymorphic_v<C>) life = LifeRef(dynamic_cast<const Object*>(&object)); // or an interface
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
        RaiseEach([&](const auto& handler) { handler(args...); });
    }
    /// For arguments that each handler gets anew: `call(handler)` passes them.
    template <class Call>
    void RaiseEach(Call&& call) {
        _handlers.Walk(call);
    }
    bool IsEmpty() const { return _handlers.Count() == 0; }

private:
    LiveList<Handler<Args...>> _handlers;
};

} // namespace engine
