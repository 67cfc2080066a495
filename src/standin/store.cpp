#include "standin/store.h"

#include <algorithm>

#include "engine/inject/installer.h"
#include "engine/text/localization.h"
#include "engine/text/numbers.h"
#include "framework/text/durations.h"
#include "game/gamedata/quillan_game_models.h"
#include "standin/server_service.h"

namespace game::standin {
namespace {

using engine::Text;

const auto& storePopup = engine::ComponentType::Of<StorePopup>("StorePopup");

const engine::Installer installer("StoreModuleInstaller", [](engine::Container& container) {
    container.Bind<StorePopup>().From(&engine::InScene<StorePopup>);
    container.Bind<IPlatformStore>().To<Store>();
});

using Type = StoreProduct::Type;

Type TypeOf(const InAppStaticModel& product) {
    if (product.code == "SUBSCRIPTION") return Type::Subscription;
    return product.code == "GEMS" ? Type::Consumable : Type::NonConsumable;
}

StoreProduct Describe(const InAppStaticModel& product) {
    const float price = static_cast<float>(product.pseudoprice) / 100;
    return {.id = product.sku,
            .title = Text("SHOP_" + product.id + "_NAME", "SHOP"),
            .description = Text("SHOP_" + product.id + "_DESCRIPTION", "SHOP"),
            .priceText = engine::FillText(Text("UI_STORE_PRICE"), price),
            .currencyCode = "USD",
            .price = price,
            .type = TypeOf(product)};
}

StorePurchaseFailure FailureOf(StoreOutcome::Kind answer) {
    switch (answer) {
        case StoreOutcome::Cancel:
            return StorePurchaseFailure::UserCancelled;
        case StoreOutcome::Decline:
            return StorePurchaseFailure::PaymentDeclined;
        case StoreOutcome::None:
            return StorePurchaseFailure::PurchasingUnavailable;
        default: // also if what was bought couldn't be kept
            return StorePurchaseFailure::Unknown;
    }
}

} // namespace

// StorePopup

void StorePopup::List(engine::Fields& f) {
    Popup::List(f);
    f("_picture", _picture)("_productLabel", _productLabel)("_priceLabel", _priceLabel)("_buyButton", _buyButton);
    f("_cancelButton", _cancelButton)("_declineButton", _declineButton)("_failButton", _failButton);
}

void StorePopup::SetData(const InAppStaticModel& product, const StoreProduct& described) {
    _answer = StoreOutcome::Cancel;
    _productLabel->SetText(described.title);
    _priceLabel->SetText(described.priceText);
    const bool hasPicture = static_cast<bool>(engine::Sprite::Find("shop/" + product.id)); // staff has portraits
    _picture->SetSprite(engine::Sprite((hasPicture ? "shop/" : "workers/") + product.id));
}

void StorePopup::InitializeInternal() {
    Use(*_buyButton, engine::On<&StorePopup::End<StoreOutcome::Buy>>(*this));
    Use(*_cancelButton, engine::On<&StorePopup::End<StoreOutcome::Cancel>>(*this));
    Use(*_declineButton, engine::On<&StorePopup::End<StoreOutcome::Decline>>(*this));
    Use(*_failButton, engine::On<&StorePopup::End<StoreOutcome::Fail>>(*this));
}

// Store

Receipts& Store::Paid() const {
    return _serverService->Server().receipts;
}

const InAppStaticModel* Store::Find(std::string_view product) const {
    for (const auto& [id, record] : _gameData->inApps)
        if (record.sku == product) return &record;
    return nullptr;
}

void Store::ConfirmPurchase(std::string_view receiptId) {
    Paid().Finish(receiptId);
}

bool Store::HasReceipt(std::string_view product) const {
    return Paid().FindLast(product) != nullptr;
}

std::optional<StoreSubscription> Store::FindSubscription(std::string_view product) const {
    constexpr std::chrono::days term(30);
    const InAppStaticModel* record = Find(product);
    const StoreReceipt* receipt = Paid().FindLast(product);
    if (!record || TypeOf(*record) != Type::Subscription || !receipt) return std::nullopt;
    StoreSubscription subscription{.purchaseDate = receipt->date, .expireDate = receipt->date + term};
    subscription.remainingTime = std::max(subscription.expireDate - ToDateTime(Now()), engine::TimeSpan(0));
    subscription.isSubscribed = subscription.remainingTime > engine::TimeSpan(0);
    subscription.isExpired = !subscription.isSubscribed;
    return subscription;
}

/// Gems can be bought again and again, a subscription when it is over, everything else once.
bool Store::HasForGood(const InAppStaticModel& product) const {
    const auto subscription = FindSubscription(product.sku);
    return subscription ? subscription->isSubscribed : TypeOf(product) != Type::Consumable && HasReceipt(product.sku);
}

engine::Flow<> Store::Open(engine::Ref<IStoreListener> listener) {
    _listener = std::move(listener);
    co_await engine::NextFrame();
    if (outcome.kind == StoreOutcome::None) {
        _listener->OnInitializeFailed(StoreInitFailure::PurchasingUnavailable);
        co_return;
    }
    std::vector<StoreProduct> products;
    for (const auto& [id, record] : _gameData->inApps) products.push_back(Describe(record));
    _listener->OnInitialized(products);
    for (const StoreReceipt& receipt : Paid().Unfinished()) _listener->ProcessPurchase(receipt);
}

void Store::Purchase(std::string product, std::string saleId) {
    MenuControllerBase::Dispose(); // the last one may have gone with its city
    MenuControllerBase::Initialize();
    Sell(std::move(product), std::move(saleId)).Detach();
}

engine::Flow<> Store::Sell(std::string product, std::string saleId) {
    constexpr double late = 20; // seconds
    co_await engine::NextFrame();
    const InAppStaticModel* record = Find(product);
    if (!record) co_return _listener->OnPurchaseFailed(product, StorePurchaseFailure::ProductUnavailable);
    const auto unfinished = Paid().Unfinished();
    const auto paid = std::ranges::find(unfinished, product, &StoreReceipt::product);
    if (paid != unfinished.end()) co_return _listener->ProcessPurchase(*paid);
    if (HasForGood(*record)) co_return _listener->OnPurchaseFailed(product, StorePurchaseFailure::DuplicateTransaction);

    StoreOutcome::Kind answer = outcome.kind;
    if (answer == StoreOutcome::Ask) answer = co_await AskPlayer(*record);
    const auto receipt = answer == StoreOutcome::Buy ? Paid().Pay(product, saleId) : std::nullopt;
    if (outcome.isLate) co_await engine::Seconds(late);
    for (int times = outcome.isSentTwice ? 2 : 1; times > 0; --times) {
        if (receipt)
            _listener->ProcessPurchase(*receipt);
        else
            _listener->OnPurchaseFailed(product, FailureOf(answer));
    }
}

engine::Flow<StoreOutcome::Kind> Store::AskPlayer(const InAppStaticModel& product) {
    _menu->SetData(product, Describe(product));
    co_await ShowMenu();
    const engine::Ref<UISystem> menus(&*_uiSystem);
    const engine::Ref<StorePopup> popup(&*_menu);
    co_await engine::Until([&] {
        if (!menus || !popup) return true; // they went with their scene
        return !menus->IsOnStack(*popup) && !popup->IsTransitioning() &&
               !popup->IsHiding(); // it may be asked again at once
    });
    co_return popup ? popup->Answer() : StoreOutcome::Cancel;
}

} // namespace game::standin
