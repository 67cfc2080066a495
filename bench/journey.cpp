// What the way into a city costs: the program's start, then journeys between two full stations. A journey does all that
// a start does but for what outlives it, so it may never cost more. No picture is drawn.

#include "engine/base/log.h"
#include "game/city/travel.h"
#include "running_game.h"
#include "timing.h"

int main() {
    engine::log::SetStreamLevel(engine::LogLevel::Error);
    const LearnedSaves saves;
    std::vector<double> starts, journeys;
    for (int i = 0; i < 5; ++i) {
        std::unique_ptr<game::PlayedGame> game;
        starts.push_back(Worked([&game] { game = std::make_unique<game::PlayedGame>(); }));
        if (i == 0) FillStation(*game);
        for (const int city : {2, 1}) {
            const auto travel = [&] {
                const auto journey = game->Get<game::TravelService>().TravelToCity(city);
                while (journey.IsRunning()) game::PlayedGame::Advance(0.1);
                game->WaitUntilPlayed();
            };
            journeys.push_back(Worked(travel));
            if (i == 0 && city == 2) FillStation(*game);
        }
    }
    const double ratio = Middle(journeys) / Middle(starts);
    std::printf("a start %.0f ms, a journey %.0f ms: ratio %.2f (at most 1)\n", Middle(starts), Middle(journeys),
                ratio);
    return ratio <= 1 ? 0 : 1;
}
