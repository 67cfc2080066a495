#pragma once

#include "framework/message_bus.h"

/// What the account has to tell while the game starts.
namespace game {

/// The token for messages from outside is asked for.
struct EventRequestToken : IMessageBusEvent {};

/// Neither signed in nor registered: the start stops here.
struct LoginErrorEvent : IMessageBusEvent {
    int result;
    int errorCode;
};

} // namespace game
