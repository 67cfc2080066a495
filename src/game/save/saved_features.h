#pragma once

#include <memory>
#include <vector>

/// What the save asks of the running game. Each feature answers for itself.
namespace game {

struct CitySaveModel;

inline constexpr int EVENT_CITY_LEVEL = 9999; ///< the live event's own city

struct ISavedCity {
    virtual ~ISavedCity() = default;
    virtual int Level() const = 0;
    virtual bool IsVisited() const = 0;
    virtual bool IsUnlocked() const = 0;
    virtual bool IsCompleted() const = 0;
    /// Makes the quests store their progress on the way.
    virtual std::shared_ptr<CitySaveModel> Save() = 0;
};

struct ISavedCities {
    virtual ~ISavedCities() = default;
    /// Null before one is loaded.
    virtual ISavedCity* CurrentCity() const = 0;
    /// Where the last journey leads, and so the next start; null before any.
    virtual ISavedCity* CityToLoad() const = 0;
    virtual ISavedCity* FindCity(int level) const = 0;
    virtual std::vector<ISavedCity*> AllCities() const = 0;
};

struct ISavedIncomeBonus {
    virtual ~ISavedIncomeBonus() = default;
    virtual float BonusSecondsRemaining() const = 0;
};

struct ISavedGems {
    virtual ~ISavedGems() = default;
    /// Prices that the server couldn't be told yet.
    virtual std::vector<int> Unpaid() const = 0;
    /// Counts only once: later the running game knows more than what was saved.
    virtual void LoadUnpaid(const std::vector<int>& amounts) = 0;
};

} // namespace game
