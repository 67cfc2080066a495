#include "kit/social/rankings.h"

#include <fmt/format.h>

#include "engine/base/clock.h"
#include "engine/inject/installer.h"
#include "framework/server/calls/catalogue.h"
#include "kit/services/service_section.h"
#include "kit/social/answers.h"

namespace game::kit {
namespace {

class RankingsSection final : public ServiceSection {
public:
    using ServiceSection::ServiceSection;
    void Draw() override {
        if (GameEditorUI::Button("Refresh rankings")) Ask(CallRefreshRanking);
        for (const auto& [id, ranking] : _rankings->rankings()) {
            GameEditorUI::Box(fmt::format("{}: {} of {}{}", id, ranking.position, ranking.GetRankingCount(),
                                          _rankings->IsRankingExpired(id) ? ", old" : ""));
            for (const RankingItemModel& item : ranking)
                GameEditorUI::Label(fmt::format("{} {}", item.ranking_score, item.nick));
        }
    }

private:
    engine::Injected<IRankingController> _rankings;
};

} // namespace

const engine::Installer ranking("DIRankingInstaller", [](engine::Container& container) {
    container.Bind<RankingSettings>().To<RankingSettings>();
    container.Bind<IRankingController, IRankingData>().To<RankingController>();
    container.Bind<engine::Each<ServiceSection>>().To<RankingsSection>("Rankings");
});

void RankingController::SetRankings(Rankings received) {
    for (auto& [id, ranking] : received) {
        _rankings.Set(id, std::move(ranking));
        _refreshTimes.Set(id, engine::Clock::The().RealPassed());
    }
}

bool RankingController::IsRankingExpired(std::string_view rankingId) const {
    const double* refreshed = _refreshTimes.Find(rankingId);
    return !refreshed || engine::Clock::The().RealPassed() - *refreshed >= _settings->expirationDuration;
}

void RankingController::RefreshRanking(OnRefreshRanking successCallback, OnRefreshRanking errorCallback) {
    _calls->Create(CallRefreshRanking)
        ->Call(IgnoringAnswer(std::move(successCallback)), IgnoringAnswer(std::move(errorCallback)));
}

void RankingController::List(engine::Fields& f) {
    if (!f.IsReading()) {
        f("rankings", _rankings);
        return;
    }
    Rankings received;
    f("rankings", received);
    SetRankings(std::move(received));
}

} // namespace game::kit
