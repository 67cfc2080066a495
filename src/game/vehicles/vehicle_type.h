#pragma once

namespace game {

/// Game data, machines and models/vehicles.txt use the names.
enum class VehicleType { Unknown, Car, Van, Helicopter, DecoCar, Boat };

} // namespace game
