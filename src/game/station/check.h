#pragma once

namespace game {

/// Reports whatever stands in a city without a record or a look, every record that stands nowhere, and people of no type.
void CheckStations();

} // namespace game
