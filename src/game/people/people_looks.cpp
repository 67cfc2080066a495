#include "game/people/people_looks.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/base/log.h"
#include "engine/text/content.h"
#include "game/city/city_controller.h"
#include "game/city/city_system.h"

namespace game {

void GameVisualSettings::OnMade() {
    Settings::OnMade();
    for (const PeopleType& type : PeopleType::All()) _choices.insert({type.name, Choice(type.looks)});
    for (const char* others : {"models/vehicles.txt", "models/fashions.txt"})
        engine::ReadRows(others, [this](engine::Line& line) {
            const std::string type(line.Word("a type"));
            _choices.insert({type, Choice(Looks(line))});
        });
}

const DecorationSettings& GameVisualSettings::FindDecoration(std::string_view cityId) const {
    for (const std::string_view id : {cityId, std::string_view("DEFAULT")})
        if (const auto found = std::ranges::find(cityVisuals, id, &DecorationSettings::cityId);
            found != cityVisuals.end())
            return *found;
    static const DecorationSettings nobody;
    return nobody;
}

/// "DecoCar" stands for the cars of all cities but those that have others: "DecoCar_03".
GameVisualSettings::Choice* GameVisualSettings::FindChoice(std::string_view type) {
    const CityController* city = _citySystem->CurrentCity();
    auto found = _choices.find(fmt::format("{}_{:02}", type, city ? city->model.level : 0));
    if (found == _choices.end()) found = _choices.find(type);
    if (found != _choices.end()) return &found->second;
    engine::log::Error("Unable to find visuals for type {}.", type);
    return nullptr;
}

std::string GameVisualSettings::SelectRandomPrefab(std::string_view type) {
    Choice* choice = FindChoice(type);
    if (!choice) return "";
    return choice->looks.prefix + choice->looks.suffixes[static_cast<size_t>(choice->order.PopRandomNumber())];
}

std::string GameVisualSettings::FindPrefab(std::string_view type, std::string_view suffix) {
    const Choice* choice = FindChoice(type);
    return choice ? choice->looks.prefix + std::string(suffix) : "";
}

} // namespace game
