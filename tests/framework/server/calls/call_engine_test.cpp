#include "framework/server/calls/call_engine.h"

#include "engine/base/log.h"
#include "framework/gamedata/game_static_model.h"
#include "framework/server/accounts/user_model.h"
#include "framework/server/calls/call_analytics.h"
#include "framework/server/calls/call_events.h"
#include "framework/server/calls/catalogue.h"
#include "framework/server/connected.h"
#include "framework/server/core_server_settings.h"
#include "framework/server/error_codes.h"

namespace game {
namespace {

using engine::On;
using engine::WebReply;
using testing::ElementsAre;
using testing::HasSubstr;

const WebReply dropped{.status = 0, .outcome = WebReply::Dropped};

class CallEngineTest : public Connected {
protected:
    CallEngineTest() {
        auto& bus = container->Get<IMessageBusGlobalSubscriber>();
        bus.SubscribeToGlobalBus(On<&CallEngineTest::OnStarted>(*this));
        bus.SubscribeToGlobalBus(On<&CallEngineTest::OnSuccess>(*this));
        bus.SubscribeToGlobalBus(On<&CallEngineTest::OnServerError>(*this));
        bus.SubscribeToGlobalBus(On<&CallEngineTest::OnClientError>(*this));
        bus.SubscribeToGlobalBus(On<&CallEngineTest::OnProxyError>(*this));
        engine::Web::The().AnswerFrom(address, [this](const engine::WebRequest& request) {
            asked.push_back(request);
            if (replies.empty()) return WebReply{.body = R"({"result":1})"};
            const WebReply reply = replies.front();
            replies.erase(replies.begin());
            return reply;
        });
    }
    void OnStarted(const CallStartedEvent&) { told.push_back("started"); }
    void OnSuccess(const CallSuccessEvent&) { told.push_back("success"); }
    void OnServerError(const CallServerErrorEvent& event) {
        told.push_back("server error " + std::to_string(event.ErrorCode));
    }
    void OnClientError(const CallClientErrorEvent&) { told.push_back("client error"); }
    void OnProxyError(const CallProxyErrorEvent&) { told.push_back("proxy error"); }

    void Ask(const CallKind& kind = CallQuestsRefresh) {
        Make(kind)->Call(
            [this](CallBase&) { told.push_back("ok"); },
            [this](CallBase& call) { told.push_back(fmt::format("failed {} {}", call.result, call.errorCode)); });
    }
    std::vector<std::string> Told(WebReply reply) {
        told.clear();
        replies = {std::move(reply)};
        Ask();
        Frames(5);
        return told;
    }

    std::vector<WebReply> replies;
    std::vector<engine::WebRequest> asked;
    std::vector<std::string> told;
};

TEST_F(CallEngineTest, EveryAnswerEndsInItsOwnWay) {
    const struct {
        const char* reply;
        std::vector<std::string> told;
    } cases[] = {
        {R"({"result":1})", {"ok", "success"}},
        {R"({"result":1,"errorCode":1302})", {"ok", "success"}},
        {R"({"result":2,"errorCode":200})", {"failed 2 200", "success"}},
        {R"({"result":2,"errorCode":1302})", {"failed 2 1302", "server error 1302"}},
        {R"({"errorCode":99})", {"failed 0 99", "success"}},
        {R"({"result":1,"player":{"reso)", {"client error", "failed 0 -1"}},
        {R"({"result":1,"player":{"nick":"x","resources":{"gems":"many"}}})", {"client error", "failed 0 -1"}},
        {" \n<html>Please pay</html>", {"proxy error", "failed 0 7"}},
        {"<Html></Html>", {"server error 4", "failed 0 4"}},
        {"[]", {"server error 4", "failed 0 4"}},
        {"", {"server error 4", "failed 0 4"}},
    };
    for (auto [reply, expected] : cases) {
        expected.insert(expected.begin(), "started");
        EXPECT_EQ(Told({.status = 500, .body = reply}), expected) << reply;
    }
    EXPECT_EQ(Told({.body = std::string(200000, '[')}).back(), "failed 0 4");
    EXPECT_EQ(container->Get<UserModel>().nick.Get(), "") << "what can't be read as a whole changes nothing";
}

TEST_F(CallEngineTest, ABrokenConnectionIsTriedThreeTimes) {
    replies = {dropped, dropped};
    Ask();
    Frames(10);
    EXPECT_THAT(told, ElementsAre("started", "started", "started", "ok", "success"));
    told.clear();
    replies = {dropped, dropped, dropped};
    Ask();
    Frames(10);
    EXPECT_THAT(told, ElementsAre("started", "started", "started", "failed 0 4", "server error 4"));
    told.clear();
    replies = {dropped};
    Ask(CallUserConvertResource); // a server that doesn't keep its answers may have done it, and would do it again
    Frames(10);
    EXPECT_THAT(told, ElementsAre("started", "failed 0 4", "server error 4"));
}

TEST_F(CallEngineTest, CallsWaitForEachOtherUnlessTheyAreUrgent) {
    constexpr CallKind urgent{"Urgent", "", "", CallKind::NoSession, false, PRIORITY_URGENT},
        now{"Now", "", "", CallKind::NoSession, false, PRIORITY_NOW};
    for (const CallKind* kind : {&CallQuestsRefresh, &CallRefreshSales, &urgent, &now}) Ask(*kind);
    EXPECT_THAT(told, ElementsAre("started")) << "that one leaves at once";
    Frames(10);
    std::vector<std::string> order;
    for (const auto& request : asked) order.push_back(request.url.substr(std::string(address).size()));
    EXPECT_THAT(
        order, ElementsAre("index.php/Now", "index.php/Urgent", "index.php/Quests/Refresh", "index.php/Sales/Refresh"));
}

TEST_F(CallEngineTest, NobodyHearsOfCallsFromBeforeAStop) {
    Ask();
    Ask();
    Frames(1);
    container->Get<IWebCallEngine>().Stop();
    Frames(10);
    EXPECT_THAT(told, ElementsAre("started"));
    Ask();
    Frames(5);
    EXPECT_EQ(told.back(), "success");
}

TEST_F(CallEngineTest, AListenerThatFailsDoesntStopTheOthers) {
    const auto fail = [](CallBase&) { throw std::runtime_error("no good"); };
    Make(CallQuestsRefresh)->Call(fail, fail);
    Ask();
    Frames(10);
    EXPECT_THAT(told, ElementsAre("started", "client error", "started", "ok", "success"));
}

TEST_F(CallEngineTest, ASessionThatAnotherDeviceTookIsSilent) {
    const WebReply reply{.body = R"({"result":2,"errorCode":101})"};
    EXPECT_THAT(Told(reply), ElementsAre("started", "server error 101"));
    kernelSettings._blockCallOnInvalidSession = false;
    EXPECT_THAT(Told(reply), ElementsAre("started", "failed 2 101", "server error 101"));
}

TEST_F(CallEngineTest, RequestsAreSigned) {
    const auto call = Make(CallEcho);
    call->Set("voice", "hi").Call();
    Frames(5);
    ASSERT_EQ(asked.size(), 1u);
    EXPECT_THAT(asked[0].form,
                ElementsAre(std::pair("data", R"({"voice":"hi","version":0.1,"protocol_version":2,"os":"ANDROID",)"
                                              R"("time_zone_diff":0})"),
                            std::pair("data2", "fe163922e6d2c3bba8c5b00bd66b328c")));
}

TEST_F(CallEngineTest, TheSessionIsThatOfTheRightMoment) {
    const auto early = Make(CallCreate), late = Make(CallProgressSet);
    container->Get<CoreServerSettings>().session = "s";
    early->Set("Time", 5).Set("Id", "a").Set("templateId", "t").Set("Time", 6).Call();
    late->Set("chapter", "c").Set("current_level", 2).Call();
    EXPECT_THROW(late->Set("level", 1), std::logic_error);
    Frames(10);
    ASSERT_EQ(asked.size(), 2u);
    EXPECT_THAT(asked[0].form[0].second, HasSubstr(R"({"session":"","Time":"6","Id":"a","templateId":"t","version")"));
    EXPECT_THAT(asked[1].form[0].second, HasSubstr(R"({"chapter":"c","current_level":2,"session":"s","version")"));
}

TEST_F(CallEngineTest, FilesAndCountriesMayComeFromElsewhere) {
    auto& settings = container->Get<CoreServerSettings>();
    EXPECT_EQ(settings.S3URL() + settings.GeoIpURL(), "https://server.invalid/bucket/https://server.invalid/geoip");
    settings._S3BucketURL = "https://files.invalid/";
    settings.geoIpURL = "http://countries.invalid/json";
    EXPECT_EQ(settings.S3URL() + settings.GeoIpURL(), "https://files.invalid/http://countries.invalid/json");
}

TEST_F(CallEngineTest, AnswersChangeThePlayersRecordInPlace) {
    Told({.body = R"({"result":1,"player":{"resources":{"gems":3,"coins":10}}})"});
    const auto& player = container->Get<UserModel>();
    const engine::Observable<int>* gems = player.resources.Find("gems");
    Told({.body = R"({"result":1,"player":{"resources":{"gems":5}}})"});
    EXPECT_EQ(player.resources.Find("gems"), gems);
    EXPECT_EQ(*gems, 5);
    EXPECT_EQ(*player.resources.Find("coins"), 10);
}

TEST_F(CallEngineTest, AnalyticsHearOfEveryCallButOfNothingThatLogsIn) {
    container->Get<CoreServerSettings>().session = "hidden";
    Told({.body = R"({"result":1,"session" : "hid\"den","message":"x"})"});
    Told({.body = R"({"session":"hidden)"});
    Told({.body = R"({"result":1,"player":{"id_user":"hidden"}})"});
    Told({.body = R"({"result":1,"characters":{"MAIN_PLAYER-hidden":{}}})"});
    replies = {{.body = R"({"result":2,"errorCode":1302})"}};
    Make(CallUpdateLink)->Set("idUser", "hidden").Call();
    Frames(5);
    Told({.body = R"({"result":2,"errorCode":1302})"});
    Told({.body = R"({"result":2,"errorCode":1901})"});
    const std::string all = engine::Write(analytics.events).Write();
    EXPECT_THAT(all, testing::Not(HasSubstr("hid")));
    EXPECT_THAT(analytics.events,
                testing::Contains(HasSubstr("Server:Calls:Started:QUESTS_REFRESH Sent={\"version\"")));
    EXPECT_THAT(analytics.events, testing::Contains("Server:Calls:Success:QUESTS_REFRESH "
                                                    "Received={\"result\":1,\"session\" : \"\",\"message\":\"x\"}"));
    EXPECT_THAT(analytics.events,
                testing::Contains(HasSubstr("Server:Calls:Server Failure:QUESTS_REFRESH:SaleNotFound")));
    EXPECT_THAT(all, testing::Not(HasSubstr("SocialNetworkLink")));
}

TEST_F(CallEngineTest, TheLogNamesWhatCantBeReadButNothingThatLogsIn) {
    std::vector<std::string> lines;
    const auto before = engine::log::Listen([&](engine::LogLevel, std::string_view line) { lines.emplace_back(line); });
    Told({.body = R"({"result":1,"dynamicData":{"quests":[]}})"});
    Told({.body = R"({"result":1,"session":"hidden","player":{"resources":"hidden"}})"});
    const std::string heroOfThisPlayer = R"({"result":1,"dynamicData":{"characters":{"MAIN_PLAYER-hid/den":5}}})";
    container->Get<GameStaticModel>().SetLocalUserId("hid/den"); // as before the login is answered
    Told({.body = heroOfThisPlayer});
    container->Get<UserModel>().id_user = "hid/den";
    Told({.body = heroOfThisPlayer});
    Told({.body = R"({"result":1,"dynamicData":{"characters":{"MAIN_PLAYER-hid\/den":5}}})"});
    Told({.body = heroOfThisPlayer.substr(0, heroOfThisPlayer.find("den"))});
    Told({.status = 404, .body = "<html>hidden</html>"});
    engine::log::Listen(before);
    EXPECT_THAT(lines, testing::Contains(HasSubstr("dynamicData.quests: an object expected, not []")));
    EXPECT_THAT(lines, testing::Contains(HasSubstr("player.resources: an object expected")));
    EXPECT_THAT(lines, testing::Contains(HasSubstr("characters.MAIN_PLAYER-: an object expected, not 5")).Times(3));
    EXPECT_THAT(lines, testing::Contains(HasSubstr("HTTP status 404")));
    EXPECT_THAT(engine::Write(lines).Write(), testing::Not(HasSubstr("hid")));
}

TEST_F(CallEngineTest, TheLogBlamesNoServerForWhoeverAsked) {
    std::vector<std::string> lines;
    const auto before = engine::log::Listen([&](engine::LogLevel, std::string_view line) { lines.emplace_back(line); });
    replies = {{.body = R"({"result":1,"errorCode":99})"}};
    Make(CallQuestsRefresh)->Call([](CallBase&) { throw std::runtime_error("no good"); });
    Frames(5);
    engine::log::Listen(before);
    EXPECT_THAT(lines, testing::Contains(HasSubstr("no good")));
    EXPECT_THAT(lines, testing::Not(testing::Contains(HasSubstr("HTTP status"))));
}

TEST(ErrorCodes, HaveNames) {
    EXPECT_EQ(ErrorCodesInverse::GetStringFromCode(101, "?"), "ResultSessionAnotherDevice");
    EXPECT_EQ(ErrorCodesInverse::GetStringFromCode(2102, "?"), "FlashSalesInvalidStaticId");
    for (const int unnamed : {-1, 7, 8, 20100}) EXPECT_EQ(ErrorCodesInverse::GetStringFromCode(unnamed, "?"), "?");
}

/// Tells of its answer before whoever asked hears of it.
struct TellingCall final : CallBase {
    using CallBase::CallBase;
    void OnTerminatedOk() override {
        heard += "first ";
        CallBase::OnTerminatedOk();
    }
    static inline std::string heard;
};

TEST_F(CallEngineTest, AKindOfCallsMayBeMadeAsSomethingElse) {
    TellingCall::heard.clear();
    container->Get<CallFactory>().Overwrite<TellingCall>(CallEcho);
    EXPECT_FALSE(std::dynamic_pointer_cast<TellingCall>(Make(CallQuestsRefresh)));
    const auto call = Make(CallEcho);
    call->Call([](CallBase&) { TellingCall::heard += "then"; });
    Frames(10);
    EXPECT_EQ(TellingCall::heard, "first then");
}

} // namespace
} // namespace game
