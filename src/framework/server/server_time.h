#pragma once

#include <optional>

#include "engine/base/date.h"
#include "framework/message_bus.h"

namespace game {

/// A clock of whole seconds since 1970; in the game the server's.
struct ITimeProvider {
    virtual ~ITimeProvider() = default;
    virtual int64_t Time() const = 0;
};

/// About once a second. Menus refresh their timers on it.
struct SecondElapsedEvent : IMessageBusEvent {
    int64_t Time; ///< the server's clock
};

/// One notion of real time that doesn't depend on the device's clock being right: the server's at the last login and
/// what passed since. Before the first login it is the device's. Times are whole seconds since 1970.
class ServerTimeController final : public engine::Object, public engine::Tickable, public ITimeProvider {
public:
    void SetServerReferenceTime(int64_t time);
    int64_t ServerReferenceTime() const { return _serverReferenceTime; }
    /// Seconds since the reference was set.
    int64_t GetDelta() const;
    int64_t GetServerTimestamp() const;
    int64_t Time() const override { return GetServerTimestamp(); }
    engine::DateTime GetServerTime() const;
    /// Of the device's time zone, in whole hours towards 0. Every call tells it to the server.
    int GetHoursDifferenceWithServer() const;

    /// Posts at most one event a frame: those that a long frame has missed come in the next ones.
    void Tick() override;

private:
    engine::Injected<IMessageBusGlobalSubscriber> _messageBus;
    double SecondsSinceReference() const;

    int64_t _serverReferenceTime = 0;
    std::optional<double> _localTimeWhenReferenceSetted; // on a clock that nobody can set
    float _timeElapsed = 0;
};

} // namespace game
