#pragma once

#include <string>

namespace game {

/// Something that analytics are told. Each kind is a record of its own.
struct IEvent {
    virtual ~IEvent() = default;
};

struct ErrorEvent final : IEvent {
    enum class ESeverity { Info, Warning, Error, Critical, Debug };

    ErrorEvent(std::string name, ESeverity severity, std::string message)
        : Name(std::move(name)), Severity(severity), Message(std::move(message)) {}

    std::string Name;
    ESeverity Severity;
    std::string Message;
};

/// The one way by which events leave the game.
struct IAnalyticsProvider {
    virtual ~IAnalyticsProvider() = default;
    /// Tells whether it was delivered.
    virtual bool SendEvent(const IEvent& event) = 0;
};

} // namespace game
