#include "game/away/away_simulator.h"

#include <algorithm>
#include <cmath>

#include "engine/base/log.h"
#include "engine/base/random.h"
#include "game/away/away_cells.h"
#include "game/away/away_interrogations.h"
#include "game/cards/cards_system.h"
#include "game/city/city_system.h"
#include "game/clock/time_service.h"
#include "game/money/hourly_balance.h"
#include "game/money/income_bonus.h"
#include "game/people/citizen.h"
#include "game/people/people_system.h"
#include "game/quests/gameplay_statistics.h"
#include "game/station/zone_controller.h"
#include "game/station/zone_stats.h"

namespace game {

CityController& AwaySimulatorService::City() const {
    return *_citySystem->CurrentCity();
}

SimulationResult AwaySimulatorService::SimulateGame(int64_t seconds) {
    SimulationResult result;
    const double moneyFactor = _cardsSystem->Factor("OFFLINE_MONEY");
    const auto arrestZones = static_cast<float>(
        std::ranges::count(City().zones.Zones(), ZoneCategory::Arrest, &ZoneQuillanController::Category));
    const Rates rates = CalculateLimitedRates();
    const float criminalsFactor = CalculateOfflineCriminalsFactor();
    const float arrestsPerHour = criminalsFactor * rates.arrest * arrestZones;

    const double hour = _timeService->ConvertUnifiedDurationToRealSeconds(TimeService::UNIFIED_HOUR);
    const double minute = hour / TimeService::MINUTES_IN_HOUR;
    const auto duration = static_cast<double>(seconds);
    AwayCells cells(City(), *_peopleSystem);
    double passed = 0;
    float arrests = 0;
    _moneyBalanceService->CalculateMoneyBalance(); // of all but the prisoners
    for (; duration - passed >= minute; passed += hour) {
        const double fromPrisoners = cells.MoneyPerHour() * _moneyMultiplierService->Multiplier();
        result.MoneyGenerated += (_moneyBalanceService->MoneyIncome() + fromPrisoners) * moneyFactor;
        result.MoneySpent += _moneyBalanceService->MoneyExpenses();
        _incomeBonusService->Tick(static_cast<float>(hour));
        if (Build(static_cast<float>(hour))) cells.RefreshCapacity();
        cells.Serve(result);
        arrests += arrestsPerHour;
        const float whole = std::floor(arrests);
        arrests -= whole; // also if there is no room for them
        cells.Capture(static_cast<int>(whole), result);
    }
    const auto rest = static_cast<float>(duration - passed); // below 0 if the last hour had only begun
    _incomeBonusService->Tick(rest);
    Build(rest);
    cells.Dispose();
    for (const auto& [crime, count] : result.CriminalsCaptured)
        _statisticsService->OnCriminalCaseFinished(crime, count);
    _interrogations->SeatConfessions(static_cast<float>(duration));
    _interrogations->Earn(criminalsFactor * rates.interrogation * static_cast<float>(duration / hour));
    FillReceptionSeats();
    return result;
}

/// Tells whether something was finished.
bool AwaySimulatorService::Build(float seconds) const {
    bool isAnyFinished = false;
    for (ZoneQuillanController* zone : City().zones.Zones()) {
        if (!zone->build.IsBuilding()) continue;
        zone->build.Tick(seconds);
        isAnyFinished |= !zone->build.IsBuilding();
    }
    if (isAnyFinished) _moneyBalanceService->CalculateMoneyBalance();
    return isAnyFinished;
}

// How fast cases are dealt with

float AwaySimulatorService::MeanProcessingPerHour(std::initializer_list<Purpose> purposes) const {
    float sum = 0;
    int count = 0;
    for (const ZoneQuillanController* zone : City().zones.Zones()) {
        if (!zone->IsBuilt() || !std::ranges::count(purposes, zone->model.department.purpose)) continue;
        sum += _zoneStatsService->CalculateCasesPerHourAway(*zone);
        ++count;
    }
    return count > 0 ? sum / static_cast<float>(count) : 0;
}

AwaySimulatorService::Rates AwaySimulatorService::CalculateLimitedRates() const {
    const Rates mean{.reception = MeanProcessingPerHour({Purpose::Visits, Purpose::Calls}),
                     .investigation = MeanProcessingPerHour({Purpose::Investigation}),
                     .arrest = MeanProcessingPerHour({Purpose::Arrest}),
                     .interrogation = MeanProcessingPerHour({Purpose::Interrogation})};
    Rates limited = mean;
    limited.investigation = std::min(limited.reception, mean.investigation);
    limited.arrest = std::min(limited.investigation, mean.arrest);
    limited.interrogation = std::min(limited.arrest, mean.interrogation);
    const auto log = [](const Rates& rates, std::string_view kind) {
        engine::log::Info("#Away# Reception{}: {} /h", kind, rates.reception);
        engine::log::Info("#Away# Investigation{}: {} /h", kind, rates.investigation);
        engine::log::Info("#Away# Arrest{}: {} /h", kind, rates.arrest);
        engine::log::Info("#Away# Interrogation{}: {} /h", kind, rates.interrogation);
    };
    log(mean, "");
    log(limited, " (Limited)");
    return limited;
}

float AwaySimulatorService::CalculateOfflineCriminalsFactor() const {
    return _cardsSystem->Factor("OFFLINE_ARRESTS") * City().model.staticModel.offlineArrestFactor;
}

// What the player finds

/// Half of the seats to all of them.
void AwaySimulatorService::FillReceptionSeats() const {
    const auto crimes = City().districts.GetUnlockedCriminalCases();
    if (crimes.empty()) return;
    std::vector<SlotController*> seats;
    const auto isFreeSeat = [](const SlotController& slot) { return slot.Type() == SlotType::Use && slot.IsFree(); };
    for (const ZoneQuillanController* zone : City().zones.Zones()) {
        const ZoneQuillanController* department = zone->hierarchy.ParentZone();
        if (department && department->IsFor(Purpose::Visits) && zone->ZoneType() == "Seat" && zone->IsBuilt())
            for (SlotController* seat : zone->slots.FindSlots(isFreeSeat)) seats.push_back(seat);
    }
    const float share = engine::Random::The().Float(0.5f, 1);
    seats.resize(static_cast<size_t>(share * static_cast<float>(seats.size())));
    for (SlotController* seat : seats) {
        const CriminalCaseType type = ToCriminalCaseType((*engine::Random::The().Any(crimes))->type);
        CitizenController* citizen = type == CriminalCaseType::Unknown ? nullptr : City().people.SpawnCitizen();
        if (citizen) Sit(*citizen, type, *seat);
    }
}

void AwaySimulatorService::Sit(CitizenController& citizen, CriminalCaseType crime, SlotController& seat) {
    citizen.SetCriminalCaseType(crime);
    citizen.SetVariable("ZoneId", seat.ownerZone.hierarchy.ParentZone()->model.id);
    citizen.SetVariable("SeatId", seat.ownerZone.model.id);
    citizen.SetVariable("SeatSlotId", seat.id);
    citizen.Slots.AssignSlot(seat);
    citizen.SetVariable("WorldPoint", seat.view->Position());
    citizen.SetVariable("Rotation", seat.view->Rotation());
    citizen.Navigation.Teleport(seat.view->Position(), seat.view->Rotation());
    citizen.SendEvent("FORCE_SIT");
}

} // namespace game
