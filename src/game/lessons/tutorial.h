#pragma once

#include <string_view>

namespace game {

/// In the order in which they are given. Machines, the server and this device's memory use the names.
enum class EQuillanTutorial {
    Unknown,
    Initial,
    HireDetective,
    HireIntern,
    ProcessCase,
    HireQuillan,
    Arrest,
    UnlockDistrict,
    SpecialCriminal,
    Prestige
};

/// The lessons, as the rest of the game speaks to them.
struct ITutorialService {
    virtual ~ITutorialService() = default;
    virtual bool IsAnyTutorialRunning() const = 0;
    /// The first one that is due; Unknown if there is none. Those whose goal is met already are finished on the way.
    virtual EQuillanTutorial FindTutorialToStart() = 0;
    /// Something has happened that the running lesson may wait for.
    virtual void OnGameplayEventOccurred(std::string_view event) = 0;

    // Each begins a lesson that is due, unless one runs, and tells whether it did.

    virtual bool TryStartAnyTutorial() = 0;
    virtual bool TryStartMoneyRelatedTutorial() = 0;           ///< for whoever has earned money
    virtual bool TryStartSpecialCriminalRelatedTutorial() = 0; ///< for whoever has seen the wanted criminals
};

} // namespace game
