#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/inject/container.h"
#include "ui/display/random_numbers_box.h"

namespace engine {
class Line;
}

namespace game {

/// Which models the people in the streets and stations have. data/models/types.txt says it.
class GameVisualSettings final : public engine::Object, public engine::Authored {
public:
    /// A model for somebody of this type. A crowd shows each of them before one comes again. Empty, with an error in the
    /// log, if there is none.
    std::string SelectRandomPrefab(std::string_view type);
    /// The one of that name, for those who have a look of their own.
    std::string FindPrefab(std::string_view type, std::string_view suffix);

private:
    struct Looks {
        std::string prefix;
        std::vector<std::string> suffixes;
        RandomNumbersBox order;
    };
    void OnMade() override;
    static Looks ReadLooks(engine::Line& line);
    Looks* FindLooks(std::string_view type);

    std::map<std::string, Looks, std::less<>> _people; // by type
};

} // namespace game
