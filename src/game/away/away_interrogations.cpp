#include "game/away/away_interrogations.h"

#include <map>

#include "engine/base/random.h"
#include "game/city/city_system.h"
#include "game/clock/time_service.h"
#include "game/interrogation/confession_service.h"
#include "game/people/criminal.h"
#include "game/people/workers/worker.h"
#include "game/quests/gameplay_statistics.h"
#include "game/squads/people_groups_system.h"
#include "game/station/zone_kinds.h"
#include "game/station/zones_system.h"

namespace game {

void AwayInterrogations::SeatConfessions(float seconds) const {
    using Room = ZoneInterrogationRoomController;
    // Whoever had come and wasn't heard waits again, however short the absence was.
    for (Room* room : _zonesSystem->FindAll<Room>([](const Room& room) { return room.IsFree(); })) {
        const CriminalCaseType crime = room->CrimeWhenLeft();
        _confessionService->Promise(crime);
        if (Seat(crime, *room)) _statisticsService->OnInterrogationFinished(crime, -1); // counted when they talked
    }
    for (const CriminalCaseType type : _citySystem->CurrentCity()->districts.GetUnlockedCriminalCaseTypes()) {
        const auto delay = static_cast<float>(_confessionService->GetMaxDelayForConfession(type));
        if (seconds < delay) continue;
        Room* room = _zonesSystem->FindFirst<Room>([](const Room& room) { return room.IsFree(); });
        if (!room) return;
        if (Seat(type, *room)) seconds -= delay;
    }
}

bool AwayInterrogations::Seat(CriminalCaseType type, ZoneInterrogationRoomController& room) const {
    const ZoneQuillanController* department = room.hierarchy.ParentZone();
    if (!department || !_confessionService->CanGenerateConfession(type)) return false;
    const auto officers = department->workers.FindFreeWorkers();
    if (officers.size() < 2) return false;
    CriminalController* criminal = _citySystem->CurrentCity()->people.CreateCriminal(type);
    if (!criminal) return false;
    criminal->SpawnInWorld();

    PeopleGroupController& party = _groupsSystem->Create(GroupType::Interrogation);
    party.Interrogation.AssignInterrogationRoom(room);
    for (PeopleQuillanController* person :
         std::initializer_list<PeopleQuillanController*>{officers[0], officers[1], criminal}) {
        person->Group.AddToGroup(party);
        person->SendEvent("LOAD");
    }
    party.Interrogation.TakeChairs();
    if (engine::Machine* machine = party.SpawnInWorld()) machine->Enable();
    party.SendEvent("LOAD");
    return true;
}

void AwayInterrogations::Earn(float interrogations) const {
    const auto rooms =
        _zonesSystem->FindAll<ZoneInterrogationRoomController>([](const auto& room) { return room.IsBuilt(); });
    const CityController& city = *_citySystem->CurrentCity();
    const auto crimes = city.districts.GetUnlockedCriminalCases();
    if (rooms.empty() || crimes.empty()) return;
    const auto drawCrime = [&crimes] { return ToCriminalCaseType((*engine::Random::The().Any(crimes))->type); };

    int levels = 0;
    for (const auto* room : rooms) levels += room->model.level;
    if (const PeopleQuillanStaticModel* sample = city.people.FindCriminalRecord(drawCrime())) {
        const int hours = sample->sentenceGameDuration / TimeService::UNIFIED_HOUR;
        const double money = sample->moneyGenerated * hours * interrogations / 2;
        // Nothing below a prisoner's hour for each room: after a moment away a sign would stand over a coin or two.
        if (money >= sample->moneyGenerated * static_cast<double>(rooms.size()))
            for (auto* room : rooms) room->AddGeneratedMoney(money / levels * room->model.level);
    }

    std::map<CriminalCaseType, int> questioned;
    for (int i = 0; i < static_cast<int>(interrogations); ++i) ++questioned[drawCrime()];
    for (const auto& [crime, count] : questioned) _statisticsService->OnInterrogationFinished(crime, count);
}

} // namespace game
