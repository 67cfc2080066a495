#include <gmock/gmock.h>

#include "engine/base/clock.h"
#include "engine/base/files.h"
#include "engine/crypto.h"
#include "standin/game_server.h"
#include "standin/kit/kit_command.h"
#include "support/folder.h"
#include "support/full_disk.h"

namespace game::standin {
namespace {

using engine::Json;

class KitCommandsTest : public testing::Test {
protected:
    /// `parameters` end with a comma. The answer's code, 99 if all is well; the rest of it is `reply`.
    int Ask(const std::string& command, const std::string& parameters = "") {
        const std::string data = "{" + parameters + "\"session\":\"" + session +
                                 R"(","version":1.0,"protocol_version":2,"os":"ANDROID","time_zone_diff":0})";
        reply = Json::Parse(
            server->Answer("index.php/" + command, {{"data", data}, {"data2", engine::Md5(data + "secret")}}).body);
        return static_cast<int>(*reply.Find("errorCode")->As<int64_t>());
    }
    void Start(bool isForKit = true) {
        server.emplace(
            GameServer::Setup{.secret = "secret", .folder = folder.path, .kit = isForKit ? &kitHalf : nullptr});
    }
    void LogIn() {
        const std::string device = R"("lang":"EN","country":"ES","IDFA":"","IDFV":"",)";
        player.empty() ? Ask("User/Register", R"("device":"PC",)" + device)
                       : Ask("User/Login", R"("id_user":")" + player + "\"," + device);
        player = Text("player", "id_user");
        session = *reply.Find("session")->As<std::string>();
    }
    /// A value of the last answer, as JSON but for texts; empty if it isn't there.
    template <class... Members>
    std::string Text(Members... members) {
        const Json* at = &reply;
        for (const std::string& member : {std::string(members)...})
            if (at) at = at->Find(member);
        const auto* text = at ? at->As<std::string>() : nullptr;
        return text ? *text : at ? at->Write() : "";
    }

    TestFolder folder;
    std::optional<GameServer> server;
    std::string player, session;
    Json reply;
};

TEST_F(KitCommandsTest, AreRefusedByAllOtherServers) {
    Start(false);
    LogIn();
    EXPECT_EQ(Text("player", "resources", "wood"), "");
    EXPECT_EQ(Text("dynamicData", "items"), "");
    for (const char* command : {"User/RefreshRanking", "Clan/FindSuggestions"})
        EXPECT_EQ(Ask(command), ErrorCodes::NotImplemented) << command;
}

TEST_F(KitCommandsTest, KnowTheirPlayersAgain) {
    Start();
    LogIn();
    EXPECT_EQ(Text("player", "resources", "wood"), "300");
    EXPECT_EQ(Text("dynamicData", "characters", "MAIN_PLAYER", "id"), "MAIN_PLAYER-" + player);
    EXPECT_EQ(Ask("Clan/CreateClan", R"("clanId":"C","name":"Us","description":"","visuals":{"emblem":"cup"},)"), 99);
    EXPECT_EQ(Text("player", "resources", "coins"), "100");
    EXPECT_EQ(Ask("Clan/UpdateClanVisuals", R"("visuals":{"flag":"red"},)"), 99);
    EXPECT_EQ(Text("dynamicData", "clans", "C", "visuals"), R"({"emblem":"cup","flag":"red"})");
    Account& account = *server->FindAccount(player);
    EXPECT_FALSE(account.sales.IsEmpty());
    account.sales.Clear(); // all are bought
    server->Keep(account);
    Start();
    LogIn();
    EXPECT_EQ(Text("dynamicData", "sales"), "{}");
    EXPECT_EQ(Text("player", "clanId"), "C");
    EXPECT_EQ(Text("player", "resources", "coins"), "100");
    EXPECT_EQ(Text("dynamicData", "clans", "C", "leaderId"), player);
    EXPECT_EQ(Text("dynamicData", "clans", "C", "members", player, "level"), "4");
    EXPECT_EQ(Ask("User/UpdateNick", R"("nick":"Ann",)"), 99);
    LogIn();
    EXPECT_EQ(Text("dynamicData", "clans", "C", "members", player, "nick"), "Ann");
}

TEST_F(KitCommandsTest, KeepClansInOrder) {
    Start();
    LogIn();
    const std::string create = R"("description":"","visuals":{},"clanId":)";
    const struct {
        const char* command;
        std::string parameters;
        int code;
    } steps[] = {
        {"Clan/FindClan", R"("fuzzyName":"sOCKS",)", 99},
        {"Clan/GetClanInfo", R"("clanId":"nobody",)", ErrorCodes::ClanDoesNotExists},
        {"Clan/CreateClan", create + R"("C","name":"",)", ErrorCodes::ClanCreateInvalidName},
        {"Clan/CreateClan", create + R"("C","name":"Sample: The Tea Patrol",)", ErrorCodes::ClanCreateNameAlreadyUsed},
        {"Clan/JoinClan", R"("clanId":"sample_full",)", ErrorCodes::ClanJoinMemberLimitReached},
        {"Clan/UpdateClanVisuals", R"("description":"Mine!",)", ErrorCodes::ClanNotInClan},
        {"Clan/JoinClan", R"("clanId":"sample_tea",)", 99},
        {"Clan/JoinClan", R"("clanId":"sample_socks",)", ErrorCodes::ClanUserAlreadyBelongsToAClan},
        {"Clan/CreateClan", create + R"("C","name":"Us",)", ErrorCodes::ClanUserAlreadyBelongsToAClan},
        {"Clan/KickPlayer", R"("clanId":"sample_tea","memberId":"sample_002",)", ErrorCodes::ClanNotEnoughtPermissions},
        {"Clan/LeaveClan", R"("clanId":"sample_socks",)", ErrorCodes::ClanNotInClan},
        {"Clan/LeaveClan", R"("clanId":"sample_tea",)", 99},
        {"Clan/JoinClan", R"("clanId":"sample_socks",)", ErrorCodes::ClanUserMustWaitAfterJoinOrBeExpelled},
        {"Clan/CreateClan", create + R"("C","name":"Us",)", 99},
        {"Clan/UpdateClanVisuals", R"("description":"Mine!",)", 99},
        {"Clan/UpdateClanVisuals", R"("visuals":7,)", ErrorCodes::BadParameters},
        {"Clan/UpdateClanVisuals", R"("visuals":{"emblem":")" + std::string(1000, 'x') + "\"},",
         ErrorCodes::BadParameters},
        {"Clan/LeaveClan", R"("clanId":"C",)", 99},
        {"Clan/GetClanInfo", R"("clanId":"C",)", ErrorCodes::ClanDoesNotExists},
        {"Clan/CreateClan", create + R"("D","name":"Us",)", 99},
        {"Clan/LeaveClan", R"("clanId":"D",)", 99},
        {"Clan/CreateClan", create + R"("E","name":"Us",)", ErrorCodes::ClanCreateNotEnoughResources},
    };
    for (const auto& [command, parameters, code] : steps) EXPECT_EQ(Ask(command, parameters), code) << parameters;
    engine::Clock::The().Pass(24 * 3600);
    EXPECT_EQ(Ask("Clan/JoinClan", R"("clanId":"sample_tea",)"), 99);
    EXPECT_EQ(Text("dynamicData", "clans", "sample_tea", "membersCount"), "10");
}

/// A player's id is all that a login needs.
TEST_F(KitCommandsTest, TellNobodyTheIdsOfOthers) {
    const std::string own = R"("clanId":"C",)";
    Start();
    LogIn();
    const std::string founder = player;
    EXPECT_EQ(Ask("Clan/CreateClan", own + R"("name":"Us","description":"","visuals":{},)"), 99);
    player.clear();
    LogIn();
    const std::string guest = player;
    for (const auto& [command, asked] : {std::pair("Clan/FindClan", std::string(R"("fuzzyName":"us",)")),
                                         {"Clan/FindSuggestions", ""},
                                         {"Clan/GetClanInfo", own},
                                         {"Clan/JoinClan", own}}) {
        EXPECT_EQ(Ask(command, asked), 99);
        EXPECT_EQ(reply.Write().find(founder), std::string::npos) << command;
    }
    const std::string leader = Text("dynamicData", "clans", "C", "leaderId");
    EXPECT_EQ(Text("dynamicData", "clans", "C", "members", leader, "level"), "4");
    EXPECT_EQ(Text("dynamicData", "clans", "C", "members", guest, "id"), guest);
    player = leader;
    EXPECT_EQ(Ask("User/Login", R"("id_user":")" + leader + R"(","lang":"","country":"","IDFA":"","IDFV":"",)"),
              ErrorCodes::UnableToLoadUser);

    player = founder;
    LogIn();
    EXPECT_EQ(reply.Write().find(guest), std::string::npos);
    std::string shown;
    for (const auto& [name, member] :
         *reply.Find("dynamicData")->Find("clans")->Find("C")->Find("members")->As<Json::Object>())
        if (name != founder) shown = name;
    EXPECT_EQ(Ask("Clan/KickPlayer", own + R"("memberId":")" + guest + "\","), ErrorCodes::ClanNotInClan);
    EXPECT_EQ(Ask("Clan/KickPlayer", own + R"("memberId":")" + shown + "\","), 99);
    EXPECT_EQ(Text("dynamicData", "clans", "C", "membersCount"), "1");
}

TEST_F(KitCommandsTest, TrustNobodyWithItems) {
    Start();
    LogIn();
    const std::string bag = R"("dynamicInventoryId":"INV1",)", craft = R"("craft_inventory":"INV1","quantity":1000,)";
    const struct {
        const char* command;
        std::string parameters;
        int code;
    } steps[] = {
        {"InventoryService/Remove", bag + R"("dynamicItemId":"W1","quantity":"-5",)", ErrorCodes::ItemsNoQuantity},
        {"InventoryService/Remove", bag + R"("dynamicItemId":"W1","quantity":"many",)", ErrorCodes::BadParameters},
        {"InventoryService/Remove", bag + R"("dynamicItemId":"S1","quantity":"1",)", ErrorCodes::InventoryInvalidSlot},
        {"InventoryService/Swap", bag + R"("sourceSlotId":"0","targetSlotId":"99",)", ErrorCodes::InventoryInvalidSlot},
        {"InventoryService/Move", bag + R"("sourceSlotId":"0","targetInventoryId":"INV2","targetSlotId":"1",)",
         ErrorCodes::InventoryInvalidSlot},
        {"ItemService/ImproveItem", R"("Id":"W1",)", ErrorCodes::ItemsInvalidOperation},
        {"ItemService/ImproveItem", R"("Id":"X",)", ErrorCodes::ItemsInvalidInstanceId},
        {"Item/Craft", craft + R"("item":"SWORD","dynamic_id":"W1",)", ErrorCodes::BadParameters},
        {"Item/Craft", craft + R"("item":"CROWN","dynamic_id":"X",)", ErrorCodes::ItemsInvalidTemplateId},
        {"Item/Craft", craft + R"("item":"CAKE","dynamic_id":"X",)", ErrorCodes::ItemsSourceItemNotFound},
        {"Item/Craft", craft + R"("item":"TEA","dynamic_id":"Y",)", 99}, // it joins the others
        {"Item/Craft", craft + R"("item":"TEA","dynamic_id":"Y",)", ErrorCodes::BadParameters},
        {"Item/Craft", craft + R"("item":"CAP","dynamic_id":"X",)", 99},
    };
    for (const auto& [command, parameters, code] : steps) EXPECT_EQ(Ask(command, parameters), code) << parameters;
    EXPECT_EQ(Text("dynamicData", "items", "X", "quantity"), "1");
    EXPECT_EQ(Text("dynamicData", "items", "C1", "quantity"), "11");
    EXPECT_EQ(Text("dynamicData", "items", "T1", "quantity"), "5");
    EXPECT_EQ(Text("model", "resources", "coins"), "194");
}

TEST_F(KitCommandsTest, GiveWhatWasInAChest) {
    Start();
    server->ledger.Keep(
        {{"kit/lotteries",
          Json::Parse(R"({"categories":{"TEA":[{"type":"ITEMS","json":"TEA"}],"CAP":[{"type":"ITEMS","json":"CAP"}],
                          "HERO":[{"type":"CHARACTERS","json":"Hero"}],"NEW":[{"type":"CHARACTERS","json":"Captain"}],
                          "GOLD":[{"type":"RESOURCES","json":"coins"}]},"gachas":{"WOODEN":[{"weight":1,"prizes":[
                          {"category":"TEA","qty":1,"force_qty":"3"},{"category":"CAP","qty":1,"force_qty":"1"},
                          {"category":"HERO","qty":1,"force_qty":"5"},{"category":"NEW","qty":1,"force_qty":"1"},
                          {"category":"GOLD","qty":1,"force_qty":"7"}]}]}})")}});
    LogIn();
    EXPECT_EQ(Ask("FreeChestsService/FinishOpen", R"("id":"CH1","time":"0",)"), ErrorCodes::ChestsInvalidInstanceId);
    EXPECT_EQ(Ask("FreeChestsService/FinishOpen", R"("id":"CH2","time":"0",)"), 99);
    const auto created = [this](size_t prize, const char* member) {
        const Json* ids = (*reply.Find("prizes")->As<Json::Array>())[prize].Find(member);
        return ids->As<Json::Array>()->empty() ? "" : *ids->As<Json::Array>()->front().As<std::string>();
    };
    EXPECT_EQ(Text("dynamicData", "items", "T1", "quantity"), "7");
    EXPECT_EQ(created(0, "items_created"), "");
    EXPECT_EQ(Text("dynamicData", "items", created(1, "items_created"), "templateId"), "CAP");
    EXPECT_THAT(Text("dynamicData", "inventories", "INV1", "slots"), testing::HasSubstr(created(1, "items_created")));
    EXPECT_EQ(Text("dynamicData", "characters", "MAIN_PLAYER", "fragments"), "5");
    EXPECT_EQ(Text("dynamicData", "characters", created(3, "characters_created"), "templateId"), "CAPTAIN");
    EXPECT_THAT(Text("dynamicData", "players", "P1"), testing::HasSubstr(created(3, "characters_created")));
    EXPECT_EQ(Text("player", "resources", "coins"), "207");
    EXPECT_EQ(Ask("FreeChestsService/FinishOpen", R"("id":"CH2","time":"0",)"), ErrorCodes::ChestsInvalidInstanceId);
}

TEST_F(KitCommandsTest, JudgeQuestsAndGiveAllThatTheyPromise) {
    Start();
    LogIn();
    EXPECT_EQ(Ask("Progress/Set", R"("chapter":"LEVELS_WON","current_level":10,)"), 99);
    EXPECT_EQ(Ask("Quests/Refresh"), 99);
    EXPECT_EQ(Text("dynamicData", "quests", "Q8", "is_completed"), "true");
    EXPECT_EQ(Ask("Quests/Claim", R"("quest_group":"G2","quest_id":"Q11",)"), 99);
    EXPECT_THAT(Text("questGachaReward", "gacha"), testing::HasSubstr("type"));
    EXPECT_EQ(reply.Find("dynamicData")->Find("playerChests")->As<Json::Object>()->size(), 4);
}

TEST_F(KitCommandsTest, TrustNobodyWithBuildings) {
    Start();
    LogIn();
    const auto at = [](int seconds) {
        return fmt::format(R"("Time":"{}",)", static_cast<int>(engine::Clock::The().Utc()) + seconds);
    };
    const std::string now = at(0), fountain = R"("templateId":"FOUNTAIN",)", hall = R"("Id":"MAIN_BUILDING",)";
    const struct {
        const char* command;
        std::string parameters;
        int code;
    } steps[] = {
        {"BuildingService/CreateMainBuilding", at(10), ErrorCodes::BuildingsInvalidTime},
        {"BuildingService/CreateMainBuilding", at(-1000), ErrorCodes::BuildingsInvalidTime},
        {"BuildingService/CreateMainBuilding", R"("Time":"noon",)", ErrorCodes::BadParameters},
        {"BuildingService/Create", now + hall + fountain, ErrorCodes::BuildingsInvalidId},
        {"BuildingService/Create", now + fountain + R"("Id":"F",)", ErrorCodes::BuildingsMainBuildingMissing},
        {"BuildingService/CreateMainBuilding", now, 99},
        {"BuildingService/FinishLevelUp", now + hall, ErrorCodes::BuildingsInvalidOperation},
        {"BuildingService/LevelUp", now + hall, ErrorCodes::BuildingStateInvalid},
        {"BuildingService/FinishLevelUpInstantly", now + hall, 99},
        {"BuildingService/CancelLevelUp", now + hall, ErrorCodes::BuildingStateInvalid},
        {"BuildingService/Produce", now + hall, ErrorCodes::BuildingsNoProduction},
        {"BuildingService/Collect", now + R"("Id":"F",)", ErrorCodes::BuildingsInvalidInstanceId},
        {"BuildingService/LevelUpInstantly", now + hall, 99},
    };
    for (const auto& [command, parameters, code] : steps) EXPECT_EQ(Ask(command, parameters), code) << command;
    EXPECT_EQ(Text("dynamicData", "buildings", "MAIN_BUILDING", "level"), "1");
    EXPECT_EQ(Text("player", "resources", "coins"), "150");
}

TEST_F(KitCommandsTest, LetNobodyGoBackToCollectTheSameAgain) {
    Start();
    LogIn();
    const auto ask = [this](const char* command, int seconds, const char* parameters) {
        const int time = static_cast<int>(engine::Clock::The().Utc()) + seconds;
        EXPECT_EQ(Ask(std::string("BuildingService/") + command, fmt::format(R"("Time":"{}",{})", time, parameters)),
                  99);
        return Text("productionValue");
    };
    ask("CreateInstantly", 0, R"("Id":"MAIN_BUILDING","templateId":"MAIN_BUILDING",)");
    ask("CreateInstantly", 0, R"("Id":"M","templateId":"SAWMILL",)");
    engine::Clock::The().Pass(100);
    ask("Produce", 0, R"("Id":"M",)");
    EXPECT_EQ(ask("Collect", -300, R"("Id":"M",)"), "60");
    EXPECT_EQ(ask("Collect", 0, R"("Id":"M",)"), "0");
}

TEST_F(KitCommandsTest, TakeNothingWhenTheDiskDoesntKeepWhatItWasFor) {
    Start();
    LogIn();
    {
        const FullDisk full;
        EXPECT_EQ(Ask("Clan/CreateClan", R"("clanId":"C","name":"Us","description":"","visuals":{},)"),
                  ErrorCodes::UnexpectedException);
    }
    EXPECT_EQ(Ask("User/ChangeAvatar", R"("avatar":"teapot",)"), 99);
    EXPECT_EQ(Text("player", "resources", "coins"), "200");
    EXPECT_EQ(Text("player", "clanId"), "");
    EXPECT_EQ(Ask("Clan/GetClanInfo", R"("clanId":"C",)"), ErrorCodes::ClanDoesNotExists);
}

TEST_F(KitCommandsTest, SellResourcesForGemsAndNoMoreThanFits) {
    Start();
    LogIn();
    const struct {
        const char *command, *parameters;
        int code;
        const char *wood, *gems; ///< afterwards
    } steps[] = {
        {"User/ConvertResource", R"("resource":"wood","amount":50,)", 99, "350", "9"},
        {"User/ConvertResource", R"("resource":"wood","amount":-50,)", ErrorCodes::BadParameters, "350", "9"},
        {"User/ConvertResource", R"("resource":"gems","amount":50,)", ErrorCodes::UserUnknownResource, "350", "9"},
        {"User/ConvertResource", R"("resource":"wood","amount":50000,)",
         ErrorCodes::UserFillWarehouseInsufficientPremium, "350", "9"},
        {"User/FillWarehouse", R"("resource":"wood","percentage":80.0,)", 99, "400", "8"},
        {"User/FillWarehouse", R"("resource":"wood",)", 99, "500", "6"},
        {"User/FillWarehouse", R"("resource":"wood",)", ErrorCodes::UserFillAlreadyMax, "500", "6"},
        {"User/ChangeAvatar", R"("avatar":"teapot",)", 99, "500", "6"},
    };
    for (const auto& [command, parameters, code, wood, gems] : steps) {
        EXPECT_EQ(Ask(command, parameters), code) << command << parameters;
        const auto& resources = server->FindAccount(player)->player.resources;
        EXPECT_EQ(std::to_string(*resources.Find("wood")), wood) << command << parameters;
        EXPECT_EQ(std::to_string(*resources.Find("gems")), gems) << command << parameters;
    }
    EXPECT_EQ(Text("player", "data"), "teapot");
    const Json shed = Json::Parse(R"({"buildings":{"S":{"id":"S","templateId":"WOODSHED","level":1}}})");
    server->ledger.Keep({{"kit/" + player + "/player", shed}});
    EXPECT_EQ(Ask("User/FillWarehouse", R"("resource":"wood","percentage":70.0,)"), 99);
    EXPECT_EQ(Text("player", "resources", "wood"), "700");
}

} // namespace
} // namespace game::standin
