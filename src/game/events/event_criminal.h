#pragma once

#include "game/wanted/special_criminal.h"

namespace game {

class RotatingEventProgressSubController;
struct IRotatingEventsService;

/// A wanted criminal of a live event. The event's goals take the place of quests, and the prizes that the server
/// has given tell how far the player is: whoever is next is revealed, and whoever was paid for is arrested.
class RotatingEventSpecialCriminalController final : public SpecialCriminalController {
public:
    using SpecialCriminalController::SpecialCriminalController;

    bool IsDetected() const override { return true; }
    bool IsRevealed() const override;
    bool IsArrested() const override;
    std::vector<ArrestStep> Steps() const override;
    int GetArrestReward(std::string_view resource) const override;

private:
    const RotatingEventProgressSubController* Goals() const; ///< null without an event
    int Index() const;                                       ///< in the event; below 0 if they aren't

    engine::Injected<IRotatingEventsService> _rotatingEvents;
};

} // namespace game
