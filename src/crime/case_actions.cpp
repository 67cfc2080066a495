#include "crime/case_views.h"
#include "crime/citizen_reports.h"
#include "crime/criminal_cases_system.h"
#include "engine/base/log.h"
#include "engine/machine/action.h"
#include "game/zones/zone_kinds.h"
#include "game/zones/zones_system.h"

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

struct CaseAction : engine::Action {
    In<int> criminalCaseId;
    Injected<CriminalCasesSystem> criminalCasesSystem;

    void List(Parameters& p) override { p("criminalCaseId", criminalCaseId); }
    /// Nothing happens if the case is gone.
    void OnEnter() override {
        if (CriminalCaseController* criminalCase = criminalCasesSystem->Find(criminalCaseId)) Do(*criminalCase);
    }
    virtual void Do(CriminalCaseController& criminalCase) = 0;
};

struct CriminalCaseSpawnInWorld final : CaseAction {
    void Do(CriminalCaseController& criminalCase) override { criminalCase.SpawnInWorld(); }
};
struct CriminalCaseDespawnFromWorld final : CaseAction {
    void Do(CriminalCaseController& criminalCase) override { criminalCase.DespawnFromWorld(); }
};
struct CriminalCaseRemove final : CaseAction {
    void Do(CriminalCaseController& criminalCase) override { criminalCasesSystem->Remove(criminalCase.model.id); }
};

struct CriminalCaseStoreInZone final : CaseAction {
    In<std::string> zoneId;
    In<int> slotId;
    Injected<ZonesSystem> zonesSystem;

    void List(Parameters& p) override {
        CaseAction::List(p);
        p("zoneId", zoneId)("slotId", slotId);
    }
    void Do(CriminalCaseController& criminalCase) override {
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

struct CriminalCaseGrabFromStoredZone final : CaseAction {
    void Do(CriminalCaseController& criminalCase) override {
        SlotController* slot = criminalCase.Storage.SlotStoredIn();
        if (!slot) return engine::log::Error("Criminal case is not store in a slot, no need to grab it from there.");
        slot->ownerZone.criminalCases.RemoveCriminalCase(criminalCase);
        criminalCase.DespawnFromWorld();
    }
};

/// Keeps a place for a case that is on its way.
struct CriminalCaseAssignToSlot final : CaseAction {
    In<std::string> zoneId;
    In<int> slotId;
    Injected<ZonesSystem> zonesSystem;

    void List(Parameters& p) override {
        CaseAction::List(p);
        p("zoneId", zoneId)("slotId", slotId);
    }
    void Do(CriminalCaseController& criminalCase) override {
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

struct CriminalCaseIsMaxLevel final : CaseAction {
    MachineEvent yesEvent, noEvent;

    void List(Parameters& p) override {
        CaseAction::List(p);
        p("yesEvent", yesEvent)("noEvent", noEvent);
    }
    void Do(CriminalCaseController& criminalCase) override {
        const CriminalCaseModel& model = criminalCase.model;
        Send(model.CurrentLevel() < model.staticModel.level ? noEvent : yesEvent);
    }
};

struct CriminalCaseShowOperation final : CaseAction {
    In<glm::vec3> worldPoint;
    engine::MaybeInjected<CriminalCaseOperationViewsPool> viewsPool;

    void List(Parameters& p) override {
        CaseAction::List(p);
        p("worldPoint", worldPoint);
    }
    void Do(CriminalCaseController& criminalCase) override {
        if (viewsPool) viewsPool->Show(criminalCase.model.type, +1, worldPoint);
    }
};

const ActionType* const cases[] = {
    &ActionType::Of<CriminalCaseSpawnInWorld>("CriminalCaseSpawnInWorld"),
    &ActionType::Of<CriminalCaseDespawnFromWorld>("CriminalCaseDespawnFromWorld"),
    &ActionType::Of<CriminalCaseRemove>("CriminalCaseRemove"),
    &ActionType::Of<CriminalCaseStoreInZone>("CriminalCaseStoreInZone"),
    &ActionType::Of<CriminalCaseGrabFromStoredZone>("CriminalCaseGrabFromStoredZone"),
    &ActionType::Of<CriminalCaseAssignToSlot>("CriminalCaseAssignToSlot"),
    &ActionType::Of<CriminalCaseIsMaxLevel>("CriminalCaseIsMaxLevel"),
    &ActionType::Of<CriminalCaseShowOperation>("CriminalCaseShowOperation"),
};

// Calls

struct DeskAction : engine::Action {
    In<std::string> CitizenReportsDeskId;
    Injected<ZonesSystem> zonesSystem;

    void List(Parameters& p) override { p("CitizenReportsDeskId", CitizenReportsDeskId); }
    void OnEnter() override {
        auto* desk = dynamic_cast<ZoneCitizenReportsDeskController*>(zonesSystem->Find(CitizenReportsDeskId.Get()));
        if (desk)
            Do(*desk);
        else
            engine::log::Error("Unable to to find the ZoneCiticenReportsDeskController with id {}",
                               CitizenReportsDeskId.Get());
    }
    virtual void Do(ZoneCitizenReportsDeskController& desk) = 0;
};

struct CitizenReportsHaveACallAction final : DeskAction {
    MachineEvent noCall, Call;

    void List(Parameters& p) override {
        DeskAction::List(p);
        p("noCall", noCall)("Call", Call);
    }
    void Do(ZoneCitizenReportsDeskController& desk) override { Send(desk.IsAvailable() ? noCall : Call); }
};

struct CitizenReportsStartCallAction final : DeskAction {
    void Do(ZoneCitizenReportsDeskController& desk) override { desk.StartProcessing(); }
};

struct CitizenReportsGetCriminalCase final : DeskAction {
    Out<std::string> CriminalCaseType;

    void List(Parameters& p) override {
        DeskAction::List(p);
        p("CriminalCaseType", CriminalCaseType);
    }
    void Do(ZoneCitizenReportsDeskController& desk) override {
        if (const CitizenReport* report = desk.CurrentReport())
            CriminalCaseType = std::string(engine::EnumName(report->CriminalCaseType));
    }
};

struct CitizenReportsEndCallAction final : DeskAction {
    void Do(ZoneCitizenReportsDeskController& desk) override { desk.StopProcessing(); }
};

const ActionType* const calls[] = {
    &ActionType::Of<CitizenReportsHaveACallAction>("CitizenReportsHaveACallAction"),
    &ActionType::Of<CitizenReportsStartCallAction>("CitizenReportsStartCallAction"),
    &ActionType::Of<CitizenReportsGetCriminalCase>("CitizenReportsGetCriminalCase"),
    &ActionType::Of<CitizenReportsEndCallAction>("CitizenReportsEndCallAction"),
};

} // namespace
} // namespace game
