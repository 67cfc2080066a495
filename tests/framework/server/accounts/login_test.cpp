#include "framework/server/accounts/login.h"

#include <httplib.h>

#include <mutex>
#include <thread>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/canvas/label.h"
#include "engine/input/pointer.h"
#include "engine/scene/scenes.h"
#include "framework/gamedata/game_static_model.h"
#include "framework/server/accounts/user_model.h"
#include "framework/server/connected.h"
#include "framework/server/core_server_settings.h"
#include "framework/start/app.h"
#include "framework/ui/world/select_service.h"
#include "standin/game_server.h"

namespace game {
namespace {

using engine::WebReply;
using standin::GameServer;
using standin::ServerFaults;
using testing::Contains;
using testing::EndsWith;
using testing::HasSubstr;
using testing::Not;

/// Starts the real game.
class LoginTest : public testing::Test {
protected:
    LoginTest() {
        engine::log::Listen([this](engine::LogLevel, std::string_view text) { told.emplace_back(text); });
    }
    ~LoginTest() override {
        app.reset();
        engine::log::Listen({});
        GameServer::faults = {};
        engine::Web::The().AnswerFrom(bucket, nullptr);
    }
    void Start(double seconds = 3) {
        app.reset();
        told.clear();
        app.emplace();
        Advance(seconds);
    }
    static void Advance(double seconds) {
        for (; seconds > 0; seconds -= 0.05) engine::FrameLoop::The().Step(0.05);
    }
    static bool IsInGame() { return engine::Scenes::The().IsLoaded("Quillan - Game"); }
    /// What the login's popup says; empty while it isn't shown.
    static std::string Popup() {
        const auto* code = engine::Scenes::The().Root().Find("LoginErrorPopup/Container/ErrorCode");
        return code ? code->Get<engine::Label>()->Text() : "";
    }

    static constexpr const char* bucket = "https://server.invalid/bucket/";
    std::vector<std::string> told;
    std::optional<App> app;
};

TEST_F(LoginTest, TheFirstStartRegistersAndDownloadsTheSecondDoesNeither) {
    Start();
    EXPECT_TRUE(IsInGame());
    EXPECT_THAT(told, Contains(EndsWith("/User/Register")));
    EXPECT_THAT(told, Contains(HasSubstr("New game data used")));
    const std::string id = app->Project().Get<UserModel>().id_user;
    EXPECT_EQ(*app->Project().Get<UserModel>().resources.Find("gems"), 50);

    Start();
    EXPECT_TRUE(IsInGame());
    EXPECT_THAT(told, Not(Contains(EndsWith("/User/Register"))));
    EXPECT_THAT(told, Contains(EndsWith("/User/Login")));
    EXPECT_THAT(told, Contains(HasSubstr("Using GameData from cache")));
    EXPECT_EQ(app->Project().Get<UserModel>().id_user, id);
    EXPECT_FALSE(app->Project().Get<IGameStaticModel>().quests.IsEmpty());
}

TEST_F(LoginTest, GameDataThatCantBeDownloadedAreAskedFor) {
    engine::Web::The().AnswerFrom(bucket,
                                  [](const engine::WebRequest&) { return WebReply{.body = "<html>404</html>"}; });
    Start();
    EXPECT_THAT(told, Contains(EndsWith("/GameData/Refresh")));
    EXPECT_TRUE(IsInGame());
    EXPECT_FALSE(app->Project().Get<IGameStaticModel>().quests.IsEmpty());
}

TEST_F(LoginTest, WithoutGameDataThePlayerIsTold) {
    engine::Web::The().AnswerFrom(bucket, [](const engine::WebRequest&) {
        GameServer::faults = {ServerFaults::Drop, 1000};
        return WebReply{.status = 0, .outcome = WebReply::Dropped};
    });
    Start();
    EXPECT_FALSE(IsInGame());
    EXPECT_EQ(Popup(), "Error 5");
}

TEST_F(LoginTest, EveryFaultOfTheServerHasItsError) {
    const struct {
        ServerFaults fault;
        const char* popup;
    } cases[] = {{{ServerFaults::Page, 1}, "Error 7"},
                 {{ServerFaults::Text, 1}, "Error 4"},
                 {{ServerFaults::Broken, 1}, "Error -1"},
                 {{ServerFaults::Refuse, 1, 13}, "Error 13"},
                 {{ServerFaults::Drop, 4}, "Error 4"}}; // the first asks for the country
    for (const auto& [fault, popup] : cases) {
        GameServer::faults = fault;
        Start();
        EXPECT_EQ(Popup(), popup);
        EXPECT_FALSE(IsInGame());
    }
    GameServer::faults = {ServerFaults::Drop, 3};
    Start();
    EXPECT_TRUE(IsInGame()) << "two broken connections are nothing that a player has to know";
}

TEST_F(LoginTest, HalfALoginIsNone) {
    constexpr const char* users = "https://server.invalid/index.php/User/";
    for (const char* reply : {R"("player":{"id_user":"index0123456789ab"},"time_reference":1767225600)",
                              R"("session":"s","time_reference":1767225600)",
                              R"("session":"s","player":{"id_user":"index0123456789ab"})"}) {
        engine::Web::The().AnswerFrom(users, [reply](const engine::WebRequest&) {
            return WebReply{.body = std::string(R"({"result":1,)") + reply + "}"};
        });
        Start();
        engine::Web::The().AnswerFrom(users, nullptr);
        EXPECT_EQ(Popup(), "Error 3") << reply;
    }
}

TEST_F(LoginTest, AServerThatGoesAwayDuringTheStartNeverLeavesThePlayerWaiting) {
    for (int frame = 0; frame < 8; ++frame) {
        SCOPED_TRACE(frame);
        std::filesystem::remove_all(engine::SaveFolder());
        GameServer::faults = {};
        Start(frame * 0.05);
        GameServer::faults = {ServerFaults::Drop, 1000};
        Advance(3);
        EXPECT_NE(IsInGame(), !Popup().empty());
    }
}

TEST_F(LoginTest, ASilentServerIsGivenUp) {
    engine::Web::The().faults.delay = 1e9;
    Start(0);
    Advance(30);
    engine::Web::The().faults = {};
    EXPECT_EQ(Popup(), "Error 4") << "nobody looks at a standing picture for longer";
}

TEST_F(LoginTest, AClockThatWasSetBackOrForwardKeepsNobodyOut) {
    Start();
    for (const double years : {-1, 2}) {
        engine::Clock::The().Pass(years * 365 * 24 * 3600);
        Start();
        EXPECT_TRUE(IsInGame());
    }
}

TEST_F(LoginTest, AnIdThatNobodyHasGivesWayToTheLastPlayer) {
    Start();
    const auto id = [this] { return app->Project().Get<GameStaticModel>().LocalUserId(); };
    const std::string first = id();
    app->Project().Get<GameStaticModel>().SetLocalUserId("nobody");
    GameServer::faults = {ServerFaults::Drop, 1000};
    Start();
    EXPECT_EQ(Popup(), "Error 4");
    EXPECT_EQ(id(), "nobody") << "only the server can tell";
    GameServer::faults = {};
    Start();
    EXPECT_TRUE(IsInGame());
    EXPECT_EQ(id(), first);

    app->Project().Get<GameStaticModel>().SetLocalUserId("");
    Start();
    EXPECT_NE(id(), first);
    EXPECT_THAT(PlayersOfThisDevice(), testing::ElementsAre(id(), first));
    const std::string second = id();
    GameServer::faults = {ServerFaults::Refuse, 1000, ErrorCodes::UnableToLoadUser, "User/Login"};
    Start();
    EXPECT_EQ(Popup(), "Error 400");
    EXPECT_EQ(id(), second) << "they were let in before, and will be again";
}

TEST_F(LoginTest, WhoeverIsKnownHereBecomesNobodyElseWhileTheDiskIsBusy) {
    Start();
    const std::string id = app->Project().Get<UserModel>().id_user;
    app.reset();
    const std::filesystem::path folder = engine::SaveFolder() / "protected", away = folder.string() + ".away";
    std::filesystem::rename(folder, away);
    for (const char* key : {"key", "key.copy"}) std::filesystem::create_directories(folder / key);
    Start();
    EXPECT_EQ(Popup(), "Error 400");
    EXPECT_THAT(told, Not(Contains(EndsWith("/User/Register"))));
    app.reset();
    std::filesystem::remove_all(folder);
    std::filesystem::rename(away, folder);
    Start();
    EXPECT_EQ(app->Project().Get<UserModel>().id_user, id);
}

TEST_F(LoginTest, ASessionThatIsTakenOverInPlayIsTold) {
    Start();
    auto& game = engine::Scenes::The().Find("Quillan - Game")->Home();
    game.Get<ISelectService>().Lock(ISelectService::nothing); // a lesson speaks
    GameServer::faults = {ServerFaults::Refuse, 1, 101};
    app->Project().Get<CallFactory>().Create(CallKind{"echo", "", ""})->Call();
    Advance(1);
    EXPECT_TRUE(engine::Scenes::The().Root().Find("OtherDevicePopup/Container/RetryButton"));
    EXPECT_EQ(engine::Pointers::FindTapPlace("RetryButton").trouble, "");
    EXPECT_EQ(Popup(), "") << "the connection is fine";
}

TEST_F(LoginTest, ASessionThatIsLostDuringTheStartIsToldAndCanBeTakenBack) {
    for (int i = 0; i < 14; ++i) {
        const double moment = 0.1 + 0.3 * (i / 2);
        const int code = i % 2 == 0 ? ErrorCodes::ResultSessionAnotherDevice : ErrorCodes::ResultSessionNotFound;
        SCOPED_TRACE(testing::Message() << code << " after " << moment << " s");
        Start(moment);
        GameServer::faults = {ServerFaults::Refuse, 1, code};
        app->Project().Get<CallFactory>().Create(CallKind{"echo", "", ""})->Call();
        Advance(4);
        GameServer::faults = {};
        const auto [place, trouble] = engine::Pointers::FindTapPlace("RetryButton");
        EXPECT_EQ(trouble, "");
        for (const auto kind : {engine::InputEvent::Kind::Down, engine::InputEvent::Kind::Up})
            engine::Input::The().Add({.kind = kind, .position = place});
        Advance(4);
        EXPECT_TRUE(IsInGame());
        EXPECT_FALSE(app->Project().Get<CoreServerSettings>().session.empty());
        EXPECT_NE(engine::Pointers::FindTapPlace("RetryButton").trouble, "");
    }
}

/// The same function that answers the game, behind a real socket.
class Behind {
public:
    Behind() {
        const auto answer = [this](const httplib::Request& request, httplib::Response& response) {
            engine::FormFields form;
            for (const auto& [name, value] : request.params) form.emplace_back(name, value);
            const std::lock_guard oneAtATime(_answering);
            const WebReply reply = _server.Answer(request.path.substr(1), form);
            response.status = reply.status;
            response.set_content(reply.body, "application/json");
        };
        _front.set_keep_alive_max_count(1);
        _front.Get(".*", answer);
        _front.Post(".*", answer);
        // Without the "/" that people forget at its end.
        address = "http://127.0.0.1:" + std::to_string(_front.bind_to_any_port("127.0.0.1"));
        _thread = std::thread([this] { _front.listen_after_bind(); });
        while (!_front.is_running()) std::this_thread::yield(); // until then it can't be stopped
    }
    ~Behind() {
        _front.stop();
        _thread.join();
    }
    std::string address;

private:
    GameServer _server{{.secret = "test-secret"}};
    std::mutex _answering;
    httplib::Server _front;
    std::thread _thread;
};

struct Socket {
    Behind server;
};

class LoginOutside : private Socket, public Connected {
protected:
    LoginOutside() : Connected(server.address) {}
    /// Until it is answered, or for ten seconds.
    std::string Ask(const std::shared_ptr<CallBase>& call) {
        std::string outcome;
        call->Call([&](CallBase&) { outcome = "ok"; },
                   [&](CallBase& failed) { outcome = std::to_string(failed.errorCode); });
        for (int i = 0; i < 10000 && outcome.empty(); ++i) {
            engine::FrameLoop::The().Step(0.001);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return outcome;
    }
};

TEST_F(LoginOutside, TheRealClientWorksWithARealServer) {
    const auto login = container->Get<CallFactory>().Create<CallUserRegisterLogin>(CallUserRegister);
    for (const char* name : {"device", "lang", "country", "IDFA", "IDFV"}) login->Set(name, "ä + 100% & b=c");
    EXPECT_EQ(Ask(login), "ok");
    EXPECT_EQ(container->Get<UserModel>().device, "ä + 100% & b=c");
    EXPECT_FALSE(container->Get<IGameStaticModel>().quests.IsEmpty()) << "downloaded";
    EXPECT_EQ(Ask(Make(CallKind{"Progress/Set", "chapter", ""})), "11");
    EXPECT_EQ(Ask(Make(CallKind{"Nobody/Knows", "", ""})), "-1");
}

} // namespace
} // namespace game
