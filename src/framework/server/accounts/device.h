#pragma once

#include <functional>
#include <optional>
#include <string>

/// What the account needs of the device and its platform.
namespace game {

struct IDeviceInfo {
    virtual ~IDeviceInfo() = default;
    virtual std::string Name() const = 0;
    virtual std::string Model() const = 0;
    /// The same for as long as the game is installed.
    virtual std::string UniqueId() const = 0;
    /// None if there is none, or if the player doesn't want to be tracked.
    virtual std::optional<std::string> AdvertisingId() const = 0;
};

/// Where players have an account for all their games.
struct IGamesService {
    virtual ~IGamesService() = default;
    /// Whether this device has it at all.
    virtual bool IsAvailable() const { return true; }
    virtual void Activate() = 0;
    /// Tells whether it worked, and the user's id or what went wrong.
    virtual void Authenticate(std::function<void(bool isGood, const std::string& text)> onDone) = 0;
    virtual bool IsAuthenticated() const = 0;
    virtual std::string UserId() const = 0;
    virtual void SignOut() = 0;
    /// Opens a screen of its own over the game.
    virtual void ShowAchievements(std::function<void()> onClosed) = 0;
};

} // namespace game
