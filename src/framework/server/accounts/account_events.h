#pragma once

#include "framework/message_bus.h"

/// What the account has to tell while the game starts.
namespace game {

/// Asks for the device's token for push notifications.
struct EventRequestToken : IMessageBusEvent {};

/// The server doesn't let the player in, and the start stops here; or the session is lost.
struct LoginErrorEvent : IMessageBusEvent {
    int result;
    int errorCode;
};

} // namespace game
