#include <gtest/gtest.h>

#include <cstdlib>
#include <map>
#include <random>
#include <set>

#include "engine/base/files.h"
#include "engine/base/random.h"
#include "engine/preferences.h"
#include "engine/web/web.h"
#include "framework/server/accounts/user_model.h"
#include "framework/server/core_server_settings.h"
#include "game/cards/card_packs.h"
#include "game/city/city_system.h"
#include "game/city/travel.h"
#include "game/events/rotating_events_rewards.h"
#include "game/events/rotating_events_service.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/hud/quillan_ui_system.h"
#include "game/lessons/tutorial_progress.h"
#include "game/money/gems.h"
#include "game/money/money_service.h"
#include "game/quests/quests.h"
#include "game/shop/in_games.h"
#include "game/shop/shop_service.h"
#include "game/station/zones_system.h"
#include "standin/server_service.h"
#include "standin/store.h"
#include "support/kit_game.h"
#include "support/planned_event.h"
#include "support/played_game.h"

namespace game {
namespace {

using engine::Json;
using standin::GameServer;
using standin::ServerFaults;
using standin::Store;
using standin::StoreOutcome;

int Setting(const char* name, int otherwise) {
    const char* value = std::getenv(name);
    return value ? std::atoi(value) : otherwise;
}

/// Somebody with two devices, a bad connection, and a program that may end at any moment. Whatever they ask for is done
/// once, nothing that they have paid is missing, and the next start finds what the server has.
///
/// Each has a number: GAMES=100 for a long run, FIRST=43 to begin with another one.
class UnluckyPlayer : public testing::TestWithParam<int> {
protected:
    UnluckyPlayer() { standin::ServerService::folder = home / "server"; }
    ~UnluckyPlayer() override {
        BeLucky();
        Store::outcome = {};
        standin::ServerService::folder.clear();
    }

    int Any(int below) { return static_cast<int>(chance() % static_cast<unsigned>(below)); }
    template <class T>
    const T& Any(const std::vector<T>& list) {
        return list.at(static_cast<size_t>(Any(static_cast<int>(list.size()))));
    }

    static void BeLucky() {
        GameServer::faults = {};
        engine::Web::The().faults.delay = 0;
        Store::outcome = {StoreOutcome::Buy};
    }
    /// From now on every third answer is lost, say, or the server can't be reached.
    void HaveBadLuck() {
        using enum ServerFaults::Kind;
        BeLucky();
        GameServer::faults = {.kind = Any(std::vector{Lose, Lose, Lose, Drop, Page, Text, Broken}),
                              .count = Any(2) == 0 ? 1 + Any(6) : 1 << 30,
                              .every = 1 + Any(5)};
        if (Any(3) == 0) engine::Web::The().faults.delay = Any(12); // after eight seconds nobody listens any more
        Store::outcome.isLate = Any(4) == 0;
        Store::outcome.isSentTwice = Any(4) == 0;
    }

    /// The program that ran on the other device, or on this one, was killed.
    void Take(const std::string& other, const char* ending = "") {
        device = other;
        engine::SetSaveFolder(home / (device + ending));
        if (!player.empty()) engine::ProtectedPreferences::The().Set("lpid", player);
        engine::SetSaveFolder(home / device);
    }
    std::string AnyDevice() { return Any(2) == 0 ? "phone" : "tablet"; }
    /// Checks that the program's built-in server does nothing twice.
    void Watch(engine::Container& program) {
        server = &program.Get<standin::ServerService>().Server();
        player = program.Get<UserModel>().id_user;
        const std::string address = program.Get<CoreServerSettings>().Address();
        engine::Web::The().AnswerFrom(address, [this, address](const engine::WebRequest& request) {
            const Json before = server->ledger.Get("change");
            const engine::WebReply reply = server->Answer(request.url.substr(address.size()), request.form);
            if (server->ledger.Get("change") != before) NoteDone(request);
            return reply;
        });
    }
    void NoteDone(const engine::WebRequest& request) {
        const Json asked = Json::Parse(request.form.at(0).second);
        if (const Json* id = asked.Find("call_id"))
            EXPECT_TRUE(done.insert(id->Write()).second) << request.url << " was done twice";
    }
    /// Somebody plays on another device, so nothing that is asked here is answered any more.
    void LoseSession() { server->BeginSession(*server->FindAccount(player)); }

    const std::filesystem::path home = engine::SaveFolder();
    std::mt19937 chance{static_cast<unsigned>(GetParam())};
    std::string device, player;
    GameServer* server = nullptr;
    std::set<std::string> done; ///< calls that have changed something
};

// The game

class UnluckyChief : public UnluckyPlayer {
protected:
    UnluckyChief() { Start("phone"); }
    ~UnluckyChief() override { game.reset(); }

    void Start(const std::string& other) {
        game.reset();
        BeLucky();
        if (Any(2) == 0) GameServer::faults = {.kind = ServerFaults::Lose, .count = 1 << 30, .every = 3};
        Take(other);
        TutorialProgressService::CompleteAll();
        game = std::make_unique<PlayedGame>();
        Watch(game->Home());
    }

    void DoSomething() {
        if (game->Get<QuillanUISystem>().IsAnyMenuVisible()) return;
        using Deed = void (UnluckyChief::*)();
        const std::vector<Deed> deeds{&UnluckyChief::BuildForGems, &UnluckyChief::BuildForGems,
                                      &UnluckyChief::BuySomething, &UnluckyChief::OpenPack,
                                      &UnluckyChief::ClaimQuest,   &UnluckyChief::ClaimPrize,
                                      &UnluckyChief::Exchange,     &UnluckyChief::Travel};
        (this->*Any(deeds))();
    }
    /// A level that costs both gems and money, by prices of this test.
    void BuildForGems() {
        std::vector<ZoneQuillanController*> offers = Zones();
        std::erase_if(offers, [](const auto* zone) { return !zone->build.CanLevelUp(); });
        if (offers.empty()) return;
        ZoneQuillanController& zone = *Any(offers);
        const int level = zone.model.level + 1;
        if (!game->Get<GemsService>().SpendGems(Gems(zone, level))) return;
        game->Get<MoneyService>().SpendMoney(Money(level), "test");
        zone.build.LevelUpInstantly();
    }
    void BuySomething() {
        const auto& products = game->Get<QuillanGameStaticModel>().inApps;
        game->Get<ShopService>().Purchase(products.Find(Any(products.Keys()))->sku);
    }
    int PackPrice() const { return game->Get<QuillanGameStaticModel>().spins.Find(pack)->amount; }
    void OpenPack() {
        if (!game->Get<GemsService>().HasEnoughtGems(PackPrice())) return;
        auto& packs = game->Get<CardPacksOpenerService>();
        const bool isOneOwed = !game->Get<GachaSpinSystem>().Unsettled().empty() && !packs.IsWatched();
        packsAsked += isOneOwed ? 0 : 1; // that one comes instead
        packs.OpenCardsPack(pack).Detach();
    }
    void ClaimQuest() {
        const auto& groups = game->Get<QuillanGameStaticModel>().questGroups;
        const std::string id = Any(groups.Keys());
        const std::string quest = groups.Find(id)->quests.at(static_cast<size_t>(Any(3))); // the fourth is an arrest
        game->Get<QuestSystem>().Claim(id, quest).Detach();
    }
    void ClaimPrize() {
        const RotatingEventController* event = game->Get<RotatingEventsService>().CurrentEvent();
        if (!event) return;
        const std::string id = Any(event->model.staticModel.rewardIds);
        if (event->Goals.GetReward(id)->type == "PremiumResearch") return; // it makes packs better
        game->Get<RotatingEventsRewardsService>().ClaimReward(event->UniqueId(), id).Detach();
    }
    void Exchange() {
        const auto& offers = game->Get<QuillanGameStaticModel>().inGames;
        game->Get<InGameSystem>().Purchase(*offers.Find("GEM_FOR_GEM"), "test").Detach();
    }
    void Travel() {
        const int level = game->Get<CitySystem>().CurrentCity()->Level();
        game->Get<TravelService>().TravelToCity(3 - level).Detach();
    }

    /// Looks at whatever opens, and closes it.
    void Pass(double seconds) {
        for (; seconds > 0; seconds -= 0.5) {
            game->Advance(std::min(seconds, 0.5), 0.05);
            if (engine::Scenes::The().IsLoaded("Quillan - Game") && game->Get<QuillanUISystem>().IsAnyMenuVisible())
                game->Get<QuillanUISystem>().HideTopMostMenu();
        }
    }
    bool IsAllSettled() const {
        return server->receipts.Unfinished().empty() && game->Get<GachaSpinSystem>().Unsettled().empty() &&
               game->Get<ISavedGems>().Unpaid().empty();
    }

    // The books

    static int Gems(const ZoneQuillanController& zone, int level) {
        return 1 + (static_cast<int>(zone.model.id.size()) + level) % 5;
    }
    static double Money(int level) { return 10 * level; }
    /// By all that the store was paid for, and all that was claimed.
    int GemsEarned() const {
        const auto& data = game->Get<QuillanGameStaticModel>();
        int gems = 50; // a present
        if (const auto* receipts = server->ledger.Get("receipts").As<Json::Array>())
            for (const Json& receipt : *receipts)
                gems += game->Get<ShopService>().GemsReward(*receipt.Find("product")->As<std::string>());
        for (const auto& [id, group] : data.questGroups)
            for (const std::string& quest : group.quests)
                if (!game->Get<QuestSystem>().GetQuestGroup(id)->Quests().Has(quest))
                    gems += RewardOf(*data.quests.Find(quest), "gems");
        for (const auto* prize : PrizesOf("Gems")) gems += prize->amount;
        return gems;
    }
    std::vector<const RotatingEventRewardStaticModel*> PrizesOf(std::string_view type) const {
        std::vector<const RotatingEventRewardStaticModel*> prizes;
        for (const std::string& id : game->Get<QuillanUserModel>().RotatingEventsClaimedRewards()) {
            const auto& prize = *game->Get<QuillanGameStaticModel>().rotatingEventsRewards.Find(id);
            if (prize.type == type) prizes.push_back(&prize);
        }
        return prizes;
    }
    /// Their cards can't have come from anywhere else.
    int PacksBought() const {
        constexpr int cardsOfAPack = 5;
        int cards = 0;
        for (const auto* prize : PrizesOf("Gacha"))
            for (const auto& [id, won] : game->Get<QuillanGameStaticModel>().spins)
                if (won.gacha == prize->internalId)
                    for (const int ofRarity : won.amount_by_rarity) cards -= ofRarity;
        for (const GachaPrizesModel& card :
             game->Get<QuillanGameDynamicModel>().DrawnSince(Json::Parse(R"({"premiumResearches":{}})")))
            cards += card.value;
        EXPECT_EQ(cards % cardsOfAPack, 0);
        return cards / cardsOfAPack;
    }
    /// Those whose levels only this test raises.
    std::vector<ZoneQuillanController*> Zones() const {
        std::vector<ZoneQuillanController*> zones;
        for (ZoneQuillanController* zone : game->Get<CitySystem>().CurrentCity()->zones.Zones())
            if (!zone->IsDepartment() && zone->model.id.find("SPECIAL") == std::string::npos) zones.push_back(zone);
        return zones;
    }
    template <class Visit>
    void VisitCities(Visit&& visit) {
        for (const int city : {1, 2}) {
            for (int tries = 0; tries < 20 && game->Get<CitySystem>().CurrentCity()->Level() != city; ++tries) {
                game->Get<TravelService>().TravelToCity(city).Detach();
                Pass(1);
                game->WaitUntilPlayed();
            }
            ASSERT_EQ(game->Get<CitySystem>().CurrentCity()->Level(), city);
            visit(city);
        }
    }

    static constexpr const char* pack = "BASIC_GACHA_SPIN";
    const PlannedEvent event{0, 24 * 3600};
    std::unique_ptr<PlayedGame> game;
    int packsAsked = 0;
};

TEST_P(UnluckyChief, HasWhatTheyPaidFor) {
    std::map<std::string, int> before; // levels of zones
    VisitCities([&](int) {
        for (const ZoneQuillanController* zone : Zones()) before[zone->model.id] = zone->model.level;
        game->Get<MoneyService>().AddMoney(1e6, "test");
    });
    for (int deeds = 0; deeds < 60; ++deeds) {
        if (Any(4) == 0) HaveBadLuck();
        const bool isElsewhere = Any(25) == 0;
        if (isElsewhere) LoseSession();
        DoSomething();
        Pass(Any(5) == 0 ? Any(15) : Any(20) * 0.02);
        isElsewhere || Any(6) == 0 ? Start(AnyDevice()) : game->WaitUntilPlayed();
    }
    Start(device);
    BeLucky();
    for (int i = 0; i < 100 && !IsAllSettled(); ++i) Pass(1);
    EXPECT_TRUE(IsAllSettled());
    Start(device);

    EXPECT_LE(PacksBought(), packsAsked);
    int gems = GemsEarned() - PacksBought() * PackPrice();
    VisitCities([&](int city) {
        double money = 0;
        for (const ZoneQuillanController* zone : Zones())
            for (int level = before[zone->model.id] + 1; level <= zone->model.level; ++level) {
                gems -= Gems(*zone, level);
                money += Money(level);
            }
        EXPECT_EQ(-game->Get<MoneyService>().MoneySpentAllTime(), money) << city;
    });
    EXPECT_EQ(game->Get<GemsService>().Gems(), gems);
    EXPECT_EQ(server->FindAccount(player)->player.resources.Find("gems")->Get(), gems) << "and nothing is owed";
}

// The kit

/// They press whatever the page "Services" shows.
class UnluckyDeveloper : public UnluckyPlayer {
protected:
    UnluckyDeveloper() {
        Start("phone");
        engine::Random::The().Seed(static_cast<uint64_t>(GetParam()));
    }

    void Start(const std::string& other) {
        game.reset();
        BeLucky();
        Take(other, "-kit");
        game.emplace();
        Watch(kit::KitGame::Scene());
        kit::GameEditor::instance->PushMenu("Services");
    }
    static bool IsPlaying() { return engine::Scenes::The().Find("Template"); }

    std::optional<kit::KitGame> game;
};

TEST_P(UnluckyDeveloper, SeesWhatTheServerHas) {
    for (int presses = 0; presses < 300; ++presses) {
        if (Any(15) == 0) HaveBadLuck();
        const bool isElsewhere = Any(40) == 0;
        if (isElsewhere) LoseSession();
        IsPlaying() ? kit::KitGame::PressSomething() : kit::KitGame::Advance(10); // it starts over
        if (isElsewhere || Any(40) == 0) Start(AnyDevice());
    }
    BeLucky();
    kit::KitGame::Advance(100);
    if (!IsPlaying()) Start(device);
    EXPECT_EQ(kit::KitGame::Disagreement(), "");
    Start(device);
    kit::KitGame::Advance(20);
    EXPECT_EQ(kit::KitGame::Disagreement(), "");
    EXPECT_TRUE(server->receipts.Unfinished().empty());
}

const auto numbers = testing::Range(Setting("FIRST", 1), Setting("FIRST", 1) + Setting("GAMES", 2));
INSTANTIATE_TEST_SUITE_P(Players, UnluckyChief, numbers, testing::PrintToStringParamName());
INSTANTIATE_TEST_SUITE_P(Players, UnluckyDeveloper, numbers, testing::PrintToStringParamName());

} // namespace
} // namespace game
