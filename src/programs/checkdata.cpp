// Follows every reference in the data and prints what is wrong. Silent, and 0, when all is well.

#include <cstdio>

#include "engine/base/files.h"
#include "engine/machine/machine_file.h"
#include "engine/text/content.h"
#include "engine/text/localization.h"
#include "engine/world/check.h"
#include "framework/gamedata/authored.h"
#include "framework/start/app.h"
#include "framework/ui/parts/opens_menu.h"
#include "game/gamedata/check.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/station/check.h"
#include "kit/check.h"
#include "kit/kit.h"

int main(int argc, char** argv) {
    if (argc == 3 && argv[1] == std::string_view("--data")) {
        engine::SetDataFolder(argv[2]);
    } else if (argc > 1) {
        std::fprintf(stderr, "usage: %s [--data FOLDER]\n", argv[0]);
        return 2;
    }
    if (engine::DataFiles("scenes", ".txt").empty()) {
        std::fprintf(stderr, "there is no game data in %s\n", engine::DataFolder().c_str());
        return 1;
    }
    game::kit::Open(); // its scenes are checked, too
    engine::CheckTexts();
    engine::CheckWorld();
    engine::MachineFile::CheckAll();
    if (game::QuillanGameStaticModel gameData; game::CheckGameData(gameData)) {
        game::CheckRecords(gameData);
        game::CheckTemplates(gameData);
        game::CheckStations(gameData);
    }
    game::CheckScenes(game::CheckMenus);
    game::kit::CheckKit();
    return engine::ReportedContentErrors() == 0 ? 0 : 1;
}
