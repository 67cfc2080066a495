#pragma once

namespace game {

class QuillanGameStaticModel;

/// Reports people of no type or look, and cards and live events whose lists don't fit together.
void CheckRecords(const QuillanGameStaticModel& gameData);

} // namespace game
