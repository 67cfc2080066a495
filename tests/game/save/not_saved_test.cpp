#include <gtest/gtest.h>

#include "framework/server/accounts/user_model.h"
#include "game/money/money_service.h"
#include "game/shop/shop_service.h"
#include "standin/store.h"
#include "support/full_disk.h"
#include "support/played_game.h"

namespace game {
namespace {

TEST(NotSavedTest, AFullDiskIsToldOnceAndCostsNothingWhenThereIsRoomAgain) {
    auto game = std::make_unique<PlayedGame>();
    const auto top = [&] {
        const Menu* menu = game->Get<UISystem>().TopMostMenu();
        return menu ? menu->Host().Name() : "";
    };
    {
        const FullDisk full;
        game->Advance(20);
        EXPECT_EQ(top(), "SimplePopup");
        game->Get<UISystem>().HideTopMostMenu();
        game->Advance(40);
        EXPECT_EQ(top(), "");
    }
    game->Get<MoneyService>().AddMoney(12345, "test");
    game->Advance(16);
    const double money = game->Get<MoneyService>().Money();
    game.reset();
    game = std::make_unique<PlayedGame>();
    EXPECT_GE(game->Get<MoneyService>().Money(), money);
}

TEST(NotSavedTest, WhoeverMakesRoomWhileTheGameIsMinimisedCanCloseIt) {
    auto game = std::make_unique<PlayedGame>();
    {
        const FullDisk full;
        game->Get<MoneyService>().AddMoney(12345, "test");
        engine::AppEvents::The().paused.Raise(true);
    }
    const double money = game->Get<MoneyService>().Money();
    engine::AppEvents::The().quitting.Raise();
    game.reset();
    game = std::make_unique<PlayedGame>();
    EXPECT_GE(game->Get<MoneyService>().Money(), money);
}

TEST(NotSavedTest, WhoeverBeganOnAFullDiskCanBuyOnceThereIsRoom) {
    std::unique_ptr<PlayedGame> game;
    {
        const FullDisk full;
        game = std::make_unique<PlayedGame>();
        game->Advance(200); // the server is sent a copy, and can't keep it either
    }
    const auto gems = [&game] { return game->Get<UserModel>().resources.Find("gems")->Get(); };
    const int before = gems();
    standin::Store::outcome = {standin::StoreOutcome::Buy};
    game->Get<ShopService>().Purchase("quillan_gems_01");
    game->Advance(10);
    standin::Store::outcome = {};
    EXPECT_EQ(gems(), before + 100);
    game.reset();
    game = std::make_unique<PlayedGame>();
    EXPECT_EQ(gems(), before + 100);
}

} // namespace
} // namespace game
