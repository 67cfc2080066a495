#include "game/away/away_cells.h"

#include "engine/base/random.h"
#include "engine/record/enum_names.h"
#include "game/away/away_service.h"
#include "game/city/city_controller.h"
#include "game/clock/time_service.h"
#include "game/people/criminal.h"
#include "game/people/people_system.h"
#include "game/save/city_records.h"
#include "game/station/zone_cells.h"

namespace game {

AwayCells::AwayCells(CityController& city, PeopleSystem& people) : _city(city) {
    for (const CriminalCaseStaticModel* crime : city.districts.GetUnlockedCriminalCases()) {
        const CriminalCaseType type = ToCriminalCaseType(crime->type);
        if (const auto* criminal = city.people.FindCriminalRecord(type)) _crimes.push_back({type, criminal});
    }
    for (ZoneQuillanController* zone : city.zones.Zones()) {
        auto* cell = dynamic_cast<ZoneCellController*>(zone);
        if (!cell || cell->IsSpecial()) continue;
        for (CriminalController* criminal : cell->CriminalsInside()) {
            const int left = criminal->sentence.SentenceRemainingGameTime();
            const Crime crime{criminal->criminalType, &criminal->model.quillanStaticModel};
            _prisoners.push_back({_cells.size(), crime, left ? left : crime.criminal->sentenceGameDuration});
            people.Remove(criminal->model.id);
        }
        _cells.push_back({cell, 0});
    }
    RefreshCapacity();
}

void AwayCells::Dispose() {
    for (const Prisoner& prisoner : _prisoners) {
        const CriminalCaseSaveModel crime{std::string(engine::EnumName(prisoner.crime.type)), {}};
        _cells[prisoner.cell].zone->SpawnCriminal(_city.people,
                                                  {prisoner.crime.criminal->id, crime, prisoner.timeLeft});
    }
    _prisoners.clear();
}

void AwayCells::RefreshCapacity() {
    for (Cell& cell : _cells) cell.room = cell.zone->IsBuilt() ? cell.zone->Capacity() : 0;
    for (const Prisoner& prisoner : _prisoners) --_cells[prisoner.cell].room;
}

double AwayCells::MoneyPerHour() const {
    double money = 0;
    for (const Prisoner& prisoner : _prisoners) money += prisoner.crime.criminal->moneyGenerated;
    return _cells.empty() ? 0 : money * _cells.front().zone->MoneyFactor();
}

void AwayCells::Serve(SimulationResult& result) {
    std::erase_if(_prisoners, [&](Prisoner& prisoner) {
        prisoner.timeLeft -= TimeService::UNIFIED_HOUR;
        if (prisoner.timeLeft > 0) return false;
        ++_cells[prisoner.cell].room;
        ++result.CriminalsReleased[prisoner.crime.type];
        return true;
    });
}

void AwayCells::Capture(int count, SimulationResult& result) {
    const auto hasRoom = [](const Cell& cell) { return cell.room > 0; };
    for (int i = 0; i < count && !_crimes.empty(); ++i) {
        const auto cell = std::ranges::find_if(_cells, hasRoom);
        if (cell == _cells.end()) return;
        const Crime& crime = *engine::Random::The().Any(_crimes);
        _prisoners.push_back({static_cast<size_t>(cell - _cells.begin()), crime, crime.criminal->sentenceGameDuration});
        --cell->room;
        ++result.CriminalsCaptured[crime.type];
    }
}

} // namespace game
