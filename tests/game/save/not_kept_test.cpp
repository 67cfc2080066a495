#include <gtest/gtest.h>

#include "game/money/money_service.h"
#include "support/full_disk.h"
#include "support/played_game.h"

namespace game {
namespace {

TEST(NotKeptTest, AFullDiskIsToldOnceAndCostsNothingWhenThereIsRoomAgain) {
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

} // namespace
} // namespace game
