#include "game/cards/cards_system.h"

#include <gtest/gtest.h>

#include "game/city/city_system.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/interrogation/confession.h"
#include "game/money/hourly_balance.h"
#include "game/station/zone_cells.h"
#include "installed.h"
#include "support/station.h"

namespace game {
namespace {

/// Cards without a station. The server has sent what the player has.
struct CardsTest : testing::Test {
    engine::Owned<engine::Container> container =
        Installed({"CardsModuleInstaller", "GameDataInstaller", "MoneyModuleInstaller", "DIMessageBusInstaller"});
    CardsSystem& cards = container->Get<CardsSystem>();

    void Add(const std::string& id, const std::string& type, std::vector<float> bonus, int level) {
        container->Get<QuillanGameStaticModel>().cards.Set(
            id, {.id = id, .type = type, .tier = 7, .bonus = std::move(bonus), .format = "-{0}%"});
        if (level > 0) container->Get<QuillanGameDynamicModel>().cards.Set(id, {.id = id, .level = level});
    }
};

TEST_F(CardsTest, OnlyUnlockedCardsAddUp) {
    Add("chairs", "CHEAPER", {0, 10}, 1);
    Add("tables", "CHEAPER", {0, 15}, 6); // more levels than the game data knows
    Add("sofas", "CHEAPER", {50, 60}, 0);
    Add("bell", "FASTER", {0, 7}, 1);
    cards.Initialize();
    EXPECT_EQ(cards.SumBonuses("CHEAPER"), 25);
    engine::ReadText(R"({"premiumResearches":null})", container->Get<QuillanGameDynamicModel>());
    EXPECT_EQ(cards.SumBonuses("CHEAPER"), 25) << "a reply says nothing of them";
    EXPECT_EQ(cards.Bonus("sofas"), 0);
    EXPECT_EQ(cards.Bonus("no such card"), 0);
    const CardController& sofas = *cards.Find("sofas");
    EXPECT_EQ(sofas.GetFormattedBonus(1), "-60%");
    EXPECT_EQ(sofas.FragmentsRequiredForNextLevel(), 0) << "the game data doesn't say";
    EXPECT_EQ(sofas.Rarity(), CardRarity::Common) << "there is no such tier";
}

using CardsInStationTest = Station;

TEST_F(CardsInStationTest, CardsAreFeltAtOnce) {
    for (const char* id : {"ENERGY", "ENERGY_GENERATOR_01", "URBAN_SECURITY_LOCKER_01", "DUNGEON_CELL_01"})
        if (!Zone(id).IsBuilt()) Zone(id).build.LevelUpInstantly();
    Zone("URBAN_SECURITY").workers.HireWorkers();
    const auto buildCost = [this](const char* zone) { return Zone(zone).money.CalculateBuildCost(2); };
    const auto& cell = dynamic_cast<const ZoneCellController&>(Zone("DUNGEON_CELL_01"));
    const auto& city = *game->Get<CitySystem>().CurrentCity();
    const auto& balance = game->Get<MoneyBalanceCalculatorService>();

    const struct {
        const char* card;
        int level;
        double factor; ///< of what it changes
        std::function<double()> read;
    } table[] = {
        {"SECONDHAND_CHAIRS", 10, 0.75, [&] { return buildCost("RECEPTION_WINDOW_01"); }},
        {"SCRAP_COPPER", 10, 0.7, [&] { return buildCost("ENERGY_GENERATOR_01"); }},
        {"RED_STRING", 8, 0.75, [&] { return buildCost("DETECTIVES"); }},
        {"PATCHED_NET", 8, 0.75, [&] { return buildCost("URBAN_SECURITY"); }},
        {"FOLDING_MAP", 10, 0.8, [&] { return city.districts.Districts()[1]->GetLevelUpCost(1); }},
        {"MAYORS_HANDSHAKE", 6, 0.55 / 0.8, [&] { return city.districts.Districts()[1]->GetLevelUpCost(1); }},
        {"SAVING_BULB", 10, 0.5, [&] { return Zone("ENERGY_GENERATOR_01").money.CalculateMoneySpend(1); }},
        {"LUNCH_POT", 8, 0.6,
         [&] { return balance.MoneyExpenses() - Zone("ENERGY_GENERATOR_01").money.CalculateMoneySpend(1); }},
        {"KNITTING_CLUB", 8, 1.8, [&] { return cell.MoneyFactor(); }},
        {"EVENT_JAILER_01", 5, 5.0 / 3, [&] { return cell.Capacity(); }},
        {"EVENT_INTERROGATOR_01", 5, 1.4, [&] { return InterrogatorCardFactor(game->Get<CardsSystem>()); }},
        {"POLISHED_BELL", 10, 1.6,
         [&] {
             Zone("RECEPTION_WINDOW_01").jobs.RefreshSpeedFactor(); // as for each visitor
             return Zone("RECEPTION_WINDOW_01").jobs.SpeedFactor();
         }},
    };
    for (const auto& [card, level, factor, read] : table) {
        const double before = read();
        game->Get<QuillanGameDynamicModel>().cards[card].level = level;
        game->Get<CardsSystem>().Refresh();
        EXPECT_NEAR(read() / before, factor, 0.01) << card;
    }
    const ZoneQuillanController& generator = Zone("ENERGY_GENERATOR_01");
    EXPECT_DOUBLE_EQ(generator.money.CalculateBuildCost(2), generator.model.GetMoneyCost(2) * 0.7)
        << "a round price stays round";
}

} // namespace
} // namespace game
