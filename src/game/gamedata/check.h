#pragma once

namespace game {

class QuillanGameStaticModel;

/// Reports records whose lists don't fit together, and those that name or count what nobody could play with.
void CheckRecords(const QuillanGameStaticModel& gameData);

/// Reports products, packs, staff, effects and sounds that templates name but that don't exist.
void CheckTemplates(const QuillanGameStaticModel& gameData);

} // namespace game
