// The longest frame after thirty days away from a full station, from the moment on when the cover lifts: while the
// summary is read, the menus get ready. No picture is drawn.

#include "engine/base/log.h"
#include "engine/canvas/canvas.h"
#include "running_game.h"
#include "timing.h"

int main() {
    engine::log::SetStreamLevel(engine::LogLevel::Error);
    const FullSaves saves;
    engine::Clock::The().Pass(30 * 24 * 3600.0);
    const game::App app;
    double longest = 0;
    for (int seen = 0; seen < 60 * 20;) {
        const double frame = Worked([] {
            engine::FrameLoop::The().Step(1.0 / 60);
            engine::Canvases::The().Refresh();
        });
        if (!engine::Scenes::The().IsLoaded("Quillan - Game") || game::UISystem::IsCovered()) continue;
        longest = std::max(longest, frame);
        ++seen;
    }
    std::printf("the longest frame after thirty days away: %.1f ms (at most 16)\n", longest);
    return longest <= 16 ? 0 : 1;
}
