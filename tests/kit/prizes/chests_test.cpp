#include "kit/prizes/chests.h"

#include <gmock/gmock.h>

#include "framework/server/accounts/user_model.h"
#include "framework/server/error_codes.h"
#include "framework/server/server_time.h"
#include "support/kit_game.h"

namespace game::kit {
namespace {

using namespace std::chrono_literals;

TEST(ChestOperationTest, WantsTheRightStateAndTime) {
    const engine::DateTime start(1000s), finish(2000s);
    const ChestDynamicModel closed{.startOpenTime = start, .finishOpenTime = finish},
        opening{.isOpening = true, .startOpenTime = start, .finishOpenTime = finish};
    using namespace ChestOperations;
    const struct {
        const ChestOperation& operation;
        const ChestDynamicModel* chest;
        engine::DateTime now;
        int code;
    } cases[] = {
        {StartOpen, nullptr, start, ErrorCodes::ChestsInvalidInstanceId},
        {StartOpen, &closed, start, ErrorCodes::ChestsNone},
        {StartOpen, &opening, start, ErrorCodes::ChestsInvalidState},
        {OpenInstantly, &opening, start, ErrorCodes::ChestsInvalidState},
        {FinishOpen, &closed, start, ErrorCodes::ChestsInvalidState},
        {FinishOpen, &opening, finish - 1s, ErrorCodes::ChestsInvalidTime},
        {FinishOpen, &opening, finish, ErrorCodes::ChestsNone},
        {FinishOpenFree, &opening, finish - 1s, ErrorCodes::ChestsInvalidTime},
        {FinishOpenInstantly, &opening, start - 1s, ErrorCodes::ChestsInvalidTime},
        {FinishOpenInstantly, &opening, start, ErrorCodes::ChestsNone},
        {FinishOpenInstantly, &opening, finish, ErrorCodes::ChestsInvalidTime},
    };
    for (const auto& [operation, chest, now, code] : cases)
        EXPECT_EQ(operation.Check(chest, now), code) << operation.call.command << " " << now.time_since_epoch().count();
}

/// The real game and its server, with the chests of data/kit/server/player.json: CH1 takes a minute, CH3 ten, CH4 two
/// hours; CH2 is free.
class ChestsTest : public testing::Test {
protected:
    /// What came of it: an error code, or how many prizes there were, or 0 for a chest that opens now.
    template <class Operation, class... Args>
    int Do(Operation operation, Args... args) {
        std::optional<int> answer;
        const auto onError = [&](int code) { answer = code; };
        if constexpr (std::is_same_v<Operation, decltype(&ChestSystem::StartOpen)>)
            (chests.*operation)(args..., [&] { answer = 0; }, onError);
        else
            (chests.*operation)(
                args..., [&](const auto& prizes) { answer = static_cast<int>(prizes.size()); }, onError);
        for (int i = 0; i < 20 && !answer; ++i) KitGame::Advance(0.1);
        return answer.value_or(-1);
    }
    int Gems() { return *game.app->Project().Get<UserModel>().resources.Find("gems"); }

    KitGame game;
    ChestSystem& chests = KitGame::Scene().Get<ChestSystem>();
    GameDynamicModel& data = game.app->Project().Get<GameDynamicModel>();
    IWarehouse<ChestModel>& warehouse = KitGame::Scene().Get<IWarehouse<ChestModel>>();
};

TEST_F(ChestsTest, OpenInTimeOrForGems) {
    EXPECT_EQ(Do(&ChestSystem::FinishOpen, "CH9", "0"), ErrorCodes::ChestsInvalidInstanceId);
    EXPECT_EQ(Do(&ChestSystem::FinishOpen, "CH1", "0"), ErrorCodes::ChestsInvalidState);
    EXPECT_EQ(Do(&ChestSystem::StartOpen, "CH1"), 0);
    EXPECT_EQ(Do(&ChestSystem::StartOpen, "CH1"), ErrorCodes::ChestsInvalidState);
    EXPECT_EQ(Do(&ChestSystem::FinishOpen, "CH1", "0"), ErrorCodes::ChestsInvalidTime);
    engine::Clock::The().Pass(60);
    EXPECT_EQ(Do(&ChestSystem::FinishOpenInstantly, "CH1", "0"), ErrorCodes::ChestsInvalidTime);
    EXPECT_EQ(Do(&ChestSystem::FinishOpen, "CH1", "0"), 1);
    EXPECT_EQ(Gems(), 10);
    EXPECT_FALSE(warehouse.Find("CH1") || data.GetPlayerChest("0"));

    // Two hours cost 20 gems. The record of a closed chest says nothing of that, so only the server refuses.
    EXPECT_EQ(Do(&ChestSystem::OpenInstantly, "CH4", "2"), ErrorCodes::ResultCallError);
    EXPECT_EQ(Do(&ChestSystem::StartOpen, "CH4"), 0);
    EXPECT_EQ(Do(&ChestSystem::FinishOpenInstantly, "CH4", "2"), ErrorCodes::ChestsNotEnoughResources);
    engine::Clock::The().Pass(7200 - 60);
    EXPECT_GT(Do(&ChestSystem::FinishOpenInstantly, "CH4", "2"), 0);
    EXPECT_FALSE(warehouse.Find("CH4") || data.GetPlayerChest("2"));
}

TEST_F(ChestsTest, AreFreeIfTheyAreAmongTheFreeOnes) {
    EXPECT_EQ(Do(&ChestSystem::FinishOpenFree, "CH3"), ErrorCodes::ChestsInvalidState);
    EXPECT_EQ(Do(&ChestSystem::FinishOpenFree, "CH2"), 1);
    EXPECT_FALSE(warehouse.Find("CH2") || data.GetFreeChest("CH2"));
    EXPECT_EQ(Gems(), 10);
}

TEST_F(ChestsTest, CostWhatTheirTimeIsWorth) {
    EXPECT_EQ(chests.GetOpenInstantlyPriceResource(), "gems");
    const struct {
        engine::TimeSpan left;
        int gems;
    } cases[] = {{3600s, 10}, {60s, 1}, {60900ms, 1}, {61s, 2}, {0s, 0}, {-500ms, 0}};
    for (const auto& [left, gems] : cases) EXPECT_EQ(chests.GetOpenInstantlyPriceQuantity(left), gems) << left.count();
    engine::TimeSpan left{};
    EXPECT_EQ(chests.GetOpenInstantlyPriceQuantity(*warehouse.Find("CH3"), left), 3);
    EXPECT_EQ(left, 600s);
}

} // namespace
} // namespace game::kit
