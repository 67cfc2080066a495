#include "game/shop/native_in_apps.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/record/enum_names.h"
#include "engine/text/localization.h"
#include "engine/text/numbers.h"
#include "framework/analytics.h"
#include "framework/server/calls/geo_ip.h"
#include "framework/start/restart_manager.h"

namespace game {
namespace {

using ESeverity = ErrorEvent::ESeverity;

constexpr std::string_view noStoreCountryCodes[] = {"CN", "IR"};

} // namespace

std::string NativeInApp::DisplayedPrice() const {
    const bool isJapanese = engine::SystemLanguage::DeviceLocale().starts_with("ja");
    return isJapanese && currencyCode == "JPY" ? engine::FillText("¥{0:N0}", price) : priceText;
}

// What the store sells

void NativeInAppSystem::Initialize() {
    engine::log::Info("#InApp# Initialize");
    _isInitialized = false;
    _lastPurchaseResult = PURCHASE_RESULT::ERROR;
    _store->Initialize(engine::Ref<IStoreListener>(this));
}

void NativeInAppSystem::OnInitialized(const std::vector<StoreProduct>& products) {
    _isInitialized = _areNativeInAppsLoaded = true;
    for (const StoreProduct& product : products) {
        if (!_nativeInApps.Find(product.id)) _nativeInApps.Set(product.id, {product});
        ReadSubscription(product.id);
    }
}

void NativeInAppSystem::OnInitializeFailed(StoreInitFailure reason) {
    const std::string name(engine::EnumName(reason)), &country = _geoIp->geoData().geoplugin_countryCode;
    ErrorEvent event("INAPP_SYSTEM_INIT_FAILED", ESeverity::Error,
                     "Native InApp Tarvo system failed to initialize.\nReason: " + name);
    if (reason == StoreInitFailure::PurchasingUnavailable) {
        const bool hasStores = std::ranges::count(noStoreCountryCodes, country) == 0;
        event.Severity = hasStores ? ESeverity::Error : ESeverity::Warning;
        event.Message = (hasStores ? "Native InApp Tarvo system can't initialize, purchases are disabled on device."
                                   : "Native InApp Tarvo system can't initialize. This country (" + country +
                                         ") is on the list of countries without a proper store in Android.") +
                        "\nError: " + name;
    }
    _analyticsProvider->SendEvent(event);
}

const NativeInApp* NativeInAppSystem::Find(std::string_view sku) const {
    return _nativeInApps.Find(sku);
}

// A purchase

void NativeInAppSystem::Tell(const char* what, engine::OrderedMap<std::string, std::string> more) const {
    DesignEvent::Texts parameters{{"sku", _sku}};
    for (auto& [name, value] : more) parameters.Set(name, value);
    _analyticsProvider->SendEvent(DesignEvent(_sku, std::move(parameters), {"InApps", "Client", what}));
}

engine::Flow<PURCHASE_RESULT> NativeInAppSystem::Purchase(std::string sku, std::string saleId) {
    using enum PURCHASE_RESULT;
    if (_lastPurchaseResult == IN_PROCESS) co_return ERROR;
    _sku = std::move(sku);
    _saleId = std::move(saleId);
    Tell("Start");
    _restartManager->isMinimizedCheckDisabled = true; // the store's dialog may be another program
    int tries = 0;
    do {
        Tell("Try", {{"tries", std::to_string(++tries)}});
        DoPurchase();
        co_await engine::Until([this] { return _lastPurchaseResult != IN_PROCESS; });
    } while (_lastPurchaseResult == ERROR && tries <= _settings->maxPurchaseTries);
    const PURCHASE_RESULT result = _lastPurchaseResult;
    if (result != PURCHASING_UNAVAILABLE)
        Tell(result == SUCCESS ? "Success" : result == CANCEL ? "Canceled" : "Failed");
    co_await engine::NextFrame();
    _restartManager->isMinimizedCheckDisabled = false;
    co_return result;
}

void NativeInAppSystem::DoPurchase() {
    if (!_isInitialized) {
        _lastPurchaseResult = PURCHASE_RESULT::PURCHASING_UNAVAILABLE;
        engine::log::Warning("Purchase canceled, purchasing is not available.");
    } else if (Find(_sku)) {
        _lastPurchaseResult = PURCHASE_RESULT::IN_PROCESS;
        _store->Purchase(_sku, _saleId);
    } else {
        _lastPurchaseResult = PURCHASE_RESULT::ERROR;
        engine::log::Error("Failed to purchase product with ID {}. No product with that ID.", _sku);
    }
}

/// What was paid at another time comes here, too, and says nothing about the purchase under way.
void NativeInAppSystem::ProcessPurchase(const StoreReceipt& receipt) {
    if (std::ranges::count(_undelivered, receipt.id, &StoreReceipt::id) == 0) _undelivered.push_back(receipt);
    ReadSubscription(receipt.product);
    if (_lastPurchaseResult == PURCHASE_RESULT::IN_PROCESS && receipt.product == _sku)
        _lastPurchaseResult = PURCHASE_RESULT::SUCCESS;
}

void NativeInAppSystem::OnPurchaseFailed(const std::string& product, StorePurchaseFailure reason) {
    const bool isCancelled =
        reason == StorePurchaseFailure::UserCancelled || reason == StorePurchaseFailure::PaymentDeclined;
    _analyticsProvider->SendEvent(
        isCancelled ? ErrorEvent("PURCHASE_CANCELED", ESeverity::Debug, product + " purchase canceled by the user.")
                    : ErrorEvent("Purchase failed", ESeverity::Error,
                                 product + " purchase failed with error " + std::string(engine::EnumName(reason))));
    if (_lastPurchaseResult == PURCHASE_RESULT::IN_PROCESS && product == _sku)
        _lastPurchaseResult = isCancelled ? PURCHASE_RESULT::CANCEL : PURCHASE_RESULT::ERROR;
}

// What was paid

bool NativeInAppSystem::HasPurchased(std::string_view sku) const {
    return _isInitialized && _store->HasReceipt(sku);
}

void NativeInAppSystem::ReadSubscription(const std::string& sku) {
    const NativeInApp* product = Find(sku);
    if (!product || product->type != StoreProduct::Type::Subscription) return;
    if (const auto subscription = _store->FindSubscription(sku)) _subscriptions.Set(sku, *subscription);
}

const StoreReceipt* NativeInAppSystem::FindUndelivered(std::string_view sku) const {
    const auto found = std::ranges::find(_undelivered, sku, &StoreReceipt::product);
    return found == _undelivered.end() ? nullptr : &*found;
}

void NativeInAppSystem::Confirm(const std::string& receiptId) {
    _store->ConfirmPurchase(receiptId);
    std::erase_if(_undelivered, [&receiptId](const StoreReceipt& receipt) { return receipt.id == receiptId; });
}

} // namespace game
