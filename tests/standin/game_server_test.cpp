#include "standin/game_server.h"

#include <fmt/format.h>
#include <gmock/gmock.h>

#include "engine/base/clock.h"
#include "engine/base/files.h"
#include "engine/crypto.h"
#include "support/folder.h"
#include "support/full_disk.h"

namespace game::standin {
namespace {

using engine::Json;
using testing::ElementsAre;

class GameServerTest : public testing::Test {
protected:
    static constexpr const char* common = R"("version":1.0,"protocol_version":2,"os":"ANDROID","time_zone_diff":0})";
    static constexpr const char* login = R"("lang":"EN","country":"ES","IDFA":"","IDFV":"",)";

    GameServer Server() { return GameServer({.secret = "secret", .folder = folder.path, .minVersion = 0.5f}); }
    static Json Signed(GameServer& server, const std::string& command, const std::string& data) {
        const auto reply =
            server.Answer("index.php/" + command, {{"data", data}, {"data2", engine::Md5(data + "secret")}});
        EXPECT_EQ(reply.status, 200);
        return Json::Parse(reply.body);
    }
    /// `parameters` end with a comma.
    Json Ask(const std::string& command, const std::string& parameters = "") {
        return Signed(server, command, "{" + parameters + "\"session\":\"" + session + "\"," + common);
    }
    int CodeOf(const Json& reply) {
        EXPECT_EQ(*reply.Find("result"), Json(*reply.Find("errorCode") == Json(99) ? 1 : 2));
        return static_cast<int>(*reply.Find("errorCode")->As<int64_t>());
    }
    /// The new player's id.
    std::string Register(const std::string& more = "") {
        const Json reply = Ask("User/Register", R"("device":"PC",)" + std::string(login) + more);
        session = *reply.Find("session")->As<std::string>();
        return *reply.Find("player")->Find("id_user")->As<std::string>();
    }

    TestFolder folder;
    GameServer server = Server();
    std::string session;
};

TEST_F(GameServerTest, RefusesWhatIsntSignedCompleteOrWanted) {
    const std::string good = std::string("{\"voice\":\"hi\",") + common;
    EXPECT_EQ(*Signed(server, "echo", good).Find("message"), Json("hi"));
    for (const engine::FormFields& form :
         std::vector<engine::FormFields>{{},
                                         {{"data", good}},
                                         {{"data", good}, {"data2", engine::Md5(good)}},
                                         {{"data", good + " "}, {"data2", engine::Md5(good + "secret")}}})
        EXPECT_EQ(Json::Parse(server.Answer("index.php/echo", form).body).Find("errorCode")->Write(), "10");
    const struct {
        const char* data;
        int code;
    } cases[] = {
        {"", 11},
        {"[]", 11},
        {R"({"voice":"hi"})", 11},
        {R"({"version":1.0,"protocol_version":2})", 11},
        {R"({"voice":5,"version":1.0,"protocol_version":2})", 11},
        {R"({"voice":"hi","version":1.0,"protocol_version":3})", 12},
        {R"({"voice":"hi","version":0.4,"protocol_version":2})", 12},
        {R"({"voice":"hi","version":0.5,"protocol_version":2})", 99},
    };
    for (const auto& [data, code] : cases) EXPECT_EQ(CodeOf(Signed(server, "echo", data)), code) << data;
    EXPECT_EQ(CodeOf(Ask("Progress/Set")), 100);
    EXPECT_EQ(CodeOf(Ask("ClanService/Create")), -1);
    server.isUnderMaintenance = true;
    EXPECT_EQ(CodeOf(Signed(server, "echo", good)), 13);
    EXPECT_THROW(GameServer({.secret = ""}), std::invalid_argument);
}

TEST_F(GameServerTest, KnowsItsPlayersAgain) {
    const std::string id = Register();
    EXPECT_EQ(CodeOf(Ask("Progress/Set", R"("chapter":"INTRO","current_level":4,)")), 99);
    const std::string older = session;

    GameServer later = Server();
    const std::string asked = "{\"id_user\":\"" + id + "\"," + login + common;
    const Json reply = Signed(later, "User/Login", asked);
    EXPECT_EQ(*reply.Find("first_session_of_day"), Json(false));
    EXPECT_EQ(*reply.Find("player")->Find("resources")->Find("gems"), Json(50));
    EXPECT_EQ(*reply.Find("dynamicData")->Find("progress")->Find("INTRO")->Find("currentLevel"), Json(4));
    EXPECT_EQ(reply.Find("dynamicData")->Find("questGroups")->As<Json::Object>()->size(),
              server.Data().questGroups.Size())
        << "all of them from the first login on";
    engine::Clock::The().Pass(24 * 3600);
    EXPECT_EQ(*Signed(later, "User/Login", asked).Find("first_session_of_day"), Json(true));

    session = *Signed(server, "User/Login", asked).Find("session")->As<std::string>();
    EXPECT_EQ(CodeOf(Ask("GameData/Refresh")), 99);
    session = older;
    EXPECT_EQ(CodeOf(Ask("GameData/Refresh")), 101) << "the player is on another device now";
}

TEST_F(GameServerTest, AnAnswerThatGotLostIsRepeatedAndNothingDoneAgain) {
    const std::string id = Register();
    const auto gemsOf = [](const Json& reply) { return *reply.Find("player")->Find("resources")->Find("gems"); };
    const auto logIn = [&](GameServer& at) {
        const Json reply = Signed(at, "User/Login", "{\"id_user\":\"" + id + "\"," + login + common);
        session = *reply.Find("session")->As<std::string>();
    };
    const std::string pack = R"("spin":"BASIC_GACHA_SPIN","call_id":"a",)";
    const Json drawn = Ask("Spin/Launch", pack);
    EXPECT_EQ(gemsOf(drawn), Json(10));
    EXPECT_EQ(gemsOf(Ask("Spin/Launch", pack)), Json(10));
    EXPECT_EQ(CodeOf(Ask("User/UsePremium", R"("amount":4,"call_id":"b",)")), 99);

    for (int i = 0; i < 100; ++i) // a game is saved
        Ask("Save/SaveData", fmt::format(R"("data_time":"{0}","data_name":"Save","body":"","call_id":"{0}",)", i));

    GameServer later = Server();
    logIn(later);
    const Json again = Signed(later, "Spin/Launch", "{" + pack + "\"session\":\"" + session + "\"," + common);
    ASSERT_EQ(CodeOf(again), 99);
    EXPECT_EQ(*again.Find("prizes"), *drawn.Find("prizes"));
    EXPECT_TRUE(again.Find("dynamicData")) << "with their cards";
    EXPECT_EQ(gemsOf(again), Json(6)) << "what the player has is told as it is by now";
    logIn(server);
    EXPECT_EQ(CodeOf(Ask("User/UsePremium", R"("amount":4,"call_id":"c",)")), 99);
    EXPECT_EQ(gemsOf(Ask("User/UsePremium", R"("amount":4,"call_id":"c",)")), Json(2));
    EXPECT_EQ(CodeOf(Ask("User/UsePremium", R"("amount":4,"call_id":"d",)")), 802);
    server.FindAccount(id)->player.resources["gems"] = 4;
    EXPECT_EQ(CodeOf(Ask("User/UsePremium", R"("amount":4,"call_id":"d",)")), 99)
        << "what was refused may be asked again";
}

TEST_F(GameServerTest, TakesInPlayersWhoseRecordIsLost) {
    const std::string unknown = "\"id_user\":\"index0123456789ab\"," + std::string(login);
    EXPECT_EQ(CodeOf(Ask("User/Login", unknown)), 99);
    EXPECT_EQ(CodeOf(Ask("User/Login", "\"id_user\":\"../../secrets\"," + std::string(login))), 400);
    GameServer strict({.secret = "secret", .isStrict = true});
    EXPECT_EQ(CodeOf(Signed(strict, "User/Login", "{" + unknown + common)), 400);
}

TEST_F(GameServerTest, AnAccountElsewhereBelongsToOnePlayer) {
    const std::string first = Register(R"("socialNetwork":"GooglePlay","socialNetworkId":"g",)");
    const std::string second = Register(R"("socialNetwork":"GooglePlay","socialNetworkId":"g",)");
    EXPECT_EQ(CodeOf(Ask("User/CheckLink", R"("id":"h",)")), 1902);
    const Json found = Ask("User/CheckLink", R"("id":"g",)");
    EXPECT_EQ(CodeOf(found), 99);
    EXPECT_EQ(found.Write().find(first), std::string::npos) << "who knows a player's id can log in as them";
    const std::string link = R"("id":"g","socialNetwork":"GooglePlay","idUser":")";
    EXPECT_EQ(CodeOf(Ask("User/UpdateLink", link + first + "\",")), 11);
    EXPECT_EQ(CodeOf(Ask("User/UpdateLink", link + second + "\",")), 1901);
    EXPECT_EQ(CodeOf(Ask("User/UpdateLink", link + second + R"(","forceOverride":true,)")), 99);
    EXPECT_TRUE(server.FindAccount(first)->player.social_network_data.IsEmpty());
    EXPECT_EQ(server.FindAccount(second)->player.social_network_data.Find("GooglePlay")->id, "g");
}

TEST_F(GameServerTest, NothingCountsThatAFullDiskDoesntKeep) {
    const std::string id = Register();
    {
        const FullDisk full;
        EXPECT_EQ(CodeOf(Ask("Save/SaveData", R"("data_time":"5","data_name":"Save","body":"{}",)")), 3);
        EXPECT_EQ(CodeOf(Ask("User/UsePremium", R"("amount":5,)")), 3);
        EXPECT_EQ(CodeOf(Ask("Quests/Refresh")), 99);
    }
    EXPECT_TRUE(server.FindAccount(id)->documents.IsEmpty());
    EXPECT_EQ(*server.FindAccount(id)->player.resources.Find("gems"), 50);
    EXPECT_EQ(CodeOf(Ask("User/UsePremium", R"("amount":5,)")), 99);
}

TEST_F(GameServerTest, NobodyFillsItsDiskOrLeadsItElsewhere) {
    const std::string id = Register(), goal(150, 'g');
    int code = 99, reached = 0;
    for (; code == 99 && reached < 10000; ++reached)
        code = CodeOf(Ask("Goal/Reach", "\"goal_id\":\"" + goal + std::to_string(reached) + "\","));
    EXPECT_EQ(reached, 1001);
    EXPECT_EQ(CodeOf(Ask("Goal/Reach", "\"goal_id\":\"" + goal + goal + "\",")), 11);
    EXPECT_LT(std::filesystem::file_size(folder.path / "ledger.txt"), 2u << 20);

    Json record = server.ledger.Get(id);
    record["player"]["id_user"] = "../outside";
    server.ledger.Keep({{id, record}});
    GameServer later = Server();
    later.KeepDocuments(*later.FindAccount(id), {{"Save", "{}"}});
    EXPECT_TRUE(std::filesystem::exists(folder.path / (id + ".saves.json")));
    EXPECT_EQ(later.FindAccount(id)->player.id_user, id);
}

TEST_F(GameServerTest, HandsOutOnlyFilesThatItKnows) {
    const std::string id = Register();
    server.FindAccount(id)->documents["Save"] = "{}";
    const std::string digits = id.substr(5);
    const std::string folders = fmt::format("{}/{}/{}/{}/{}/", digits.substr(0, 1), digits.substr(0, 2),
                                            digits.substr(0, 3), digits.substr(0, 4), id);
    EXPECT_EQ(engine::Md5(server.Answer("bucket/" + server.DataName(), {}).body), server.DataCrc());
    EXPECT_EQ(server.Answer("bucket/index/user_data/" + folders + "Save", {}).body, "{}");
    EXPECT_EQ(server.Answer("bucket/index/test_user_data/" + folders + "Save", {}).body, "{}");
    for (const std::string& path :
         {"bucket/index/user_data/" + folders + "Other", "bucket/index/user_data/" + id + "/Save",
          "bucket/" + id + ".json", std::string("bucket/../secrets.json"), std::string("bucket//"),
          std::string("bucket/"), std::string("")})
        EXPECT_EQ(server.Answer(path, {}).status, 404) << path;
}

TEST_F(GameServerTest, ALiveEventLastsFiveDaysButForTheHoursInWhichTheNextOneIsAnnounced) {
    const RotatingEventDynamicModel event = server.CurrentEvent();
    engine::Clock::The().Pass(static_cast<double>(event.finishTimestamp) - engine::Clock::The().Utc() - 1);
    EXPECT_EQ(server.CurrentEvent().id, event.id);
    engine::Clock::The().Pass(600);
    EXPECT_EQ(server.CurrentEvent().id, event.id) << "some prizes are claimed late";
    engine::Clock::The().Pass(1);
    const RotatingEventDynamicModel next = server.CurrentEvent();
    EXPECT_NE(next.id, event.id);
    EXPECT_EQ(next.startTimestamp - event.startTimestamp, 5 * 24 * 3600);
    EXPECT_EQ(next.startTimestamp - event.finishTimestamp, 6 * 3600);
}

} // namespace
} // namespace game::standin
