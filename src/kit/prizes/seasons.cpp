#include "kit/prizes/seasons.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/base/clock.h"
#include "engine/base/files.h"
#include "engine/inject/installer.h"
#include "framework/gamedata/game_static_model.h"
#include "framework/server/accounts/user_model.h"
#include "framework/server/server_time.h"
#include "framework/text/durations.h"
#include "framework/text/words.h"
#include "kit/services/service_section.h"
#include "kit/social/rankings.h"
#include "kit/warehouses/warehouse_filler.h"

namespace game::kit {

void SeasonStaticModel::List(engine::Fields& f) {
    f("id", id)("mode", mode)("elo_reduction", elo_reduction)("prizes_prefix", prizes_prefix);
    f("ranking_names", ranking_names)("start", start)("ignore_week_days", ignore_week_days);
    f("language_key", language_key)("delete_ranking", delete_ranking)("elo_base", elo_base);
    f("elo_reduce", elo_reduce)("pre_season_duration", pre_season_duration);
}

void SeasonRewardStaticModel::List(engine::Fields& f) {
    f("id", id)("percent", percent)("position", position)("min_elo", min_elo)("max_elo", max_elo);
    f("resources", resources)("amounts", amounts)("items", items)("item_amounts", item_amounts);
    f("gacha", gacha)("rank", rank);
}

// Season

void Season::AssociateWith(SeasonStaticModel theTemplate) {
    Template = std::move(theTemplate);
    Mode = ToEnum<ESeasonMode>(Template.mode);
    Period = ToEnum<ESeasonPeriod>(Template.start);
}

bool Season::IsWeekDayIgnored(int dayIndex) const {
    return std::ranges::count(Template.ignore_week_days, dayIndex) > 0;
}

void Season::AddReward(SeasonReward* reward) {
    if (reward) _rewards.emplace_back(reward);
}

bool Season::HasReward(const SeasonReward* reward) const {
    return reward && std::ranges::any_of(_rewards, [reward](const auto& own) { return own == reward; });
}

bool SeasonsWarehouse::ResolveReferences(Season& season) {
    for (SeasonReward& reward : *_rewards)
        if (reward.Id().find(season.PrizesPrefix()) != std::string::npos && !season.HasReward(&reward))
            season.AddReward(&reward);
    return true;
}

// SeasonSystem

SeasonSystem::Dates SeasonSystem::DatesOf(ESeasonPeriod period) {
    using namespace std::chrono;
    const engine::DateTime now = ToDateTime(static_cast<int64_t>(engine::Clock::The().Utc()));
    const sys_days today = floor<days>(now);
    sys_days start = today, end = today + days(1);
    if (period == ESeasonPeriod::WEEKLY) {
        start = floor<days>(StartOfWeek(now, Monday));
        end = start + weeks(1);
    } else if (period == ESeasonPeriod::MONTHLY) {
        const year_month_day date(today);
        start = date.year() / date.month() / 1;
        end = date.year() / date.month() / last;
    }
    return {ToTimestamp(start), ToTimestamp(end)};
}

Season* SeasonSystem::GetFirstNotFinishedSeason() const {
    for (Season& season : *_seasons)
        if (!HasFinished(season.Period)) return &season;
    return nullptr;
}

int SeasonSystem::CalculateDuration(std::string_view seasonId, bool includePreSeason) const {
    const Season* season = _seasons->Find(seasonId);
    if (!season) return 0;
    const auto [start, end] = DatesOf(season->Period);
    return static_cast<int>(end - start) - (includePreSeason ? 0 : season->PreSeasonDuration());
}

int SeasonSystem::CalculatePreSeasonDuration(std::string_view seasonId) const {
    return CalculateDuration(seasonId, true) - CalculateDuration(seasonId, false);
}

int SeasonSystem::CalculateSecondsElapsed(std::string_view seasonId, bool includePreSeason) const {
    const Season* season = _seasons->Find(seasonId);
    if (!season) return 0;
    return static_cast<int>(_clock->GetServerTimestamp() - DatesOf(season->Period).start) -
           (includePreSeason ? 0 : season->PreSeasonDuration());
}

int SeasonSystem::CalculateSecondsRemaining(std::string_view seasonId) const {
    return CalculateDuration(seasonId, false) - CalculateSecondsElapsed(seasonId, false);
}

int SeasonSystem::CalculatePreSeasonSecondsRemaining(std::string_view seasonId) const {
    return std::max(0, CalculatePreSeasonDuration(seasonId) - CalculateSecondsElapsed(seasonId, true));
}

bool SeasonSystem::IsPreSeason(std::string_view seasonId) const {
    return _seasons->Find(seasonId) && CalculateSecondsElapsed(seasonId, true) < CalculatePreSeasonDuration(seasonId);
}

bool SeasonSystem::HasStarted(std::string_view seasonId) const {
    return _seasons->Find(seasonId) && CalculateSecondsElapsed(seasonId, false) >= 0;
}

bool SeasonSystem::HasFinished(std::string_view seasonId) const {
    const Season* season = _seasons->Find(seasonId);
    return season && HasFinished(season->Period);
}

bool SeasonSystem::HasFinished(ESeasonPeriod period) const {
    return _clock->GetServerTimestamp() >= DatesOf(period).end;
}

const SeasonReward* SeasonSystem::SelectReward(std::string_view userId, std::string_view rankingId,
                                               std::string_view seasonId) const {
    const Season* season = _seasons->Find(seasonId);
    const RankingModel* ranking = _rankings->GetRanking(rankingId);
    if (!season || !ranking) return nullptr;
    const auto last = static_cast<float>(ranking->GetRankingCount()) - 1;
    const auto fits = [&](const SeasonReward& reward, int place, int score) {
        if (reward.MinElo() > 0 || reward.MaxElo() > 0) return reward.MinElo() <= score && score < reward.MaxElo();
        if (reward.Position() > 0) return place < reward.Position();
        // With a single player this is 0 / 0, which fits no percentage.
        return reward.Percentage() > 0 &&
               static_cast<float>(place) / last * 100 <= static_cast<float>(reward.Percentage());
    };
    for (const auto& reward : season->Rewards())
        for (int place = 0; const RankingItemModel& entry : *ranking) {
            if (reward && entry.id_user == userId && fits(*reward, place, entry.ranking_score)) return reward.Get();
            ++place;
        }
    return nullptr;
}

namespace {

class SeasonsSection final : public ServiceSection {
public:
    using ServiceSection::ServiceSection;
    void Draw() override {
        using namespace GameEditorUI;
        for (const Season& season : *_seasons) {
            const std::string& id = season.Id();
            Box(id + ": " + StateOf(id));
            for (int i = 0; i < season.RankingsCount(); ++i) {
                const std::string ranking = season.GetRankingName(i);
                const SeasonReward* reward = _system->SelectReward(_player->id_user, ranking, id);
                const char* none = _rankings->GetRanking(ranking) ? "nothing" : "refresh the rankings first";
                Label(fmt::format("{}: {}", ranking, reward ? reward->Id() : none));
            }
        }
        Box("Arenas");
        for (const Arena& arena : *_arenas) {
            const bool isOwn = arena.MinElo() <= _player->elo && _player->elo < arena.MaxElo();
            Label(fmt::format("{} from {}{}", arena.Id(), arena.MinElo(), isOwn ? ": the player's" : ""));
        }
    }

private:
    std::string StateOf(const std::string& season) const {
        constexpr int units = 2;
        if (_system->IsPreSeason(season))
            return "begins in " + ToShortReadableTime(_system->CalculatePreSeasonSecondsRemaining(season), units);
        if (_system->HasFinished(season)) return "over";
        return ToShortReadableTime(_system->CalculateSecondsRemaining(season), units) + " left";
    }

    engine::Injected<SeasonSystem> _system;
    engine::Injected<IWarehouse<ISeason>> _seasons;
    engine::Injected<IWarehouse<Arena>> _arenas;
    engine::Injected<RankingController> _rankings;
    engine::Injected<UserModel> _player;
};

/// No table of the game data has them.
struct AuthoredSeasons {
    engine::OrderedMap<std::string, SeasonStaticModel> seasons;
    engine::OrderedMap<std::string, SeasonRewardStaticModel> rewards;
    void List(engine::Fields& f) { f("seasons", seasons)("rewards", rewards); }
};

void FillSeasons(engine::Container& container) {
    AuthoredSeasons authored;
    engine::ReadText(engine::ReadDataFile("kit/server/seasons.json").value_or("{}"), authored);
    auto& rewards = container.Get<IWarehouse<ISeasonReward>>();
    auto& seasons = container.Get<IWarehouse<ISeason>>();
    rewards.Clear();
    seasons.Clear();
    FillFrom(authored.rewards, rewards,
             [](SeasonRewardStaticModel& reward) { return engine::MakeOwned<SeasonReward>(reward); });
    FillFrom(authored.seasons, seasons, [](SeasonStaticModel& season) { return engine::MakeOwned<Season>(season); });
}

void FillArenas(engine::Container& container) {
    auto& arenas = container.Get<IWarehouse<Arena>>();
    arenas.Clear();
    FillFrom(container.Get<GameStaticModel>().arenas, arenas,
             [](ArenaStaticModel& arena) { return engine::MakeOwned<Arena>(arena); });
}

} // namespace

const engine::Installer seasons("DISeasonsInstaller", [](engine::Container& container) {
    using engine::Each;
    container.Bind<IWarehouse<ISeasonReward>>().To<SeasonRewardsWarehouse>();
    container.Bind<IWarehouse<ISeason>>().To<SeasonsWarehouse>();
    container.Bind<IWarehouse<Arena>>().To<ArenasWarehouse>();
    container.Bind<SeasonSystem>().To<SeasonSystem>();
    container.Bind<Each<WarehouseFiller>>().To<WarehouseFiller>(WarehouseFiller::Seasons, &FillSeasons);
    container.Bind<Each<WarehouseFiller>>().To<WarehouseFiller>(WarehouseFiller::Arenas, &FillArenas);
    container.Bind<Each<ServiceSection>>().To<SeasonsSection>("Seasons");
});

} // namespace game::kit
