#pragma once

#include <exception>
#include <string>

#include "framework/message_bus.h"

/// What happens to calls, as the message bus tells it. The call is there for as long as the event is delivered.
namespace game {

class CallBase;

/// Each time it is about to be sent.
struct CallStartedEvent : IMessageBusEvent {
    const CallBase& Call;
};
/// The server answered, and has no error to tell.
struct CallSuccessEvent : IMessageBusEvent {
    const CallBase& Call;
    const std::string& Reply;
};
/// The server answered with an error, with something that is no answer, or not at all.
struct CallServerErrorEvent : IMessageBusEvent {
    const CallBase& Call;
    int ErrorCode;
    const std::string& Reply;
};
/// An answer that the game can't use.
struct CallClientErrorEvent : IMessageBusEvent {
    const CallBase& Call;
    const std::exception& Exception;
    const std::string& Reply;
};
/// A proxy answered in place of the server, with a web page.
struct CallProxyErrorEvent : IMessageBusEvent {
    const CallBase& Call;
};

/// A call worked; whoever asked hears of it next.
struct OnCallBaseOk : IMessageBusEvent {
    CallBase& CallObject;
};
/// The player logged in on another device; this one's session is over.
struct OnCallAnotherDeviceError : IMessageBusEvent {
    CallBase& CallObject;
};

/// The server drew cards.
struct EventGachaCallSuccessful : IMessageBusEvent {
    const std::vector<struct GachaPrizesModel>& prizes;
};

} // namespace game
