#pragma once

#include <map>
#include <memory>
#include <vector>

#include "engine/base/handler.h"
#include "engine/inject/container.h"

/// The framework's publish/subscribe channel. Events are small records:
///
///     struct MoneyBusEvent : IMessageBusEvent { double money; };
///
///     _bus->Subscribe(On<&MoneyMenu::OnMoney>(*this));     // void OnMoney(const MoneyBusEvent&)
///     _bus->Notify(MoneyBusEvent{.money = 5});
///     _bus->UnSubscribe(On<&MoneyMenu::OnMoney>(*this));
namespace game {

struct IMessageBusEvent {};

namespace detail {
/// A type of event as the bus knows it: by the address of this record.
struct BusEventType {
    void (*call)(const engine::AnyHandler&, const IMessageBusEvent&);
};
template <class T>
inline constexpr BusEventType busEventType{[](const engine::AnyHandler& handler, const IMessageBusEvent& event) {
    const engine::Handler<const T&> typed(handler);
    typed(static_cast<const T&>(event));
}};
} // namespace detail

/// The local bus. An event reaches the handlers of exactly its type before Notify returns, in the order in which they
/// subscribed; one that subscribed twice is called twice. Who subscribes or leaves meanwhile changes only later
/// deliveries. A handler that throws is removed for good, without a word, and the others still get the event.
class IMessageBus : public engine::Disposable {
public:
    using EventType = detail::BusEventType;

    template <class T>
    void Subscribe(const engine::Handler<const T&>& handler) {
        Subscribe(detail::busEventType<T>, handler);
    }
    /// Removes the last of the equal handlers, if there is any.
    template <class T>
    void UnSubscribe(const engine::Handler<const T&>& handler) {
        UnSubscribe(detail::busEventType<T>, handler);
    }
    template <class T>
    void Notify(const T& event) {
        Notify(detail::busEventType<T>, event);
    }

    virtual void Subscribe(const EventType& type, const engine::AnyHandler& handler) = 0;
    virtual void UnSubscribe(const EventType& type, const engine::AnyHandler& handler) = 0;
    virtual void Notify(const EventType& type, const IMessageBusEvent& event) = 0;
};

/// Both buses. What is posted here reaches the global subscribers first, then the local ones.
class IMessageBusGlobalSubscriber : public IMessageBus {
public:
    template <class T>
    void SubscribeToGlobalBus(const engine::Handler<const T&>& handler) {
        GlobalBus().Subscribe(handler);
    }
    template <class T>
    void UnSubscribeFromGlobalBus(const engine::Handler<const T&>& handler) {
        GlobalBus().UnSubscribe(handler);
    }

private:
    virtual IMessageBus& GlobalBus() = 0;
};

class MessageBus final : public engine::Object, public IMessageBus {
public:
    using IMessageBus::Notify;
    using IMessageBus::Subscribe;
    using IMessageBus::UnSubscribe;
    void Subscribe(const EventType& type, const engine::AnyHandler& handler) override;
    void UnSubscribe(const EventType& type, const engine::AnyHandler& handler) override;
    void Notify(const EventType& type, const IMessageBusEvent& event) override;
    /// From now on it ignores every call.
    void Dispose() override;

    template <class T>
    bool Contains() const {
        return _handlers.contains(&detail::busEventType<T>);
    }
    /// How many types of events have handlers.
    int Count() const { return static_cast<int>(_handlers.size()); }
    void Clear() { _handlers.clear(); }

private:
    using Handlers = std::vector<engine::AnyHandler>;
    /// The list to change: a copy if a delivery is walking the old one.
    static Handlers& ToChange(std::shared_ptr<Handlers>& handlers);

    std::map<const EventType*, std::shared_ptr<Handlers>> _handlers; // no list is empty
    bool _disposed = false;
};

class MessageBusController final : public engine::Object, public IMessageBusGlobalSubscriber {
public:
    using IMessageBus::Notify;
    using IMessageBus::Subscribe;
    using IMessageBus::UnSubscribe;
    void Subscribe(const EventType& type, const engine::AnyHandler& handler) override;
    void UnSubscribe(const EventType& type, const engine::AnyHandler& handler) override;
    void Notify(const EventType& type, const IMessageBusEvent& event) override;
    void ClearLocalBus() { _localBus->Dispose(); }
    void Dispose() override;

private:
    IMessageBus& GlobalBus() override { return _globalBus; }

    MessageBus _globalBus;
    engine::Injected<IMessageBus> _localBus;
};

} // namespace game
