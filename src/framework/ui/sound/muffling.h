#pragma once

#include "engine/tween/tween.h"

namespace game {

/// Lets the player hear the world as if from behind a wall, or as it is again. Plays by itself; over in the next frame,
/// with an error in the log, if no scene has a LowPassFilter beside its AudioListener.
engine::Tween Muffle(bool active, float duration);

} // namespace game
