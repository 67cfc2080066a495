#pragma once

#include "engine/base/clock.h"
#include "standin/game_server.h"

namespace game {

/// What the server has planned in place of its own events, in seconds from now. Games hear of it when they start.
struct PlannedEvent {
    PlannedEvent(int start, int end) { Plan(start, end); }
    ~PlannedEvent() { standin::GameServer::plannedEvent.reset(); }
    static void Plan(int start, int end) {
        const auto now = static_cast<int64_t>(engine::Clock::The().Utc());
        standin::GameServer::plannedEvent = {now + start, now + end};
    }
};

} // namespace game
