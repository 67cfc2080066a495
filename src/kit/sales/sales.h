#pragma once

#include "engine/flow/flow.h"
#include "engine/record/settings.h"
#include "framework/gamedata/dynamic_records.h"
#include "framework/gamedata/static_records.h"
#include "kit/warehouses/data_warehouse.h"

namespace game {

class CallFactory;
class GameDynamicModel;
class GameStaticModel;
class IMessageBusGlobalSubscriber;
class InAppSystem;
class NativeInAppSystem;
class RestartManager;
class UserModel;
struct IAnalyticsProvider;
struct OnCallBaseOk;
struct StoreReceipt;

} // namespace game

/// Products of the store that the server offers a player for a while. They are paid and delivered like all others
/// (game/shop/); the receipt says by which sale it was bought, so the server knows that, whenever it gets it.
namespace game::kit {

/// A sale that the player has.
struct Sale final : engine::Object {
    explicit Sale(SaleDynamicModel data) : data(std::move(data)) {}
    float Price() const { return inApp ? static_cast<float>(inApp->pseudoprice) : 0; }
    bool IsWarehouseFilled(std::string_view name) const;

    const SaleDynamicModel data;
    const InAppStaticModel* inApp = nullptr; ///< null: the game data has no such product
};

class SalesWarehouse final : public DataWarehouse<Sale> {
public:
    bool ResolveReferences(Sale& sale) override;
    using DataWarehouse::ResolveReferences;

private:
    engine::Injected<GameStaticModel> _gameData;
};

/// An offer whose price grows with each purchase.
struct IncrementalSale final : engine::Object {
    explicit IncrementalSale(IncrementalSaleDynamicModel data) : data(std::move(data)) {}
    const IncrementalSaleDynamicModel data;
};
using IncrementalSalesWarehouse = DataWarehouse<IncrementalSale>;

struct FunnelSettings : engine::Settings<FunnelSettings> {
    std::vector<std::string> funnelNames;
    void List(engine::Fields& f) { f("funnelNames", funnelNames); }
};

/// How the player came to the game, as the server says. It decides which sales they get.
class FunnelSystem final : public engine::Object {
public:
    bool HasFunnel() const { return !FunnelId().empty(); }
    /// Empty if there is none.
    std::string FunnelId() const;

private:
    engine::Injected<FunnelSettings> _settings;
    engine::Injected<UserModel> _user;
};

class SalesSystem final : public engine::Object {
public:
    enum class EError { NONE, NATIVE_CANCELED = 2, NATIVE_ERROR, SERVER_ERROR };

    /// True when the player has got it. What is paid and fails at the server comes later, like all that was paid.
    engine::Flow<bool> Purchase(std::string id);
    /// Asks the server which sales the player has. False if it doesn't say.
    engine::Flow<bool> Refresh();
    /// Makes the sales anew from what the server said last.
    void RefreshWarehouses();

    // Of the last purchase that was begun

    EError LastOperationError() const { return _lastOperationError; }
    int LastServerErrorCode() const { return _lastServerErrorCode; } ///< or of a later Refresh: 99 if that worked

private:
    void OnMade() override;
    void OnCallSuccess(const OnCallBaseOk& event);
    /// Also what was paid before the game was left.
    engine::Flow<> DeliverPaid();
    /// The server's error code; 0 if the player has it.
    engine::Flow<int> Deliver(StoreReceipt receipt);
    void Assign(const std::string& id);
    void TellPurchased(const std::string& id, const InAppStaticModel& inApp) const;
    void TellFailed(const std::string& id) const;
    /// Below the player's funnel, if they have one.
    void TellFunnel(const std::string& id, const char* what) const;

    EError _lastOperationError = EError::NONE;
    int _lastServerErrorCode = 0;

    engine::Injected<SalesWarehouse> _sales;
    engine::Injected<IncrementalSalesWarehouse> _incrementalSales;
    engine::Injected<GameDynamicModel> _dynamicData;
    engine::Injected<UserModel> _user;
    engine::Injected<FunnelSystem> _funnel;
    engine::Injected<NativeInAppSystem> _nativeInApps;
    engine::Injected<InAppSystem> _inApps;
    engine::Injected<CallFactory> _callFactory;
    engine::Injected<RestartManager> _restartManager;
    engine::Injected<IAnalyticsProvider> _analyticsProvider;
    engine::Injected<IMessageBusGlobalSubscriber> _messageBus;
};

} // namespace game::kit
