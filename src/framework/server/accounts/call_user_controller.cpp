#include "framework/server/accounts/call_user_controller.h"

#include "framework/analytics.h"
#include "framework/server/calls/catalogue.h"

namespace game {

engine::Flow<int> CallUserController::ChangeNick(std::string newNick) {
    const auto call = _callFactory->Create(CallUpdateNick);
    call->Set("nick", newNick);
    co_return co_await _callFactory->AskForError(call);
}

engine::Flow<int> CallUserController::ChangeAvatar(std::string newAvatar) {
    const auto call = _callFactory->Create(CallChangeAvatar);
    call->Set("avatar", newAvatar);
    const int error = co_await _callFactory->AskForError(call);
    if (error == ErrorCodes::None) _analyticsProvider->SendEvent(DesignEvent("PLAYER:AVATAR_CHANGE"));
    co_return error;
}

engine::Flow<int> CallUserController::FillWarehouse(std::string resource) {
    const auto call = _callFactory->Create(CallUserFillWarehouse);
    call->Set("resource", resource);
    co_return co_await _callFactory->AskForError(call);
}

engine::Flow<int> CallUserController::ConvertResource(std::string resource, int amount) {
    const auto call = _callFactory->Create(CallUserConvertResource);
    call->Set("resource", resource).Set("amount", amount);
    co_return co_await _callFactory->AskForError(call);
}

} // namespace game
