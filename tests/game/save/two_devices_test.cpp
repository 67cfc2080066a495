#include <gtest/gtest.h>

#include <map>
#include <random>

#include "engine/base/files.h"
#include "engine/preferences.h"
#include "framework/server/accounts/user_model.h"
#include "framework/server/calls/call_factory.h"
#include "framework/server/calls/catalogue.h"
#include "game/city/city_system.h"
#include "game/city/travel.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/lessons/tutorial_progress.h"
#include "game/money/gems.h"
#include "game/money/money_service.h"
#include "game/quests/quests.h"
#include "game/station/zones_system.h"
#include "standin/server_service.h"
#include "support/played_game.h"

namespace game {
namespace {

using standin::GameServer;
using standin::ServerFaults;

/// Somebody with two devices, a bad connection, and a game that may end at any moment.
class TwoDevicesTest : public testing::Test {
protected:
    TwoDevicesTest() {
        standin::ServerService::folder = home / "server";
        Start("phone");
        player = game->Get<UserModel>().id_user;
    }
    ~TwoDevicesTest() override {
        GameServer::faults = {};
        standin::ServerService::folder.clear();
    }

    /// The game draws its own numbers anew at each start.
    int Any(int below) { return static_cast<int>(chance() % static_cast<unsigned>(below)); }
    /// The program that ran before was killed.
    void Start(const std::string& device) {
        game.reset();
        isPackAsked = false;
        engine::SetSaveFolder(home / device);
        if (!player.empty()) engine::ProtectedPreferences::The().Set("lpid", player);
        TutorialProgressService::CompleteAll();
        game = std::make_unique<PlayedGame>();
    }

    // What is bought is a level that costs both gems and money, by these prices.

    static int Gems(const ZoneQuillanController& zone, int level) {
        return 1 + (static_cast<int>(zone.model.id.size()) + level) % 5;
    }
    static double Money(int level) { return 10 * level; }

    void Buy() {
        std::vector<ZoneQuillanController*> offers;
        for (ZoneQuillanController* zone : Zones())
            if (zone->build.CanLevelUp()) offers.push_back(zone);
        ZoneQuillanController& zone = *offers.at(static_cast<size_t>(Any(static_cast<int>(offers.size()))));
        const int level = zone.model.level + 1;
        if (!game->Get<GemsService>().SpendGems(Gems(zone, level))) return BuyGems();
        game->Get<MoneyService>().SpendMoney(Money(level), "test");
        zone.build.LevelUpInstantly();
        ++deeds;
    }
    /// The store has the money, so the player gets the gems, however often that has to be asked.
    void BuyGems() {
        const auto call = game->Get<CallFactory>().Create(CallInApp);
        if (!std::exchange(isPackPaid, true))
            receipt = game->Get<standin::ServerService>().Server().receipts.Pay("quillan_starter_pack")->id;
        call->Set("inApp", "STARTER_PACK").Set("receipt", receipt);
        if (std::exchange(isPackAsked, true)) return;
        call->Call(
            [this](CallBase&) {
                ++packs;
                isPackPaid = isPackAsked = false;
            },
            [this](CallBase&) { isPackAsked = false; });
    }
    void Claim() {
        const auto& groups = game->Get<QuillanGameStaticModel>().questGroups;
        const auto ids = groups.Keys();
        const std::string& id = ids.at(static_cast<size_t>(Any(static_cast<int>(ids.size()))));
        const std::string quest = groups.Find(id)->quests.at(static_cast<size_t>(Any(3))); // the fourth is an arrest
        if (!game->Get<QuestSystem>().GetQuestGroup(id)->Quests().Has(quest)) return;
        game->Get<QuestSystem>().Claim(id, quest).Detach();
        ++deeds;
    }
    void Travel() {
        const int level = game->Get<CitySystem>().CurrentCity()->Level();
        game->Get<TravelService>().TravelToCity(3 - level).Detach();
        ++deeds;
    }

    /// Those whose levels only this test raises.
    std::vector<ZoneQuillanController*> Zones() const {
        std::vector<ZoneQuillanController*> zones;
        for (ZoneQuillanController* zone : game->Get<CitySystem>().CurrentCity()->zones.Zones())
            if (!zone->IsDepartment() && zone->model.id.find("SPECIAL") == std::string::npos) zones.push_back(zone);
        return zones;
    }

    const std::filesystem::path home = engine::SaveFolder();
    std::mt19937 chance;
    std::string player;
    std::unique_ptr<PlayedGame> game;
    bool isPackPaid = false, isPackAsked = false; ///< one that isn't there yet
    std::string receipt;                          ///< for it
    int packs = 0, deeds = 0;
};

TEST_F(TwoDevicesTest, GemsMoneyAndDepartmentsAddUpToTheLastOne) {
    std::map<int, std::map<std::string, int>> before; // levels by city
    const auto look = [&](auto&& visit) {
        for (const int city : {1, 2}) {
            if (game->Get<CitySystem>().CurrentCity()->Level() != city) {
                game->Get<TravelService>().TravelToCity(city).Detach();
                game->Advance(1);
                game->WaitUntilPlayed();
            }
            visit(city);
        }
    };
    look([&](int city) {
        for (const ZoneQuillanController* zone : Zones()) before[city][zone->model.id] = zone->model.level;
        game->Get<MoneyService>().AddMoney(1e6, "test");
    });

    GameServer::faults = {.kind = ServerFaults::Lose, .count = 1 << 30, .every = 3};
    std::string device = "phone";
    while (deeds < 100) {
        const int die = Any(10);
        die < 6 ? Buy() : die < 9 ? Claim() : Travel();
        game->Advance(Any(5) == 0 ? 3 : Any(20) * 0.02, 0.02);
        if (Any(5) == 0) {
            if (Any(2) == 0) device = device == "phone" ? "tablet" : "phone";
            Start(device);
        } else {
            game->WaitUntilPlayed();
        }
    }
    GameServer::faults = {};
    if (isPackPaid) BuyGems();
    game->Advance(5);

    int gems = 50 + 150 * packs;
    const auto& data = game->Get<QuillanGameStaticModel>();
    for (const auto& [id, group] : data.questGroups)
        for (const std::string& quest : group.quests)
            if (!game->Get<QuestSystem>().GetQuestGroup(id)->Quests().Has(quest))
                gems += data.quests.Find(quest)->reward_amount.at(0);
    look([&](int city) {
        double money = 0;
        for (const ZoneQuillanController* zone : Zones())
            for (int level = before[city][zone->model.id] + 1; level <= zone->model.level; ++level) {
                gems -= Gems(*zone, level);
                money += Money(level);
            }
        EXPECT_EQ(-game->Get<MoneyService>().MoneySpentAllTime(), money) << city;
    });
    EXPECT_EQ(game->Get<GemsService>().Gems(), gems);
    EXPECT_EQ(game->Get<UserModel>().resources.Find("gems")->Get(), gems) << "and nothing is owed";
}

} // namespace
} // namespace game
