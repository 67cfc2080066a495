#include "game/shop/shop_service.h"

#include <gtest/gtest.h>

#include <regex>

#include "engine/base/files.h"
#include "engine/preferences.h"
#include "framework/server/accounts/user_model.h"
#include "framework/server/calls/call_factory.h"
#include "framework/server/calls/catalogue.h"
#include "framework/ui/menu/popups.h"
#include "game/city/city_system.h"
#include "game/city/travel.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/hud/counters.h"
#include "game/lessons/tutorial_progress.h"
#include "game/money/gems.h"
#include "game/shop/in_games.h"
#include "game/shop/shop_availability.h"
#include "game/shop/shop_menu.h"
#include "game/special_workers/special_workers_system.h"
#include "standin/server_service.h"
#include "standin/store.h"
#include "support/played_game.h"

namespace game {
namespace {

using standin::ServerFaults;
using standin::StoreOutcome;

class ShopTest : public testing::Test {
protected:
    ~ShopTest() override {
        standin::GameServer::faults = {};
        standin::Store::outcome = {};
    }

    /// As if the program had been killed.
    void StartAgain() {
        game.reset();
        game = std::make_unique<PlayedGame>();
    }
    int Gems() const { return game->Get<UserModel>().resources.Find("gems")->Get(); }
    standin::Receipts& Receipts() const { return game->Get<standin::ServerService>().Server().receipts; }
    bool Owns(std::string_view id) const {
        for (const SpecialWorkerModel& worker : game->Get<SpecialWorkersSystem>().SpecialWorkers())
            if (worker.staticModel.id == id) return worker.isUnlocked;
        return false;
    }
    /// What analytics heard, as far as it fits one of the two groups.
    static std::string Heard(const char* what) {
        const std::string heard = engine::ReadFile(engine::SaveFolder() / "analytics/game_metrics.txt").value_or("");
        const std::regex event(what);
        std::string events;
        for (std::sregex_iterator found(heard.begin(), heard.end(), event), end; found != end; ++found)
            events += (*found)[1].str() + (*found)[2].str() + " ";
        return events;
    }

    std::unique_ptr<PlayedGame> game = std::make_unique<PlayedGame>();
};

TEST_F(ShopTest, WhatIsPaidComesOnceAndNothingElse) {
    const struct {
        const char* what;
        StoreOutcome outcome;
        ServerFaults faults = {};
        bool isKilled = false; ///< after a moment
        bool isPaid = true;
    } cases[] = {
        {"bought", {StoreOutcome::Buy}},
        {"cancelled", {StoreOutcome::Cancel}, {}, false, false},
        {"declined", {StoreOutcome::Decline}, {}, false, false},
        {"failed", {StoreOutcome::Fail}, {}, false, false},
        {"failed, as the game hears late", {StoreOutcome::Fail, true}, {}, false, false},
        {"the store tells it twice", {.kind = StoreOutcome::Buy, .isSentTwice = true}},
        {"the store tells it late", {StoreOutcome::Buy, true}},
        {"the game is killed before it hears of it", {StoreOutcome::Buy, true}, {}, true},
        {"the server's answer is lost", {StoreOutcome::Buy}, {ServerFaults::Lose, 1, 0, "Buy/InApp"}},
        {"no answer comes", {StoreOutcome::Buy}, {ServerFaults::Lose, 50}},
        {"no answer comes, and the game is killed", {StoreOutcome::Buy}, {ServerFaults::Lose, 50}, true},
        {"the server is away", {StoreOutcome::Buy}, {ServerFaults::Drop, 50}},
        {"the server is away, and the game is killed", {StoreOutcome::Buy}, {ServerFaults::Drop, 50}, true},
    };
    int gems = Gems();
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        const int reward = game->Get<ShopService>().GemsReward("quillan_gems_02");
        ASSERT_GT(reward, 0);
        standin::Store::outcome = c.outcome;
        standin::GameServer::faults = c.faults;
        game->Get<ShopService>().Purchase("quillan_gems_02");
        game->Get<ShopService>().Purchase("quillan_gems_02"); // a second tap
        game->Advance(c.isKilled ? 3 : 30);
        standin::GameServer::faults = {};
        if (c.isKilled) StartAgain();
        game->Advance(60);
        if (c.isPaid) gems += reward;
        EXPECT_EQ(Gems(), gems);
        EXPECT_EQ(game->Get<GemsService>().Gems(), gems);
        EXPECT_TRUE(Receipts().Unfinished().empty());
        EXPECT_FALSE(game->Get<LoadingPopup>().IsVisible());
        for (int i = 0; i < 3; ++i) { // whatever the player reads by now
            game->Get<UISystem>().HideTopMostMenu();
            game->Advance(1);
        }
    }
    EXPECT_EQ(Heard(R"re(receipt\\":\\"(\w+))re"), "") << "whoever shows one first is given what was paid";
}

TEST_F(ShopTest, WhoeverBuysAgainWhatHasYetToComePaysOnce) {
    const int gems = Gems() + game->Get<ShopService>().GemsReward("quillan_gems_02");
    standin::Store::outcome = {StoreOutcome::Buy};
    standin::GameServer::faults = {ServerFaults::Drop, 1000};
    for (int i = 0; i < 2; ++i) {
        game->Get<ShopService>().Purchase("quillan_gems_02");
        game->Advance(20);
        ASSERT_TRUE(game->Get<SupportPopup>().IsVisible());
        game->Get<UISystem>().HideTopMostMenu();
        game->Advance(1);
    }
    standin::GameServer::faults = {};
    game->Advance(20);
    EXPECT_EQ(Gems(), gems);
}

TEST_F(ShopTest, GemsAreSpentOnceAlsoIfNobodyHearsThatTheyArePaid) {
    const int left = Gems() - 10;
    standin::GameServer::faults = {ServerFaults::Lose, 3, 0, "User/UsePremium"};
    game->Get<GemsService>().SpendGems(10);
    game->Advance(5);
    game->Get<CallFactory>().Create(CallQuestsRefresh)->Call(); // tells what the player has
    game->Advance(5);
    EXPECT_EQ(game->Get<GemsService>().Gems(), left);
    EXPECT_EQ(Gems(), left);
    EXPECT_TRUE(game->Get<GemsService>().SpendGems(left)) << "to the last one";
}

TEST_F(ShopTest, TheHudShowsAllGemsThatAreLeftAfterAKill) {
    game->Get<GemsService>().SpendGems(10);
    game->Advance(1); // the server is paid, and no saved game knows it
    engine::Web::The().faults.delay = 1;
    StartAgain();
    game->Get<GemsService>().SpendGems(10); // before it can say so
    game->Advance(5);
    engine::Web::The().faults.delay = 0;
    EXPECT_EQ(engine::Scenes::The().Root().GetBelow<GemsWidget>()->Amount(), Gems());
}

TEST_F(ShopTest, WhoWasHiredStandsInTheStationAtOnceAndIsPaidOnce) {
    standin::Store::outcome = {StoreOutcome::Buy};
    game->Get<ShopService>().Purchase("quillan_money_50");
    game->Advance(5);
    EXPECT_TRUE(Owns("MONEY_50"));
    game->Get<ShopService>().Purchase("quillan_money_50");
    game->Advance(5);
    EXPECT_TRUE(game->Get<SupportPopup>().IsVisible()) << "nobody is sold twice";
    StartAgain();
    EXPECT_TRUE(Owns("MONEY_50"));

    const auto& availability = game->Get<ShopAvailability>();
    EXPECT_FALSE(availability.IsAvailable("quillan_money_50"));
    EXPECT_TRUE(availability.IsAvailable("quillan_starter_pack")) << "there is somebody new in it";
    game->Get<ShopMenuController>().ShowSection("Packs").Detach();
    game->Advance(1);
    const engine::SceneObject& shop = game->Get<ShopMenu>().Host();
    EXPECT_TRUE(shop.Find("StarterPack/Faces/MONEY_50/Hired")) << "who isn't new has a tick";
    EXPECT_FALSE(shop.Find("StarterPack/Faces/OFFLINE_01/Hired"));
    EXPECT_FALSE(shop.Find("StarterPack/Contents/Income")) << "what they bring is there already";
    EXPECT_EQ(shop.Find("AllIEverWanted/Contents/Income/Value")->Need<engine::Label>().Text(), "+100%");
    game->Get<SpecialWorkersSystem>().Hire("OFFLINE_01");
    EXPECT_FALSE(availability.IsAvailable("quillan_starter_pack"));
    game->Get<SpecialWorkersSystem>().Hire("OFFLINE_03");
    EXPECT_TRUE(availability.IsAvailable("quillan_corporate_pack"));
    game->Get<SpecialWorkersSystem>().Hire("OFFLINE_07");
    EXPECT_FALSE(availability.IsAvailable("quillan_corporate_pack"));
    EXPECT_TRUE(availability.IsAvailable("quillan_all_i_ever_wanted"));
    EXPECT_FALSE(availability.IsAvailable("quillan_no_ads")) << "nobody has seen an advert yet";
}

/// The game data say whom a pack brings; the shop has its own lists of whom it shows, and of when it sells.
TEST_F(ShopTest, PacksAreOfThoseWhomTheyBring) {
    auto& staff = game->Get<SpecialWorkersSystem>();
    const auto& shop = game->Get<ShopMenu>().Host();
    for (const auto& [pack, product] : game->Get<QuillanGameStaticModel>().inApps) {
        if (product.code != "PACK") continue;
        const std::string& sku = product.sku;
        std::string name; // STARTER_PACK is sold by StarterPack
        for (size_t i = 0; i < pack.size(); ++i)
            if (pack[i] != '_')
                name += i == 0 || pack[i - 1] == '_' ? pack[i] : static_cast<char>(std::tolower(pack[i]));
        const auto* faces =
            shop.Find("Packs", engine::Include::Inactive)->Find(name + "/Faces", engine::Include::Inactive);
        ASSERT_TRUE(faces) << name << " isn't in the shop";
        std::vector<std::string> brought;
        for (const SpecialWorkerModel& worker : staff.SpecialWorkers()) {
            const std::string& id = worker.staticModel.id;
            const bool isBrought = std::ranges::count(worker.staticModel.unlockedByInApps, sku) > 0;
            if (isBrought) brought.push_back(id);
            const bool isShown = faces->Find(id, engine::Include::Inactive);
            EXPECT_EQ(isShown, isBrought) << id << " in " << sku;
        }
        for (const std::string& id : brought) staff.Hire(id);
        EXPECT_NE(game->Get<ShopAvailability>().IsAvailable(sku), !brought.empty()) << "nobody new is in " << sku;
        staff.OnCityLeft();
        staff.Dispose();
        staff.Initialize();
    }
}

TEST_F(ShopTest, AJourneyWaitsForThePurchase) {
    standin::Store::outcome = {StoreOutcome::Buy, true};
    game->Get<ShopService>().Purchase("quillan_money_50");
    game->Advance(3);
    game->Get<TravelService>().TravelToCity(2).Detach();
    game->Advance(10);
    EXPECT_EQ(game->Get<CitySystem>().CurrentCity()->Level(), 1);
    game->Advance(20);
    game->WaitUntilPlayed();
    EXPECT_EQ(game->Get<CitySystem>().CurrentCity()->Level(), 2);
    EXPECT_TRUE(Owns("MONEY_50"));
    EXPECT_EQ(Heard(R"re("event":"(?:InApps:Client:(\w+):\w+|(SHOP:InApp:\w+))")re"),
              "Start Try Success SHOP:InApp:MONEY_50 ");
    EXPECT_EQ(game->Get<UISystem>().TopMostMenu(), nullptr);
}

TEST_F(ShopTest, WhatWasPaidOnOneDeviceComesOnTheNext) {
    const std::filesystem::path home = engine::SaveFolder();
    game.reset();
    standin::ServerService::folder = home / "server";
    StartAgain();
    const std::string player = game->Get<UserModel>().id_user;
    const int gems = Gems() + game->Get<ShopService>().GemsReward("quillan_starter_pack");
    standin::Store::outcome = {StoreOutcome::Buy};
    standin::GameServer::faults = {ServerFaults::Drop, 1000};
    game->Get<ShopService>().Purchase("quillan_starter_pack");
    game->Advance(20);
    game.reset();

    standin::GameServer::faults = {};
    engine::SetSaveFolder(home / "tablet");
    engine::ProtectedPreferences::The().Set("lpid", player);
    StartAgain();
    game->Advance(15);
    EXPECT_EQ(Gems(), gems);
    EXPECT_TRUE(Owns("MONEY_50"));
    EXPECT_TRUE(Receipts().Unfinished().empty());
    game.reset();
    standin::ServerService::folder.clear();
}

/// Each product is refused in every way, then bought. In the middle of that the player goes on with another device,
/// each time a moment later than the last.
TEST_F(ShopTest, AllProductsAddUpWhateverHappens) {
    const std::filesystem::path home = engine::SaveFolder();
    const std::string player = game->Get<UserModel>().id_user;
    game.reset();
    standin::ServerService::folder = home / "server";
    const auto goOnWith = [&](const char* device) {
        game.reset();
        standin::GameServer::faults = {};
        engine::SetSaveFolder(home / device);
        engine::ProtectedPreferences::The().Set("lpid", player);
        game = std::make_unique<PlayedGame>();
    };
    const auto buy = [this](const std::string& sku, StoreOutcome outcome, double seconds) {
        standin::Store::outcome = outcome;
        game->Get<ShopService>().Purchase(sku);
        game->Advance(seconds);
        game->Get<UISystem>().HideTopMostMenu();
        game->Advance(0.5);
    };
    goOnWith("phone");
    int gems = Gems();
    double moment = 0;
    const auto products = game->Get<QuillanGameStaticModel>().inApps;
    for (const auto& [id, product] : products) {
        SCOPED_TRACE(id);
        for (const auto refusal : {StoreOutcome::Cancel, StoreOutcome::Decline, StoreOutcome::Fail, StoreOutcome::None})
            buy(product.sku, {refusal}, 2);
        ASSERT_EQ(Gems(), gems);
        ASSERT_EQ(Receipts().FindLast(product.sku), nullptr);

        const int number = static_cast<int>(moment * 10);
        const ServerFaults faults[] = {{}, {ServerFaults::Lose, 1, 0, "Buy/InApp"}, {ServerFaults::Drop, 1000}};
        standin::GameServer::faults = faults[number % 3];
        standin::Store::outcome = {StoreOutcome::Buy};
        game->Get<ShopService>().Purchase(product.sku);
        game->Advance(moment += 0.1);
        goOnWith(number % 2 ? "phone" : "tablet");
        game->Advance(12);
        if (!Receipts().FindLast(product.sku)) buy(product.sku, {StoreOutcome::Buy}, 4); // it wasn't paid yet
        gems += game->Get<ShopService>().GemsReward(product.sku);
        ASSERT_EQ(Gems(), gems);
        ASSERT_TRUE(Receipts().Unfinished().empty());
    }
    const auto& account = *game->Get<standin::ServerService>().Server().FindAccount(player);
    EXPECT_EQ(account.receipts.size(), products.Size());
    for (const SpecialWorkerModel& worker : game->Get<SpecialWorkersSystem>().SpecialWorkers())
        EXPECT_EQ(worker.isUnlocked, !worker.staticModel.unlockedByInApps.empty()) << worker.staticModel.id;
    game.reset();
    standin::ServerService::folder.clear();
}

TEST_F(ShopTest, AnalyticsHearOfEachAttempt) {
    const struct {
        StoreOutcome::Kind outcome;
        const char* product;
        const char* told;
    } cases[] = {
        {StoreOutcome::Buy, "quillan_gems_01", "Start Try Success SHOP:InApp:GEMS_01 "},
        {StoreOutcome::Cancel, "quillan_gems_01", "Start Try Canceled "},
        {StoreOutcome::Decline, "quillan_gems_01", "Start Try Canceled "},
        {StoreOutcome::Fail, "quillan_gems_01", "Start Try Try Failed "},
        {StoreOutcome::Buy, "quillan_nothing", ""},
    };
    for (const auto& [outcome, product, told] : cases) {
        std::filesystem::remove_all(engine::SaveFolder() / "analytics");
        standin::Store::outcome = {outcome};
        game->Get<ShopService>().Purchase(product);
        game->Advance(5);
        EXPECT_EQ(Heard(R"re("event":"(?:InApps:Client:(\w+):\w+|(SHOP:InApp:\w+))")re"), told);
        game->Get<UISystem>().HideTopMostMenu();
        game->Advance(1);
    }
}

TEST_F(ShopTest, WhoeverSeesManyVideosIsToldHowToEndThem) {
    const auto isTold = [this](int watched) {
        engine::Preferences::The().SetInt("TOTAL_VIDEOS_WATCHED", watched);
        game->Get<SupportPopupController>().ShowMenu("a popup", "of any kind");
        game->Advance(1);
        game->Get<UISystem>().HideTopMostMenu();
        game->Advance(7);
        const bool isOpen = game->Get<ShopMenu>().IsVisible();
        if (isOpen) game->Get<UISystem>().HideTopMostMenu();
        game->Advance(1);
        return isOpen;
    };
    TutorialProgressService::CompleteAll(); // lessons come first
    std::string told;
    for (const int watched : {5, 9, 10, 10, 12, 15, 15}) told += isTold(watched) ? "yes " : "no ";
    EXPECT_EQ(told, "no no yes no no yes no ");
    game->Get<SpecialWorkersSystem>().Hire("NO_ADS");
    EXPECT_FALSE(isTold(20));
}

TEST_F(ShopTest, ASubscriptionLastsAsLongAsItWasPaid) {
    auto& store = game->Get<NativeInAppSystem>();
    standin::Store::outcome = {StoreOutcome::Buy};
    const auto buy = [&] {
        const int before = static_cast<int>(store.Undelivered().size());
        store.Purchase("quillan_month").Detach();
        game->Advance(1);
        return static_cast<int>(store.Undelivered().size()) > before;
    };
    game->Get<QuillanGameStaticModel>().inApps.Set("MONTH",
                                                   {.id = "MONTH", .code = "SUBSCRIPTION", .sku = "quillan_month"});
    store.Initialize();
    game->Advance(1);
    EXPECT_EQ(store.FindSubscription("quillan_month"), nullptr) << "nobody has paid";
    EXPECT_TRUE(buy());
    const StoreSubscription* subscription = store.FindSubscription("quillan_month");
    ASSERT_TRUE(subscription && subscription->isSubscribed);
    EXPECT_EQ(subscription->expireDate - subscription->purchaseDate, std::chrono::days(30));
    EXPECT_EQ(store.FindSubscription("quillan_gems_01"), nullptr);

    store.Confirm(store.Undelivered().front().id);
    EXPECT_FALSE(buy()) << "it still lasts";
    engine::Clock::The().SetUtc(engine::Clock::The().Utc() + 31 * 24 * 3600);
    store.Initialize();
    game->Advance(1);
    EXPECT_TRUE(store.FindSubscription("quillan_month")->isExpired);
    EXPECT_TRUE(buy());
}

TEST_F(ShopTest, WhatIsPaidInTheGameIsTakenAndGivenByTheServer) {
    auto& shop = game->Get<InGameSystem>();
    const auto& products = game->Get<QuillanGameStaticModel>().inGames;
    const int gems = Gems();
    const struct {
        const char* product;
        PURCHASE_RESULT result;
        const char* told;
    } cases[] = {
        {"GEM_FOR_GEM", PURCHASE_RESULT::SUCCESS, "Editor:InGame:GEM_FOR_GEM sink source "},
        {"THE_MOON", PURCHASE_RESULT::ERROR, ""},
    };
    for (const auto& [product, result, told] : cases) {
        SCOPED_TRACE(product);
        std::filesystem::remove_all(engine::SaveFolder() / "analytics");
        shop.Purchase(*products.Find(product), "Editor").Detach();
        EXPECT_EQ(shop.LastPurchaseResult(), PURCHASE_RESULT::IN_PROCESS);
        shop.Purchase(*products.Find(product), "Editor").Detach(); // a second tap
        game->Advance(3);
        EXPECT_EQ(shop.LastPurchaseResult(), result);
        EXPECT_EQ(Gems(), gems);
        EXPECT_EQ(Heard(R"re("event":"(Editor:\w+:\w+)|"flow":"(\w+)")re"), told);
    }
}

TEST_F(ShopTest, WithoutAStoreNothingIsPaid) {
    standin::Store::outcome = {StoreOutcome::None};
    StartAgain();
    const int gems = Gems();
    game->Get<ShopService>().Purchase("quillan_gems_02");
    game->Advance(5);
    EXPECT_TRUE(game->Get<SupportPopup>().IsVisible());
    EXPECT_EQ(Gems(), gems);
}

} // namespace
} // namespace game
