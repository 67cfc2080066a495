#include "game/shop/in_games.h"

#include "framework/analytics.h"
#include "framework/server/calls/call_factory.h"
#include "framework/server/calls/catalogue.h"

namespace game {

engine::Flow<PURCHASE_RESULT> InGameSystem::Purchase(InGameStaticModel inGame, std::string context) {
    using enum PURCHASE_RESULT;
    using EType = ResourceEvent::EType;
    if (_lastPurchaseResult == IN_PROCESS) co_return ERROR;
    _lastPurchaseResult = IN_PROCESS;
    const auto call = _callFactory->Create(CallInGame);
    call->Set("inGame", inGame.id);
    if (!co_await _callFactory->Ask(call)) co_return _lastPurchaseResult = ERROR;

    const auto& [id, code, paid, price, got, amount, gacha, event] = inGame;
    _analyticsProvider->SendEvent(DesignEvent(id, {}, {context, "InGame"}));
    _analyticsProvider->SendEvent(ResourceEvent(EType::Substraction, context, id, price, paid));
    _analyticsProvider->SendEvent(ResourceEvent(EType::Addition, context, id, amount, got));
    co_return _lastPurchaseResult = SUCCESS;
}

} // namespace game
