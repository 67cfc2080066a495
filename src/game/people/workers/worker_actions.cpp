#include <array>

#include "engine/base/log.h"
#include "game/cards/cards_system.h"
#include "game/cases/criminal_cases_system.h"
#include "game/people/people_view.h"
#include "game/people/verbs/person_action.h"
#include "game/people/verbs/simple_actions.h"
#include "game/people/workers/worker.h"

/// What machines do with the staff and its cases. data/machines/actions.txt explains it to those who write machines.
/// People look for work all the time, so nothing here makes lists.
namespace game {
namespace {

using engine::ActionType;
using engine::In;
using engine::Injected;
using engine::MachineEvent;
using engine::Out;
using engine::Parameters;
using engine::log::Error;
using engine::log::Warning;

// What all have in common

struct WorkerAction : PersonAction<WorkerController> {
    Injected<ZonesSystem> zonesSystem;
    Injected<CriminalCasesSystem> criminalCasesSystem;

    /// Of the zones that fit the one that comes first; null if none fits.
    template <class Fits, class ComesFirst>
    ZoneQuillanController* FindBestZone(Fits&& fits, ComesFirst&& comesFirst) const {
        ZoneQuillanController* best = nullptr;
        for (const auto& [id, zone] : zonesSystem->All())
            if (fits(*zone) && (!best || comesFirst(*zone, *best))) best = zone.get();
        return best;
    }
};

/// One that needs a case, with what is said if that is gone.
template <void (*Do)(WorkerController&, CriminalCaseController&), const auto& complaint>
struct WithCase final : WorkerAction {
    In<int> criminalCaseId;

    void List(Parameters& p) override {
        WorkerAction::List(p);
        p("criminalCaseId", criminalCaseId);
    }
    void OnEnterInternal(WorkerController& worker) override {
        if (CriminalCaseController* criminalCase = criminalCasesSystem->Find(criminalCaseId))
            Do(worker, *criminalCase);
        else
            Error(complaint, criminalCaseId.Get());
    }
};

// Cabinets

/// Null if the zone has none that is built.
ZoneQuillanController* FindCabinet(const ZoneQuillanController& zone) {
    ZoneQuillanController* cabinet = zone.FindCabinetInTheHierachy();
    return cabinet && cabinet->IsBuilt() ? cabinet : nullptr;
}

/// In the cabinet of a zone that has one.
int RoomLeft(const ZoneQuillanController& zone) {
    return FindCabinet(zone)->criminalCases.CapacityLeft();
}

/// For one more file: some places are kept for those that somebody is bringing.
bool HasRoom(const ZoneQuillanController& zone) {
    const ZoneQuillanController* cabinet = FindCabinet(zone);
    return cabinet && cabinet->criminalCases.CapacityLeft() > 0 &&
           cabinet->criminalCases.FindSlotIndexToStoreCriminalCase() != SlotController::NO_SLOT_ID;
}

bool IsFuller(const ZoneQuillanController& a, const ZoneQuillanController& b) {
    return RoomLeft(a) < RoomLeft(b);
}

/// Calls it with all that nobody is about to take.
template <class F>
void ForAvailableCases(const ZoneQuillanController& cabinet, F&& visit) {
    for (CriminalCaseController* criminalCase : cabinet.criminalCases.StoredCriminalCases())
        if (criminalCase->Storage.IsAvailableToTransport()) visit(*criminalCase);
}

/// Any, or the first. Null if there is none.
const CriminalCaseController* ChooseCase(const ZoneQuillanController& cabinet, bool isRandom) {
    Choice<const CriminalCaseController> choice(isRandom);
    ForAvailableCases(cabinet, [&choice](const auto& criminalCase) { choice.Offer(criminalCase); });
    return choice.Chosen();
}

/// Null if there is none.
CriminalCaseController* FindHardestCase(const ZoneQuillanController& cabinet) {
    CriminalCaseController* hardest = nullptr;
    ForAvailableCases(cabinet, [&hardest](CriminalCaseController& criminalCase) {
        if (!hardest || criminalCase.model.staticModel.level > hardest->model.staticModel.level)
            hardest = &criminalCase;
    });
    return hardest;
}

/// Those who arrest: there the solved cases go.
bool IsFinal(const ZoneQuillanController& zone) {
    const std::string& type = zone.ZoneType();
    return type == "UrbanSecurity" || type == "InterventionUnit" || type == "Tactics";
}

/// Those who write the cases, and departments that aren't ready.
bool IsSource(const ZoneQuillanController& zone) {
    const std::string& type = zone.ZoneType();
    return type == "Reception" || type == "CitizenReports" || type == "TODO";
}

// A case in hand

constexpr char nothingToGrab[] = "Worker can't grab criminal case with id {}. No criminal case with that ID found.";
constexpr char nothingToDrop[] = "Worker can't drop criminal case with id {}. No criminal case with that ID found.";

void Grab(WorkerController& worker, CriminalCaseController& criminalCase) {
    if (worker.TransportPoints.AddCriminalCase(criminalCase))
        worker.View()->Animator().SetBool("hasCrimeCase", true);
    else
        Error("Failed to add criminal case to transport point of worker {}", worker.model.id);
}

/// Whoever opened the case has done their part.
void Drop(WorkerController& worker, CriminalCaseController& criminalCase) {
    worker.TransportPoints.RemoveCriminalCase(criminalCase);
    worker.View()->Animator().SetBool("hasCrimeCase", false);
    if (worker.CriminalCase.CriminalCase() == &criminalCase) worker.CriminalCase.FreeCriminalCase();
}

// A case to study

constexpr char nothingToStudy[] = "No criminal case with id {} found.";

void PrepareProcess(WorkerController& worker, CriminalCaseController& criminalCase) {
    worker.CriminalCaseProcess.PrepareOperation(criminalCase);
}

void StartProcess(WorkerController& worker) {
    if (!worker.CriminalCaseProcess.CurrentOperation()) Warning("No process operation exists to start.");
    worker.CriminalCaseProcess.StartOperation();
}

void FinishProcess(WorkerController& worker) {
    if (!worker.CriminalCaseProcess.CurrentOperation()) Warning("No process operation exists to finish.");
    worker.CriminalCaseProcess.FinishOperation();
}

bool HasStartedProcess(const WorkerController& worker) {
    return worker.CriminalCaseProcess.IsWorking();
}

bool HasFinishedProcess(const WorkerController& worker) {
    const CriminalCaseProcessOperation* operation = worker.CriminalCaseProcess.CurrentOperation();
    return operation && operation->IsFinished();
}

struct WorkerSelectCriminalCase final : WorkerAction {
    In<std::string> fileCabinetId;
    In<bool> selectRandom;
    Out<int> storeCriminalCaseId;
    MachineEvent onCriminalCaseSelectedEvent, onNoCriminalCaseEvent;

    void List(Parameters& p) override {
        WorkerAction::List(p);
        p("fileCabinetId", fileCabinetId)("selectRandom", selectRandom)("storeCriminalCaseId", storeCriminalCaseId);
        p("onCriminalCaseSelectedEvent", onCriminalCaseSelectedEvent)("onNoCriminalCaseEvent", onNoCriminalCaseEvent);
    }
    void OnEnterInternal(WorkerController&) override {
        const ZoneQuillanController* cabinet = zonesSystem->Find(fileCabinetId.Get());
        if (!cabinet) Error("No zone with id {} found", fileCabinetId.Get());
        const CriminalCaseController* chosen = cabinet ? ChooseCase(*cabinet, selectRandom) : nullptr;
        if (!chosen) return Send(onNoCriminalCaseEvent);
        storeCriminalCaseId = chosen->model.id;
        Send(onCriminalCaseSelectedEvent);
    }
};

/// Out of the fullest cabinet of a category.
struct WorkerSelectCriminalCaseFromAnyZone final : WorkerAction {
    In<std::string> zoneCategory;
    In<bool> selectRandom;
    Out<std::string> storeZoneId, storeFileCabinetId;
    Out<int> storeCriminalCaseId;
    MachineEvent onCriminalCaseFoundEvent, onNoCriminalCaseFoundEvent;

    void List(Parameters& p) override {
        WorkerAction::List(p);
        p("zoneCategory", zoneCategory)("selectRandom", selectRandom)("storeZoneId", storeZoneId);
        p("storeFileCabinetId", storeFileCabinetId)("storeCriminalCaseId", storeCriminalCaseId);
        p("onCriminalCaseFoundEvent", onCriminalCaseFoundEvent);
        p("onNoCriminalCaseFoundEvent", onNoCriminalCaseFoundEvent);
    }
    void OnEnterInternal(WorkerController&) override {
        const auto hasCases = [this](const ZoneQuillanController& zone) {
            const ZoneQuillanController* cabinet = FindCabinet(zone);
            return cabinet && zone.model.quillanStaticModel.category == zoneCategory.Get() &&
                   cabinet->criminalCases.CapacityLeft() != cabinet->criminalCases.Capacity();
        };
        const ZoneQuillanController* zone = FindBestZone(hasCases, IsFuller);
        const ZoneQuillanController* cabinet = zone ? FindCabinet(*zone) : nullptr;
        const CriminalCaseController* chosen = !cabinet       ? nullptr
                                               : selectRandom ? ChooseCase(*cabinet, true)
                                                              : FindHardestCase(*cabinet);
        if (!chosen) return Send(onNoCriminalCaseFoundEvent);
        storeZoneId = zone->model.id;
        storeFileCabinetId = cabinet->model.id;
        storeCriminalCaseId = chosen->model.id;
        Send(onCriminalCaseFoundEvent);
    }
};

/// Where a case goes after this level.
struct WorkerFindBestZoneToProcessCriminalCase final : WorkerAction {
    In<int> criminalCaseId;
    Out<std::string> storeZoneId;
    MachineEvent onZoneFoundEvent, onNoZoneFoundEvent;

    void List(Parameters& p) override {
        WorkerAction::List(p);
        p("criminalCaseId", criminalCaseId)("storeZoneId", storeZoneId);
        p("onZoneFoundEvent", onZoneFoundEvent)("onNoZoneFoundEvent", onNoZoneFoundEvent);
    }
    void OnEnterInternal(WorkerController&) override {
        const CriminalCaseController* criminalCase = criminalCasesSystem->Find(criminalCaseId);
        if (!criminalCase) return;
        const ZoneQuillanController* zone = FindZoneFor(criminalCase->model);
        if (!zone) return Send(onNoZoneFoundEvent);
        storeZoneId = zone->model.id;
        Send(onZoneFoundEvent);
    }

private:
    /// One that hasn't studied it yet; else the one that did so last.
    const ZoneQuillanController* FindZoneFor(const CriminalCaseModel& model) const {
        const auto takesIt = [&model](const ZoneQuillanController& zone) {
            return !zone.hierarchy.ParentZone() && zone.ZoneType() != "Reception" &&
                   IsFinal(zone) == model.IsCompleted() && !model.IsProcessedBy(zone.model.id) && HasRoom(zone);
        };
        const auto comesFirst = [&model](const auto& a, const auto& b) {
            return CompareZonesByCriminalType(&a, &b, model.type);
        };
        if (const ZoneQuillanController* best = FindBestZone(takesIt, comesFirst)) return best;
        const std::string* latest = model.processedLevelsByZones.Find(model.CurrentLevel());
        return latest && !model.IsCompleted() ? zonesSystem->Find(*latest) : nullptr;
    }
};

// Cases to carry from cabinet to cabinet

/// The fullest one in departments of some types.
struct InternFindBestFilecabinetAction final : WorkerAction {
    In<std::vector<std::string>> zoneStrings;
    Out<std::string> storeZoneId;
    MachineEvent onZoneFoundEvent, onZoneNotFoundEvent;

    void List(Parameters& p) override {
        WorkerAction::List(p);
        p("zoneStrings", zoneStrings)("storeZoneId", storeZoneId);
        p("onZoneFoundEvent", onZoneFoundEvent)("onZoneNotFoundEvent", onZoneNotFoundEvent);
    }
    void OnEnterInternal(WorkerController&) override {
        const std::vector<std::string>& types = zoneStrings.Get();
        const auto isMeant = [&types](const ZoneQuillanController& zone) {
            return std::ranges::count(types, zone.ZoneType()) && FindCabinet(zone);
        };
        const ZoneQuillanController* fullest = FindBestZone(isMeant, IsFuller);
        if (!fullest) return Send(onZoneNotFoundEvent);
        storeZoneId = FindCabinet(*fullest)->model.id;
        Send(onZoneFoundEvent);
    }
};

struct WorkerGetMostCriminalCasesInZone final : WorkerAction {
    In<std::string> zoneId;
    Out<int> criminalCaseTypeIndex;
    MachineEvent criminalCasesFoundEvent, noCriminalCasesFoundEvent;

    void List(Parameters& p) override {
        WorkerAction::List(p);
        p("zoneId", zoneId)("criminalCaseTypeIndex", criminalCaseTypeIndex);
        p("criminalCasesFoundEvent", criminalCasesFoundEvent)("noCriminalCasesFoundEvent", noCriminalCasesFoundEvent);
    }
    void OnEnterInternal(WorkerController&) override {
        const ZoneQuillanController* zone = zonesSystem->Find(zoneId.Get());
        if (!zone || zone->criminalCases.StoredCriminalCases().empty()) return Send(noCriminalCasesFoundEvent);
        std::array<int, 32> count{}; // by type
        ForAvailableCases(*zone, [&count](const auto& file) { ++count.at(static_cast<size_t>(file.model.type)); });
        auto most = CriminalCaseType::Unknown; // all of them are reserved
        ForAvailableCases(*zone, [&](const auto& file) {
            if (count[static_cast<size_t>(file.model.type)] > count[static_cast<size_t>(most)]) most = file.model.type;
        });
        criminalCaseTypeIndex = static_cast<int>(most);
        Send(criminalCasesFoundEvent);
    }
};

/// The department with most room: of those who study such crimes, else of all.
struct WorkerFindBestZoneToStoreCriminalCases final : WorkerAction {
    In<int> criminalCaseTypeIndex;
    Out<std::string> targetZoneId;
    MachineEvent zoneFoundEvent, noZoneFoundEvent;

    void List(Parameters& p) override {
        WorkerAction::List(p);
        p("criminalCaseTypeIndex", criminalCaseTypeIndex)("targetZoneId", targetZoneId);
        p("zoneFoundEvent", zoneFoundEvent)("noZoneFoundEvent", noZoneFoundEvent);
    }
    void OnEnterInternal(WorkerController&) override {
        const auto takesThem = [](const ZoneQuillanController& zone) {
            return !zone.hierarchy.ParentZone() && !IsFinal(zone) && !IsSource(zone) && HasRoom(zone);
        };
        const auto suits = [type = static_cast<CriminalCaseType>(criminalCaseTypeIndex.Get())](const auto& zone) {
            return std::pair(zone.criminalCases.CanStoreCriminalCaseType(type), RoomLeft(zone));
        };
        const auto comesFirst = [&suits](const auto& a, const auto& b) { return suits(a) > suits(b); };
        const ZoneQuillanController* best = FindBestZone(takesThem, comesFirst);
        if (!best) return Send(noZoneFoundEvent);
        targetZoneId = best->model.id;
        Send(zoneFoundEvent);
    }
};

struct WorkerPrepareCriminalCasesTransport final : WorkerAction {
    In<std::string> sourceZoneId, targetZoneId;
    In<int> criminalCaseTypeIndex;
    MachineEvent criminalCasesFoundEvent, noCriminalCasesFoundEvent;

    void List(Parameters& p) override {
        WorkerAction::List(p);
        p("sourceZoneId", sourceZoneId)("targetZoneId", targetZoneId)("criminalCaseTypeIndex", criminalCaseTypeIndex);
        p("criminalCasesFoundEvent", criminalCasesFoundEvent)("noCriminalCasesFoundEvent", noCriminalCasesFoundEvent);
    }
    void OnEnterInternal(WorkerController& worker) override {
        ZoneQuillanController* source = zonesSystem->Find(sourceZoneId.Get());
        ZoneQuillanController* target = zonesSystem->Find(targetZoneId.Get());
        const auto type = static_cast<CriminalCaseType>(criminalCaseTypeIndex.Get());
        const bool isPrepared =
            source && target &&
            worker.CriminalCasesTransport.PrepareOperation(*source, *target, type, SlotType::CriminalCase);
        Send(isPrepared ? criminalCasesFoundEvent : noCriminalCasesFoundEvent);
    }
};

void StartTransport(WorkerController& worker) {
    if (!worker.CriminalCasesTransport.CurrentOperation())
        Warning("No transport operation has been prepared. First call WorkerPrepareCriminalCasesTransport.");
    worker.CriminalCasesTransport.StartOperation();
}

void FinishTransport(WorkerController& worker) {
    worker.CriminalCasesTransport.FinishOperation();
}

void UnprepareTransport(WorkerController& worker) {
    worker.CriminalCasesTransport.UnprepareOperation();
}

// Cases that a guest solves beside their own

/// From the cabinet where the first one was. They leave the game.
struct WorkerGrabAdditionalCriminalCases final : WorkerAction {
    In<int> firstCriminalCaseId;
    Out<int> additionalCasesCount;
    engine::MaybeInjected<ICardsSystem> cardsSystem;

    void List(Parameters& p) override {
        WorkerAction::List(p);
        p("firstCriminalCaseId", firstCriminalCaseId)("additionalCasesCount", additionalCasesCount);
    }
    void OnEnterInternal(WorkerController& worker) override {
        const CriminalCaseController* first = criminalCasesSystem->Find(firstCriminalCaseId);
        const ZoneQuillanController* cabinet = first ? first->Storage.TakenFrom() : nullptr;
        if (first && first->Storage.SlotStoredIn()) cabinet = &first->Storage.SlotStoredIn()->ownerZone;
        const float most = cardsSystem ? cardsSystem->Bonus(worker.model.quillanStaticModel.id) : 0;
        int count = 0;
        while (cabinet && count < static_cast<int>(most)) {
            const CriminalCaseController* hardest = FindHardestCase(*cabinet);
            if (!hardest) break;
            criminalCasesSystem->Remove(hardest->model.id);
            ++count;
        }
        additionalCasesCount = count;
        engine::log::Info("(EventInvestigator) Grabbed {} additional cases!", count);
    }
};

/// New ones of the same crime. Those for which there is no room yet turn up later.
struct WorkerPutAdditionalCriminalCases final : engine::Action {
    In<int> criminalCaseId, additionalCasesCount;
    In<std::string> zoneId;
    Injected<ZonesSystem> zonesSystem;
    Injected<CriminalCasesSystem> criminalCasesSystem;

    void List(Parameters& p) override {
        p("criminalCaseId", criminalCaseId)("zoneId", zoneId)("additionalCasesCount", additionalCasesCount);
    }
    void OnEnter() override {
        ZoneQuillanController* zone = zonesSystem->Find(zoneId.Get());
        if (!zone)
            return Error("Failed to find file cabinet with id {} to put criminal duplicated case in it.", zoneId.Get());
        const CriminalCaseController* original = criminalCasesSystem->Find(criminalCaseId);
        const CriminalCaseSaveModel copy{original ? std::string(engine::EnumName(original->model.type)) : "", {}};
        if (original) zone->criminalCases.Load(std::vector(static_cast<size_t>(additionalCasesCount), copy));
    }
};

void RefreshSpeed(WorkerController& worker) {
    worker.Speed.Refresh();
}

const ActionType* const actions[] = {
    &ActionType::Of<WithCase<Grab, nothingToGrab>>("WorkerGrabCriminalCase"),
    &ActionType::Of<WithCase<Drop, nothingToDrop>>("WorkerDropCriminalCase"),

    &ActionType::Of<WorkerSelectCriminalCase>("WorkerSelectCriminalCase"),
    &ActionType::Of<WorkerSelectCriminalCaseFromAnyZone>("WorkerSelectCriminalCaseFromAnyZone"),
    &ActionType::Of<WithCase<PrepareProcess, nothingToStudy>>("WorkerPrepareCriminalCaseProcess"),
    &ActionType::Of<Simple<WorkerAction, StartProcess>>("WorkerStartCriminalCaseProcess"),
    &ActionType::Of<Question<WorkerAction, HasStartedProcess>>("WorkerHasStartedCriminalCaseProcess"),
    &ActionType::Of<Question<WorkerAction, HasFinishedProcess>>("WorkerHasFinishedCriminalCaseProcess"),
    &ActionType::Of<Simple<WorkerAction, FinishProcess>>("WorkerFinishCriminalCaseProcess"),
    &ActionType::Of<WorkerFindBestZoneToProcessCriminalCase>("WorkerFindBestZoneToProcessCriminalCase"),

    &ActionType::Of<InternFindBestFilecabinetAction>("InternFindBestFilecabinetAction"),
    &ActionType::Of<WorkerGetMostCriminalCasesInZone>("WorkerGetMostCriminalCasesInZone"),
    &ActionType::Of<WorkerFindBestZoneToStoreCriminalCases>("WorkerFindBestZoneToStoreCriminalCases"),
    &ActionType::Of<WorkerPrepareCriminalCasesTransport>("WorkerPrepareCriminalCasesTransport"),
    &ActionType::Of<Simple<WorkerAction, StartTransport>>("WorkerStartCriminalCasesTransport"),
    &ActionType::Of<Simple<WorkerAction, FinishTransport>>("WorkerFinishCriminalCasesTransport"),
    &ActionType::Of<Simple<WorkerAction, UnprepareTransport>>("WorkerUnprepareCrimnalCasesTransport"),

    &ActionType::Of<Simple<WorkerAction, RefreshSpeed>>("WorkerRefreshSpeed"),
    &ActionType::Of<WorkerGrabAdditionalCriminalCases>("WorkerGrabAdditionalCriminalCases"),
    &ActionType::Of<WorkerPutAdditionalCriminalCases>("WorkerPutAdditionalCriminalCases"),
};

} // namespace
} // namespace game
