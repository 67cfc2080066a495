#pragma once

#include "framework/server/calls/call.h"

namespace game::kit {

/// For whoever only wants to know that a call has ended, or what its error was. The callback may be empty.
inline CallBase::Callback IgnoringAnswer(std::function<void()> callback) {
    return [callback = std::move(callback)](CallBase&) {
        if (callback) callback();
    };
}
inline CallBase::Callback WithErrorCode(std::function<void(int errorCode)> callback) {
    return [callback = std::move(callback)](CallBase& call) {
        if (callback) callback(call.errorCode);
    };
}

} // namespace game::kit
