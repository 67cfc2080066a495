#pragma once

#include <cstdint>

#include "game/away/away_service.h"

namespace game {

class AwayInterrogations;
class CitizenController;
class CityController;
class GameplayStatisticsService;
class IncomeBonusService;
class MoneyBalanceCalculatorService;
class MoneyMultiplierService;
class PeopleSystem;
class SlotController;
class ZoneGameplayStatsService;
enum class Purpose;
struct ICardsSystem;

/// Plays a city for hours in a moment. Nobody walks meanwhile: what the staff would have done is calculated.
class AwaySimulatorService final : public engine::Object {
public:
    /// Lets so many real seconds pass in the city that is played. A game hour that has begun counts as a whole one. The
    /// clock isn't moved, and the player doesn't get the money yet.
    SimulationResult SimulateGame(int64_t seconds);

private:
    /// Cases in a game hour. No stage handles more than the one before it hands on.
    struct Rates {
        float reception, investigation, arrest, interrogation;
    };

    Rates CalculateLimitedRates() const;
    /// Of the departments for that; 0 if there are none.
    float MeanProcessingPerHour(std::initializer_list<Purpose> purposes) const;
    float CalculateOfflineCriminalsFactor() const;

    bool Build(float seconds) const;
    void FillReceptionSeats() const;
    static void Sit(CitizenController& citizen, CriminalCaseType crime, SlotController& seat);

    CityController& City() const;

    engine::Injected<CitySystem> _citySystem;
    engine::Injected<ITimeService> _timeService;
    engine::Injected<PeopleSystem> _peopleSystem;
    engine::Injected<MoneyBalanceCalculatorService> _moneyBalanceService;
    engine::Injected<MoneyMultiplierService> _moneyMultiplierService;
    engine::Injected<GameplayStatisticsService> _statisticsService;
    engine::Injected<AwayInterrogations> _interrogations;
    engine::Injected<IncomeBonusService> _incomeBonusService;
    engine::Injected<ZoneGameplayStatsService> _zoneStatsService;
    engine::Injected<ICardsSystem> _cardsSystem;
};

} // namespace game
