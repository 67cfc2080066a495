#pragma once

#include "engine/inject/container.h"

/// A soft currency with its running totals, and a premium one whose balance somebody else keeps.
namespace game {

struct CurrencyModel {
    double money = 0;
    double moneyPending = 0;     ///< announced, not credited yet
    double accumulatedMoney = 0; ///< earned since the last reset
    double lifetimeMoney = 0;    ///< earned ever
};
using CurrencySaveModel = CurrencyModel;

// What CurrencyController asks of the game. Only the persistence service has to be there.

struct ICurrencyEventListener {
    virtual ~ICurrencyEventListener() = default;
    virtual void OnMoneyAdded(double /*delta*/, double /*total*/) {}
    virtual void OnMoneySpent(double /*delta*/, double /*total*/) {}
    virtual void OnGemsAdded(int /*delta*/, int /*total*/) {}
    virtual void OnGemsSpent(int /*delta*/, int /*total*/) {}
};

struct ICurrencyPremiumResourceProvider {
    virtual ~ICurrencyPremiumResourceProvider() = default;
    virtual int GetActualAmount() const = 0;
    virtual void Add(int amount) = 0;
    virtual void Spend(int amount) = 0;
};

struct ICurrencyPersistenceService {
    virtual ~ICurrencyPersistenceService() = default;
    virtual CurrencySaveModel Load() = 0;
    virtual void Save(const CurrencySaveModel& model) = 0;
};

struct ICurrencyStatistic {
    virtual ~ICurrencyStatistic() = default;
    virtual void SetCurrentMoney(double amount) = 0;
    virtual void SetMaxReachedMoney(double amount) = 0;
    virtual void AddToAccumulatedMoney(double amount) = 0;
};

class CurrencyController final : public engine::Object {
public:
    void Load() { _model = _persistentService->Load(); }
    void Save() { _persistentService->Save(_model); }

    /// Only the lifetime total stays.
    void ResetCurrency() { _model = {.lifetimeMoney = _model.lifetimeMoney}; }
    /// The new balance counts as earned.
    void SetMoney(double amount);
    void AddMoney(double amount);
    bool CanAffordMoneyPrice(double amount) const { return amount <= _model.money; }
    /// Tells whether there was enough.
    bool SpendMoney(double amount);
    double GetMoney() const { return _model.money; }
    double GetMoneyPending() const { return _model.moneyPending; }
    double GetAccumulatedMoney() const { return _model.accumulatedMoney; }
    double GetLifeTimeMoney() const { return _model.lifetimeMoney; }
    void SetMoneyPending(double amount) { _model.moneyPending = amount; }

    void AddPremiumResource(int amount);
    bool CanAffordPremiumPrice(int amount) const;
    /// Tells whether there was enough.
    bool SpendPremiumResource(int amount);
    int GetPremiumAmount() const { return _premiumResourceProvider ? _premiumResourceProvider->GetActualAmount() : 0; }

private:
    CurrencyModel _model;
    engine::Injected<ICurrencyPersistenceService> _persistentService;
    engine::MaybeInjected<ICurrencyEventListener> _currencyEventListener;
    engine::MaybeInjected<ICurrencyStatistic> _currencyStatistic;
    engine::MaybeInjected<ICurrencyPremiumResourceProvider> _premiumResourceProvider;
};
using ICurrencyController = CurrencyController;

} // namespace game
