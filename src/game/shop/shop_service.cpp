#include "game/shop/shop_service.h"

#include "engine/inject/installer.h"
#include "engine/text/localization.h"
#include "framework/ui/menu/popups.h"
#include "framework/ui/sound/sound_service.h"
#include "game/game_system.h"
#include "game/hud/ui_fx_service.h"
#include "game/shop/in_apps.h"
#include "game/special_workers/special_workers_system.h"

namespace game {

using engine::Text;

constexpr const char* context = "SHOP";

const engine::Installer installer("ShopModuleInstaller", [](engine::Container& container) {
    container.Bind<ShopService, IShopService>().To<ShopService>().AtOnce();
});

void ShopService::OnMade() {
    DeliverPaid().Detach();
}

bool ShopService::HasPurchased(std::string_view sku) const {
    return _nativeInApps->HasPurchased(sku);
}

const NativeInApp* ShopService::FindInApp(std::string_view sku) const {
    return _nativeInApps->Find(sku);
}

int ShopService::GemsReward(std::string_view sku) const {
    const InAppStaticModel* inApp = _inApps->FindStaticModel(sku);
    if (inApp)
        for (const auto& [resource, amount] : inApp->Resources())
            if (resource == "gems") return amount;
    return 0;
}

void ShopService::Purchase(std::string sku) {
    if (!_purchase.IsRunning()) _purchase = Buy(std::move(sku));
}

engine::Flow<> ShopService::Buy(std::string sku) {
    co_await _loadingPopupController->ShowMenu(Text("UI_CONNECTING_HEADER"), Text("UI_CONNECTING_MESSAGE"));
    const InAppStaticModel* inApp = _inApps->FindStaticModel(sku);
    PURCHASE_RESULT result = PURCHASE_RESULT::ERROR;
    if (inApp) result = co_await _inApps->Purchase(*inApp, context);
    co_await engine::Seconds(1); // to read what is going on
    co_await _loadingPopupController->HideMenu();
    co_await _loadingPopupController->WaitUntilSettled();
    if (result == PURCHASE_RESULT::SUCCESS) {
        OnDelivered(sku);
        co_return;
    }
    const bool isPaid = _nativeInApps->FindUndelivered(sku);
    const std::string what = isPaid ? "UI_PURCHASE_PENDING" : "UI_PURCHASE_ERROR";
    if (!isPaid) _soundService->PlaySound(Sounds::Refused);
    _supportPopupController->ShowMenu(Text(what + "_TITLE"), Text(what + "_DESCRIPTION"));
}

engine::Flow<> ShopService::DeliverPaid() {
    constexpr double interval = 10; // seconds between two tries
    co_await engine::Until([this] { return _nativeInApps->AreNativeInAppsLoaded() && _gameSystem->IsPlaying(); });
    _specialWorkers->Refresh(); // who was hired on another device
    while (true) {
        if (!_purchase.IsRunning() && _gameSystem->IsPlaying()) {
            const std::vector<StoreReceipt> receipts = _nativeInApps->Undelivered();
            for (const StoreReceipt& receipt : receipts)
                if (co_await _inApps->Register(receipt, context)) OnDelivered(receipt.product);
        }
        co_await engine::Seconds(interval);
    }
}

void ShopService::OnDelivered(const std::string& sku) {
    _specialWorkers->Refresh();
    const int gems = GemsReward(sku);
    if (gems == 0) return;
    _uiFxService->ShowGemsExplosion();
    _uiFxService->AddGemsAnimated(gems, glm::vec2(0));
}

} // namespace game
