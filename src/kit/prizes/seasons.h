#pragma once

#include <optional>
#include <ranges>

#include "framework/gamedata/static_records.h"
#include "kit/base/collections.h"
#include "kit/warehouses/data_warehouse.h"

namespace game {
class ServerTimeController;
}

/// Competitions that begin anew every day, week or month, at midnight UTC, and arenas for players of a like score.
namespace game::kit {

class RankingController;

enum class ESeasonPeriod { DAILY, WEEKLY, MONTHLY };
enum class ESeasonMode { Synchronous, Asynchronous };

/// What a restart does to scores, and which days are left out, is up to the server that runs the season.
struct SeasonStaticModel {
    std::string id;
    std::string mode; ///< an ESeasonMode
    bool elo_reduction = false;
    std::string prizes_prefix; ///< in the ids of its rewards
    std::vector<std::string> ranking_names;
    std::string start; ///< an ESeasonPeriod
    std::vector<int> ignore_week_days;
    std::string language_key;
    bool delete_ranking = false;
    int elo_base = 0;
    float elo_reduce = 0;
    int pre_season_duration = 0; ///< seconds, at the beginning of each period
    void List(engine::Fields& f);
};

/// For a score, else for a position, else for being among the best `percent` %. Nobody gets it if all these are 0.
struct SeasonRewardStaticModel {
    std::string id;
    int percent = 0;
    int position = 0; ///< the last one that gets it
    int min_elo = 0;
    int max_elo = 0; ///< the first score that is too high
    std::vector<std::string> resources;
    std::vector<int> amounts;
    std::vector<std::string> items;
    std::vector<int> item_amounts;
    std::string gacha;
    std::string rank;
    void List(engine::Fields& f);
};

class SeasonReward final : public engine::Object {
public:
    explicit SeasonReward(SeasonRewardStaticModel theTemplate = {}) { AssociateWith(std::move(theTemplate)); }
    void AssociateWith(SeasonRewardStaticModel theTemplate) { Template = std::move(theTemplate); }

    SeasonRewardStaticModel Template;

    const std::string& Id() const { return Template.id; }
    int Percentage() const { return Template.percent; }
    int Position() const { return Template.position; }
    int MinElo() const { return Template.min_elo; }
    int MaxElo() const { return Template.max_elo; }
    const std::string& Rank() const { return Template.rank; }
    const std::string& GachaId() const { return Template.gacha; }
    std::string GetResourceName(int index) const { return ValueAt(Template.resources, index, "none"); }
    int GetResourceAmount(int index) const { return ValueAt(Template.amounts, index, 0); }
    std::string GetItemName(int index) const { return ValueAt(Template.items, index, ""); }
    int GetItemAmount(int index) const { return ValueAt(Template.item_amounts, index, 0); }
};
using ISeasonReward = SeasonReward;
using SeasonRewardsWarehouse = DataWarehouse<SeasonReward>;

class Season final : public engine::Object {
public:
    explicit Season(SeasonStaticModel theTemplate = {}) { AssociateWith(std::move(theTemplate)); }
    void AssociateWith(SeasonStaticModel theTemplate);

    SeasonStaticModel Template;
    ESeasonMode Mode;
    ESeasonPeriod Period;

    const std::string& Id() const { return Template.id; }
    bool ReduceEloOnRestart() const { return Template.elo_reduction; }
    const std::string& PrizesPrefix() const { return Template.prizes_prefix; }
    const std::string& MessagesLanguageKey() const { return Template.language_key; }
    bool DeleteRankingOnRestart() const { return Template.delete_ranking; }
    int RestartBaseElo() const { return Template.elo_base; }
    float RestartEloFactor() const { return Template.elo_reduce; }
    int PreSeasonDuration() const { return Template.pre_season_duration; }
    int RankingsCount() const { return static_cast<int>(Template.ranking_names.size()); }
    std::string GetRankingName(int rankingPosition) const {
        return ValueAt(Template.ranking_names, rankingPosition, "");
    }
    bool IsWeekDayIgnored(int dayIndex) const;

    /// The first that fits counts. The server in this program doesn't pay it.
    const std::vector<engine::Ref<SeasonReward>>& Rewards() const { return _rewards; }
    void AddReward(SeasonReward* reward);
    bool HasReward(const SeasonReward* reward) const;
    int RewardCount() const { return static_cast<int>(_rewards.size()); }

private:
    std::vector<engine::Ref<SeasonReward>> _rewards;
};
using ISeason = Season;

class SeasonsWarehouse final : public DataWarehouse<Season> {
public:
    using DataWarehouse::ResolveReferences;
    /// Gives the season all rewards that there are for it.
    bool ResolveReferences(Season& season) override;

private:
    engine::Injected<IWarehouse<ISeasonReward>> _rewards;
};

/// Tells where each season is by now, and what the player's place is worth.
///
/// Days, weeks and months are those of the device's date in UTC; the server's clock says how much of them has passed. A
/// month is over when its last day begins.
class SeasonSystem final : public engine::Object {
public:
    /// Null if there is none.
    Season* GetFirstNotFinishedSeason() const;

    // Seconds; 0 for a season that there isn't. The season proper begins after the pre-season

    int CalculateDuration(std::string_view seasonId, bool includePreSeason) const;
    int CalculatePreSeasonDuration(std::string_view seasonId) const;
    int CalculateSecondsElapsed(std::string_view seasonId, bool includePreSeason) const;
    int CalculateSecondsRemaining(std::string_view seasonId) const;
    int CalculatePreSeasonSecondsRemaining(std::string_view seasonId) const;

    bool IsPreSeason(std::string_view seasonId) const;
    bool HasStarted(std::string_view seasonId) const;
    bool HasFinished(std::string_view seasonId) const;
    bool HasFinishedDailySeason() const { return HasFinished(ESeasonPeriod::DAILY); }
    bool HasFinishedWeeklySeason() const { return HasFinished(ESeasonPeriod::WEEKLY); }
    bool HasFinishedMonthlySeason() const { return HasFinished(ESeasonPeriod::MONTHLY); }

    /// Null for a place that gets nothing, and before the first RankingController::RefreshRanking.
    const SeasonReward* SelectReward(std::string_view userId, std::string_view rankingId,
                                     std::string_view seasonId) const;
    /// The same in each of the season's rankings, looked for while they are walked.
    auto SelectRewards(std::string userId, std::string seasonId) const {
        const auto nameOf = [this, seasonId](int ranking) -> std::optional<std::string> {
            const Season* season = _seasons->Find(seasonId);
            if (!season || ranking >= season->RankingsCount()) return std::nullopt;
            return season->GetRankingName(ranking);
        };
        return std::views::iota(0) |
               std::views::take_while([nameOf](int ranking) { return nameOf(ranking).has_value(); }) |
               std::views::filter([nameOf](int ranking) { return !nameOf(ranking)->empty(); }) |
               std::views::transform(
                   [=, this](int ranking) { return SelectReward(userId, *nameOf(ranking), seasonId); });
    }

private:
    struct Dates {
        int64_t start, end;
    };
    static Dates DatesOf(ESeasonPeriod period);
    bool HasFinished(ESeasonPeriod period) const;

    engine::Injected<IWarehouse<ISeason>> _seasons;
    engine::Injected<RankingController> _rankings;
    engine::Injected<ServerTimeController> _clock;
};

/// Players whose score lies between two bounds.
class Arena final : public engine::Object {
public:
    explicit Arena(const ArenaStaticModel& theTemplate) : Template(theTemplate) {}

    const ArenaStaticModel& Template;

    const std::string& Id() const { return Template.id; }
    int MinElo() const { return Template.min_elo; }
    int MaxElo() const { return Template.max_elo; } ///< the first score that is too high
    const std::string& GachaOnWinId() const { return Template.gacha_on_win; }
};
using ArenasWarehouse = DataWarehouse<Arena>;

} // namespace game::kit
