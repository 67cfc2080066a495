#pragma once

namespace game {

class ZoneQuillanController;

/// The rest of the game.
struct IZonesEventsListenerProxy {
    virtual ~IZonesEventsListenerProxy() = default;
    /// A zone has reached its next level.
    virtual void OnZoneBuildFinished(ZoneQuillanController& zone) = 0;
    virtual void OnWorkersHired() = 0;
    virtual void OnWorkersFired() = 0;
};

} // namespace game
