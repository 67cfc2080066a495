#pragma once

#include <functional>

#include "engine/record/settings.h"
#include "framework/server/calls/call_factory.h"

/// Leaderboards that the server calculates, and how old the copies here are. The server in this program sends samples.
namespace game::kit {

struct RankingItemModel {
    std::string id_user; ///< the player's own; others have any name here, as their ids would let everybody log in
    std::string nick;
    int ranking_score = 0;
    void List(engine::Fields& f) { f("id_user", id_user)("nick", nick)("ranking_score", ranking_score); }
};

/// The rows, and the place and score of the player, who may be in none of them.
struct RankingModel {
    std::vector<RankingItemModel> ranking;
    int position = 0;
    int score = 0;

    size_t GetRankingCount() const { return ranking.size(); }
    const RankingItemModel& GetRankingItem(size_t index) const { return ranking.at(index); }
    auto begin() const { return ranking.begin(); }
    auto end() const { return ranking.end(); }
    void List(engine::Fields& f) { f("ranking", ranking)("position", position)("score", score); }
};

struct RankingSettings : engine::Settings<RankingSettings> {
    float expirationDuration = 1800; ///< seconds after which a ranking is old
    void List(engine::Fields& f) { f("expirationDuration", expirationDuration); }
};

/// Answers fill it, so it stands in the project's container. Rankings that an answer leaves out stay as they are.
class RankingController final : public engine::Object, public IRankingData {
public:
    using Rankings = engine::OrderedMap<std::string, RankingModel>;
    using OnRefreshRanking = std::function<void()>;

    const Rankings& rankings() const { return _rankings; }
    void SetRankings(Rankings received);

    /// Null if it was never received.
    const RankingModel* GetRanking(std::string_view rankingId) const { return _rankings.Find(rankingId); }
    bool IsRankingExpired(std::string_view rankingId) const;
    /// Asks the server, which chooses what rankings it sends. Either may be empty.
    void RefreshRanking(OnRefreshRanking successCallback, OnRefreshRanking errorCallback);

    void List(engine::Fields& f) override;

private:
    engine::Injected<RankingSettings> _settings;
    engine::Injected<CallFactory> _calls;
    Rankings _rankings;
    engine::OrderedMap<std::string, double> _refreshTimes; // in real seconds since the start
};
using IRankingController = RankingController;

} // namespace game::kit
