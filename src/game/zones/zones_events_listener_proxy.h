#pragma once

#include "engine/inject/container.h"

namespace game {

class ZoneQuillanController;

/// What the rest of the game does when something happens to a zone.
class ZonesEventsListenerProxy final : public engine::Object {
public:
    /// The player has tapped it.
    void OnZoneClicked(ZoneQuillanController& zone);
    /// It has reached its next level.
    void OnZoneBuildFinished(ZoneQuillanController& zone);
};

} // namespace game
