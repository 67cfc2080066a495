#include "game/money/currency_statistic.h"

#include <gtest/gtest.h>

#include "game/money/gems.h"

namespace game {
namespace {

struct Gems : engine::Object, ICurrencyPremiumResourceProvider {
    int GetActualAmount() const override { return amount; }
    void Add(int) override {}
    void Spend(int price) override { amount -= price; }
    int amount = 5;
};

class CurrencyTest : public testing::Test {
protected:
    CurrencyTest() {
        container->Bind<StatisticsSystem>().To(statistics);
        container->Bind<ICurrencyStatistic>().To<CurrencyStatistic>();
        container->Bind<ICurrencyPremiumResourceProvider>().To(gems);
        container->Bind<ICurrencyPersistenceService>().To<CurrencyPersistenceService>();
        container->Bind<ICurrencyController>().To<CurrencyController>();
        container->Start();
    }
    CurrencyController& Currency() { return container->Get<CurrencyController>(); }
    StatisticsSystem statistics;
    Gems gems;
    engine::Owned<engine::Container> container = engine::MakeOwned<engine::Container>();
};

TEST_F(CurrencyTest, KeepsTheBalanceAndWhatWasEarned) {
    CurrencyController& currency = Currency();
    currency.AddMoney(200);
    EXPECT_FALSE(currency.SpendMoney(200.01));
    EXPECT_TRUE(currency.SpendMoney(120));
    currency.SetMoney(50);
    EXPECT_EQ(currency.GetMoney(), 50);
    EXPECT_EQ(currency.GetAccumulatedMoney(), 250) << "what is set counts as earned";
    EXPECT_TRUE(currency.SpendMoney(50)) << "all of it";
    currency.SetMoneyPending(7);
    currency.ResetCurrency();
    EXPECT_EQ(currency.GetAccumulatedMoney() + currency.GetMoneyPending(), 0);
    EXPECT_EQ(currency.GetLifeTimeMoney(), 250);
    EXPECT_EQ(statistics.GetDouble("MAX_REACH_MONEY"), 200) << "never less";
    EXPECT_EQ(statistics.GetDouble("CURRENT_MONEY"), 0);
    EXPECT_EQ(statistics.GetDouble("ACUMULATED_MONEY"), 250);
}

TEST_F(CurrencyTest, GemsAreSpentOnlyIfThereAreEnough) {
    CurrencyController& currency = Currency();
    EXPECT_FALSE(currency.SpendPremiumResource(6));
    EXPECT_TRUE(currency.SpendPremiumResource(5));
    EXPECT_EQ(currency.GetPremiumAmount(), 0);
}

TEST(GemsTest, EveryMinuteBegunCostsTwo) {
    const GemsService gems;
    for (const auto [seconds, cost] : {std::pair{0.0, 0}, {0.1, 2}, {60, 2}, {61, 4}, {3600, 120}, {1e30, INT_MAX}})
        EXPECT_EQ(gems.CalculateGemsCost(seconds), cost);
}

} // namespace
} // namespace game
