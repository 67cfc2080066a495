#pragma once

#include "engine/inject/container.h"

namespace game {

class GoalSystem;
class Menu;
class ZoneQuillanController;
struct ITutorialService;

/// What people and groups tell by their machines. Machines use the names.
enum class EGameplayEventType {
    None,
    OnCitizenSpawned,
    OnReceptionReportProcessed,
    OnCriminalCasePickedUp,
    OnCriminalCasePlaced,
    OnCriminalCaseProcessed,
    OnVehicleEntered,
    OnVehicleExited,
    OnArrestStarted,
    OnArrestEnded,
    OnGroupDisbanded,
    OnInterrogationPickedUp,
    OnInterrogationStarted,
    OnInterrogationFinished,
};

/// Tells the running lesson what happens in the game, and the server what happened for the first time.
class GameplayEventsListener final : public engine::Object {
public:
    /// They have built, hired or opened up something since the game began. Whatever isn't urgent waits for that.
    bool HasPlayerActed() const { return _hasPlayerActed; }

    /// The zone only matters for OnCriminalCasePlaced.
    void OnGameplayEvent(EGameplayEventType type, std::string_view zoneId = {});

    void OnMenuOpen(const Menu& menu);   ///< it has appeared
    void OnMenuClosed(const Menu& menu); ///< it has disappeared
    void OnZoneBuilt(const ZoneQuillanController& zone);
    void OnZoneWorkersHired() { OnPlayerActed("ZONE_WORKERS_HIRED"); }
    void OnSubZoneSelectedInMenu(const ZoneQuillanController& zone);
    void OnDistrictShownInMap(int districtNumber);
    void OnCityExpanded() { OnPlayerActed("CITY_EXPANDED"); } ///< a district's level was bought
    void OnCityUnlocked() { OnPlayerActed("CITY_UNLOCKED"); }
    void OnTravelToCityStart() { Tell("START_TRAVEL_TO_CITY"); }
    void OnSpecialCriminalRevealed(std::string_view specialCriminalId);

private:
    void Tell(std::string_view event);
    void OnPlayerActed(std::string_view event);

    bool _hasPlayerActed = false;
    engine::Injected<GoalSystem> _goalsSystem;
    engine::Injected<ITutorialService> _tutorialService;
};

} // namespace game
