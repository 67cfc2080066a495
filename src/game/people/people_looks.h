#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/record/settings.h"
#include "framework/random_numbers_box.h"
#include "game/people/people_type.h"
#include "game/vehicles/vehicle_type.h"

namespace game {

class CitySystem;

/// How busy the streets of a city are.
struct DecorationSettings {
    std::string cityId; ///< "DEFAULT": of all that aren't named
    VehicleType vehicleType = VehicleType::DecoCar;
    int vehiclesCount = 0;
    int peopleCount = 0;
    void List(engine::Fields& f) {
        f("cityId", cityId)("vehicleType", vehicleType)("vehiclesCount", vehiclesCount)("peopleCount", peopleCount);
    }
};

/// How cities, and those who move in them, look.
class GameVisualSettings final : public engine::Settings<GameVisualSettings> {
public:
    void List(engine::Fields& f) { f("cityVisuals", cityVisuals); }

    const DecorationSettings& FindDecoration(std::string_view cityId) const;

    /// A model for a person or a vehicle of this type in this city. Each one is chosen once before any comes again.
    /// Empty, with an error in the log, if there is none.
    std::string SelectRandomPrefab(std::string_view type);
    /// The one of that name, for those who have a look of their own.
    std::string FindPrefab(std::string_view type, std::string_view suffix);

private:
    struct Choice {
        explicit Choice(Looks looks)
            : looks(std::move(looks)), order(0, static_cast<int>(this->looks.suffixes.size()) - 1) {}
        Looks looks;
        RandomNumbersBox order;
    };
    void OnMade() override;
    Choice* FindChoice(std::string_view type);

    engine::Injected<CitySystem> _citySystem;
    std::vector<DecorationSettings> cityVisuals;
    std::map<std::string, Choice, std::less<>> _choices; // by type
};

} // namespace game
