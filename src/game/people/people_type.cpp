#include "game/people/people_type.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/machine/machine_file.h"
#include "engine/text/content.h"
#include "engine/world/model.h"
#include "game/station/zone_view.h"

namespace game {
namespace {

PeopleType ReadType(engine::Line& line) {
    PeopleType type;
    type.name = line.Word("a type");
    type.kind = line.Value<PeopleKind>("a class");
    const std::string machine(line.Word("a machine"));
    if (!engine::HasDataFile("machines/people/" + machine + ".txt")) line.Fail("there is no machine " + machine);
    type.machine = engine::MachineFile::Get("people/" + machine);
    type.looks = Looks(line);
    if (line.Take("at")) {
        type.place = line.Value<SlotType>("a kind of place");
        type.department = line.Word("a department");
    }
    line.End();
    return type;
}

std::vector<PeopleType> ReadTypes() {
    std::vector<PeopleType> types;
    engine::ReadRows("settings/people.txt", [&types](engine::Line& line) {
        PeopleType type = ReadType(line);
        if (std::ranges::find(types, type.name, &PeopleType::name) != types.end())
            line.Fail(fmt::format("{} has a line already", type.name));
        types.push_back(std::move(type));
    });
    return types;
}

} // namespace

Looks::Looks(engine::Line& line) {
    const std::string word(line.Word("a prefix"));
    prefix = word.ends_with('/') ? word : "people/" + word + "_";
    const auto add = [&](std::string suffix) {
        if (!engine::Model::Exists(prefix + suffix)) line.Fail("there is no model " + prefix + suffix);
        suffixes.push_back(std::move(suffix));
    };
    const float count = line.MaybeNumber().value_or(0);
    for (int i = 1; i <= count; ++i) add(fmt::format("{:02}", i));
    while (!line.AtEnd() && line.Peek() != "at") add(std::string(line.Word("a name")));
    if (suffixes.empty()) line.Fail("the looks are missing: their number or their names");
}

const std::vector<PeopleType>& PeopleType::All() {
    static const std::vector<PeopleType> types = ReadTypes();
    return types;
}

const PeopleType& PeopleType::Of(std::string_view name) {
    for (const std::string_view known : {name, name.substr(0, name.find('_'))})
        if (const auto type = std::ranges::find(All(), known, &PeopleType::name); type != All().end()) return *type;
    engine::log::Error("Unable to parse {} to people type.", name);
    static const PeopleType unknown{.name = "Unknown"};
    return unknown;
}

} // namespace game
