#include "game/clock/time_scheduled.h"

namespace game {

const auto timeScheduled = engine::ComponentType::Of<TimeScheduled>("TimeScheduled");

} // namespace game
