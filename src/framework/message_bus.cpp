#include "framework/message_bus.h"

#include <algorithm>

#include "engine/inject/installer.h"

namespace game {

const engine::Installer installer("DIMessageBusInstaller", [](engine::Container& container) {
    container.Bind<MessageBus, IMessageBus>().To<MessageBus>().AtOnce();
    container.Bind<IMessageBusGlobalSubscriber>().To<MessageBusController>().AtOnce();
});

MessageBus::Handlers& MessageBus::ToChange(std::shared_ptr<Handlers>& handlers) {
    if (handlers.use_count() > 1) handlers = std::make_shared<Handlers>(*handlers);
    return *handlers;
}

void MessageBus::Subscribe(const EventType& type, const engine::AnyHandler& handler) {
    if (_disposed) return;
    auto& handlers = _handlers[&type];
    if (!handlers) handlers = std::make_shared<Handlers>();
    ToChange(handlers).push_back(handler);
}

void MessageBus::UnSubscribe(const EventType& type, const engine::AnyHandler& handler) {
    const auto found = _handlers.find(&type);
    if (found == _handlers.end()) return;
    const auto last = std::find(found->second->rbegin(), found->second->rend(), handler);
    if (last == found->second->rend()) return;
    const auto place = found->second->rend() - last - 1;
    Handlers& handlers = ToChange(found->second);
    handlers.erase(handlers.begin() + place);
    if (handlers.empty()) _handlers.erase(found);
}

void MessageBus::Notify(const EventType& type, const IMessageBusEvent& event) {
    const auto found = _handlers.find(&type);
    if (found == _handlers.end()) return;
    const std::shared_ptr<const Handlers> snapshot = found->second;
    for (const engine::AnyHandler& handler : *snapshot) {
        bool failed = !handler.IsAlive();
        try {
            type.call(handler, event);
        } catch (...) {
            failed = true;
        }
        if (failed) UnSubscribe(type, handler);
    }
}

void MessageBus::Dispose() {
    _handlers.clear();
    _disposed = true;
}

void MessageBusController::Subscribe(const EventType& type, const engine::AnyHandler& handler) {
    _localBus->Subscribe(type, handler);
}
void MessageBusController::UnSubscribe(const EventType& type, const engine::AnyHandler& handler) {
    _localBus->UnSubscribe(type, handler);
}
void MessageBusController::Notify(const EventType& type, const IMessageBusEvent& event) {
    _globalBus.Notify(type, event);
    _localBus->Notify(type, event);
}
void MessageBusController::Dispose() {
    _globalBus.Dispose();
    _localBus->Dispose();
}

} // namespace game
