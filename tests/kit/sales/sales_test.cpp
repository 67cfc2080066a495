#include "kit/sales/sales.h"

#include <gtest/gtest.h>

#include <regex>

#include "engine/base/files.h"
#include "engine/inject/installer.h"
#include "framework/gamedata/game_dynamic_model.h"
#include "framework/server/accounts/user_model.h"
#include "framework/server/error_codes.h"
#include "standin/server_service.h"
#include "standin/store.h"
#include "support/played_game.h"

namespace game::kit {
namespace {

using standin::GameServer;
using standin::ServerFaults;
using standin::StoreOutcome;
using EError = SalesSystem::EError;

class SalesTest : public testing::Test {
protected:
    ~SalesTest() override {
        GameServer::faults = {};
        standin::Store::outcome = {};
    }

    /// The server has this sale for the player, who came from a store.
    void Offer(const std::string& id, const std::string& inApp) {
        standin::Account& account = *game.Get<standin::ServerService>().Server().FindAccount(user.id_user);
        account.player.funnel = 1;
        account.sales.Set(id, {.id = id, .in_app = inApp});
        ASSERT_TRUE(Wait(sales.Refresh()));
    }
    static bool Wait(engine::Flow<bool> flow) {
        const auto wait = [](engine::Flow<bool> flow, bool& answer) -> engine::Flow<> { answer = co_await flow; };
        bool answer = false;
        const auto waiting = wait(std::move(flow), answer);
        for (int i = 0; i < 600 && waiting.IsRunning(); ++i) PlayedGame::Advance(0.1);
        EXPECT_FALSE(waiting.IsRunning());
        return answer;
    }
    int Gems() const { return user.resources.Find("gems")->Get(); }
    /// What analytics heard of sales since they were asked last.
    static std::string Heard() {
        const std::filesystem::path folder = engine::SaveFolder() / "analytics";
        const std::string heard = engine::ReadFile(folder / "game_metrics.txt").value_or("");
        std::filesystem::remove_all(folder);
        const std::regex event(R"re(Sales:[\w:]+|sale with error \w+|cartType":"SALE)re");
        std::string events;
        for (std::sregex_iterator found(heard.begin(), heard.end(), event), end; found != end; ++found)
            events += found->str() + " ";
        return events;
    }

    engine::Owned<engine::Container> Install() const {
        auto container = engine::MakeOwned<engine::Container>(&game.Home());
        for (const char* name : {"DISalesInstaller", "FunnelSystemInstaller"}) engine::Installer::Run(name, *container);
        return container;
    }

    PlayedGame game;
    UserModel& user = game.Get<UserModel>();
    engine::Owned<engine::Container> kit = Install();
    SalesSystem& sales = kit->Get<SalesSystem>();
    SalesWarehouse& warehouse = kit->Get<SalesWarehouse>();
};

TEST_F(SalesTest, WhoeverBuysASaleGetsItOnceAndHasItNoMore) {
    const struct {
        const char* what;
        StoreOutcome::Kind outcome;
        ServerFaults faults;
        EError error;
        bool comesLater;
        const char* told;
    } cases[] = {
        {"bought", StoreOutcome::Buy, {}, EError::NONE, false, "cartType\":\"SALE Sales:STORE:Purchased:GEMS_SALE "},
        {"cancelled",
         StoreOutcome::Cancel,
         {},
         EError::NATIVE_CANCELED,
         false,
         "Sales:Canceled:GEMS_SALE Sales:STORE:Canceled:GEMS_SALE "},
        {"failed", StoreOutcome::Fail, {}, EError::NATIVE_ERROR, false, "sale with error NATIVE_ERROR "},
        {"the answer is lost",
         StoreOutcome::Buy,
         {ServerFaults::Lose, 1, 0, "Sales/Purchase"},
         EError::NONE,
         false,
         "cartType\":\"SALE Sales:STORE:Purchased:GEMS_SALE "},
        {"the server is away",
         StoreOutcome::Buy,
         {ServerFaults::Drop, 1000},
         EError::SERVER_ERROR,
         true,
         "sale with error SERVER_ERROR "},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        Offer("GEMS_SALE", "GEMS_02");
        const int before = Gems();
        Heard();
        standin::Store::outcome = {c.outcome};
        GameServer::faults = c.faults;
        const bool isBought = c.error == EError::NONE;
        auto purchase = sales.Purchase("GEMS_SALE");
        sales.Purchase("GEMS_SALE").Detach(); // a second tap
        EXPECT_EQ(Wait(std::move(purchase)), isBought);
        EXPECT_EQ(sales.LastOperationError(), c.error);
        EXPECT_EQ(Heard(), c.told);
        EXPECT_EQ(Gems(), before + (isBought ? 280 : 0));
        GameServer::faults = {};
        if (c.comesLater) {
            EXPECT_EQ(sales.LastServerErrorCode(), ErrorCodes::ConnectionError);
            game.Advance(20);
            sales.RefreshWarehouses();
            EXPECT_EQ(Gems(), before + 280);
        }
        EXPECT_EQ(warehouse.Find("GEMS_SALE") == nullptr, isBought || c.comesLater);
    }
}

TEST_F(SalesTest, ASaleIsAssignedOnceAndWithoutItsProductItCantBeBought) {
    Heard();
    Offer("LOST_SALE", "NO_SUCH_PRODUCT");
    sales.RefreshWarehouses();
    EXPECT_EQ(Heard(), "Sales:Assigned:LOST_SALE ");
    EXPECT_FALSE(Wait(sales.Purchase("LOST_SALE")));
    EXPECT_EQ(sales.LastOperationError(), EError::NATIVE_ERROR);
    EXPECT_FALSE(Wait(sales.Purchase("NOBODY_HAS_THAT")));
    EXPECT_EQ(sales.LastOperationError(), EError::NATIVE_ERROR) << "of the last one that there was";
}

TEST_F(SalesTest, TheFunnelIsNamedByTheSettings) {
    const auto nameOf = [this](int funnel) {
        user.funnel = funnel;
        return kit->Get<FunnelSystem>().FunnelId();
    };
    EXPECT_EQ(nameOf(-1) + "," + nameOf(0) + "," + nameOf(2) + "," + nameOf(3), ",FRIENDS,ADVERT,");
}

} // namespace
} // namespace game::kit
