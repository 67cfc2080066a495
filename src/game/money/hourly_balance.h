#pragma once

#include "game/city/city_events.h"

/// What the city that is played earns and costs in a game hour.
namespace game {

class CitySystem;
class IncomeBonusService;
class ZoneMoneySubController;
struct IRotatingEventsService;
struct ISpecialWorkersSystem;

/// What all income is multiplied by: the factor of the hired staff or that of the timed bonus, whichever is more. In
/// the event city only the key counts.
class MoneyMultiplierService final : public engine::Object {
public:
    /// As last computed.
    float Multiplier() const { return _multiplier; }
    float CalculateMultiplier();
    /// Whether the timed bonus would raise the income in the city where the player is.
    bool IsBonusOfUse() const;
    /// What a city's income is multiplied by without the timed bonus. Null: by all hired staff, wherever it works.
    float CalculateLastingMultiplier(const CityController* city) const;

private:
    float CalculateLastingMultiplier() const;

    float _multiplier = 0;

    engine::MaybeInjected<CitySystem> _citySystem;
    engine::MaybeInjected<IncomeBonusService> _incomeBonusService;
    engine::MaybeInjected<ISpecialWorkersSystem> _specialWorkers;
    engine::MaybeInjected<IRotatingEventsService> _rotatingEvents;
};

/// It was computed anew.
struct MoneyBalanceEvent : IMessageBusEvent {
    double balance = 0;
};

class MoneyBalanceCalculatorService final : public engine::Object, public CityPart<MoneyBalanceCalculatorService> {
public:
    // As last computed

    double MoneyBalance() const { return _income - _expenses; }
    double MoneyIncome() const { return _income; }
    double MoneyExpenses() const { return _expenses; }

    /// Computes all anew, the multiplier included, and tells it on the message bus. To be called when anything of it
    /// has changed.
    double CalculateMoneyBalance();
    void OnCityReady(CityController&, const CitySaveModel*) override { CalculateMoneyBalance(); }
    double CalculateMoneyIncome();
    /// The part of it that no department earns.
    double CalculateTownIncome() const;
    double CalculateMoneySpent();

private:
    double SumOfZones(double (ZoneMoneySubController::*amount)(int level) const) const;

    double _income = 0, _expenses = 0;

    engine::Injected<MoneyMultiplierService> _multiplierService;
    engine::MaybeInjected<CitySystem> _citySystem;
    engine::Injected<IMessageBus> _messageBus;
};

} // namespace game
