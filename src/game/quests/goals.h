#pragma once

#include "engine/inject/container.h"

namespace game {

class CallFactory;

/// Milestones that the server hears of once: a room built for the first time, a city unlocked. This device remembers
/// them, whatever game is played on it.
class GoalSystem final : public engine::Object {
public:
    /// Tells whether it was reached just now.
    bool Reach(std::string_view goalId);
    bool HasReached(std::string_view goalId) const;

private:
    engine::Injected<CallFactory> _callFactory;
};

} // namespace game
