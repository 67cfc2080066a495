#include "game/shop/in_apps.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/inject/installer.h"
#include "engine/text/numbers.h"
#include "framework/server/accounts/device.h"
#include "framework/server/calls/call_factory.h"
#include "framework/server/calls/catalogue.h"
#include "framework/server/error_codes.h"
#include "framework/start/restart_manager.h"
#include "framework/start/tasks.h"
#include "game/analytics/events.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/shop/in_games.h"

namespace game {

const engine::Installer installer("DIInAppInstaller", [](engine::Container& container) {
    container.Bind<InAppSettings>().To<InAppSettings>();
    container.Bind<NativeInAppSystem>().To<NativeInAppSystem>();
    container.Bind<InAppSystem>().To<InAppSystem>();
    container.Bind<InGameSystem>().To<InGameSystem>();
});

const auto& taskInitNativeInApps =
    engine::ComponentType::Of<TaskCalling<&InAppSystem::Initialize>>("TaskInitNativeInApps");

void InAppSystem::Initialize() {
    _lastPurchaseResult = PURCHASE_RESULT::SUCCESS;
    _nativeInApps->Initialize();
}

const InAppStaticModel* InAppSystem::FindStaticModel(std::string_view sku) const {
    for (const auto& [id, inApp] : _gameData->inApps)
        if (inApp.sku == sku) return &inApp;
    return nullptr;
}

engine::Flow<PURCHASE_RESULT> InAppSystem::Purchase(const InAppStaticModel& inApp, std::string context) {
    using enum PURCHASE_RESULT;
    if (_lastPurchaseResult == IN_PROCESS) co_return ERROR;
    if (!_nativeInApps->AreNativeInAppsLoaded()) co_return _lastPurchaseResult = ERROR;

    _lastPurchaseResult = IN_PROCESS;
    _restartManager->SetInactivityCheckDisabled(true);
    const NativeInApp* native = _nativeInApps->Find(inApp.sku);
    if (native)
        _analyticsProvider->SendEvent(
            CheckoutInitiatedEvent(inApp.code, inApp.id, native->price, native->currencyCode));
    PURCHASE_RESULT result = co_await _nativeInApps->Purchase(inApp.sku);
    if (result == SUCCESS) {
        const StoreReceipt* receipt = _nativeInApps->FindUndelivered(inApp.sku);
        if (receipt && !co_await Register(*receipt, std::move(context))) result = ERROR;
    }
    _restartManager->EnableInactivityCheck();
    co_return _lastPurchaseResult = result;
}

engine::Flow<bool> InAppSystem::Register(StoreReceipt receipt, std::string context) {
    const auto call = co_await Register(receipt);
    if (!call) co_return true;
    const InAppStaticModel* inApp = FindStaticModel(receipt.product);
    if (call->result != ErrorCodes::ResultOK || !inApp) co_return false;
    _analyticsProvider->SendEvent(DesignEvent(inApp->id, {}, {context, "InApp"}));
    TellPaid(*inApp, context);
    TellResources(*inApp, context);
    co_return true;
}

engine::Flow<std::shared_ptr<CallBase>> InAppSystem::Register(StoreReceipt receipt) {
    co_await engine::Until([this] { return !_isRegistering; });
    if (std::ranges::count(_nativeInApps->Undelivered(), receipt.id, &StoreReceipt::id) == 0) co_return nullptr;
    const auto call = _callFactory->Create(receipt.saleId.empty() ? CallInApp : CallPurchaseSale);
    const InAppStaticModel* inApp = FindStaticModel(receipt.product);
    const NativeInApp* native = _nativeInApps->Find(receipt.product);
    if (!inApp || !native) {
        engine::log::Error("{} is paid, but the game doesn't know it any more", receipt.product);
        co_return call;
    }

    _isRegistering = true;
    call->Set("inApp", inApp->id).Set("idfa", _device->AdvertisingId().value_or(_device->Model()));
    call->Set("quantity", engine::Number(native->price).Write("", engine::NumberCulture::Device()));
    call->Set("quantityStrign", native->DisplayedPrice()).Set("currencyCode", native->currencyCode);
    call->Set("packName", inApp->id).Set("receipt", receipt.id);
    if (!receipt.saleId.empty()) call->Set("saleId", receipt.saleId);
    if (co_await _callFactory->Ask(call)) _nativeInApps->Confirm(receipt.id);
    _isRegistering = false;
    co_return call;
}

void InAppSystem::TellPaid(const InAppStaticModel& inApp, const std::string& screen) const {
    const NativeInApp* native = _nativeInApps->Find(inApp.sku);
    if (!native) return;
    _analyticsProvider->SendEvent(
        BusinessEvent(inApp.code, inApp.id, native->price, native->DisplayedPrice(), native->currencyCode, screen));
}

void InAppSystem::TellResources(const InAppStaticModel& inApp, const std::string& itemType) const {
    for (const auto& [resource, amount] : inApp.Resources())
        _analyticsProvider->SendEvent(
            ResourceEvent(ResourceEvent::EType::Addition, itemType, inApp.id, amount, resource));
}

} // namespace game
