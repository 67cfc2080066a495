#include <dlfcn.h>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>
#include <functional>
#include <map>
#include <set>

#include "engine/base/clock.h"
#include "game/cards/card_packs.h"
#include "game/cards/cards_system.h"
#include "game/save/save_service.h"
#include "game/shop/shop_service.h"
#include "game/station/menus/management_menu.h"
#include "game/station/zones_system.h"
#include "standin/server_service.h"
#include "standin/store.h"
#include "support/folder.h"
#include "support/hunt.h"

static std::function<void(const std::filesystem::path&)> onSync;

/// Takes the place of the system's own, so that a test hears for which files and folders somebody waits.
extern "C" int fsync(int file) {
    static const auto sync = reinterpret_cast<int (*)(int)>(dlsym(RTLD_NEXT, "fsync"));
    if (onSync) onSync(std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(file)));
    return sync(file);
}

namespace game {
namespace {

/// What a power cut leaves of a folder: each file as it was when it was last synced, under the name that it had when
/// its folder was last synced. At first all is synced.
class SyncedFolder {
public:
    explicit SyncedFolder(const std::filesystem::path& path) : _root(Sync(path)) {
        for (const auto& entry : std::filesystem::recursive_directory_iterator(path)) Sync(entry.path());
    }
    /// The file's inode. The file is kept open, so that no other one gets the same number.
    static ino_t Number(const std::filesystem::path& path) {
        static std::set<ino_t> held;
        const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
        struct stat status{};
        fstat(file, &status);
        if (!held.insert(status.st_ino).second) close(file);
        return status.st_ino;
    }
    ino_t Sync(const std::filesystem::path& path) {
        const ino_t number = Number(path);
        if (std::filesystem::is_directory(path)) {
            auto& names = _names[number] = {};
            for (const auto& entry : std::filesystem::directory_iterator(path))
                names[entry.path().filename()] = Number(entry.path());
        } else {
            _contents[number] = engine::ReadFile(path).value();
        }
        return number;
    }
    void CopyTo(const std::filesystem::path& path) const { Copy(_root, path); }

private:
    void Copy(ino_t number, const std::filesystem::path& path) const {
        const auto folder = _names.find(number);
        const auto file = _contents.find(number);
        if (folder == _names.end()) {
            std::ofstream(path, std::ios::binary) << (file == _contents.end() ? "" : file->second);
            return;
        }
        std::filesystem::create_directories(path);
        for (const auto& [name, entry] : folder->second) Copy(entry, path / name);
    }

    std::map<ino_t, std::string> _contents;
    std::map<ino_t, std::map<std::filesystem::path, ino_t>> _names;
    ino_t _root;
};

/// Something for which the player pays, or is paid.
struct Deed {
    const char* what;
    int gems, money; ///< that it brings
    void (*prepare)(const Hunt&);
    void (*act)(const Hunt&);
    bool (*isDone)(const Hunt&);
};

ZoneQuillanController& Room(const Hunt& game) {
    return *game.Get<ZonesSystem>().Find("C01_INTERROGATION");
}

const Deed deeds[] = {
    {"a purchase", 100, 0, [](const Hunt&) {},
     [](const Hunt& game) { game.Get<ShopService>().Purchase("quillan_gems_01"); },
     [](const Hunt& game) {
         return game.Get<standin::ServerService>().Server().receipts.FindLast("quillan_gems_01") != nullptr;
     }},
    {"a pack", -40, 0, [](const Hunt&) {},
     [](const Hunt& game) { game.Get<CardPacksOpenerService>().OpenCardsPack("BASIC_GACHA_SPIN").Detach(); },
     [](const Hunt& game) {
         for (const auto& [id, card] : game.Get<CardsSystem>().Cards())
             if (card->Level() > 0) return true;
         return false;
     }},
    {"finishing a room now", -2, 0,
     [](const Hunt& game) { game.Get<ManagementMenuController>().OnBuildButtonClicked(Room(game)); },
     [](const Hunt& game) { game.Get<ManagementMenuController>().OnFinishBuildButtonClicked(Room(game)); },
     [](const Hunt& game) { return Room(game).IsBuilt(); }},
    {"an arrest", 15, 500, [](const Hunt& game) { game.CatchUp(); },
     [](const Hunt& game) { game.Menu().OnArrestCriminalButtonClicked(game.Criminal()); },
     [](const Hunt& game) { return game.Criminal().IsArrested(); }},
};

class PowerCut : public testing::TestWithParam<Deed> {
protected:
    ~PowerCut() override {
        onSync = nullptr;
        standin::Store::outcome = {};
        engine::SetSaveFolder(_home);
    }
    const std::filesystem::path _home = engine::SaveFolder();
};

/// The player then does again what isn't done.
TEST_P(PowerCut, AtAnyMomentLosesAndDoublesNothing) {
    const Deed& deed = GetParam();
    standin::Store::outcome = {standin::StoreOutcome::Buy};
    struct Cut {
        SyncedFolder left;
        bool isSeen; ///< the player knows that it is done
    };
    std::vector<Cut> cuts; // whatever else is done to files between two syncs, a cut leaves the same
    int gems = 0;
    double money = 0, date = 0;
    {
        const Hunt game;
        deed.prepare(game);
        game.Get<ISaveService>().Save();
        game.Advance(1);
        gems = game.Gems();
        money = game.Money();
        date = engine::Clock::The().Utc();
        SyncedFolder synced(_home);
        bool wasDone = false;
        onSync = [&](const std::filesystem::path& path) {
            cuts.push_back({synced, wasDone});
            synced.Sync(path);
        };
        deed.act(game);
        for (int i = 0; i < 300; ++i) {
            game.Advance(0.1);
            game.CloseReward();
            wasDone = deed.isDone(game);
        }
        EXPECT_TRUE(wasDone);
        cuts.push_back({synced, true});
        onSync = nullptr;
    }
    EXPECT_GT(cuts.size(), 5u);
    for (size_t i = 0; i < cuts.size(); ++i) {
        SCOPED_TRACE(i);
        const TestFolder folder;
        cuts[i].left.CopyTo(folder.path / "save");
        engine::SetSaveFolder(folder.path / "save");
        engine::Clock::The().SetUtc(date); // no room is finished by itself
        const Hunt game;
        game.Advance(15);
        if (cuts[i].isSeen) EXPECT_TRUE(deed.isDone(game));
        EXPECT_EQ(game.Gems(), gems + (deed.isDone(game) ? deed.gems : 0));
        if (!deed.isDone(game)) deed.act(game);
        game.Advance(20);
        game.CloseReward();
        game.Advance(8);
        EXPECT_TRUE(deed.isDone(game));
        EXPECT_EQ(game.Gems(), gems + deed.gems);
        EXPECT_GE(game.Money(), money + deed.money);
        EXPECT_LT(game.Money(), money + deed.money + 500) << "the station earns less";
    }
}

INSTANTIATE_TEST_SUITE_P(During, PowerCut, testing::ValuesIn(deeds), [](const auto& deed) {
    std::string name = deed.param.what;
    std::ranges::replace(name, ' ', '_');
    return name;
});

} // namespace
} // namespace game
