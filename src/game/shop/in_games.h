#pragma once

#include "engine/flow/flow.h"
#include "engine/inject/container.h"
#include "framework/gamedata/static_records.h"
#include "game/shop/native_in_apps.h"

namespace game {

class CallFactory;

/// Buys what the game data sells for the player's own resources, one thing at a time. The server takes and gives.
class InGameSystem final : public engine::Object {
public:
    PURCHASE_RESULT LastPurchaseResult() const { return _lastPurchaseResult; }
    /// SUCCESS or ERROR. The context is told to analytics. A second request while one is under way is an ERROR, and
    /// changes nothing.
    engine::Flow<PURCHASE_RESULT> Purchase(InGameStaticModel inGame, std::string context);

private:
    PURCHASE_RESULT _lastPurchaseResult = PURCHASE_RESULT::SUCCESS;
    engine::Injected<CallFactory> _callFactory;
    engine::Injected<IAnalyticsProvider> _analyticsProvider;
};

} // namespace game
