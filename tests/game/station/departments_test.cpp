#include <gtest/gtest.h>

#include "engine/text/content.h"
#include "framework/gamedata/authored.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/station/check.h"

namespace game {
namespace {

/// Whoever adds a room and forgets or mistakes what it is for hears of it before its first player does.
TEST(Departments, ThatCantDoWhatTheyAreForAreNamed) {
    const auto countFaults = [](const char* id, const char* type) {
        QuillanGameStaticModel data;
        CheckGameData(data);
        data.zones.Find(id)->zoneType = type;
        engine::ForgetContentErrors();
        CheckStations(data);
        return engine::ReportedContentErrors();
    };
    EXPECT_EQ(countFaults("C01_DETECTIVES", "Archive"), 0);
    EXPECT_EQ(countFaults("C01_DETECTIVES", "Moat"), 1) << "no row";
    EXPECT_EQ(countFaults("C04_INTERVENTION", "Bureau"), 1) << "officers don't study files";
    EXPECT_EQ(countFaults("C01_ENERGY", "Archive"), 2) << "no cabinet, no crimes";
    EXPECT_EQ(countFaults("C01_INTERROGATION", "Reception"), 3) << "no window, no cabinet, no receptionists";
}

TEST(Departments, HaveACellForEverybodyWhoIsWanted) {
    QuillanGameStaticModel data;
    CheckGameData(data);
    SpecialCriminalStaticModel another = *data.specialCriminals.Find("C02_WANTED_THEFT");
    data.specialCriminals.Set("C02_WANTED_ANOTHER", another);
    engine::ForgetContentErrors();
    CheckStations(data);
    EXPECT_EQ(engine::ReportedContentErrors(), 1);
    engine::ForgetContentErrors();
}

} // namespace
} // namespace game
