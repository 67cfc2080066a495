// What saving a late game costs the main thread, against making its document into a text and writing the same bytes with
// the same flush and rename alone. Both are measured in one run, so the ratio holds on any machine; it should stay below
// 2. What the copy for the server costs on top is printed beside it, and what any other call does.

#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>

#include "../tests/support/online_game.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "framework/server/calls/catalogue.h"

namespace {

/// The median of many runs, in milliseconds: disks have moods.
template <class Run>
double Median(Run&& run) {
    using Clock = std::chrono::steady_clock;
    std::vector<double> times;
    for (int i = 0; i < 41; ++i) {
        const auto start = Clock::now();
        run();
        times.push_back(std::chrono::duration<double, std::milli>(Clock::now() - start).count());
    }
    std::ranges::nth_element(times, times.begin() + 20);
    return times[20];
}

} // namespace

int main() {
    engine::log::SetStreamLevel(engine::LogLevel::Error);
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / fmt::format("bench_saving_{}", getpid());
    engine::SetSaveFolder(folder);
    {
        game::OnlineGame online;
        game::SaveService& saves = online.Saves();
        game::SaveListener listener;
        // The game that was loaded holds three more cities than the one that is played.
        game::GameSaveModel loaded;
        for (int level = 1; level <= 4; ++level) loaded.cities.Set(level, game::LateCity(level, 200));
        const std::string text = game::GameSaveSerializerService().Serialize(loaded);
        engine::WriteFile(folder / "Save/LocalSave.json", text);
        saves.Load(listener);
        listener.heard.clear();

        const double gathering = Median([&] { return game::LateCity(1, 200); });
        const double alone = Median([&] {
            if (!engine::WriteFile(folder / "alone", game::GameSaveSerializerService().Serialize(saves.SaveModel())))
                std::abort();
        });
        saves.ForceSaveInRemote(listener);
        if (!online.Until([&] { return listener.heard.size() == 2; })) std::abort();
        const double saving = Median([&] { saves.Save(listener); });
        const double copying = Median([&] {
            listener.heard.clear();
            saves.ForceSaveInRemote(listener);
            online.Until([&] { return listener.heard.size() == 2; });
        });
        const double calling = Median([&] {
            bool isAnswered = false;
            online.container->Get<game::CallFactory>().Create(game::CallQuestsRefresh)->Call([&](game::CallBase&) {
                isAnswered = true;
            });
            online.Until([&] { return isAnswered; });
        });
        fmt::print(
            "{:.0f} kB: writing alone {:.2f} ms, saving {:.2f} ms (gathering the city {:.2f} ms), ratio {:.2f}; "
            "with a copy for the server, and the built-in server's own work {:.2f} ms; another call {:.2f} ms\n",
            static_cast<double>(text.size()) / 1e3, alone, saving, gathering, saving / alone, copying, calling);
        std::filesystem::remove_all(folder);
        return saving / alone <= 2 ? 0 : 1;
    }
}
