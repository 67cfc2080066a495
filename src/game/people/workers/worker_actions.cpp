#include <algorithm>
#include <array>

#include "engine/base/log.h"
#include "engine/machine/call.h"
#include "game/cards/cards_system.h"
#include "game/cases/criminal_cases_system.h"
#include "game/people/people_system.h"
#include "game/people/people_view.h"
#include "game/people/verbs/choice.h"
#include "game/people/workers/worker.h"
#include "game/save/city_records.h"
#include "game/station/zones_system.h"

/// What machines do with the staff and its cases. data/machines/actions.txt explains it to those who write machines.
/// People look for work all the time, so nothing here makes lists.
namespace game {
namespace {

using engine::ActionType;
using engine::Call;
using engine::log::Error;
using engine::log::Warning;
using Worker = WorkerController;
using Zone = ZoneQuillanController;

// Zones and their cabinets

/// Of the zones that fit, the one that comes first; null if none fits.
template <class Fits, class ComesFirst>
Zone* FindBestZone(const ZonesSystem& zones, Fits&& fits, ComesFirst&& comesFirst) {
    Zone* best = nullptr;
    for (const auto& [id, zone] : zones.All())
        if (fits(*zone) && (!best || comesFirst(*zone, *best))) best = zone.get();
    return best;
}

/// Null if the zone has none that is built.
Zone* FindCabinet(const Zone& zone) {
    Zone* cabinet = zone.FindCabinetInTheHierachy();
    return cabinet && cabinet->IsBuilt() ? cabinet : nullptr;
}

/// In the cabinet of a zone that has one.
int RoomLeft(const Zone& zone) {
    return FindCabinet(zone)->criminalCases.CapacityLeft();
}

/// For one more file: some places are kept for those that somebody is bringing.
bool HasRoom(const Zone& zone) {
    const Zone* cabinet = FindCabinet(zone);
    return cabinet && cabinet->criminalCases.CapacityLeft() > 0 &&
           cabinet->criminalCases.FindSlotIndexToStoreCriminalCase() != SlotController::NO_SLOT_ID;
}

bool IsFuller(const Zone& a, const Zone& b) {
    return RoomLeft(a) < RoomLeft(b);
}

/// Calls `visit` with each case that nobody is about to take.
template <class F>
void ForAvailableCases(const Zone& cabinet, F&& visit) {
    for (CriminalCaseController* criminalCase : cabinet.criminalCases.StoredCriminalCases())
        if (criminalCase->Storage.IsAvailableToTransport()) visit(*criminalCase);
}

/// Any, or the first. Null if there is none.
const CriminalCaseController* ChooseCase(const Zone& cabinet, bool isRandom) {
    Choice<const CriminalCaseController> choice(isRandom);
    ForAvailableCases(cabinet, [&choice](const auto& criminalCase) { choice.Offer(criminalCase); });
    return choice.Chosen();
}

int LevelsLeft(const CriminalCaseController& criminalCase) {
    return std::max(0, criminalCase.model.staticModel.level - criminalCase.model.CurrentLevel());
}

/// Of those that have at least so many levels left. Null if there is none.
CriminalCaseController* FindHardestCase(const Zone& cabinet, int fewestLeft = 0) {
    CriminalCaseController* hardest = nullptr;
    ForAvailableCases(cabinet, [&hardest, fewestLeft](CriminalCaseController& criminalCase) {
        if (LevelsLeft(criminalCase) < fewestLeft) return;
        if (!hardest || criminalCase.model.staticModel.level > hardest->model.staticModel.level)
            hardest = &criminalCase;
    });
    return hardest;
}

// A case in hand

void Grab(Worker& worker, CriminalCaseController& criminalCase) {
    if (worker.TransportPoints.AddCriminalCase(criminalCase))
        worker.View()->Animator().SetBool("hasCrimeCase", true);
    else
        Error("Failed to add criminal case to transport point of worker {}", worker.model.id);
}

/// Whoever opened the case has done their part.
void Drop(Worker& worker, CriminalCaseController& criminalCase) {
    worker.TransportPoints.RemoveCriminalCase(criminalCase);
    worker.View()->Animator().SetBool("hasCrimeCase", false);
    if (worker.CriminalCase.CriminalCase() == &criminalCase) worker.CriminalCase.FreeCriminalCase();
}

// A case to study

const CriminalCaseController* SelectCase(const Worker&, const Zone* cabinet, bool isRandom) {
    return cabinet ? ChooseCase(*cabinet, isRandom) : nullptr;
}

/// Out of the fullest cabinet of a type: the zone, its cabinet, and the case.
std::optional<std::tuple<const std::string&, const std::string&, int>> SelectCaseAnywhere(const Worker&,
                                                                                          const ZonesSystem& zones,
                                                                                          const std::string& type,
                                                                                          bool isRandom) {
    const auto hasCases = [&type](const Zone& zone) {
        const Zone* cabinet = FindCabinet(zone);
        return cabinet && zone.Is(type) && cabinet->criminalCases.CapacityLeft() != cabinet->criminalCases.Capacity();
    };
    const Zone* zone = FindBestZone(zones, hasCases, IsFuller);
    if (!zone) return {};
    const Zone& cabinet = *FindCabinet(*zone);
    const CriminalCaseController* chosen = isRandom ? ChooseCase(cabinet, true) : FindHardestCase(cabinet);
    if (!chosen) return {};
    return {{zone->model.id, cabinet.model.id, chosen->model.id}};
}

void StartProcess(Worker& worker) {
    if (!worker.CriminalCaseProcess.CurrentOperation()) Warning("No process operation exists to start.");
    worker.CriminalCaseProcess.StartOperation();
}

void FinishProcess(Worker& worker) {
    if (!worker.CriminalCaseProcess.CurrentOperation()) Warning("No process operation exists to finish.");
    worker.CriminalCaseProcess.FinishOperation();
}

bool HasFinishedProcess(const Worker& worker) {
    const CriminalCaseProcessOperation* operation = worker.CriminalCaseProcess.CurrentOperation();
    return operation && operation->IsFinished();
}

/// Where a case goes after this level: to a zone that hasn't studied it yet; else to the one that did so last.
const Zone* FindNextZone(const Worker&, const CriminalCaseController& criminalCase, const ZonesSystem& zones) {
    const CriminalCaseModel& model = criminalCase.model;
    const Purpose next = model.IsCompleted() ? Purpose::Arrest : Purpose::Investigation;
    const auto takesIt = [&model, next](const Zone& zone) {
        return zone.IsFor(next) && !model.IsProcessedBy(zone.model.id) && HasRoom(zone);
    };
    const auto comesFirst = [&model](const auto& a, const auto& b) {
        return CompareZonesByCriminalType(&a, &b, model.type);
    };
    if (const Zone* best = FindBestZone(zones, takesIt, comesFirst)) return best;
    const std::string* latest = model.processedLevelsByZones.Find(model.CurrentLevel());
    return latest && !model.IsCompleted() ? zones.Find(*latest) : nullptr;
}

// Cases to carry from cabinet to cabinet

/// In departments of some types.
const Zone* FindFullestCabinet(const Worker&, const ZonesSystem& zones, const std::vector<std::string>& types) {
    const auto isMeant = [&types](const Zone& zone) { return zone.IsAnyOf(types) && FindCabinet(zone); };
    const Zone* fullest = FindBestZone(zones, isMeant, IsFuller);
    return fullest ? FindCabinet(*fullest) : nullptr;
}

/// The type of which there are most; Unknown if all of them are reserved.
std::optional<int> FindCommonestType(const Worker&, const Zone* cabinet) {
    if (!cabinet || cabinet->criminalCases.StoredCriminalCases().empty()) return {};
    std::array<int, 32> count{}; // by type
    ForAvailableCases(*cabinet, [&count](const auto& file) { ++count.at(static_cast<size_t>(file.model.type)); });
    auto most = CriminalCaseType::Unknown;
    ForAvailableCases(*cabinet, [&](const auto& file) {
        if (count[static_cast<size_t>(file.model.type)] > count[static_cast<size_t>(most)]) most = file.model.type;
    });
    return static_cast<int>(most);
}

/// The department with most room: of those who study such crimes, else of all.
const Zone* FindZoneToStore(const Worker&, const ZonesSystem& zones, int type) {
    const auto takesThem = [](const Zone& zone) { return zone.IsFor(Purpose::Investigation) && HasRoom(zone); };
    const auto suits = [type = static_cast<CriminalCaseType>(type)](const Zone& zone) {
        return std::pair(zone.criminalCases.CanStoreCriminalCaseType(type), RoomLeft(zone));
    };
    return FindBestZone(zones, takesThem, [&suits](const Zone& a, const Zone& b) { return suits(a) > suits(b); });
}

bool PrepareTransport(Worker& worker, Zone* source, Zone* target, int type) {
    return source && target &&
           worker.CriminalCasesTransport.PrepareOperation(*source, *target, static_cast<CriminalCaseType>(type),
                                                          SlotType::CriminalCase);
}

void StartTransport(Worker& worker) {
    if (!worker.CriminalCasesTransport.CurrentOperation())
        Warning("No transport operation has been prepared. First call WorkerPrepareCriminalCasesTransport.");
    worker.CriminalCasesTransport.StartOperation();
}

// Cases that a special worker solves besides their own

/// From the cabinet where the first one was, but none with fewer levels left to study. They leave the game.
int GrabMore(const Worker& worker, const CriminalCaseController* first, CriminalCasesSystem& cases,
             const ICardsSystem& cards) {
    const Zone* cabinet = first ? first->Storage.TakenFrom() : nullptr;
    if (first && first->Storage.SlotStoredIn()) cabinet = &first->Storage.SlotStoredIn()->ownerZone;
    const float most = cards.Bonus(worker.model.quillanStaticModel.id);
    int count = 0;
    while (cabinet && count < static_cast<int>(most)) {
        const CriminalCaseController* hardest = FindHardestCase(*cabinet, LevelsLeft(*first));
        if (!hardest) break;
        cases.Remove(hardest->model.id);
        ++count;
    }
    engine::log::Info("(EventInvestigator) Grabbed {} additional cases!", count);
    return count;
}

/// New ones of the same crime, studied as far as it is. Those for which there is no room yet turn up later.
void PutMore(const CriminalCaseController& original, Zone& cabinet, int count) {
    cabinet.criminalCases.Load(std::vector(static_cast<size_t>(count), original.Save()));
}

void RefreshSpeed(Worker& worker) {
    worker.Speed.Refresh();
}

constexpr auto process = &Worker::CriminalCaseProcess;
using Process = WorkerCriminalCaseProcessSubController;
constexpr auto transport = &Worker::CriminalCasesTransport;
using Transport = WorkerCriminalCasesTransportSubController;

const ActionType* const actions[] = {
    &ActionType::Of<Call<Grab>>("WorkerGrabCriminalCase"),
    &ActionType::Of<Call<Drop>>("WorkerDropCriminalCase"),

    &ActionType::Of<Call<SelectCase>>("WorkerSelectCriminalCase"),
    &ActionType::Of<Call<SelectCaseAnywhere>>("WorkerSelectCriminalCaseFromAnyZone"),
    &ActionType::Of<Call<process, &Process::PrepareOperation>>("WorkerPrepareCriminalCaseProcess"),
    &ActionType::Of<Call<StartProcess>>("WorkerStartCriminalCaseProcess"),
    &ActionType::Of<Call<process, &Process::IsWorking>>("WorkerHasStartedCriminalCaseProcess"),
    &ActionType::Of<Call<HasFinishedProcess>>("WorkerHasFinishedCriminalCaseProcess"),
    &ActionType::Of<Call<FinishProcess>>("WorkerFinishCriminalCaseProcess"),
    &ActionType::Of<Call<FindNextZone>>("WorkerFindBestZoneToProcessCriminalCase"),

    &ActionType::Of<Call<FindFullestCabinet>>("InternFindBestFilecabinetAction"),
    &ActionType::Of<Call<FindCommonestType>>("WorkerGetMostCriminalCasesInZone"),
    &ActionType::Of<Call<FindZoneToStore>>("WorkerFindBestZoneToStoreCriminalCases"),
    &ActionType::Of<Call<PrepareTransport>>("WorkerPrepareCriminalCasesTransport"),
    &ActionType::Of<Call<StartTransport>>("WorkerStartCriminalCasesTransport"),
    &ActionType::Of<Call<transport, &Transport::FinishOperation>>("WorkerFinishCriminalCasesTransport"),
    &ActionType::Of<Call<transport, &Transport::UnprepareOperation>>("WorkerUnprepareCrimnalCasesTransport"),

    &ActionType::Of<Call<RefreshSpeed>>("WorkerRefreshSpeed"),
    &ActionType::Of<Call<GrabMore>>("WorkerGrabAdditionalCriminalCases"),
    &ActionType::Of<Call<PutMore>>("WorkerPutAdditionalCriminalCases"),
};

} // namespace
} // namespace game
