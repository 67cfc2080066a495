#include <gtest/gtest.h>

#include "engine/draw/window.h"
#include "engine/input/input.h"
#include "engine/preferences.h"
#include "framework/ui/camera/camera_service.h"
#include "game/away/away_service.h"
#include "game/cards/card_packs.h"
#include "game/cards/pack_opening_menu.h"
#include "game/hud/quillan_ui_system.h"
#include "game/lessons/dialog_menu.h"
#include "game/lessons/pointers.h"
#include "game/lessons/tutorial_service.h"
#include "game/money/money_service.h"
#include "game/station/menus/zone_menu.h"
#include "game/station/zones_system.h"
#include "game/wanted/special_criminals.h"
#include "support/played_game.h"

/// How the lessons go is played by tests/drive/lessons.txt.
namespace game {
namespace {

/// Knows all lessons but those that it forgets.
class Pupil : public PlayedGame {
public:
    TutorialService& Lessons() const { return Get<TutorialService>(); }
    bool Knows(EQuillanTutorial lesson) const { return Get<TutorialProgressService>().IsCompleted(lesson); }
    static void Forget(const char* lesson) { engine::Preferences::The().Erase(lesson); }
    void Earn(double money) const {
        Get<MoneyService>().AddMoney(money, "");
        Advance(0.5);
    }
};

TEST(LessonsTest, NobodyIsTaughtWhatTheyHaveDoneAlready) {
    const Pupil pupil;
    pupil.Forget("Initial");
    pupil.Forget("HireDetective");
    EXPECT_EQ(pupil.Lessons().FindTutorialToStart(), EQuillanTutorial::Initial);
    pupil.Get<ZonesSystem>().Find("C01_RECEPTION")->workers.HireWorkers();
    EXPECT_EQ(pupil.Lessons().FindTutorialToStart(), EQuillanTutorial::HireDetective);
    EXPECT_TRUE(pupil.Knows(EQuillanTutorial::Initial));
}

TEST(LessonsTest, WhoeverWasAheadOfThemSkipsWhatTheyHaveDone) {
    const Pupil pupil;
    pupil.Forget("ProcessCase");
    pupil.Forget("HireQuillan");
    pupil.Lessons().StartTutorial(EQuillanTutorial::ProcessCase);
    ZoneQuillanController& officers = *pupil.Get<ZonesSystem>().Find("C01_URBAN_SECURITY");
    officers.hierarchy.Children().front()->build.LevelUpInstantly();
    officers.workers.HireWorkers();
    for (int i = 0; i < 10; ++i) { // somebody speaks first
        pupil.Advance(1);
        if (pupil.Get<DialogMenu>().HasFocus()) pupil.Get<DialogMenu>().OnAndroidBackButtonClicked();
    }
    pupil.Advance(130); // there is no file to be carried
    EXPECT_TRUE(pupil.Knows(EQuillanTutorial::HireQuillan));
    EXPECT_FALSE(pupil.Lessons().IsAnyTutorialRunning());
}

TEST(LessonsTest, WhatIsBoughtWhileOneWaitsIsSaved) {
    const char* locker = "C01_URBAN_SECURITY_LOCKER_01";
    {
        const Pupil pupil;
        pupil.Forget("Arrest");
        pupil.Get<QuillanUISystem>().Open("ManagementMenu");
        pupil.Advance(1);
        pupil.Lessons().StartTutorial(EQuillanTutorial::Arrest);
        pupil.Advance(2);
        pupil.Get<ZonesSystem>().Find(locker)->build.LevelUp();
        engine::AppEvents::The().paused.Raise(true); // and then the device ends the game
    }
    const Pupil pupil;
    EXPECT_TRUE(pupil.Get<ZonesSystem>().Find(locker)->IsBuilt());
}

/// They leave in the middle of that lesson.
TEST(LessonsTest, TheStationPaysOnceForSomebodysName) {
    const auto learn = [] {
        const Pupil pupil;
        pupil.Advance(1);
        pupil.Get<SpecialCriminalSystem>().Find("C01_WANTED_TRAFFIC")->Detect();
        const double before = pupil.Get<MoneyService>().Money();
        pupil.Get<UISystem>().Open("SpecialCriminalMenu");
        for (int i = 0; i < 10; ++i) { // somebody speaks first
            pupil.Advance(1);
            if (pupil.Get<DialogMenu>().HasFocus()) pupil.Get<DialogMenu>().OnAndroidBackButtonClicked();
        }
        const double given = pupil.Get<MoneyService>().Money() - before;
        engine::AppEvents::The().paused.Raise(true); // and then the device ends the game
        return given;
    };
    Pupil::Forget("SpecialCriminal");
    EXPECT_GT(learn(), 0);
    EXPECT_EQ(learn(), 0);
}

TEST(LessonsTest, TheServerRemembersWhatANewDeviceDoesnt) {
    {
        const Pupil pupil;
        pupil.Lessons().FinishTutorial(EQuillanTutorial::HireIntern);
        pupil.Advance(2);
    }
    Pupil::Forget("HireIntern");
    Pupil::Forget("Arrest");
    const Pupil pupil;
    EXPECT_TRUE(pupil.Knows(EQuillanTutorial::HireIntern));
    EXPECT_FALSE(pupil.Knows(EQuillanTutorial::Arrest));
}

/// The player may have lost the first file by leaving while it was written.
TEST(LessonsTest, TheInternHasAFileToCarry) {
    const Pupil pupil;
    const auto& files = pupil.Get<ZonesSystem>().Find("C01_RECEPTION_FILECABINET")->criminalCases;
    EXPECT_TRUE(files.StoredCriminalCases().empty());
    pupil.Lessons().StartTutorial(EQuillanTutorial::HireIntern);
    EXPECT_FALSE(files.StoredCriminalCases().empty());
}

TEST(LessonsTest, MoneyTeachesOnlyWhoHasTheEarlierLessonsAndNoMenuOpen) {
    const Pupil pupil;
    pupil.Forget("UnlockDistrict");
    pupil.Forget("HireIntern");
    pupil.Earn(100000);
    EXPECT_FALSE(pupil.Lessons().IsAnyTutorialRunning()) << "interns come first";
    pupil.Get<TutorialProgressService>().Complete(EQuillanTutorial::HireIntern);
    pupil.Get<QuillanUISystem>().Open("ManagementMenu");
    pupil.Earn(1);
    EXPECT_FALSE(pupil.Lessons().IsAnyTutorialRunning()) << "a menu is open";
    pupil.Get<UISystem>().HideTopMostMenu();
    pupil.Earn(1);
    EXPECT_TRUE(pupil.Lessons().IsAnyTutorialRunning());
}

/// These lessons may begin while nobody is there.
TEST(LessonsTest, TheStationEarnsUntilSomebodyHearsOfTheSecondDistrictOrCity) {
    for (const auto lesson : {EQuillanTutorial::UnlockDistrict, EQuillanTutorial::Prestige}) {
        const Pupil pupil;
        pupil.Lessons().StartTutorial(lesson);
        const double before = pupil.Get<MoneyService>().Money();
        pupil.Advance(60);
        EXPECT_TRUE(pupil.Get<DialogMenu>().IsVisible());
        EXPECT_GT(pupil.Get<MoneyService>().Money(), before);
    }
}

TEST(LessonsTest, NobodyIsAwayBeforeTheFirstLesson) {
    const auto isTold = [] {
        engine::Clock::The().Pass(1000);
        const Pupil pupil;
        const bool isTold = pupil.Get<AwayService>().Result() != nullptr;
        engine::AppEvents::The().focused.Raise(false); // saves
        pupil.Advance(1);
        return isTold;
    };
    isTold(); // a new game
    EXPECT_TRUE(isTold());
    Pupil::Forget("Initial");
    EXPECT_FALSE(isTold());
}

TEST(LessonsTest, OneTapShowsTheWholeLineTheNextGoesOn) {
    const Pupil pupil;
    DialogMenu& menu = pupil.Get<DialogMenu>();
    const engine::Label& text =
        menu.Host().Find("MessageContainer/MessageLabel", engine::Include::Inactive)->Need<engine::Label>();
    int shown = 0;
    const engine::Flow<> line = pupil.Get<DialogMenuController>().ShowDialog(
        {"INITIAL_1", "TUTORIAL", EDialogFace::Happy}, [&shown] { ++shown; });
    pupil.Advance(1.2);
    EXPECT_GT(text.VisibleCharacters(), 0);
    EXPECT_LT(text.VisibleCharacters(), 60) << "it is typed letter by letter";
    EXPECT_EQ(shown, 0);
    menu.OnAndroidBackButtonClicked();
    EXPECT_GT(text.VisibleCharacters(), 60);
    pupil.Advance(1);
    EXPECT_TRUE(line.IsRunning());
    menu.OnAndroidBackButtonClicked();
    pupil.Advance(0.2);
    EXPECT_FALSE(line.IsRunning());
    EXPECT_EQ(shown, 1);
}

TEST(LessonsTest, NobodySpeaksBeforeAPackIsLookedThrough) {
    const Pupil pupil;
    pupil.Forget("HireQuillan");
    pupil.Get<CardPacksOpenerService>().ShowCards("BASIC_GACHA_SPIN", {}).Detach();
    pupil.Advance(2);
    pupil.Lessons().StartTutorial(EQuillanTutorial::HireQuillan);
    pupil.Advance(2);
    EXPECT_TRUE(pupil.Get<CardsPackOpeningMenu>().HasFocus());
    const glm::vec2 middle = glm::vec2(engine::Window::The().Size()) / 2.0f;
    for (const auto kind : {engine::InputEvent::Kind::Down, engine::InputEvent::Kind::Up}) // the lesson locks all else
        engine::Input::The().Add({.kind = kind, .position = middle});
    pupil.Advance(4);
    EXPECT_TRUE(pupil.Get<DialogMenu>().HasFocus());
}

TEST(LessonsTest, NobodySpeaksOverAPageOfWhichTheyDontTell) {
    const Pupil pupil;
    pupil.Forget("HireQuillan");
    pupil.Get<UISystem>().Open("SpecialCriminalMenu");
    pupil.Advance(1);
    pupil.Lessons().StartTutorial(EQuillanTutorial::HireQuillan);
    pupil.Advance(4);
    EXPECT_FALSE(pupil.Get<DialogMenu>().HasFocus());
    pupil.Get<UISystem>().HideTopMostMenu();
    pupil.Advance(4);
    EXPECT_TRUE(pupil.Get<DialogMenu>().HasFocus());
}

TEST(LessonsTest, NoRoomOpensOverTheFirstWords) {
    const Pupil pupil;
    pupil.Advance(1);
    const ZoneView& reception = *pupil.Get<ZonesSystem>().Find("C01_RECEPTION")->View();
    const glm::vec2 place = *pupil.Get<ICameraService>().Camera().ScreenPoint(reception.Host().WorldPosition());
    pupil.Lessons().StartTutorial(EQuillanTutorial::HireDetective);
    for (const auto kind : {engine::InputEvent::Kind::Down, engine::InputEvent::Kind::Up}) // its machine comes later
        engine::Input::The().Add({.kind = kind, .position = place});
    pupil.Advance(4);
    EXPECT_EQ(pupil.Get<UISystem>().TopMostMenu(), &pupil.Get<DialogMenu>());
}

TEST(LessonsTest, TheHandShowsOnlyWhatCanBePressed) {
    const Pupil pupil;
    TutorialPointer& hand = pupil.Get<TutorialPointer>();
    hand.ShowPointerOver("CloseButton");
    pupil.Advance(1);
    EXPECT_EQ(hand.Element(), "");
    pupil.Get<QuillanUISystem>().Open("ManagementMenu");
    pupil.Advance(1);
    EXPECT_EQ(hand.Element(), "CloseButton");
    pupil.Get<UISystem>().HideTopMostMenu();
    pupil.Advance(1);
    EXPECT_EQ(hand.Element(), "");
}

TEST(LessonsTest, WhoeverLooksAwayFromWhatIsShownIsBroughtBackToIt) {
    const Pupil pupil;
    engine::SceneObject& reception = pupil.Get<ZonesSystem>().Find("C01_RECEPTION")->View()->Host();
    ICameraService& view = pupil.Get<ICameraService>();
    const auto isSeen = [&] {
        const glm::vec2 place = *view.Camera().ScreenPoint(reception.WorldPosition()) / engine::Screen::The().Size();
        return engine::Box{{0.1f, 0.1f}, {0.9f, 0.9f}}.Has(place);
    };
    pupil.Get<TutorialWorldPointer>().Show(reception, {});
    view.CenterOnPoint({40, 0, -40}, 0.5f).Detach();
    pupil.Advance(1);
    EXPECT_FALSE(isSeen());
    pupil.Advance(4);
    EXPECT_TRUE(isSeen());
}

TEST(LessonsTest, ATapAnywhereOnTheArrowCountsForWhatItShows) {
    const Pupil pupil;
    TutorialWorldPointer& arrow = pupil.Get<TutorialWorldPointer>();
    arrow.Show(pupil.Get<ZonesSystem>().Find("C01_RECEPTION")->View()->Host(), {});
    pupil.Advance(2);
    const engine::Rect& picture = *arrow.Host().Find("Arrow")->GetRect();
    const engine::Box area = picture.Area();
    const glm::vec2 upperEdge = picture.ToScreen() * glm::vec2(area.Middle().x, area.max.y - 5);
    for (const auto kind : {engine::InputEvent::Kind::Down, engine::InputEvent::Kind::Up})
        engine::Input::The().Add({.kind = kind, .position = upperEdge});
    pupil.Advance(1);
    EXPECT_EQ(pupil.Get<UISystem>().TopMostMenu(), &pupil.Get<ZoneQuillanMenu>());
}

} // namespace
} // namespace game
