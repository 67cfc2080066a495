#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/date.h"
#include "engine/base/object.h"

/// What the game asks of the store on the player's device. All answers come in later frames.
namespace game {

/// Something that the store sells, as it describes it.
struct StoreProduct {
    enum class Type { Consumable, NonConsumable, Subscription };

    std::string id, title, description;
    std::string priceText;
    std::string currencyCode; ///< as in ISO 4217
    float price = 0;
    Type type = Type::Consumable; ///< only these can be bought again and again
};

/// Proof that something was paid.
struct StoreReceipt {
    std::string id, product;
    std::string saleId; ///< by which it was bought, as the game told the store; else empty
    engine::DateTime date{};
};

/// The state of a subscription. What a store doesn't say keeps the value that it has here.
struct StoreSubscription {
    engine::DateTime purchaseDate{}, expireDate{};
    engine::TimeSpan remainingTime{}, introductoryPricePeriod{};
    int introductoryPricePeriodCycles = 0;
    std::optional<std::string> introductoryPrice; ///< as the store shows it
    bool isSubscribed = false, isExpired = false, isCancelled = false;
    bool isFreeTrial = false, isAutoRenewing = false, isIntroductoryPricePeriod = false;
};

enum class StoreInitFailure { PurchasingUnavailable, NoProductsAvailable, AppNotKnown };

enum class StorePurchaseFailure {
    PurchasingUnavailable,
    ExistingPurchasePending,
    ProductUnavailable,
    SignatureInvalid,
    UserCancelled,
    PaymentDeclined,
    DuplicateTransaction,
    Unknown,
};

struct IStoreListener {
    virtual ~IStoreListener() = default;
    virtual void OnInitialized(const std::vector<StoreProduct>& products) = 0;
    virtual void OnInitializeFailed(StoreInitFailure reason) = 0;
    /// It is paid. Until the purchase is confirmed this comes again, after each start and on each device.
    virtual void ProcessPurchase(const StoreReceipt& receipt) = 0;
    virtual void OnPurchaseFailed(const std::string& product, StorePurchaseFailure reason) = 0;
};

struct IPlatformStore {
    virtual ~IPlatformStore() = default;
    virtual void Initialize(engine::Ref<IStoreListener> listener) = 0;
    /// Asks the player for the money. What is paid and not confirmed yet isn't paid again: its receipt comes once more.
    virtual void Purchase(std::string product, std::string saleId) = 0;
    /// The player has got it.
    virtual void ConfirmPurchase(std::string_view receiptId) = 0;
    /// Whether it was ever paid.
    virtual bool HasReceipt(std::string_view product) const = 0;
    /// None if it isn't one, or was never paid.
    virtual std::optional<StoreSubscription> FindSubscription(std::string_view product) const = 0;
};

} // namespace game
