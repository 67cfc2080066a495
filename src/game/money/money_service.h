#pragma once

#include "framework/message_bus.h"
#include "game/city/city_events.h"

namespace game {

struct ISoundService;
struct ITutorialService;
class MoneyBalanceCalculatorService;
class SpecialCriminalMenuController;
struct MoneySaveModel;

/// The money of the city that is played has changed, or was loaded.
struct MoneyBusEvent : IMessageBusEvent {
    double moneyDelta = 0; ///< never below 0, also for what was spent
    double totalMoney = 0;
};

/// The money of the city that is played. Whoever sells something looks first whether there is enough. Every change is
/// shown, heard and told on the message bus.
class MoneyService final : public engine::Object, public CityPart<MoneyService> {
public:
    double Money() const { return _money; }
    double MoneyGeneratedAllTime() const { return _moneyGeneratedAllTime; }
    double MoneySpentAllTime() const { return _moneySpentAllTime; } ///< never above 0, as in saves
    double Balance() const;                                         ///< of a game hour, as last computed

    void OnCityReady(CityController& city, const CitySaveModel* saved) override;
    void OnCityLeft() override { _money = _moneyGeneratedAllTime = _moneySpentAllTime = 0; }
    void Load(const MoneySaveModel& saved);
    MoneySaveModel Save() const;

    // Amounts below 0 are ignored. The reason is for whoever traces "money".

    void AddMoney(double amount, std::string_view reason);
    /// Never more than there is.
    void SpendMoney(double amount, std::string_view reason);
    /// What the station earned in a game hour, or what it cost.
    void PayHourlyBalance();

private:
    void OnAdded(double amount);
    void Tell(double amount, const std::string& sound);

    double _money = 0, _moneyGeneratedAllTime = 0, _moneySpentAllTime = 0;

    engine::Injected<IMessageBus> _messageBus;
    engine::MaybeInjected<ISoundService> _soundService;
    engine::MaybeInjected<MoneyBalanceCalculatorService> _balanceCalculator;
    engine::MaybeInjected<ITutorialService> _tutorialService;
    engine::MaybeInjected<SpecialCriminalMenuController> _specialCriminalMenuController;
};

} // namespace game
