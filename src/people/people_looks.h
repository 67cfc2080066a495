#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/inject/container.h"
#include "people/people_type.h"
#include "ui/display/random_numbers_box.h"

namespace game {

/// The models of a type of people, below models/people.
struct PeopleVisualsSetting {
    std::string prefabPrefix;
    int prefabsCount = 0;                ///< numbered ones: "citizen_01" …
    std::vector<std::string> subtypes{}; ///< or those with names: "special_helmet"
};

/// What data/models/types.txt says of how people look.
class GameVisualSettings final : public engine::Object, public engine::Authored {
public:
    /// Null if there is none.
    const PeopleVisualsSetting* FindPeopleVisuals(PeopleType type) const;

private:
    void OnMade() override;
    std::map<std::string, PeopleVisualsSetting, std::less<>> _people; // by the type's name
};

/// Chooses looks, so that a crowd shows each of them before one comes again.
class PeopleViewPrefabsService final : public engine::Object {
public:
    /// The path of a model; empty, with an error in the log, if the type has none.
    std::string SelectRandomPrefab(PeopleType type);
    std::string FindPrefab(PeopleType type, std::string_view suffix) const;

private:
    std::map<const PeopleVisualsSetting*, RandomNumbersBox> randomNumbers;
    engine::Injected<GameVisualSettings> visualSettings;
};

} // namespace game
