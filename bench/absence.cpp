// The longest frame after thirty days away from a full station, against that of a start ten seconds later, from the
// moment on when the cover lifts: while the summary is read, the menus get ready. No picture is drawn. Each start has a
// process and a copy of the saved game to itself, so that none finds work already done by the one before.

#include <sys/wait.h>

#include "engine/base/log.h"
#include "engine/canvas/canvas.h"
#include "running_game.h"
#include "timing.h"

namespace {

/// In milliseconds.
double FindLongestFrame() {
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
    return longest;
}

double LongestFrameAfter(double secondsAway) {
    const std::filesystem::path copy = engine::SaveFolder().string() + "_copy";
    std::filesystem::copy(engine::SaveFolder(), copy, std::filesystem::copy_options::recursive);
    int ends[2];
    if (pipe(ends) != 0) std::abort();
    if (fork() == 0) {
        engine::SetSaveFolder(copy);
        engine::Clock::The().Pass(secondsAway);
        const double longest = FindLongestFrame();
        std::_Exit(write(ends[1], &longest, sizeof longest) == sizeof longest ? 0 : 1);
    }
    double longest = 0;
    close(ends[1]);
    if (read(ends[0], &longest, sizeof longest) != sizeof longest) std::abort();
    close(ends[0]);
    wait(nullptr);
    std::filesystem::remove_all(copy);
    return longest;
}

} // namespace

int main() {
    engine::log::SetStreamLevel(engine::LogLevel::Error);
    const FullSaves saves;
    std::vector<double> after, without; // in turn, as others use this machine, too
    for (int i = 0; i < 5; ++i) {
        without.push_back(LongestFrameAfter(10));
        after.push_back(LongestFrameAfter(30 * 24 * 3600.0));
    }
    const double ratio = Middle(after) / Middle(without);
    std::printf("the longest frame after thirty days away: %.1f ms, without %.1f ms; ratio %.2f (at most 1.5)\n",
                Middle(after), Middle(without), ratio);
    return ratio <= 1.5 ? 0 : 1;
}
