#pragma once

namespace game {

/// A clock of whole seconds since 1970; in the game the server's.
struct ITimeProvider {
    virtual ~ITimeProvider() = default;
    virtual int Time() const = 0;
};

} // namespace game
