#include "game/money/increase_income_menu.h"

#include "engine/text/localization.h"
#include "framework/ui/screen.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/money/hourly_balance.h"
#include "game/money/income_bonus.h"
#include "support/cinema.h"

namespace game {
namespace {

/// The menu of the income bonus, opened.
class IncreaseIncomeMenuTest : public ScreenTest<UISystem> {
protected:
    IncreaseIncomeMenuTest()
        : ScreenTest({"AudioInstaller", "DIMessageBusInstaller", "DIUIInstaller", "DIEventSystemInstaller",
                      "GameDataInstaller", "IncomeBonusModuleInstaller", "IncomeBonusGameInstaller"}) {
        container->Bind<IVideoService>().To(cinema);
        cinema.hasVideo = true;
        container->Get<QuillanGameStaticModel>().incomeBonus.Set(
            "INCOME_BONUS", {.id = "INCOME_BONUS", .multiplier = 2, .maxTime = 14400});
        engine::Create("ui/increase_income_menu", scene);
        ui.Initialize();
        bonus.Initialize();
        menu.Initialize();
        menu.ShowMenu().Detach();
        Pass(0.5);
    }
    const std::string& Text(const char* label) {
        return scene.Find(label, engine::Include::Inactive)->Need<engine::Label>().Text();
    }

    Cinema cinema;
    IncomeBonusService& bonus = container->Get<IncomeBonusService>();
    IncreaseIncomeMenuController& menu = container->Get<IncreaseIncomeMenuController>();
};

TEST_F(IncreaseIncomeMenuTest, OnlyAVideoThatWasWatchedToItsEndPays) {
    for (const bool isWatched : {false, true}) {
        Tap("IncreaseTimeButton");
        Pass(0.1);
        ASSERT_TRUE(cinema.viewer);
        isWatched ? cinema.viewer->OnVideoFinished() : cinema.viewer->OnVideoCanceled();
        EXPECT_EQ(bonus.BonusSecondsRemaining(), isWatched ? 1800 : 0);
    }
    Pass(0.1);
    EXPECT_EQ(Text("TimeLabel"), "30 minutes");
}

TEST_F(IncreaseIncomeMenuTest, NoVideoIsOfferedForTimeThatIsCutOff) {
    for (const int halfHoursLeft : {8, 7}) {
        bonus.LoadRemainingTime(static_cast<float>(halfHoursLeft * 1800));
        Pass(0.1);
        EXPECT_EQ(scene.Find("IncreaseTimeButton") != nullptr, halfHoursLeft == 7);
    }
}

TEST_F(IncreaseIncomeMenuTest, TheLongestTimeFitsInEveryLanguage) {
    const auto& label = scene.Find("TimeLabel", engine::Include::Inactive)->Need<engine::Label>();
    bonus.LoadRemainingTime(bonus.MaxBonusTime() - 1);
    for (const engine::Language& language : engine::Localization::Languages()) {
        engine::Localization::The().SwitchLanguage(language.code);
        Pass(0.1);
        EXPECT_FALSE(label.IsCut()) << label.Text();
    }
    engine::Localization::The().SwitchLanguage("EN");
}

} // namespace
} // namespace game
