#pragma once

namespace game {

/// The cities that one can travel to, as far as their loading screen cares.
struct ICityLevels {
    virtual ~ICityLevels() = default;
    virtual bool HasCity(int level) const = 0;
};

} // namespace game
