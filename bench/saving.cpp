// What saving a late game costs the main thread, against making its document into a text and writing the same bytes
// with the same flush and rename alone. Both are measured in one run, so the ratio holds on any machine; it should stay
// below 2. Only the processor's work counts: the disk takes much longer, and as long for both. How long the player
// waits for a save is printed beside it, with and without the copy for the server, and how long for any other call.

#include <fmt/format.h>

#include <cstdlib>

#include "../tests/support/online_game.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "framework/server/calls/catalogue.h"
#include "game/save/game_save_model.h"
#include "timing.h"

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

        saves.ForceSaveInRemote(listener);
        if (!online.Until([&] { return listener.heard.size() == 2; })) std::abort();

        std::vector<double> gathering, alone, saving, waiting, copying, calling; // in turn: disks have moods
        for (int i = 0; i < 100; ++i) {
            gathering.push_back(Milliseconds([] { game::LateCity(1, 200); }));
            alone.push_back(Worked([&] {
                const std::string same = game::GameSaveSerializerService().Serialize(saves.SaveModel());
                if (!engine::WriteFile(folder / "Save/Alone.json", same)) std::abort();
            }));
            waiting.push_back(Milliseconds([&] { saving.push_back(Worked([&] { saves.Save(listener); })); }));
            listener.heard.clear();
            copying.push_back(Milliseconds([&] {
                saves.ForceSaveInRemote(listener);
                online.Until([&] { return listener.heard.size() == 2; });
            }));
            bool isAnswered = false;
            calling.push_back(Milliseconds([&] {
                online.container->Get<game::CallFactory>().Create(game::CallQuestsRefresh)->Call([&](game::CallBase&) {
                    isAnswered = true;
                });
                online.Until([&] { return isAnswered; });
            }));
        }
        const double ratio = Middle(saving) / Middle(alone);
        fmt::print(
            "{:.0f} kB: writing alone {:.2f} ms, saving {:.2f} ms (gathering the city {:.2f} ms), ratio {:.2f}; "
            "with the disk {:.2f} ms, with a copy for the server and its own work {:.2f} ms; another call {:.2f} ms\n",
            static_cast<double>(text.size()) / 1e3, Middle(alone), Middle(saving), Middle(gathering), ratio,
            Middle(waiting), Middle(copying), Middle(calling));
        std::filesystem::remove_all(folder);
        return ratio <= 2 ? 0 : 1;
    }
}
