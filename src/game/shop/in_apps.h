#pragma once

#include "game/shop/native_in_apps.h"

namespace game {

class CallBase;
class CallFactory;
class QuillanGameStaticModel;
struct IDeviceInfo;

/// Buys for money, one thing at a time. A purchase is over when the game server has given what was paid in the store.
/// Until then the receipt stays: it is registered again by whoever delivers the rest (ShopService), or at the next
/// start.
class InAppSystem final : public engine::Object {
public:
    void Initialize();

    PURCHASE_RESULT LastPurchaseResult() const { return _lastPurchaseResult; }
    /// The context is told to analytics. A second request while one is under way is an ERROR, and changes nothing.
    engine::Flow<PURCHASE_RESULT> Purchase(const InAppStaticModel& inApp, std::string context);
    /// Lets the server give what was paid, once. False if that isn't known to have worked.
    engine::Flow<bool> Register(StoreReceipt receipt, std::string context);
    /// The same without a word to analytics. The call is null if somebody else did it meanwhile.
    engine::Flow<std::shared_ptr<CallBase>> Register(StoreReceipt receipt);

    /// The first with this product id. Null if there is none.
    const InAppStaticModel* FindStaticModel(std::string_view sku) const;

    // For analytics

    void TellPaid(const InAppStaticModel& inApp, const std::string& screen) const;
    void TellResources(const InAppStaticModel& inApp, const std::string& itemType) const;

private:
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
