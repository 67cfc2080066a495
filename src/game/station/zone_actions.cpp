#include "engine/machine/call.h"
#include "game/station/zones_system.h"

namespace game {
namespace {

/// What one of its things is doing: see ZoneView::SetSwitch.
void Switch(const ZoneQuillanController& zone, const std::string& thing, const std::string& parameter, bool isOn) {
    if (const ZoneView* view = zone.View()) view->SetSwitch(thing, parameter, isOn);
}

const auto zoneSwitch = engine::ActionType::Of<engine::Call<Switch>>("ZoneSwitch");

} // namespace
} // namespace game
