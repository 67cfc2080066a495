#pragma once

#include <optional>

#include "engine/base/date.h"
#include "framework/message_bus.h"

namespace game {

/// A clock of whole seconds since 1970; in the game the server's.
struct ITimeProvider {
    virtual ~ITimeProvider() = default;
    virtual int Time() const = 0;
};

/// About once a second. Menus refresh their timers on it.
struct SecondElapsedEvent : IMessageBusEvent {
    int Time; ///< the server's clock
};

/// One notion of real time that doesn't depend on the device's clock being right: the server's at the last login and
/// what passed since. Before the first login it is the device's. Times are whole seconds since 1970; as numbers they
/// stop in 2038, where the server's end.
class ServerTimeController final : public engine::Object, public engine::Tickable, public ITimeProvider {
public:
    void SetServerReferenceTime(int time);
    int ServerReferenceTime() const { return _serverReferenceTime; }
    /// Seconds since the reference was set.
    int GetDelta() const;
    int GetServerTimestamp() const;
    int Time() const override { return GetServerTimestamp(); }
    engine::DateTime GetServerTime() const;
    /// Of the device's time zone, in whole hours towards 0. Every call tells it to the server.
    int GetHoursDifferenceWithServer() const;

    /// Posts at most one event a frame: a long frame is paid out over the next ones.
    void Tick() override;

private:
    engine::Injected<IMessageBusGlobalSubscriber> _messageBus;
    double SecondsSinceReference() const;

    int _serverReferenceTime = 0;
    std::optional<double> _localTimeWhenReferenceSetted; // on a clock that nobody can set
    float _timeElapsed = 0;
};

} // namespace game
