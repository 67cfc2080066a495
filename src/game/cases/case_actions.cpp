#include "engine/base/log.h"
#include "engine/machine/action.h"
#include "game/cases/case_views.h"
#include "game/cases/citizen_reports.h"
#include "game/cases/criminal_cases_system.h"
#include "game/people/verbs/simple_actions.h"
#include "game/station/zone_kinds.h"
#include "game/station/zones_system.h"

/// What machines do with cases and calls. data/machines/actions.txt explains it to those who write machines.
namespace game {
namespace {

using engine::ActionType;
using engine::In;
using engine::Injected;
using engine::MachineEvent;
using engine::Out;
using engine::Parameters;

// Cases

/// Nothing happens if the case is gone.
struct CaseAction : engine::Action {
    using Subject = CriminalCaseController;

    In<int> criminalCaseId;
    Injected<CriminalCasesSystem> criminalCasesSystem;

    void List(Parameters& p) override { p("criminalCaseId", criminalCaseId); }
    void OnEnter() override {
        if (auto* criminalCase = criminalCasesSystem->Find(criminalCaseId)) OnEnterInternal(*criminalCase);
    }
    virtual void OnEnterInternal(CriminalCaseController& criminalCase) = 0;
};

struct CriminalCaseRemove final : CaseAction {
    void OnEnterInternal(CriminalCaseController& criminalCase) override {
        criminalCasesSystem->Remove(criminalCase.model.id);
    }
};

struct CriminalCaseStoreInZone final : CaseAction {
    In<std::string> zoneId;
    In<int> slotId;
    Injected<ZonesSystem> zonesSystem;

    void List(Parameters& p) override {
        CaseAction::List(p);
        p("zoneId", zoneId)("slotId", slotId);
    }
    void OnEnterInternal(CriminalCaseController& criminalCase) override {
        ZoneQuillanController* zone = zonesSystem->Find(zoneId.Get());
        if (!zone)
            return engine::log::Error("Failed to find file cabinet with id {} to put criminal case in it.",
                                      zoneId.Get());
        if (!zone->slots.FindSlot(slotId))
            return engine::log::Error("Failed to find slot with id {}, zone= {}", slotId.Get(), zone->model.id);
        zone->criminalCases.StoreCriminalCase(criminalCase, slotId);
        criminalCase.Storage.ShowInSlot();
    }
};

void GrabFromStoredZone(CriminalCaseController& criminalCase) {
    if (!criminalCase.Storage.SlotStoredIn())
        return engine::log::Error("Criminal case is not store in a slot, no need to grab it from there.");
    criminalCase.TakeAway();
}

/// Keeps a place for a case that is on its way.
struct CriminalCaseAssignToSlot final : CaseAction {
    In<std::string> zoneId;
    In<int> slotId;
    Injected<ZonesSystem> zonesSystem;

    void List(Parameters& p) override {
        CaseAction::List(p);
        p("zoneId", zoneId)("slotId", slotId);
    }
    void OnEnterInternal(CriminalCaseController& criminalCase) override {
        const int id = criminalCase.model.id;
        ZoneQuillanController* zone = zonesSystem->Find(zoneId.Get());
        SlotController* slot = zone ? zone->slots.FindSlot(slotId) : nullptr;
        if (!zone)
            engine::log::Error("Unable to find zone {} to assign criminal case {}", zoneId.Get(), id);
        else if (!slot)
            engine::log::Error("Unable to find slot {} under zone {} to assign to criminal case {}", slotId.Get(),
                               zoneId.Get(), id);
        else if (!slot->IsFree() && slot->PersonId() != id)
            engine::log::Error(
                "Slot {} under zone {} is already assigned to {} . Can't be assigned to criminal case {}", slotId.Get(),
                zoneId.Get(), slot->PersonId(), id);
        else if (slot->IsFree())
            criminalCase.Storage.KeepPlace(*slot);
    }
};

bool IsMaxLevel(const CriminalCaseController& criminalCase) {
    return criminalCase.model.CurrentLevel() >= criminalCase.model.staticModel.level;
}

struct CriminalCaseShowOperation final : CaseAction {
    In<glm::vec3> worldPoint;
    engine::MaybeInjected<CriminalCaseOperationViewsPool> viewsPool;

    void List(Parameters& p) override {
        CaseAction::List(p);
        p("worldPoint", worldPoint);
    }
    void OnEnterInternal(CriminalCaseController& criminalCase) override {
        if (viewsPool) viewsPool->Show(criminalCase.model.type, +1, worldPoint);
    }
};

const ActionType* const cases[] = {
    &ActionType::Of<Simple<CaseAction, &CriminalCaseController::SpawnInWorld>>("CriminalCaseSpawnInWorld"),
    &ActionType::Of<Simple<CaseAction, &CriminalCaseController::DespawnFromWorld>>("CriminalCaseDespawnFromWorld"),
    &ActionType::Of<CriminalCaseRemove>("CriminalCaseRemove"),
    &ActionType::Of<CriminalCaseStoreInZone>("CriminalCaseStoreInZone"),
    &ActionType::Of<Simple<CaseAction, GrabFromStoredZone>>("CriminalCaseGrabFromStoredZone"),
    &ActionType::Of<CriminalCaseAssignToSlot>("CriminalCaseAssignToSlot"),
    &ActionType::Of<Question<CaseAction, IsMaxLevel>>("CriminalCaseIsMaxLevel"),
    &ActionType::Of<CriminalCaseShowOperation>("CriminalCaseShowOperation"),
};

// Calls

struct DeskAction : engine::Action {
    using Subject = ZoneCitizenReportsDeskController;

    In<std::string> CitizenReportsDeskId;
    Injected<ZonesSystem> zonesSystem;

    void List(Parameters& p) override { p("CitizenReportsDeskId", CitizenReportsDeskId); }
    void OnEnter() override {
        auto* desk = dynamic_cast<ZoneCitizenReportsDeskController*>(zonesSystem->Find(CitizenReportsDeskId.Get()));
        if (desk)
            OnEnterInternal(*desk);
        else
            engine::log::Error("Unable to to find the ZoneCiticenReportsDeskController with id {}",
                               CitizenReportsDeskId.Get());
    }
    virtual void OnEnterInternal(ZoneCitizenReportsDeskController& desk) = 0;
};

struct CitizenReportsGetCriminalCase final : DeskAction {
    Out<std::string> CriminalCaseType;

    void List(Parameters& p) override {
        DeskAction::List(p);
        p("CriminalCaseType", CriminalCaseType);
    }
    void OnEnterInternal(ZoneCitizenReportsDeskController& desk) override {
        if (const CitizenReport* report = desk.CurrentReport())
            CriminalCaseType = std::string(engine::EnumName(report->CriminalCaseType));
    }
};

constexpr char noCall[] = "noCall", call[] = "Call";

const ActionType* const calls[] = {
    &ActionType::Of<Question<DeskAction, &ZoneCitizenReportsDeskController::IsAvailable, noCall, call>>(
        "CitizenReportsHaveACallAction"),
    &ActionType::Of<Simple<DeskAction, &ZoneCitizenReportsDeskController::StartProcessing>>(
        "CitizenReportsStartCallAction"),
    &ActionType::Of<CitizenReportsGetCriminalCase>("CitizenReportsGetCriminalCase"),
    &ActionType::Of<Simple<DeskAction, &ZoneCitizenReportsDeskController::StopProcessing>>(
        "CitizenReportsEndCallAction"),
};

} // namespace
} // namespace game
