#pragma once

#include "engine/flow/flow.h"
#include "engine/inject/container.h"
#include "engine/record/settings.h"
#include "framework/gamedata/static_records.h"
#include "game/shop/platform_store.h"

namespace game {

class CallGeoIp;
class RestartManager;
struct IAnalyticsProvider;

enum class PURCHASE_RESULT {
    ERROR,
    IN_PROCESS,
    SUCCESS,
    CANCEL, ///< by the player, or the payment was declined
    PURCHASING_UNAVAILABLE,
};

/// A product as the store describes it.
struct NativeInApp : StoreProduct {
    /// As the player reads it.
    std::string DisplayedPrice() const;
};

struct InAppSettings : engine::Settings<InAppSettings> {
    int maxPurchaseTries = 1; ///< how often a purchase that failed is tried again
    void List(engine::Fields& f) { f("maxPurchaseTries", maxPurchaseTries); }
};

/// The store on this device: what it sells, one purchase at a time, and what was paid. What was paid still has to be
/// delivered: see InAppSystem.
class NativeInAppSystem final : public engine::Object, public IStoreListener {
public:
    void Initialize();
    bool AreNativeInAppsLoaded() const { return _areNativeInAppsLoaded; }
    /// Null if the store doesn't sell it.
    const NativeInApp* Find(std::string_view sku) const;

    /// For developers to try, besides what the game sells.
    std::vector<std::string> Skus;

    PURCHASE_RESULT LastPurchaseResult() const { return _lastPurchaseResult; }
    /// SUCCESS: it is paid, and among the undelivered. A second request while one is under way is an ERROR.
    engine::Flow<PURCHASE_RESULT> Purchase(std::string sku, std::string saleId = {});
    /// Whether the store knows that it was ever paid.
    bool HasPurchased(std::string_view sku) const;

    /// As the store knew it when it was paid, or at the start of the game. Null if there is none.
    const StoreSubscription* FindSubscription(std::string_view sku) const { return _subscriptions.Find(sku); }

    const std::vector<StoreReceipt>& Undelivered() const { return _undelivered; }
    /// Null if all that was paid has come.
    const StoreReceipt* FindUndelivered(std::string_view sku) const;
    /// The player has got it.
    void Confirm(const std::string& receiptId);

private:
    void DoPurchase();
    void ReadSubscription(const std::string& sku);
    void Tell(const char* what, engine::OrderedMap<std::string, std::string> more = {}) const;

    void OnInitialized(const std::vector<StoreProduct>& products) override;
    void OnInitializeFailed(StoreInitFailure reason) override;
    void ProcessPurchase(const StoreReceipt& receipt) override;
    void OnPurchaseFailed(const std::string& product, StorePurchaseFailure reason) override;

    bool _isInitialized = false, _areNativeInAppsLoaded = false;
    engine::OrderedMap<std::string, NativeInApp> _nativeInApps;
    engine::OrderedMap<std::string, StoreSubscription> _subscriptions;
    std::vector<StoreReceipt> _undelivered;
    std::string _sku, _saleId; // that is being bought, or was the last
    PURCHASE_RESULT _lastPurchaseResult = PURCHASE_RESULT::ERROR;

    engine::Injected<IPlatformStore> _store;
    engine::Injected<InAppSettings> _settings;
    engine::Injected<RestartManager> _restartManager;
    engine::Injected<IAnalyticsProvider> _analyticsProvider;
    engine::Injected<CallGeoIp> _geoIp;
};

} // namespace game
