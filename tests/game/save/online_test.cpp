#include <gmock/gmock.h>

#include "engine/base/files.h"
#include "framework/server/calls/call_factory.h"
#include "framework/server/calls/catalogue.h"
#include "game/save/game_save_model.h"
#include "game/station/zones_system.h"
#include "standin/game_server.h"
#include "support/online_game.h"
#include "support/played_game.h"

namespace game {
namespace {

using testing::ElementsAre;

/// The real client and the built-in server, with nothing between them but frames.
class OnlineSaveTest : public testing::Test {
protected:
    ~OnlineSaveTest() override { standin::GameServer::faults = {}; }
    std::vector<std::string> Saved() {
        SaveListener listener;
        online->Saves().Save(listener);
        online->Until([&] { return listener.heard.size() == 2; });
        return listener.heard;
    }
    std::string Loaded() {
        SaveListener listener;
        online->Saves().Load(listener);
        online->Until([&] { return !listener.heard.empty(); });
        return listener.heard.empty() ? "0" : listener.heard[0];
    }
    /// The player's things stay, the program is another.
    void StartAgain() {
        online.reset();
        engine::FreeDestroyed();
        online = std::make_unique<OnlineGame>();
    }
    std::unique_ptr<OnlineGame> online = std::make_unique<OnlineGame>();
    const std::filesystem::path file = engine::SaveFolder() / "Save/LocalSave.json";
};

TEST_F(OnlineSaveTest, WithoutItsFileTheGameComesBackFromTheServer) {
    EXPECT_EQ(Loaded(), "new game");
    EXPECT_THAT(Saved(), ElementsAre("saved", "saved"));
    const std::string city = engine::Write(*LateCity(1, 200)).Write();
    for (const bool startsAgain : {false, true}) {
        std::filesystem::remove(file);
        if (startsAgain) StartAgain();
        EXPECT_GT(std::stoi(Loaded()), 0);
        EXPECT_EQ(engine::Write(*online->Saves().SaveModel().GetCitySaveModel(1)).Write(), city);
    }
}

TEST_F(OnlineSaveTest, AServerThatIsAwayCostsACopyAndNothingElse) {
    Loaded();
    using Faults = standin::ServerFaults;
    for (const auto kind : {Faults::Drop, Faults::Page, Faults::Text, Faults::Broken, Faults::Refuse}) {
        standin::GameServer::faults = {.kind = kind, .count = 3, .errorCode = 13};
        EXPECT_THAT(Saved(), ElementsAre("saved", "not saved")) << kind;
        EXPECT_GT(std::stoi(Loaded()), 0) << kind;
        standin::GameServer::faults = {};
    }
    EXPECT_THAT(Saved(), ElementsAre("saved", "saved")) << "the next save tries again";
}

TEST_F(OnlineSaveTest, AnAnswerThatComesWhenTheGameHasGoneHurtsNobody) {
    Loaded();
    online->Saves().Save();
    online.reset();
    engine::FreeDestroyed();
    for (int i = 0; i < 5; ++i) engine::FrameLoop::The().Step(0.02);
}

/// Like an arrest, which counts though the server refuses.
engine::Flow<> AskAndHire(const PlayedGame& game) {
    auto& calls = game.Get<CallFactory>();
    co_await calls.Ask(calls.Create(CallQuestsRefresh));
    game.Get<ZonesSystem>().Find("C01_RECEPTION")->workers.HireWorkers();
}

TEST(LostSessionTest, CostsNothingThatWasDoneUnlessAnotherDeviceHasIt) {
    for (const int code : {ErrorCodes::ResultSessionAnotherDevice, ErrorCodes::ResultSessionNotFound}) {
        auto game = std::make_unique<PlayedGame>();
        game->Get<ISaveService>().Save();
        game->Advance(1);
        standin::GameServer::faults = {standin::ServerFaults::Refuse, 1, code};
        AskAndHire(*game).Detach();
        game->Advance(1);
        standin::GameServer::faults = {};
        game.reset();
        game = std::make_unique<PlayedGame>();
        const ZoneQuillanController& reception = *game->Get<ZonesSystem>().Find("C01_RECEPTION");
        EXPECT_EQ(reception.workers.WorkerGroupsHired(), code == ErrorCodes::ResultSessionNotFound);
    }
}

} // namespace
} // namespace game
