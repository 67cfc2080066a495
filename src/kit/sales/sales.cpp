#include "kit/sales/sales.h"

#include <algorithm>

#include "engine/inject/installer.h"
#include "engine/preferences.h"
#include "engine/record/enum_names.h"
#include "framework/analytics.h"
#include "framework/gamedata/game_dynamic_model.h"
#include "framework/gamedata/game_static_model.h"
#include "framework/server/accounts/user_model.h"
#include "framework/server/calls/call_events.h"
#include "framework/server/calls/call_factory.h"
#include "framework/server/calls/catalogue.h"
#include "framework/server/error_codes.h"
#include "framework/start/restart_manager.h"
#include "game/shop/in_apps.h"
#include "kit/services/service_section.h"
#include "kit/warehouses/warehouse_filler.h"

namespace game::kit {

namespace {

class SalesSection final : public ServiceSection {
public:
    using ServiceSection::ServiceSection;
    void Draw() override {
        using namespace GameEditorUI;
        if (Button("Refresh sales")) Tell(_sales->Refresh()).Detach();
        for (const Sale& sale : *_warehouse)
            if (Button(sale.data.id)) Tell(_sales->Purchase(sale.data.id)).Detach();
        for (const IncrementalSale& sale : *_incrementalSales)
            Label(fmt::format("{}: {} {}", sale.data.id, sale.data.amount, sale.data.prize));
    }

private:
    engine::Flow<> Tell(engine::Flow<bool> asked) {
        const bool isDone = co_await asked;
        const auto error = _sales->LastOperationError();
        answer = isDone                               ? "Sales: done"
                 : error != SalesSystem::EError::NONE ? fmt::format("Sales: {}", engine::EnumName(error))
                 : _sales->LastServerErrorCode() != 0 ? "Sales: " + Outcome(_sales->LastServerErrorCode())
                                                      : "Another sale is being paid";
    }

    engine::Injected<SalesSystem> _sales;
    engine::Injected<SalesWarehouse> _warehouse;
    engine::Injected<IncrementalSalesWarehouse> _incrementalSales;
};

void FillIncrementalSales(engine::Container& container) {
    FillFrom(container.Get<GameDynamicModel>().incrementalSales, container.Get<IncrementalSalesWarehouse>(),
             [](const IncrementalSaleDynamicModel& record) { return engine::MakeOwned<IncrementalSale>(record); });
}

} // namespace

const engine::Installer installer("DISalesInstaller", [](engine::Container& container) {
    container.Bind<SalesSystem>().To<SalesSystem>();
    container.Bind<SalesWarehouse>().To<SalesWarehouse>();
    container.Bind<IncrementalSalesWarehouse>().To<IncrementalSalesWarehouse>();
    container.Bind<engine::Each<ServiceSection>>().To<SalesSection>("Sales");
    using enum WarehouseFiller::Turn;
    container.Bind<engine::Each<WarehouseFiller>>().To<WarehouseFiller>(IncrementalSales, &FillIncrementalSales);
    container.Bind<engine::Each<WarehouseFiller>>().To<WarehouseFiller>(
        Sales, [](engine::Container& kit) { kit.Get<SalesSystem>().RefreshWarehouses(); });
});

const engine::Installer funnelInstaller("FunnelSystemInstaller", [](engine::Container& container) {
    container.Bind<FunnelSettings>().To<FunnelSettings>();
    container.Bind<FunnelSystem>().To<FunnelSystem>();
});

// Sale

bool Sale::IsWarehouseFilled(std::string_view name) const {
    return inApp && std::ranges::count(inApp->fill_warehouses, name) > 0;
}

bool SalesWarehouse::ResolveReferences(Sale& sale) {
    sale.inApp = _gameData->inApps.Find(sale.data.in_app);
    return sale.inApp || sale.data.in_app.empty();
}

// FunnelSystem

std::string FunnelSystem::FunnelId() const {
    const auto& names = _settings->funnelNames;
    const auto index = static_cast<size_t>(_user->funnel); // -1 is past the end, too
    return index < names.size() ? names[index] : "";
}

// SalesSystem

void SalesSystem::OnMade() {
    _messageBus->SubscribeToGlobalBus(engine::On<&SalesSystem::OnCallSuccess>(*this));
    DeliverPaid().Detach();
}

void SalesSystem::OnCallSuccess(const OnCallBaseOk& event) {
    if (event.CallObject.noIncrementalSales) _incrementalSales->Clear();
}

engine::Flow<bool> SalesSystem::Purchase(std::string id) {
    using enum PURCHASE_RESULT;
    const Sale* sale = _sales->Find(id);
    if (!sale || _nativeInApps->LastPurchaseResult() == IN_PROCESS) co_return false;
    _lastOperationError = EError::NONE;
    _lastServerErrorCode = 0;
    const InAppStaticModel inApp = sale->inApp ? *sale->inApp : InAppStaticModel();
    PURCHASE_RESULT result = ERROR;
    if (sale->inApp) {
        _restartManager->SetInactivityCheckDisabled(true);
        result = co_await _nativeInApps->Purchase(inApp.sku, id);
        _restartManager->EnableInactivityCheck();
    }
    EError error = result == SUCCESS ? EError::NONE : result == CANCEL ? EError::NATIVE_CANCELED : EError::NATIVE_ERROR;

    const StoreReceipt* receipt = result == SUCCESS ? _nativeInApps->FindUndelivered(inApp.sku) : nullptr;
    if (const int code = receipt ? co_await Deliver(*receipt) : 0) {
        error = EError::SERVER_ERROR;
        _lastServerErrorCode = code;
    }
    _lastOperationError = error; // another sale may have been asked for meanwhile
    if (error != EError::NONE) TellFailed(id);
    co_return error == EError::NONE;
}

engine::Flow<> SalesSystem::DeliverPaid() {
    constexpr double interval = 10; // seconds between two tries
    while (true) {
        const std::vector<StoreReceipt> receipts = _nativeInApps->Undelivered();
        for (const StoreReceipt& receipt : receipts) co_await Deliver(receipt);
        co_await engine::Seconds(interval);
    }
}

engine::Flow<int> SalesSystem::Deliver(StoreReceipt receipt) {
    if (receipt.saleId.empty()) co_return co_await _inApps->Register(receipt, "SHOP") ? 0 : -1;
    const auto call = co_await _inApps->Register(receipt);
    if (!call) co_return 0; // it came meanwhile
    const InAppStaticModel* inApp = _inApps->FindStaticModel(receipt.product);
    if (call->result != ErrorCodes::ResultOK || !inApp) co_return call->errorCode;
    RefreshWarehouses();
    TellPurchased(receipt.saleId, *inApp);
    co_return 0;
}

engine::Flow<bool> SalesSystem::Refresh() {
    const auto call = _callFactory->Create(CallRefreshSales);
    const bool isAnswered = co_await _callFactory->Ask(call);
    _lastServerErrorCode = call->errorCode;
    if (isAnswered) RefreshWarehouses();
    co_return isAnswered;
}

void SalesSystem::RefreshWarehouses() {
    _sales->Clear();
    for (const auto& [id, record] : _dynamicData->sales) {
        _sales->Register(id, engine::MakeOwned<Sale>(record));
        Assign(id);
    }
    _sales->ResolveAllReferences();
}

void SalesSystem::Assign(const std::string& id) {
    constexpr std::string_view current = "CURRENT_SALE";
    if (engine::Preferences::The().GetString(current) == id) return;
    _analyticsProvider->SendEvent(DesignEvent(id, {}, {"Sales", "Assigned"}));
    engine::Preferences::The().SetString(current, id);
}

// Analytics

void SalesSystem::TellFunnel(const std::string& id, const char* what) const {
    if (_user->funnel >= 0) _analyticsProvider->SendEvent(DesignEvent(id, {}, {"Sales", _funnel->FunnelId(), what}));
}

void SalesSystem::TellPurchased(const std::string& id, const InAppStaticModel& inApp) const {
    _inApps->TellPaid(inApp, "SALE");
    TellFunnel(id, "Purchased");
    _inApps->TellResources(inApp, inApp.code);
}

void SalesSystem::TellFailed(const std::string& id) const {
    if (_lastOperationError == EError::NATIVE_CANCELED) {
        _analyticsProvider->SendEvent(DesignEvent(id, {}, {"Sales", "Canceled"}));
        TellFunnel(id, "Canceled");
        return;
    }
    using ESeverity = ErrorEvent::ESeverity;
    const std::string name(engine::EnumName(_lastOperationError));
    const bool isServer = _lastOperationError == EError::SERVER_ERROR;
    _analyticsProvider->SendEvent(ErrorEvent("SALE_ERROR_" + name, isServer ? ESeverity::Error : ESeverity::Info,
                                             "Failed to purchase sale with error " + name));
}

} // namespace game::kit
