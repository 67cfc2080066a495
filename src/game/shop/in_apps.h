#pragma once

#include "game/shop/native_in_apps.h"

namespace game {

class CallFactory;
class QuillanGameStaticModel;
struct IDeviceInfo;

/// Buys for money, one thing at a time. A purchase is over when the game server has given what was paid in the store.
/// Until then the receipt stays: it is registered again by whoever delivers the rest (ShopService), or at the next start.
class InAppSystem final : public engine::Object {
public:
    void Initialize();

    PURCHASE_RESULT LastPurchaseResult() const { return _lastPurchaseResult; }
    /// The context is told to analytics. A second request while one is under way is an ERROR, and changes nothing.
    engine::Flow<PURCHASE_RESULT> Purchase(const InAppStaticModel& inApp, std::string context);
    /// Lets the server give what was paid, once. False if that isn't known to have worked.
    engine::Flow<bool> Register(StoreReceipt receipt, std::string context);

    /// The first with this product id. Null if there is none.
    const InAppStaticModel* FindStaticModel(std::string_view sku) const;

private:
    void TellAnalytics(const InAppStaticModel& inApp, const NativeInApp& native, const std::string& context) const;

    PURCHASE_RESULT _lastPurchaseResult = PURCHASE_RESULT::SUCCESS;
    bool _isRegistering = false;

    engine::Injected<NativeInAppSystem> _nativeInApps;
    engine::Injected<QuillanGameStaticModel> _gameData;
    engine::Injected<CallFactory> _callFactory;
    engine::Injected<IDeviceInfo> _device;
    engine::Injected<RestartManager> _restartManager;
    engine::Injected<IAnalyticsProvider> _analyticsProvider;
};

} // namespace game
