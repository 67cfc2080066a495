#pragma once

#include "engine/text/localization.h"

namespace game {

/// What the player's device is set to; English if that is no language that the system knows.
const engine::SystemLanguage& GetDeviceLanguage();

} // namespace game
