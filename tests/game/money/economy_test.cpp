#include <gtest/gtest.h>

#include "game/cases/criminal_cases_system.h"
#include "game/city/city_system.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/money/hourly_balance.h"
#include "game/money/income_bonus.h"
#include "game/money/money_service.h"
#include "game/money/resources.h"
#include "game/people/criminal.h"
#include "game/people/people_system.h"
#include "game/quests/statistics.h"
#include "game/save/city_records.h"
#include "game/station/zone_kinds.h"
#include "game/station/zones_system.h"
#include "installed.h"
#include "support/hired_staff.h"
#include "support/played_game.h"

namespace game {
namespace {

/// Everything that earns and costs, without a city, a scene or a HUD.
class EconomyTest : public testing::Test {
protected:
    EconomyTest() {
        container->Bind<ISpecialWorkersSystem>().To(staff);
        data.incomeBonus.Set("INCOME_BONUS", {.id = "INCOME_BONUS", .multiplier = 2, .maxTime = 14400});
        container->Get<IMessageBus>().Subscribe(engine::On<&EconomyTest::OnMoney>(*this));
    }
    void OnMoney(const MoneyBusEvent& event) { told.emplace_back(event.moneyDelta, event.totalMoney); }

    HiredStaff staff;
    std::vector<std::pair<double, double>> told;
    engine::Owned<engine::Container> container =
        Installed({"DIMessageBusInstaller", "GameDataInstaller", "MoneyModuleInstaller", "IncomeBonusModuleInstaller",
                   "ResourcesModuleInstaller", "ZonesGameInstaller"});
    QuillanGameStaticModel& data = container->Get<QuillanGameStaticModel>();
    MoneyService& money = container->Get<MoneyService>();
    IncomeBonusService& bonus = container->Get<IncomeBonusService>();
    MoneyMultiplierService& multiplier = container->Get<MoneyMultiplierService>();
};

TEST_F(EconomyTest, NobodySpendsMoreThanThereIs) {
    money.AddMoney(100, "");
    money.SpendMoney(30, "");
    money.SpendMoney(150, "");
    for (const double nonsense : {-5.0, double{NAN}}) {
        money.AddMoney(nonsense, "");
        money.SpendMoney(nonsense, "");
    }
    money.SpendMoney(0, "");
    EXPECT_EQ(told, (std::vector<std::pair<double, double>>{{100, 100}, {30, 70}, {70, 0}, {0, 0}}));
    const MoneySaveModel saved = money.Save();
    EXPECT_EQ(saved.moneySpentAllTime, -100);
    money.OnCityLeft();
    money.Load({.currentMoney = 8, .moneyGeneratedAllTime = saved.moneyGeneratedAllTime});
    EXPECT_EQ(money.Money(), 8);
    EXPECT_EQ(money.MoneyGeneratedAllTime(), 100);
    EXPECT_EQ(told.back(), std::pair(0.0, 8.0));
}

TEST_F(EconomyTest, StaffThatRaisesTheIncomeTakesThePlaceOfTheBonus) {
    bonus.Initialize();
    EXPECT_EQ(multiplier.CalculateMultiplier(), 1);
    bonus.AddTime(1800);
    EXPECT_EQ(multiplier.Multiplier(), 2) << "shown at once";
    staff.Add("50money", "Money", "50money");
    EXPECT_EQ(multiplier.CalculateMultiplier(), 2) << "nobody earns less for having hired somebody";
    for (const char* kind : {"100money", "money"}) staff.Add(kind, "Money", kind);
    staff.Add("night porter", "Offline", "12hours");
    staff.Add("not hired", "Money", "900money").isUnlocked = false;
    EXPECT_EQ(multiplier.CalculateMultiplier(), 2.5f);
    bonus.Tick(600);
    EXPECT_EQ(bonus.BonusSecondsRemaining(), 1800) << "no time runs out for nothing";
}

TEST_F(EconomyTest, TheBonusRunsOutAndNeverTakesTimeThatWasSaved) {
    bonus.Initialize();
    bonus.LoadRemainingTime(14000);
    bonus.AddTime(1800);
    EXPECT_EQ(bonus.BonusSecondsRemaining(), 14400) << "never more than the maximum";
    bonus.Tick(14399.8f);
    EXPECT_EQ(multiplier.Multiplier(), 2);
    bonus.Tick(0.5f);
    EXPECT_EQ(bonus.BonusSecondsRemaining(), 0);
    EXPECT_EQ(multiplier.Multiplier(), 1);

    bonus.LoadRemainingTime(20000); // from a time with a higher maximum
    bonus.AddTime(1800);
    EXPECT_EQ(bonus.BonusSecondsRemaining(), 20000);
}

TEST_F(EconomyTest, GameDataWithoutABonusLosesNothingThatWasSaved) {
    data.incomeBonus.Clear();
    bonus.Initialize();
    bonus.LoadRemainingTime(500);
    bonus.AddTime(1800);
    bonus.Tick(1);
    EXPECT_EQ(bonus.Multiplier(), 1);
    EXPECT_EQ(bonus.BonusSecondsRemaining(), 500);
}

TEST_F(EconomyTest, OnlyBuiltZonesGiveAndUseEnergy) {
    const auto add = [this](const char* id, int level, int generated, int consumed) {
        ZoneQuillanStaticModel zone;
        zone.energyGenerated = {generated};
        zone.energyConsumed = {consumed};
        data.zones.Set(id, zone);
        container->Get<ZonesSystem>().Create(id, id)->model.level = level;
    };
    auto& energy = container->Get<EnergyService>();
    energy.RefreshData();
    EXPECT_EQ(energy.ResourcesCapacity(), 0);
    add("GENERATOR", 1, 10, 0);
    add("NOT_BUILT", 0, 50, 50);
    add("LAB", 3, 0, 4);
    energy.RefreshData();
    EXPECT_TRUE(energy.HasEnough(6));
    EXPECT_FALSE(energy.HasEnough(7));
    add("OVEN", 1, 0, 8);
    energy.RefreshData();
    EXPECT_EQ(energy.ResourcesUsed(), 10) << "never more than there is";
    EXPECT_TRUE(energy.HasEnough(0));
    EXPECT_FALSE(energy.HasEnough(1));
}

TEST(PlayedEconomyTest, AStationWithoutPowerGetsItsPrinterOnceAGeneratorRuns) {
    PlayedGame game;
    const auto& zones = game.Get<CitySystem>().CurrentCity()->zones;
    game.Get<MoneyService>().AddMoney(10000, "test");
    const ZoneQuillanController& printer = *zones.FindZone("C01_RECEPTION_PRINTER_01");
    for (const char* id : {"C01_ENERGY", "C01_ENERGY_GENERATOR_01"}) {
        EXPECT_FALSE(printer.HaveEnoughtToUpgrade());
        zones.FindZone(id)->build.LevelUpInstantly();
    }
    EXPECT_TRUE(printer.HaveEnoughtToUpgrade());
    EXPECT_LT(game.Get<MoneyService>().Balance(), 50) << "the generator has to be paid for";
    EXPECT_EQ(game.Get<StatisticsSystem>().GetInt("ZONE_QUANTITY_ENERGY_ENERGYGENERATOR"), 1);
}

TEST(PlayedEconomyTest, AStationThatCostsMoreThanItEarnsIsPaidForUntilNothingIsLeft) {
    const PlayedGame game;
    auto& money = game.Get<MoneyService>();
    game.Get<QuillanGameStaticModel>().zones.Find("C01_ENERGY_GENERATOR")->moneyConsumed = {1000};
    for (const char* id : {"C01_ENERGY", "C01_ENERGY_GENERATOR_01"})
        game.Get<ZonesSystem>().Find(id)->build.LevelUpInstantly();
    game.Advance(1); // the start itself costs an hour
    money.AddMoney(1500 - money.Money(), "test");
    for (const double left : {1500 + money.Balance(), 0.0}) {
        game.Advance(15);
        EXPECT_EQ(money.Money(), left);
    }
}

TEST(PlayedEconomyTest, WhatAVideoBroughtIsThereAfterTheGameWasKilled) {
    auto game = std::make_unique<PlayedGame>();
    game->Advance(1); // the start itself is saved, too
    game->Get<IncomeBonusService>().AddTime(1800);
    game->Advance(0.1);
    game.reset();
    game = std::make_unique<PlayedGame>();
    EXPECT_GT(game->Get<IncomeBonusService>().BonusSecondsRemaining(), 1790);
}

/// In a cell, or at once when they are questioned. A start in the middle costs them an hour.
TEST(PlayedEconomyTest, EveryPrisonerBringsWhatTheirSentenceIsWorth) {
    constexpr int days = 2, hours = 24 * days, secondsAnHour = 15;
    auto game = std::make_unique<PlayedGame>();
    const auto zone = [&](const std::string& id) -> auto& { return *game->Get<ZonesSystem>().Find("C01_" + id); };
    for (const char* id : {"URBAN_SECURITY_LOCKER_01", "DUNGEON_CELL_01", "DUNGEON_CELL_02", "DUNGEON_CELL_03",
                           "INTERROGATION", "INTERROGATION_ROOM_01"})
        if (!zone(id).IsBuilt()) zone(id).build.LevelUpInstantly();
    // More prisoners than places would leave early.
    while (!zone("DUNGEON_CELL_01").IsAtMaxLevel()) zone("DUNGEON_CELL_01").build.LevelUpInstantly();
    for (const char* id : {"URBAN_SECURITY", "INTERROGATION"}) zone(id).workers.HireWorkers();
    const double money = game->Get<MoneyService>().Money(), others = game->Get<MoneyService>().Balance() * hours;

    ZoneCriminalCaseSubController* files = nullptr;
    for (int second = 0; second < hours * secondsAnHour; ++second) {
        if (second == hours * secondsAnHour / 2) {
            engine::AppEvents::The().quitting.Raise();
            game.reset();
            game = std::make_unique<PlayedGame>();
            files = nullptr;
        }
        if (!files) files = &zone("URBAN_SECURITY_FILECABINET").criminalCases;
        const bool isDue = second % (4 * secondsAnHour) == 0;
        if (isDue && files->StoredCriminalCases().empty())
            files->StoreCriminalCase(*game->Get<CriminalCasesSystem>().Create(CriminalCaseType::Traffic),
                                     files->FindSlotIndexToStoreCriminalCase());
        game->Advance(1);
    }
    const int arrested = game->Get<StatisticsSystem>().GetInt("CRIMINAL_CASES_FINISHED_TRAFFIC");
    const double worth = game->Get<QuillanGameStaticModel>().people.Find("C01_CRIMINAL_TRAFFIC")->moneyGenerated * 24;
    double earned = game->Get<MoneyService>().Money() - money - others;
    earned += dynamic_cast<ZoneInterrogationRoomController&>(zone("INTERROGATION_ROOM_01")).AccumulatedMoney();
    for (const CriminalController* criminal : game->Get<PeopleSystem>().FindAll<CriminalController>(
             [](const auto& one) { return one.sentence.Cell() != nullptr; }))
        earned += criminal->CalculateMoneyLeft();
    EXPECT_GT(arrested, 8);
    EXPECT_NEAR(earned / (arrested * worth), 1, 0.1);
}

} // namespace
} // namespace game
