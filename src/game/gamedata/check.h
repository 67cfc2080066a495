#pragma once

namespace game {

class QuillanGameStaticModel;

/// Reports records whose lists don't fit together, and those that name or count what nobody could play with.
void CheckRecords(const QuillanGameStaticModel& gameData);

/// Reports what templates name and nobody has: products, packs, staff, effects and sounds.
void CheckTemplates(const QuillanGameStaticModel& gameData);

} // namespace game
