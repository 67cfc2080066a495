#pragma once

namespace game {

class QuillanGameStaticModel;

/// Reports whatever stands in a city without a record or a look, every record that stands nowhere, and people of no type.
void CheckStation(const QuillanGameStaticModel& gameData);

} // namespace game
