#pragma once

#include <algorithm>
#include <limits>
#include <random>
#include <vector>

#include "engine/base/random.h"
#include "programs/drive/player.h"

/// Somebody who comes back for weeks. They begin each visit at the live event until its boss is caught, go on with the
/// oldest city that isn't finished, and to the next one when there is nothing to buy. They open two packs a week, and
/// now and then are in the mood for videos.
class Regular final : public Player {
public:
    struct Routine {
        const char* name;
        int visits;     ///< a day
        double minutes; ///< each
        double videos;  ///< the share of visits in which they watch some
    };
    /// Null if nobody is called so.
    static const Routine* Find(std::string_view name);

    Regular(Hands hands, const Routine& routine) : Player(std::move(hands)), _routine(routine), _begin(Now()) {}

    void Visit(engine::Container& game);
    void TellWeek();

private:
    void PlayIn(game::CityController& city, double end);
    bool IsBossAtLarge() const;

    bool FollowWhim() override;
    bool WatchVideo();
    bool LookAtOffer();
    bool OpenPack();
    game::CityController* WantedCity() const override;
    void Look() override;

    void SumUp();
    std::string Cities() const;
    double Day() const;

    const Routine& _routine;
    const double _begin;
    std::minstd_rand _moods{static_cast<uint32_t>(engine::Random::The().Bits())}; // others with each seed
    engine::Ref<game::CityController> _wantedCity;
    std::vector<double> _packs; // when they were bought, in days

    // In this visit

    bool _isInMood = false, _hasSeenPacks = false;
    std::set<std::string> _offers; // that came, or were looked at
    int _gems = 0, _gemsWon = 0, _gemsSpent = 0, _videos = 0;

    struct Week {
        int visits = 0, bought = 0, fewestBought = std::numeric_limits<int>::max(), news = 0, won = 0, withOffers = 0,
            videos = 0, longestLull = 0;
        int gemsWon = 0, gemsSpent = 0;
        double longestPause = 0; ///< seconds of a visit in which nothing was bought
        std::set<int> daysWithNews;
        std::string bosses; ///< on which day of their events they were caught
    } _week;
    int _lull = 0;                 // visits in a row that have brought neither a prize nor anything new
    std::set<std::string> _bosses; // of all events, that were caught
};
