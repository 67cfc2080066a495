#pragma once

#include "framework/server/calls/call_factory.h"

namespace game {

/// What players change about themselves at the game server. Each gives the answer's error code: ErrorCodes::None if it
/// is done.
class CallUserController final : public engine::Object {
public:
    engine::Flow<int> ChangeNick(std::string newNick);
    engine::Flow<int> ChangeAvatar(std::string newAvatar);
    /// Up to the brim, for premium currency.
    engine::Flow<int> FillWarehouse(std::string resource);
    /// Buys this amount for premium currency.
    engine::Flow<int> ConvertResource(std::string resource, int amount);

private:
    engine::Injected<CallFactory> _callFactory;
    engine::Injected<IAnalyticsProvider> _analyticsProvider;
};
using ICallUserController = CallUserController;

} // namespace game
