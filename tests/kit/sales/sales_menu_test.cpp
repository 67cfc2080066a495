#include <gmock/gmock.h>

#include "engine/base/log.h"
#include "framework/start/restart_manager.h"
#include "kit/demo/example_menus.h"
#include "kit/demo/example_sales_menu.h"
#include "standin/store.h"
#include "support/kit_game.h"

namespace game::kit {
namespace {

using standin::StoreOutcome;
using testing::ElementsAre;

/// The sales of the kit's player, paid at the store's stand-in.
class SalesMenuTest : public testing::Test {
protected:
    ~SalesMenuTest() override { standin::Store::outcome = {}; }

    void Show() {
        menus.ShowSalesMenu();
        KitGame::Advance(1);
    }
    void Close() {
        menus.HideTopMostMenu();
        KitGame::Advance(1);
    }
    const std::vector<engine::Owned<engine::SceneObject>>& Buttons() const {
        return KitGame::SceneObject().Find("SalesContainer")->Children();
    }
    /// With a star where nothing can be bought any more.
    std::vector<std::string> Shown() const {
        std::vector<std::string> ids;
        for (const auto& button : Buttons())
            if (button->IsActive())
                ids.push_back(button->GetBelow<engine::Label>()->Text() +
                              (button->Get<engine::Button>()->interactable ? "" : "*"));
        return ids;
    }
    void Press(size_t index, StoreOutcome outcome) {
        standin::Store::outcome = outcome;
        Buttons()[index]->Get<engine::Button>()->clicked.Raise();
        KitGame::Advance(3);
    }

    KitGame game;
    ExampleUISystem& menus = *KitGame::SceneObject().GetBelow<ExampleUISystem>();
};

TEST_F(SalesMenuTest, ABoughtSaleIsGoneWhenTheMenuIsOpenedAgain) {
    Show();
    EXPECT_THAT(Shown(), ElementsAre("SALE_WELCOME", "SALE_GEMS", "SALE_NIGHT", "SALE_LOST"));
    Press(0, {StoreOutcome::Buy});
    EXPECT_THAT(Shown(), ElementsAre("SALE_WELCOME*", "SALE_GEMS", "SALE_NIGHT", "SALE_LOST", "SALE_GEMS", "SALE_NIGHT",
                                     "SALE_LOST"));
    Close();
    Show();
    EXPECT_THAT(Shown(), ElementsAre("SALE_GEMS", "SALE_NIGHT", "SALE_LOST"));
}

TEST_F(SalesMenuTest, NobodyFailsWhoTapsAgainWhileASaleIsPaid) {
    Show();
    Press(0, {StoreOutcome::Buy, true});
    for (const size_t index : {0, 1}) Press(index, {StoreOutcome::Buy, true});
    EXPECT_THAT(Shown(), ElementsAre("SALE_WELCOME", "SALE_GEMS", "SALE_NIGHT", "SALE_LOST"));
    KitGame::Advance(30);
    EXPECT_EQ(Shown()[0], "SALE_WELCOME*");
    EXPECT_EQ(Shown()[1], "SALE_GEMS");
}

TEST_F(SalesMenuTest, WhatWasPaidComesByItselfHoweverTheSceneWasLeft) {
    const auto has = [this](std::string_view sale) {
        return game.app->Project().Get<GameDynamicModel>().sales.Has(sale);
    };
    Show();
    Press(0, {StoreOutcome::Buy, true});
    game.app->Project().Get<RestartManager>().Restart();
    KitGame::Advance(15);
    EXPECT_FALSE(has("SALE_WELCOME"));
}

TEST_F(SalesMenuTest, APurchaseMarksNoOtherSaleThatHasItsButtonByThen) {
    Show();
    Press(0, {StoreOutcome::Fail, true});
    auto& sales = KitGame::Scene().Get<SalesWarehouse>();
    sales.Unregister("SALE_WELCOME");
    sales.Register("ANOTHER", engine::MakeOwned<Sale>(SaleDynamicModel{.id = "ANOTHER"})); // so that all are in use
    Close();
    Show();
    KitGame::Advance(100);
    EXPECT_EQ(Shown().size(), 8) << "the purchase is over";
    for (const std::string& id : Shown()) EXPECT_NE(id.back(), '*') << id;
}

TEST_F(SalesMenuTest, AGameThatStartsAnewForgetsWhatItAskedAtTheStore) {
    Show();
    Press(0, {StoreOutcome::Ask});
    std::string errors;
    const auto before = engine::log::Listen([&errors](engine::LogLevel level, std::string_view text) {
        if (level == engine::LogLevel::Error) errors += text;
    });
    game.app->Project().Get<RestartManager>().Restart();
    KitGame::Advance(5);
    engine::log::Listen(before);
    EXPECT_EQ(errors, "");
}

} // namespace
} // namespace game::kit
