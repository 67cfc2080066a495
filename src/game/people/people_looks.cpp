#include "game/people/people_looks.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/base/log.h"
#include "engine/text/content.h"
#include "engine/world/model.h"

namespace game {

void GameVisualSettings::OnMade() {
    Settings::OnMade();
    for (engine::Line& line : engine::ReadDataLines("models/types.txt")) try {
            const std::string type(line.Word("a type"));
            _people.insert({type, ReadLooks(line)});
        } catch (const engine::ContentError& error) {
            engine::ReportContent(error);
        }
}

const DecorationSettings& GameVisualSettings::FindDecoration(std::string_view cityId) const {
    for (const std::string_view id : {cityId, std::string_view("DEFAULT")})
        if (const auto found = std::ranges::find(cityVisuals, id, &DecorationSettings::cityId);
            found != cityVisuals.end())
            return *found;
    static const DecorationSettings nobody;
    return nobody;
}

GameVisualSettings::Looks GameVisualSettings::ReadLooks(engine::Line& line) {
    const std::string word(line.Word("a prefix"));
    const std::string prefix = word.ends_with('/') ? word : "people/" + word + "_";
    std::vector<std::string> suffixes;
    if (const auto count = line.MaybeNumber())
        for (int i = 1; i <= static_cast<int>(*count); ++i) suffixes.push_back(fmt::format("{:02}", i));
    while (!line.AtEnd()) suffixes.emplace_back(line.Word("a name"));
    if (suffixes.empty()) line.Fail("there is no look");
    for (const std::string& suffix : suffixes)
        if (!engine::Model::Exists(prefix + suffix)) line.Fail("there is no model " + prefix + suffix);
    const RandomNumbersBox order(0, static_cast<int>(suffixes.size()) - 1);
    return {prefix, std::move(suffixes), order};
}

/// "Criminal" stands for all that begin with "Criminal_", "DecoCar" for the cars of all cities that name no others.
GameVisualSettings::Looks* GameVisualSettings::FindLooks(std::string_view type) {
    auto found = _people.find(type);
    if (found == _people.end()) found = _people.find(type.substr(0, type.find('_')));
    if (found != _people.end()) return &found->second;
    engine::log::Error("Unable to find visuals for type {}.", type);
    return nullptr;
}

std::string GameVisualSettings::SelectRandomPrefab(std::string_view type) {
    Looks* looks = FindLooks(type);
    return looks ? looks->prefix + looks->suffixes[static_cast<size_t>(looks->order.PopRandomNumber())] : "";
}

std::string GameVisualSettings::FindPrefab(std::string_view type, std::string_view suffix) {
    const Looks* looks = FindLooks(type);
    return looks ? looks->prefix + std::string(suffix) : "";
}

} // namespace game
