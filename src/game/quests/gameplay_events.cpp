#include "game/quests/gameplay_events.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/machine/call.h"
#include "framework/text/words.h"
#include "framework/ui/menu/menu.h"
#include "game/lessons/tutorial.h"
#include "game/quests/goals.h"
#include "game/station/zone_controller.h"

namespace game {

namespace {

using enum EGameplayEventType;

/// What lessons hear of. They wait for nothing else that machines tell.
constexpr std::pair<EGameplayEventType, std::string_view> lessonEvents[] = {
    {OnCitizenSpawned, "CITIZEN_ARRIVAL_RECEPTION"},
    {OnReceptionReportProcessed, "RECEPTION_REPORT_PROCESSED"},
    {OnCriminalCasePickedUp, "CRIMINAL_CASE_PICKED_UP"},
    {OnCriminalCasePlaced, "CRIMINAL_CASE_PLACED/"}, // and the zone
    {OnCriminalCaseProcessed, "CRIMINAL_CASE_PROCESSED"},
    {OnVehicleEntered, "GROUP_ENTERED_VEHICLE"},
    {OnVehicleExited, "GROUP_EXITED_VEHICLE"},
    {OnArrestStarted, "ARREST_STARTED"},
    {OnArrestEnded, "ARREST_ENDED"},
    {OnGroupDisbanded, "GROUP_DISBANDED"},
};

} // namespace

void GameplayEventsListener::Tell(std::string_view event) {
    _tutorialService->OnGameplayEventOccurred(event);
}

void GameplayEventsListener::OnPlayerActed(std::string_view event) {
    _hasPlayerActed = true;
    Tell(event);
}

void GameplayEventsListener::OnGameplayEvent(EGameplayEventType type, std::string_view zoneId) {
    for (const auto& [told, event] : lessonEvents)
        if (told == type) return Tell(type == OnCriminalCasePlaced ? fmt::format("{}{}", event, zoneId) : event);
}

void GameplayEventsListener::OnMenuOpen(const Menu& menu) {
    Tell("UI/OPEN/" + ToUpper(menu.Host().Name()));
}

void GameplayEventsListener::OnMenuClosed(const Menu& menu) {
    Tell("UI/CLOSE/" + ToUpper(menu.Host().Name()));
}

void GameplayEventsListener::OnZoneBuilt(const ZoneQuillanController& zone) {
    const std::string event = "ZONE_BUILT/" + zone.model.id;
    zone.IsDepartment() ? Tell(event) : OnPlayerActed(event); // departments are ready by themselves
    if (zone.IsDepartment()) {
        _goalsSystem->Reach(zone.model.id + "_BUILT");
    } else if (const ZoneQuillanController* parent = zone.hierarchy.ParentZone()) {
        if (std::ranges::all_of(parent->hierarchy.Children(), &ZoneQuillanController::IsAtMaxLevel))
            _goalsSystem->Reach(parent->model.id + "_MAX_PROGRESS");
    }
}

void GameplayEventsListener::OnSubZoneSelectedInMenu(const ZoneQuillanController& zone) {
    Tell("UI/SUBZONE_SELECTED/" + zone.model.id);
}

void GameplayEventsListener::OnDistrictShownInMap(int districtNumber) {
    Tell("UI/DISTRICT_SHOWN/" + std::to_string(districtNumber));
}

void GameplayEventsListener::OnSpecialCriminalRevealed(std::string_view specialCriminalId) {
    OnPlayerActed("SPECIAL_CRIMINAL_REVEALED");
    _goalsSystem->Reach(std::string(specialCriminalId) + "_REVEALED");
}

/// Machines also name who did it, but only for whoever reads them.
static void Trigger(GameplayEventsListener& listener, EGameplayEventType type, int /*peopleId*/, int /*groupId*/,
                    const std::string& zoneId) {
    listener.OnGameplayEvent(type, zoneId);
}
static const auto trigger = engine::ActionType::Of<engine::Call<Trigger>>("TriggerGameplayEvent");

} // namespace game
