#include "game/cards/card_packs.h"

#include <gtest/gtest.h>

#include "engine/base/random.h"
#include "engine/canvas/label.h"
#include "engine/input/pointer.h"
#include "engine/text/localization.h"
#include "engine/web/web.h"
#include "framework/server/accounts/user_model.h"
#include "framework/server/calls/call_factory.h"
#include "framework/server/calls/catalogue.h"
#include "framework/server/calls/payments.h"
#include "framework/ui/menu/popups.h"
#include "game/cards/cards_system.h"
#include "game/cards/pack_opening_menu.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/money/gems.h"
#include "game/shop/shop_menu.h"
#include "standin/server_service.h"
#include "support/played_game.h"

namespace game {
namespace {

TEST(CardLevelUpTest, CountsFromWhereTheCardWasBeforeThePack) {
    const struct {
        int level, fragments, gained;                 // after the pack
        int initialLevel, initialFragments, required; // before it
        bool isNew;
    } table[] = {
        {2, 3, 5, 1, 2, 4, false},   // a level further
        {0, 3, 3, 0, 0, 10, true},   // the first ones
        {1, 3, 2, 1, 1, 4, false},   // within a level
        {1, 2, 2, 0, 10, 10, false}, // exactly all of a level: it begins with a full bar
        {2, 0, 14, 0, 0, 10, true},  // two levels at once
        {9, 1, 3, 8, 4, 6, false},   // more levels than the game data knows
        {3, 1, 1, 3, 0, 6, false},   // finished long ago
    };
    const CardStaticModel kind{.id = "bell", .fragmentsToLevelUp = {10, 4, 6}};
    for (const auto& [level, fragments, gained, initialLevel, initialFragments, required, isNew] : table) {
        SCOPED_TRACE(testing::Message() << "level " << level << " with " << fragments << " after " << gained);
        const CardLevelUpData data(kind, level, fragments, gained);
        EXPECT_EQ(data.InitialLevel, initialLevel);
        EXPECT_EQ(data.InitialFragments, initialFragments);
        EXPECT_EQ(data.Required(data.InitialLevel), required);
        EXPECT_EQ(data.IsNew(), isNew);
        EXPECT_EQ(data.WasFinished(), initialLevel >= 3);
    }
}

/// Adds up the fragments in packs of the live event.
engine::Flow<> Draw(GachaSpinSystem& spins, int packs, int& sum) {
    while (packs-- > 0) {
        const auto answer = co_await spins.LaunchSpin("EVENT_GACHA_SPIN");
        for (const GachaPrizesModel& prize : answer.prizes) sum += prize.value;
    }
}

/// A game with gems for many packs.
class CardPacks : public testing::Test {
protected:
    static constexpr char pack[] = "BASIC_GACHA_SPIN";
    static constexpr int price = 40, cardsInPack = 5;

    void SetUp() override {
        const auto receipt = game->Get<standin::ServerService>().Server().receipts.Pay("quillan_gems_05");
        game->Get<CallFactory>().Create(CallInApp)->Set("inApp", "GEMS_05").Set("receipt", receipt->id).Call();
        game->Advance(1);
    }
    /// As if the program had been killed. By then the server can be reached again.
    void StartAgain() {
        game.reset();
        standin::GameServer::faults = {};
        game = std::make_unique<PlayedGame>();
    }
    void Buy() const { game->Get<CardPacksOpenerService>().OpenCardsPack(pack).Detach(); }
    /// Plays on with the back key, in a great hurry or none.
    void PressBack(int times) const {
        for (int i = 0; i < times; ++i) {
            game->Advance(engine::Random::The().Float(0.02f, 0.6f), 0.05);
            if (Menu* top = game->Get<UISystem>().TopMostMenu()) top->OnAndroidBackButtonClicked();
        }
    }
    int Gems() const { return game->Get<UserModel>().resources.Find("gems")->Get(); }
    /// All that the player has ever got, also what went into levels.
    int Fragments() const {
        int sum = 0;
        for (const auto& [id, card] : game->Get<CardsSystem>().Cards()) {
            sum += card->Fragments();
            for (int level = 0; level < card->Level(); ++level) sum += card->GetRequiredFragmentsForLevel(level);
        }
        return sum;
    }

    std::unique_ptr<PlayedGame> game = std::make_unique<PlayedGame>();
};

TEST_F(CardPacks, GiveWhatWasPaidForWhateverHappens) {
    using Faults = standin::ServerFaults;
    constexpr Faults::Kind faults[] = {Faults::Lose, Faults::Broken, Faults::Drop, Faults::Lose, Faults::Page};
    constexpr int packs = 40;
    const int gems = Gems();
    for (int i = 0; i < packs; ++i) {
        standin::GameServer::faults = {faults[i % std::size(faults)], i % 12, 0, i % 2 ? "Spin/Launch" : ""};
        Buy();
        PressBack(i % 7);
        if (i % 3 == 0) StartAgain();
        standin::GameServer::faults = {};
        PressBack(40);
    }
    for (int i = 0; i < 20 && !game->Get<GachaSpinSystem>().Unsettled().empty(); ++i) PressBack(40);
    EXPECT_TRUE(game->Get<GachaSpinSystem>().Unsettled().empty());
    const int paid = (gems - Gems()) / price;
    EXPECT_EQ(Fragments(), paid * cardsInPack);
    EXPECT_GT(paid, packs / 2);
    EXPECT_LE(paid, packs);
}

TEST_F(CardPacks, AreTakenFromTheGemsOnceWhileTheirAnswerIsLost) {
    standin::GameServer::faults = {standin::ServerFaults::Lose, 1000, 0, "Spin/Launch"};
    Buy();
    game->Advance(12);
    auto& gems = game->Get<GemsService>();
    const int left = gems.Gems();
    gems.SpendGems(2);
    game->Advance(1);
    standin::GameServer::faults = {};
    EXPECT_EQ(gems.Gems(), left - 2);
    EXPECT_EQ(gems.Gems(), Gems());
}

TEST_F(CardPacks, KeepTheirPriceUntilTheServerHasHeardOfThem) {
    auto& gems = game->Get<GemsService>();
    gems.SpendGems(gems.Gems() - price - 20);
    game->Advance(3);
    standin::GameServer::faults = {standin::ServerFaults::Drop, 1000, 0, "Spin/Launch"};
    Buy();
    game->Advance(12);
    EXPECT_TRUE(gems.SpendGems(2)); // its answer brings a newer record
    game->Advance(1);
    standin::GameServer::faults = {};
    EXPECT_FALSE(gems.SpendGems(price)) << "the player has read that the pack is paid";
}

TEST_F(CardPacks, ThatAreRefusedAfterAllAreCalledOff) {
    standin::GameServer::faults = {standin::ServerFaults::Drop, 1000, 0, "Spin/Launch"};
    Buy();
    game->Advance(12);
    PressBack(1);
    standin::GameServer::faults = {standin::ServerFaults::Refuse, 1, ErrorCodes::SpinNotActive, "Spin/Launch"};
    for (int i = 0; i < 12; ++i) {
        engine::Pointers::The().tapped.Raise(true);
        game->Advance(1);
        ASSERT_FALSE(game->Get<UISystem>().TopMostMenu()) << "it would take the next tap";
    }
    game->Advance(2);
    const Menu* told = game->Get<UISystem>().TopMostMenu();
    ASSERT_TRUE(told);
    EXPECT_EQ(told->Host().AllBelow<engine::Label>().front()->Text(), engine::Text("UI_PURCHASE_ERROR_TITLE"));
}

TEST_F(CardPacks, ThatWereSeenAreNotShownAgainAfterAKill) {
    Buy();
    const auto& cards = game->Get<CardsPackOpeningMenu>();
    for (int i = 0; i < 20 && !cards.IsVisible(); ++i) game->Advance(0.1);
    ASSERT_TRUE(cards.IsVisible());
    while (cards.IsVisible()) PressBack(1);
    game->Advance(0.5);
    StartAgain();
    EXPECT_TRUE(game->Get<GachaSpinSystem>().Unsettled().empty());
}

TEST_F(CardPacks, ThatComeLateAreShownToWhoeverBuysMeanwhile) {
    auto& delay = engine::Web::The().faults.delay;
    const struct {
        std::string next;
        int price;
    } table[] = {{"ADVANCED_GACHA_SPIN", 120}, {pack, 0}}; // the same again is the one that is paid
    for (const auto& [next, nextPrice] : table) {
        SCOPED_TRACE(next);
        const int gems = Gems();
        standin::GameServer::faults = {standin::ServerFaults::Page, 1000};
        Buy();
        game->Advance(12);
        PressBack(5);
        ASSERT_FALSE(game->Get<GachaSpinSystem>().Unsettled().empty());
        standin::GameServer::faults = {};
        delay = 12;
        game->Advance(11); // it is asked for again
        delay = 0;
        game->Get<ShopMenuController>().ShowCardsShop().Detach();
        game->Advance(0.5);
        game->Get<CardPacksOpenerService>().OpenCardsPack(next).Detach();
        game->Advance(15);
        EXPECT_TRUE(game->Get<CardsPackOpeningMenu>().IsVisible());
        EXPECT_EQ(game->Get<CardsPackOpeningMenuController>().Result().cardPackId, pack);
        PressBack(150);
        EXPECT_EQ(gems - Gems(), price + nextPrice);
    }
}

TEST_F(CardPacks, AreNotAwaitedForWhatADamagedSaveSays) {
    const engine::Json pack = engine::Json::Object{{"spin", "BASIC_GACHA_SPIN"}}, none = engine::Json::Object();
    const std::string command(CallSpinLaunch.command);
    auto& payments = game->Get<Payments>();
    payments.Stop();
    payments.Remember({{.command = command},
                       {.command = command, .parameters = pack},
                       {.command = command, .parameters = none, .isDone = true},
                       {.command = command, .parameters = pack, .isDone = true}});
    EXPECT_EQ(game->Get<GachaSpinSystem>().Unsettled(), std::vector<std::string>{"BASIC_GACHA_SPIN"});
}

TEST_F(CardPacks, HoldSomeFragmentsTwiceForWhoeverHasTheMasterKey) {
    constexpr int cards = 8, packs = 23;
    int sum = 0;
    Draw(game->Get<GachaSpinSystem>(), 1, sum).Detach();
    game->Advance(1);
    EXPECT_EQ(sum, cards) << "one of them is the key";
    sum = 0;
    Draw(game->Get<GachaSpinSystem>(), packs, sum).Detach();
    game->Advance(packs);
    EXPECT_GT(sum, cards * packs);
    EXPECT_LT(sum, cards * packs * 1.2);
}

TEST_F(CardPacks, ShowEachCardOnceAndSayWhyThereIsNone) {
    const auto& menu = game->Get<CardsPackOpeningMenu>();
    Buy();
    game->Advance(2);
    ASSERT_TRUE(menu.IsVisible());
    int sum = 0;
    for (const auto& [card, fragments] : game->Get<CardsPackOpeningMenuController>().Result().cards) {
        EXPECT_GT(fragments, 0);
        sum += fragments;
    }
    EXPECT_EQ(sum, cardsInPack);
    PressBack(60);
    EXPECT_FALSE(menu.IsVisible());

    game->Get<QuillanGameStaticModel>().spins.Find(pack)->active = false;
    Buy();
    game->Advance(2);
    EXPECT_FALSE(menu.IsVisible());
    EXPECT_TRUE(game->Get<SimplePopup>().IsVisible());
}

} // namespace
} // namespace game
