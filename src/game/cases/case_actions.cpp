#include "engine/base/log.h"
#include "engine/machine/call.h"
#include "game/cases/case_views.h"
#include "game/cases/citizen_reports.h"
#include "game/cases/criminal_cases_system.h"
#include "game/station/zone_kinds.h"
#include "game/station/zones_system.h"

/// What machines do with cases and calls. data/machines/actions.txt explains it to those who write machines.

/// The desk of a call.
template <>
struct engine::ById<game::ZoneCitizenReportsDeskController> {
    using Desk = game::ZoneCitizenReportsDeskController;
    Desk* Find(const std::string& id) const { return _zones->Find<Desk>(id); }
    static constexpr char missing[] = "Unable to to find the ZoneCiticenReportsDeskController with id {} ({})";
    Injected<game::ZonesSystem> _zones;
};

namespace game {
namespace {

using engine::ActionType;
using engine::Call;
using engine::log::Error;

// Cases

void StoreInZone(CriminalCaseController& criminalCase, const SlotController& slot) {
    slot.ownerZone.criminalCases.StoreCriminalCase(criminalCase, slot.id);
    criminalCase.Storage.ShowInSlot();
}

void GrabFromStoredZone(CriminalCaseController& criminalCase) {
    if (!criminalCase.Storage.SlotStoredIn())
        return Error("Criminal case is not store in a slot, no need to grab it from there.");
    criminalCase.TakeAway();
}

/// Keeps a place for a case that is on its way.
void AssignToSlot(CriminalCaseController& criminalCase, SlotController& slot) {
    const int id = criminalCase.model.id;
    if (slot.IsFree())
        criminalCase.Storage.KeepPlace(slot);
    else if (slot.PersonId() != id)
        Error("Slot {} under zone {} is already assigned to {} . Can't be assigned to criminal case {}", slot.id,
              slot.ownerZone.model.id, slot.PersonId(), id);
}

bool IsMaxLevel(const CriminalCaseController& criminalCase) {
    return criminalCase.model.CurrentLevel() >= criminalCase.model.staticModel.level;
}

void ShowOperation(const CriminalCaseController& criminalCase, CriminalCaseOperationViewsPool* views,
                   const glm::vec3& worldPoint) {
    if (views) views->Show(criminalCase.model.type, +1, worldPoint);
}

// Calls

std::optional<std::string> CrimeReported(const ZoneCitizenReportsDeskController& desk) {
    const CitizenReport* report = desk.CurrentReport();
    if (!report) return {};
    return std::string(engine::EnumName(report->CriminalCaseType));
}

const ActionType* const actions[] = {
    &ActionType::Of<Call<&CriminalCaseController::SpawnInWorld>>("CriminalCaseSpawnInWorld"),
    &ActionType::Of<Call<&CriminalCaseController::DespawnFromWorld>>("CriminalCaseDespawnFromWorld"),
    &ActionType::Of<Call<&CriminalCasesSystem::Remove>>("CriminalCaseRemove"),
    &ActionType::Of<Call<StoreInZone>>("CriminalCaseStoreInZone"),
    &ActionType::Of<Call<GrabFromStoredZone>>("CriminalCaseGrabFromStoredZone"),
    &ActionType::Of<Call<AssignToSlot>>("CriminalCaseAssignToSlot"),
    &ActionType::Of<Call<IsMaxLevel>>("CriminalCaseIsMaxLevel"),
    &ActionType::Of<Call<ShowOperation>>("CriminalCaseShowOperation"),

    &ActionType::Of<Call<&ZoneCitizenReportsDeskController::IsAvailable>>("CitizenReportsHaveACallAction"),
    &ActionType::Of<Call<&ZoneCitizenReportsDeskController::StartProcessing>>("CitizenReportsStartCallAction"),
    &ActionType::Of<Call<CrimeReported>>("CitizenReportsGetCriminalCase"),
    &ActionType::Of<Call<&ZoneCitizenReportsDeskController::StopProcessing>>("CitizenReportsEndCallAction"),
};

} // namespace
} // namespace game
