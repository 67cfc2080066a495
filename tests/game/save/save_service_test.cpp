#include "game/save/save_service.h"

#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "framework/server/accounts/device.h"
#include "framework/server/accounts/user_model.h"
#include "framework/server/crypt/secrets.h"
#include "game/clock/time_service.h"
#include "game/quests/quest_persistence.h"
#include "game/save/game_save_model.h"
#include "support/hired_staff.h"
#include "support/late_game.h"

namespace game {
namespace {

using testing::ElementsAre;

struct Far : engine::Object, ISaveRemoteService, ISaveTimeReader {
    void Save(const std::string&, const std::string& content, Done onSuccess, Tell onError) override {
        if (!isThere) return onError("gone");
        copy = content;
        if (isSlow)
            lateCopy = onSuccess;
        else
            onSuccess();
    }
    void LoadServerCall(const std::string&, Tell onSuccess, Tell onError) override {
        if (isSlow)
            late = onSuccess;
        else
            isThere ? onSuccess(copy) : onError("gone");
    }
    void LoadWebRequest(const std::string&, Tell onSuccess, Tell onError) override {
        isThere && !published.empty() ? onSuccess(published) : onError("gone");
    }
    int64_t GetCurrentTimestamp() const override { return 1767225600; }
    std::string copy, published;
    bool isThere = true;
    bool isSlow = false;
    Tell late;
    Done lateCopy;
};

struct Clock : engine::Object, IServerTimeService {
    int64_t ServerTimeStamp() const override { return now; }
    int now = 2000;
};

struct Device : engine::Object, IDeviceInfo {
    std::string Name() const override { return ""; }
    std::string Model() const override { return ""; }
    std::string UniqueId() const override { return id; }
    std::optional<std::string> AdvertisingId() const override { return std::nullopt; }
    std::string id = "phone";
};

struct Minutes : engine::Object, ITimeEventsListener {
    void OnGameMinuteElapsed(int) override {}
    void OnGameHourElapsed(int) override {}
    void OnGameDayElapsed(int) override {}
};

/// What outlives a start of the game: the server, the clock, the player's record and the save folder.
class SaveServiceTest : public testing::Test {
protected:
    SaveServiceTest() { Start(); }
    /// As if the game were started anew.
    void Start() {
        service = nullptr;
        container = engine::MakeOwned<engine::Container>();
        container->Bind<ISaveRemoteService, ISaveTimeReader>().To(far);
        container->Bind<IServerTimeService>().To(clock);
        container->Bind<ITimeEventsListener>().To<Minutes>();
        container->Bind<ITimeService>().To<TimeService>();
        container->Bind<TimeService::Settings>().To<TimeService::Settings>();
        container->Bind<UserModel>().To(user);
        container->Bind<IDeviceInfo>().To(device);
        container->Bind<SecurityInternalSettings>().To<SecurityInternalSettings>();
        container->Bind<SaveCoreAdapter>().To<SaveCoreAdapter>();
        container->Bind<GameSaveSerializerService>().To<GameSaveSerializerService>();
        container->Bind<SaveService::Settings>().To<SaveService::Settings>();
        container->Bind<SaveService, IGameSaveEventListener>().To<SaveService>();
        container->Bind<ISavedCities, ISavedIncomeBonus>().To(game);
        container->Bind<ISpecialWorkersSystem>().To(staff);
        container->Bind<IRotatingEventsService>().To(event);
        container->Bind<ISaveModelGeneratorService>().To<SaveModelGeneratorService>();
        container->Bind<IQuestPersistentService>().To<QuillanQuestPersistentService>();
        container->Start();
        service = &container->Get<SaveService>();
        service->Initialize();
        listener.heard.clear();
    }
    /// Starts the game, loads and tells how that went.
    std::string Load() {
        Start();
        service->Load(listener);
        EXPECT_EQ(listener.heard.size(), 1u);
        return listener.heard[0];
    }
    std::string SaveAt(int time) {
        clock.now = time;
        listener.heard.clear();
        service->Save(listener);
        return listener.heard.at(0);
    }
    static std::string Document(int time, const char* more = R"(,"cities":{"1":{"level":1}})") {
        return fmt::format(R"({{"time":{}{}}})", time, more);
    }
    void WriteLocal(std::string_view text) { engine::WriteFile(file, text); }
    int Unreadable() const {
        int count = 0;
        for (const auto& entry : std::filesystem::directory_iterator(file.parent_path()))
            count += entry.path().string().find(".unreadable-") != std::string::npos;
        return count;
    }

    const std::filesystem::path file = engine::SaveFolder() / "Save/LocalSave.json";
    Far far;
    Clock clock;
    UserModel user;
    Device device;
    LateGame game;
    HiredStaff staff;
    LateEvent event;
    SaveListener listener;
    engine::Owned<engine::Container> container;
    SaveService* service;
};

TEST_F(SaveServiceTest, TheGameComesBackAsItWas) {
    EXPECT_EQ(Load(), "new game");
    EXPECT_EQ(SaveAt(3000), "saved");
    EXPECT_EQ(Load(), "3000");
    const CitySaveModel* city = service->SaveModel().GetCitySaveModel(1);
    ASSERT_TRUE(city);
    EXPECT_EQ(engine::Write(*city).Write(), engine::Write(*LateCity(1, 200)).Write());
    EXPECT_TRUE(dynamic_cast<ZoneCellSaveModel*>(city->zones[10].get())) << "each zone as its own kind";
    EXPECT_EQ(far.copy, GameSaveSerializerService().Serialize(service->SaveModel())) << "the copy lies open";
}

TEST_F(SaveServiceTest, ANewPlayersLogWarnsOfNothing) {
    int warnings = 0;
    const auto before = engine::log::Listen(
        [&](engine::LogLevel level, std::string_view) { warnings += level != engine::LogLevel::Info; });
    EXPECT_EQ(Load(), "new game");
    EXPECT_EQ(warnings, 0);
    WriteLocal("no game");
    EXPECT_EQ(Load(), "new game");
    EXPECT_GT(warnings, 0) << "but a lost game is told";
    engine::log::Listen(before);
}

TEST_F(SaveServiceTest, TheDocumentLeavesOutWhatIsNotThere) {
    ZoneQuillanSaveModel zone;
    zone.id = "Zone_1";
    EXPECT_EQ(engine::Write(zone).Write(), R"({"id":"Zone_1","templateId":"","level":0})");
    const std::string game = GameSaveSerializerService().Serialize({});
    EXPECT_EQ(
        game,
        R"({"currentCityLevel":1,"time":0,"timestamp":0,"device":"","copiedAt":0,"cities":{},"quests":{},"specialWorkers":{},)"
        R"("incomeBonusRemainingSeconds":0.0,"rotatingEvent":{"eventId":"","inAppsPurchased":[]},"unpaidGems":[],"sentCalls":[]})");
    CitySaveModel city;
    EXPECT_EQ(engine::Write(city).Find("progress"), nullptr);
    EXPECT_TRUE(engine::Write(city).Find("quests")->IsNull());
}

TEST_F(SaveServiceTest, TheNewestWins) {
    struct Case {
        const char* why;
        std::string local, server;
        int serverTime;
        const char* loaded;
    };
    const std::string old = R"({"timestamp":1600,"cities":{"1":{}}})";
    for (const auto& [why, local, server, serverTime, loaded] : std::vector<Case>{
             {"only here", Document(1000), "", 0, "1000"},
             {"the server's is newer", Document(1000), Document(1500), 1500, "1500"},
             {"the server's is older", Document(1500), Document(1000), 1000, "1500"},
             {"both are of the same second", Document(1000), Document(999), 1000, "1000"},
             {"only the server has one", "", Document(1500), 1500, "1500"},
             {"an older document tells its time elsewhere", old, Document(1500), 1500, "0"},
             {"the server promised more than it has", Document(1000), "{}", 1500, "1000"},
             {"the server's can't be read", Document(1000), "<html>", 1500, "1000"},
             {"nobody has one", "", "", 0, "new game"},
         }) {
        std::filesystem::remove_all(file.parent_path());
        if (!local.empty()) WriteLocal(local);
        far.copy = server;
        user.data_save_time = serverTime;
        EXPECT_EQ(Load(), loaded) << why;
        EXPECT_EQ(service->SaveModel().cities.IsEmpty(), std::string(loaded) == "new game") << why;
    }
}

TEST_F(SaveServiceTest, ADamagedFileIsKeptAndTheServersCopyLoaded) {
    Load();
    SaveAt(3000);
    const std::string good = engine::ReadFile(file).value();
    std::string bent = good;
    bent[bent.size() / 2] ^= 1;
    for (const std::string& bad :
         {good.substr(0, good.size() / 2), good.substr(0, 1600), bent, std::string(), std::string("[]"),
          std::string("null"), Document(9000) + "x", std::string("\0\0", 2)}) {
        std::filesystem::remove_all(file.parent_path());
        WriteLocal(bad);
        user.data_save_time = 3000;
        EXPECT_EQ(Load(), "3000") << bad.size();
        EXPECT_EQ(Unreadable(), 0);
        SaveAt(3100);
        SaveAt(3200);
        EXPECT_EQ(Unreadable(), 1) << "before the first save takes its place";
        EXPECT_EQ(Load(), "3200");
    }
}

TEST_F(SaveServiceTest, WhereTheSystemDoesntEvenTellWhetherThereIsAFileTheServersCopyIsLoaded) {
    Load();
    SaveAt(3000);
    user.data_save_time = 3000;
    std::filesystem::remove(file);
    std::filesystem::create_symlink(file.filename(), file); // leads to itself
    EXPECT_EQ(Load(), "3000");
}

TEST_F(SaveServiceTest, WhatCanBeReadOfADamagedGameIsBetterThanNone) {
    WriteLocal(Document(1000, R"(,"cities":{"1":{"level":1},"2":{"level":"?"}})"));
    EXPECT_EQ(Load(), "1000");
    EXPECT_TRUE(service->SaveModel().GetCitySaveModel(1));
    SaveAt(1100);
    EXPECT_EQ(Unreadable(), 1);
}

TEST_F(SaveServiceTest, TheBucketIsAskedBeforeTheServer) {
    far.published = Document(1500);
    far.copy = Document(1501);
    user.data_save_time = 1500;
    EXPECT_EQ(Load(), "1500");
    far.published = "<html>";
    EXPECT_EQ(Load(), "1501");
}

TEST_F(SaveServiceTest, AGameThatCantBeWrittenAsTextLeavesTheLastOneAlone) {
    struct Unknown : ZoneQuillanSaveModel {}; // of a type that no document may name
    struct Broken : LivingCity {
        using LivingCity::LivingCity;
        std::shared_ptr<CitySaveModel> Save() override {
            if (throws) throw std::runtime_error("broken");
            auto city = LateCity(1, 1);
            city->zones.push_back(std::make_unique<Unknown>());
            return city;
        }
        bool throws = false;
    } broken(1, 1);
    Load();
    SaveAt(3000);
    const std::string copy = far.copy;
    game.current = &broken;
    EXPECT_EQ(SaveAt(3100), "not saved");
    broken.throws = true;
    EXPECT_EQ(SaveAt(3200), "not saved");
    EXPECT_EQ(far.copy, copy);
    EXPECT_EQ(Load(), "3000");
}

TEST_F(SaveServiceTest, WithoutACityTheLastSaveStays) {
    WriteLocal(Document(1000));
    Load();
    game.current = nullptr;
    EXPECT_EQ(SaveAt(3000), "not saved");
    EXPECT_EQ(Load(), "1000");
    service->Dispose();
    EXPECT_EQ(SaveAt(3000), "not saved") << "after the end";
}

TEST_F(SaveServiceTest, WhatTheDiskCouldntTakeIsNotForgotten) {
    Load();
    SaveAt(3000);
    std::filesystem::remove_all(file.parent_path());
    engine::WriteFile(file.parent_path(), "a file where the folder should be");
    far.isThere = false;
    EXPECT_EQ(SaveAt(3100), "not saved");
    listener.heard.clear();
    service->Load(listener); // as travelling does
    EXPECT_THAT(listener.heard, ElementsAre("3100"));
}

TEST_F(SaveServiceTest, NothingIsPlayedBeforeTheOtherDevicesGameIsHere) {
    user.data_save_time = 1500;
    far.copy = Document(1500);
    far.isThere = false;
    for (const char* local : {"", R"({"time":1000,"cities":{"1":{"level":1}}})"}) {
        if (*local) WriteLocal(local);
        EXPECT_EQ(Load(), "out of reach");
        EXPECT_EQ(SaveAt(9000), "not saved");
        EXPECT_EQ(far.copy, Document(1500));
    }
    far.isThere = true;
    EXPECT_EQ(Load(), "1500");
    EXPECT_EQ(engine::ReadFile(file.string() + ".older"), Document(1000)) << "what gave way is kept";
    far.copy.clear();
    EXPECT_EQ(Load(), "1000") << "the server has lost it";
    SaveAt(9000);
    EXPECT_FALSE(far.copy.empty());
}

TEST_F(SaveServiceTest, OfTwoDevicesTheOneWithTheSessionCounts) {
    Load();
    SaveAt(3000);
    far.isThere = false;
    SaveAt(3100); // it doesn't know that the other one plays
    far.isThere = true;
    EXPECT_EQ(Load(), "3100") << "its own copy is older";

    far.copy = Document(3050, R"(,"cities":{"1":{"level":1}},"device":"tablet")");
    user.data_save_time = 3050;
    EXPECT_EQ(Load(), "3050");
    SaveAt(3200);
    EXPECT_EQ(Load(), "3200");
}

TEST_F(SaveServiceTest, AClockThatWasSetBackCostsNothing) {
    Load();
    SaveAt(31536000);
    Load();
    far.isThere = false;
    SaveAt(3000);
    far.isThere = true;
    EXPECT_EQ(Load(), "31536001") << "and not the server's copy from before";
}

TEST_F(SaveServiceTest, NothingIsSavedWhileTheGameIsLoaded) {
    Start();
    far.isSlow = true;
    SaveAt(1100);
    WriteLocal(Document(1000));
    user.data_save_time = 1500;
    listener.heard.clear();
    service->Load(listener);
    service->Save(); // would put a game without cities in the file's place
    far.lateCopy();
    EXPECT_THAT(listener.heard, ElementsAre()) << "who waits for the game hears of nothing else";
    EXPECT_EQ(engine::ReadFile(file), Document(1000));
    far.late(Document(1500));
    EXPECT_THAT(listener.heard, ElementsAre("1500"));
    EXPECT_EQ(SaveAt(3000), "saved");
}

TEST_F(SaveServiceTest, OtherCitiesAreHandedOnFromSaveToSave) {
    WriteLocal(R"({"time":1000,"cities":{"1":{"level":1},"2":{"level":2},"3":{"level":3},"9999":{"level":9999}},)"
               R"("specialWorkers":{"GONE":{"isUnlocked":true}}})");
    Load();
    service->TurnToEvent("HARBOUR-12");
    game.second.isCompleted = true;
    game.target = &game.second;
    staff.Add("MONEY_50", "Money", "50money");
    SaveAt(3000);
    Load();
    EXPECT_EQ(service->SaveModel().currentCityLevel, 2);
    EXPECT_THAT(service->SaveModel().cities.Keys(), ElementsAre(1, 2, 3)) << "the event is over";
    EXPECT_EQ(service->SaveModel().GetCitySaveModel(1)->zones.size(), 200u) << "the one that is played";
    EXPECT_TRUE(service->SaveModel().GetCitySaveModel(2)->isCompleted) << "as the city itself says now";
    EXPECT_EQ(service->SaveModel().specialWorkers.Find("MONEY_50")->isUnlocked, true);
    EXPECT_TRUE(service->SaveModel().specialWorkers.Has("GONE")) << "the game data may know them again";
}

TEST(GameSaveModelTest, TheStationsOfTheLastEventsInWhichThePlayerBuiltAreKept) {
    GameSaveModel game;
    const auto play = [&game](const char* event, double spent) {
        game.TurnToEvent(event);
        const auto city = std::make_shared<CitySaveModel>();
        city->money.moneySpentAllTime = -spent;
        game.cities.Set(EVENT_CITY_LEVEL, city);
    };
    const auto spentIn = [&game](const char* event) {
        game.TurnToEvent(event);
        const CitySaveModel* city = game.GetCitySaveModel(EVENT_CITY_LEVEL);
        return city ? -city->money.moneySpentAllTime : 0;
    };
    play("first", 100);
    play("second", 200);
    for (const char* wrongClock : {"1970", "1980", "2019", "2040"}) play(wrongClock, 0);
    game = *GameSaveSerializerService().Deserialize(GameSaveSerializerService().Serialize(game));
    EXPECT_EQ(spentIn("first"), 100);
    EXPECT_EQ(spentIn("second"), 200);
    play("third", 300);
    play("fourth", 400);
    EXPECT_EQ(spentIn("first"), 0);
    EXPECT_EQ(spentIn("third"), 300);
}

TEST_F(SaveServiceTest, QuestsKeepTheirProgressInTheSave) {
    auto& quests = container->Get<IQuestPersistentService>();
    EXPECT_EQ(quests.LoadQuest("a"), nullptr);
    QuestDynamicModel quest;
    quest.progress = {0.5f};
    quests.StartSave();
    quests.SaveQuest("a", quest);
    quests.EndSave();
    SaveAt(3000);
    Load();
    auto& loaded = container->Get<IQuestPersistentService>();
    ASSERT_TRUE(loaded.LoadQuest("a"));
    EXPECT_THAT(loaded.LoadQuest("a")->progress, ElementsAre(0.5f));
    loaded.StartSave();
    loaded.EndSave();
    EXPECT_EQ(loaded.LoadQuest("a"), nullptr) << "who doesn't save himself is forgotten";
}

TEST_F(SaveServiceTest, KillingTheGameAtAnyMomentLosesNoMoreThanTheLastSave) {
    Load();
    int saved = 3000; // what the game said that it saved
    std::chrono::duration<float, std::micro> oneSave = std::chrono::seconds(1);
    for (int i = 0; i < 5; ++i) { // the fastest counts: a slow one would make all hundred rounds wait
        const auto start = std::chrono::steady_clock::now();
        SaveAt(++saved);
        oneSave = std::min<decltype(oneSave)>(oneSave, std::chrono::steady_clock::now() - start);
    }
    for (int round = 0; round < 100; ++round) {
        int told[2];
        ASSERT_EQ(pipe(told), 0);
        const pid_t player = fork();
        if (player == 0) {
            for (int time = saved + 1;; ++time)
                if (SaveAt(time) != "saved" || write(told[1], &time, sizeof time) != sizeof time) _exit(1);
        }
        close(told[1]);
        ASSERT_EQ(read(told[0], &saved, sizeof saved), sizeof saved);
        usleep(static_cast<useconds_t>(engine::Random::The().Float(0, 2 * oneSave.count())));
        kill(player, SIGKILL);
        waitpid(player, nullptr, 0);
        while (read(told[0], &saved, sizeof saved) == sizeof saved) {
        }
        close(told[0]);
        const int loaded = std::stoi(Load());
        ASSERT_TRUE(loaded == saved || loaded == saved + 1) << loaded << " after " << saved;
        saved = loaded;
    }
    EXPECT_EQ(service->SaveModel().GetCitySaveModel(1)->zones.size(), 200u);
}

} // namespace
} // namespace game
