#pragma once

namespace game {

class QuillanGameStaticModel;

/// Reports whatever stands in a city without a record or a look, looks that nobody gets to see, every record that
/// stands nowhere, and departments that couldn't work.
void CheckStations(const QuillanGameStaticModel& gameData);

} // namespace game
