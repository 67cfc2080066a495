#pragma once

#include "engine/text/localization.h"

namespace game {

/// What the player's device is set to; English if that is no language that the system knows.
const engine::SystemLanguage& GetDeviceLanguage();
/// The game's own language that suits those who speak this one.
engine::LanguageCode GetLanguageCode(const engine::SystemLanguage& language);

} // namespace game
