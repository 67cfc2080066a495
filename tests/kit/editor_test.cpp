#include "engine/base/files.h"
#include "engine/canvas/controls.h"
#include "engine/crypto.h"
#include "engine/preferences.h"
#include "framework/debug.h"
#include "framework/server/calls/call_factory.h"
#include "framework/server/calls/catalogue.h"
#include "framework/start/restart_manager.h"
#include "framework/ui/menu/input_filter.h"
#include "framework/ui/screen.h"
#include "game/cards/cards_system.h"
#include "game/city/city_system.h"
#include "game/city/travel.h"
#include "game/lessons/dialog_menu.h"
#include "game/lessons/tutorial_service.h"
#include "game/money/money_service.h"
#include "game/save/save_service.h"
#include "game/special_workers/special_workers_system.h"
#include "game/station/zone_controller.h"
#include "kit/editor/cheats.h"
#include "kit/editor/game_editor.h"
#include "kit/editor/game_editor_ui.h"
#include "kit/editor/server_calls.h"
#include "standin/game_server.h"
#include "support/played_game.h"

namespace game::kit {
namespace {

using engine::Include;
using Kind = engine::InputEvent::Kind;

/// Draws whatever a test wants.
struct TestPage final : IGameEditorMenu {
    TestPage() : IGameEditorMenu("Mine") {}
    void Enable() override { ++enabled; }
    void Disable() override { --enabled; }
    void DrawEditor() override {
        if (draw) draw();
    }
    std::function<void()> draw;
    int enabled = 0;
};

class EditorTest : public ScreenTest<UISystem> {
protected:
    EditorTest() : ScreenTest({"DIEventSystemInstaller", "DIUIInstaller", "DIGameEditorInstaller"}) {
        ui.Initialize();
        Debug::isDebugBuild = true;
        editor.RegisterMenu(page);
        Pass(0.1); // it signs up for the next frame
    }
    ~EditorTest() override { Debug::isDebugBuild = false; }

    std::string Shown(const char* name) {
        const engine::SceneObject* object = editor.Host().Find(name);
        return object ? object->GetBelow<engine::Label>()->Text() : "nothing";
    }
    void TapAndPass(const char* name) {
        Tap(name);
        Pass(0.2);
    }
    void Type(const std::string& text) {
        engine::Input::The().Add({.kind = Kind::Text, .text = text});
        Pass(0.1);
    }

    GameEditor& editor = engine::Create("ui/game_editor", scene).Need<GameEditor>();
    TestPage page;
};

TEST_F(EditorTest, IsShownAndHiddenByAFingerThatRestsForASecond) {
    struct {
        const char* what;
        double seconds;
        std::vector<float> ways; // pixels from where the finger came down, one a tenth of a second
        bool isShown;
    } const cases[] = {
        {"too short", 0.8, {}, false},
        {"just enough", 1, {}, true},
        {"no second time", 3, {}, true},
        {"wandered, and came back", 1, {50, 1.9f}, true},
        {"is elsewhere when the second is over", 3, {0, 2, 2, 2, 2, 2, 2, 2, 2, 2, 2, 2, 0}, false},
    };
    for (const auto& press : cases) {
        editor.isShown = false;
        Touch(Kind::Down, {200, 300});
        size_t step = 0;
        for (double left = press.seconds; left > 0.01; left -= 0.1) {
            if (step < press.ways.size()) Touch(Kind::Move, {200 + press.ways[step++], 300});
            Pass(0.1);
        }
        Touch(Kind::Up, {200, 300});
        Pass(0.1);
        EXPECT_EQ(editor.isShown, press.isShown) << press.what;
    }
    Debug::isDebugBuild = false;
    editor.isShown = false;
    Touch(Kind::Down, {200, 300});
    Pass(2);
    EXPECT_FALSE(editor.isShown) << "for players";
    Touch(Kind::Up, {200, 300});
}

TEST_F(EditorTest, LeadsFromPageToPageAndBack) {
    const auto open = [this] { return editor.GetCurrentMenu() ? editor.GetCurrentMenu()->name : "none"; };
    editor.Toggle();
    Pass(0.1);
    TapAndPass("Mine");
    EXPECT_EQ(open(), "Mine");
    EXPECT_EQ(page.enabled, 1);
    TapAndPass("TestUI");
    EXPECT_EQ(page.enabled, 0);
    editor.PushMenu("TestUI2");
    Pass(0.1);
    EXPECT_EQ(open(), "TestUI2");
    TapAndPass("Back");
    EXPECT_EQ(open(), "TestUI");
    editor.PopMenu();
    EXPECT_EQ(open(), "Mine") << "it was open before the one from the bar";
    editor.PopMenu();
    EXPECT_EQ(open(), "Mine") << "there is nothing further back";
    TapAndPass("Mine");
    EXPECT_EQ(open(), "none");
    EXPECT_EQ(page.enabled, 0);

    TestPage impostor;
    EXPECT_THROW(editor.RegisterMenu(impostor), std::invalid_argument);
    EXPECT_THROW(editor.PushMenu("Nowhere"), std::invalid_argument);
    EXPECT_EQ(open(), "none");
}

TEST_F(EditorTest, KnowsWhichPointsItCovers) {
    container->Get<GameEditorSettings>().EnableDesktopUI();
    EXPECT_FALSE(editor.InGameEditor(10, 44));
    editor.Toggle();
    EXPECT_TRUE(editor.InGameEditor(700, 44));
    EXPECT_FALSE(editor.InGameEditor(254, 100));
    editor.PushMenu("Mine");
    EXPECT_TRUE(editor.InGameEditor(254, 100));
    EXPECT_FALSE(editor.InGameEditor(255, 100));
}

TEST_F(EditorTest, TakesWhatIsTyped) {
    int number = 7;
    float share = -1.5f;
    std::string text = "a";
    page.draw = [&] {
        number = GameEditorUI::IntField("Number", number);
        share = GameEditorUI::FloatField("Share", share);
        text = GameEditorUI::TextField("Words", text);
    };
    editor.Toggle();
    editor.PushMenu("Mine");
    Pass(0.1);
    EXPECT_EQ(share, 1.5f) << "it has no minus sign";
    TapAndPass("Number");
    Type("\b");
    EXPECT_EQ(number, 7) << "nothing isn't a number";
    Type("1a2");
    EXPECT_EQ(number, 12);
    EXPECT_FALSE(engine::Input::The().IsHeld(engine::Key::A));
    TapAndPass("Share");
    for (int i = 0; i < 3; ++i) Type("\b");
    Type(".25");
    EXPECT_EQ(share, 0.25f);
    TapAndPass("Words");
    for (const char* typed : {"ñ€", "\b", "!", "\n", "too late"}) Type(typed);
    EXPECT_EQ(text, "añ!");
}

TEST_F(EditorTest, AnswersWhatThePlayerDidSinceTheLastFrame) {
    const std::vector<std::string> names{"Value1", "Value2", "Value3"};
    int clicks = 0, picked = 7;
    bool isOn = false, isOpen = false, isListOpen = false;
    float share = 5;
    page.draw = [&] {
        clicks += GameEditorUI::Button("Count");
        isOpen = GameEditorUI::StartCollapse("Section", isOpen);
        if (isOpen) {
            isOn = GameEditorUI::Toggle("Switch", isOn);
            picked = GameEditorUI::ListPicker("Pick", picked, names, isListOpen);
        }
        GameEditorUI::EndCollapse();
        share = GameEditorUI::Slider("Slider", share, 5, 10);
    };
    editor.Toggle();
    editor.PushMenu("Mine");
    Pass(0.1);
    const engine::SceneObject* slider = editor.Host().Find("Slider");
    TapAndPass("Count");
    Pass(1);
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(editor.Host().Find("Count")->GetRect()->Size().y, 60) << "it leaves the page to others";
    EXPECT_EQ(Shown("Section"), "▷ Section");
    EXPECT_EQ(Shown("Switch"), "nothing");
    TapAndPass("Section");
    EXPECT_EQ(Shown("Section"), "▼ Section");
    EXPECT_EQ(picked, 0) << "there is no eighth";
    TapAndPass("Switch");
    EXPECT_TRUE(isOn);
    TapAndPass("Pick");
    TapAndPass("Value3");
    EXPECT_EQ(picked, 2);
    EXPECT_EQ(Shown("Pick"), "Value3");
    EXPECT_EQ(Shown("Value3"), "nothing") << "the list is closed again";
    TapAndPass("Slider");
    EXPECT_NEAR(share, 7.5f, 0.1f);
    TapAndPass("Section");
    EXPECT_EQ(editor.Host().Find("Slider"), slider) << "what stands beside a change stays as it is";

    page.draw = [&] {
        GameEditorUI::StartGroup();
        throw std::runtime_error("there is no such service");
    };
    Pass(0.1);
    EXPECT_EQ(Shown("Slider"), "nothing");
    EXPECT_EQ(Shown("Page/Label"), "there is no such service");
}

TEST(PlayersGame, KnowsNothingOfTheEditor) {
    const PlayedGame game;
    const auto& money = game.Get<MoneyService>();
    const double before = money.Money();
    engine::Input& input = engine::Input::The();
    input.Add({.kind = Kind::Down, .position = {300, 600}});
    input.Add({.kind = Kind::KeyDown, .key = engine::Key::LeftShift});
    input.Press(engine::Key::A);
    game.Advance(2);
    input.Add({.kind = Kind::Up, .position = {300, 600}});
    input.Add({.kind = Kind::KeyUp, .key = engine::Key::LeftShift});
    game.Advance(0.1);
    EXPECT_FALSE(GameEditor::instance);
    EXPECT_EQ(engine::Scenes::The().Root().Find("GameEditor", Include::Inactive), nullptr);
    EXPECT_LT(money.Money(), before + 1e12);
}

/// The real game, started with --developer.
class DevelopersGame : public testing::Test {
protected:
    DevelopersGame() {
        StartForDevelopers();
        game = std::make_unique<PlayedGame>();
    }
    ~DevelopersGame() override {
        game.reset();
        App::persistentScenes.pop_back();
        Debug::isDebugBuild = false;
    }
    void Press(engine::Key key, bool isShifted = true) {
        engine::Input& input = engine::Input::The();
        if (isShifted) input.Add({.kind = Kind::KeyDown, .key = engine::Key::LeftShift});
        input.Press(key);
        game->Advance(0.1);
        if (isShifted) input.Add({.kind = Kind::KeyUp, .key = engine::Key::LeftShift});
    }
    std::unique_ptr<PlayedGame> game;
};

TEST_F(DevelopersGame, HasCheats) {
    const auto& money = game->Get<MoneyService>();
    const double before = money.Money();
    Press(engine::Key::A, false);
    EXPECT_LT(money.Money(), before + 1e12);
    Press(engine::Key::A);
    EXPECT_NEAR(money.Money(), before + 1e13, 1e6);

    GameEditor::instance->Toggle();
    game->Get<FilteredInputModule>().Lock(); // as lessons do
    game->Advance(0.1);
    const double richer = money.Money();
    const auto [place, trouble] = engine::Pointers::FindTapPlace("AddMoneyButton");
    EXPECT_EQ(trouble, "");
    for (const Kind kind : {Kind::Down, Kind::Up}) engine::Input::The().Add({.kind = kind, .position = place});
    game->Advance(0.5);
    EXPECT_NEAR(money.Money(), richer + 500, 100);

    const auto levels = [this] {
        int sum = 0;
        for (const auto* zone : game->Get<CitySystem>().CurrentCity()->zones.Zones()) sum += zone->model.level;
        return sum;
    };
    const int built = levels();
    Press(engine::Key::L);
    EXPECT_GT(levels(), built);

    const auto& lessons = game->Get<TutorialProgressService>();
    const auto& all = game->Get<TutorialSettings>().Tutorials();
    for (const TutorialSetting& lesson : all) engine::Preferences::The().SetInt(lesson.Id(), 0);
    Press(engine::Key::P);
    for (const TutorialSetting& lesson : all)
        EXPECT_EQ(lessons.IsCompleted(lesson._id), lesson.Id() != "Prestige") << lesson.Id();

    const auto& jailer = *game->Get<CardsSystem>().Find("EVENT_JAILER_01");
    for (int level = 1; level <= jailer.staticModel.maxLevel + 1; ++level) Press(engine::Key::F1);
    EXPECT_EQ(jailer.Level(), jailer.staticModel.maxLevel);
}

/// However far it is, and whatever it holds.
TEST_F(DevelopersGame, EndsTheLessonThatRuns) {
    BuildEverything(*game->Get<CitySystem>().CurrentCity());
    auto& lessons = game->Get<TutorialService>();
    for (const TutorialSetting& lesson : game->Get<TutorialSettings>().Tutorials())
        for (const double seconds : {0.2, 1.5, 6.0}) {
            if (lesson.Id() == "Prestige") continue;
            lessons.StartTutorial(lesson._id);
            game->Advance(seconds);
            Press(engine::Key::P);
            game->Advance(2);
            const std::string when = lesson.Id() + " after " + std::to_string(seconds);
            EXPECT_FALSE(lessons.IsAnyTutorialRunning()) << when;
            EXPECT_FALSE(game->Get<FilteredInputModule>().IsFilterEnabled()) << when;
            EXPECT_FALSE(game->Get<DialogMenu>().IsVisible()) << when;
            EXPECT_TRUE(game->Get<GameSystem>().IsPlaying()) << when;
        }
}

TEST_F(DevelopersGame, TellsWhatTheServerWasAsked) {
    const auto model = game->Home().Make<ServerCallDebugModel>();
    model->Listen();
    const auto call = game->Get<CallFactory>().Create(CallUpdateNick);
    call->Set("nick", "Ann").Call();
    game->Advance(1);
    const auto asked = std::ranges::find(model->calls, "User/UpdateNick", &ServerCallDebugEntry::route);
    ASSERT_NE(asked, model->calls.end());
    ServerCallDebugEntry& entry = *asked;
    EXPECT_EQ(std::pair(entry.resultCode, entry.errorCode), std::pair(1, 99));
    EXPECT_NE(entry.call.find(R"("session":"","nick":"Ann")"), std::string::npos);
    entry.SetResponse("<html>");
    EXPECT_EQ(entry.errorCode, 99) << "nobody can read it";
    entry.SetResponse(R"({"errorCode":901})");
    EXPECT_EQ(std::pair(entry.resultCode, entry.errorCode), std::pair(1, 901));

    standin::GameServer::faults = {standin::ServerFaults::Page, 3};
    game->Get<CallFactory>().Create(CallUpdateNick)->Call();
    game->Advance(1);
    standin::GameServer::faults = {};
    EXPECT_EQ(model->calls.front().errorCode, ErrorCodes::ProxyError) << "somebody on the way answered";
}

TEST_F(DevelopersGame, StepsAsideForTheTillAndHiresWhoeverWasBought) {
    const auto press = [this](const char* button) {
        GameEditor::instance->Host().Find(button)->Get<engine::Button>()->clicked.Raise();
        game->Advance(2);
    };
    GameEditor::instance->Toggle();
    GameEditor::instance->PushMenu("InApp");
    game->Advance(0.1);
    press("InApps");
    press("MONEY(MONEY_50)");
    EXPECT_FALSE(GameEditor::instance->isShown);
    GameEditor::instance->Toggle();
    game->Advance(1);
    EXPECT_TRUE(GameEditor::instance->isShown) << "whoever wants it may have it above a menu";
    GameEditor::instance->Toggle();
    game->Advance(0.1);
    EXPECT_FALSE(game->Get<ISpecialWorkersSystem>().IsHired("MONEY_50"));
    const auto [place, trouble] = engine::Pointers::FindTapPlace("BuyButton");
    EXPECT_EQ(trouble, "");
    for (const Kind kind : {Kind::Down, Kind::Up}) engine::Input::The().Add({.kind = kind, .position = place});
    game->Advance(2);
    EXPECT_TRUE(game->Get<ISpecialWorkersSystem>().IsHired("MONEY_50"));
}

TEST_F(DevelopersGame, GivesEachPlayerTheirOwn) {
    const auto level = [this] { return game->Get<CardsSystem>().Find("EVENT_JAILER_01")->Level(); };
    const auto built = [this] { return game->Get<CitySystem>().CurrentCity()->progress.Progress(); };
    const auto press = [this](const char* button) {
        GameEditor::instance->Host().Find(button)->Get<engine::Button>()->clicked.Raise();
        game->Advance(1);
        game->WaitUntilPlayed();
    };
    const auto begun = built();
    Press(engine::Key::F1);
    Press(engine::Key::P);
    Press(engine::Key::L);
    const auto reached = built();
    EXPECT_GT(reached, begun);
    GameEditor::instance->Toggle();
    GameEditor::instance->PushMenu("Player");
    game->Advance(0.1);

    press("Register");
    EXPECT_EQ(level(), 0);
    EXPECT_EQ(built(), begun);
    EXPECT_TRUE(game->Get<TutorialService>().IsAnyTutorialRunning()) << "they have the first lesson before them";
    const std::string second = game->Get<UserModel>().id_user;
    game->Get<UserModel>().id_user.clear(); // as if the program were ended and started before it logs in
    press("Relogin");                       // the field still has the first one's id
    EXPECT_EQ(built(), reached);
    EXPECT_FALSE(game->Get<TutorialService>().IsAnyTutorialRunning());

    const std::filesystem::path theirs = engine::SaveFolder() / "players" / engine::Md5(second) / "Save";
    EXPECT_TRUE(std::filesystem::exists(theirs));
    GameEditor::instance->Host().Find("Before: " + second)->Get<engine::Button>()->clicked.Raise();
    game->Advance(0.1);
    standin::GameServer::faults = {standin::ServerFaults::Drop, 1000};
    GameEditor::instance->Host().Find("Relogin")->Get<engine::Button>()->clicked.Raise();
    game->Advance(5);
    EXPECT_FALSE(std::filesystem::exists(theirs)) << "else they would go on with the first one's, without this page";
    GameEditor::instance->Toggle();
    game->Advance(0.1);
    GameEditor::instance->Host().Find("Register")->Get<engine::Button>()->clicked.Raise();
    game->Advance(5);
    standin::GameServer::faults = {};
    EXPECT_TRUE(std::filesystem::exists(theirs)) << "else whoever is new would go on with it";
}

TEST_F(DevelopersGame, ForgetsWhoeverRegistersAnewInTheMiddleOfAJourney) {
    const std::string before = game->Get<UserModel>().id_user;
    GameEditor::instance->Toggle();
    GameEditor::instance->PushMenu("Player");
    game->Get<TravelService>().TravelToCity(1).Detach();
    game->Advance(0.02);
    GameEditor::instance->Host().Find("Register")->Get<engine::Button>()->clicked.Raise();
    game->Advance(0.02);
    game->Get<ISaveService>().Save(); // the game stands until the journey is over
    game->Advance(1);
    game->WaitUntilPlayed();
    EXPECT_NE(game->Get<UserModel>().id_user, before);
}

TEST_F(DevelopersGame, TakesItsButtonAlongWhenItStartsAnew) {
    const auto isThere = [](const char* name) { return engine::Scenes::The().Root().Find(name) != nullptr; };
    GameEditor::instance->Toggle();
    game->Advance(0.2);
    EXPECT_TRUE(isThere("AddMoneyButton"));
    game->Get<RestartManager>().Restart();
    for (int frames = 100; frames > 0 && isThere("Quillan - Game"); --frames) game->Advance(0.1);
    EXPECT_FALSE(isThere("Quillan - Game"));
    EXPECT_FALSE(isThere("AddMoneyButton")) << "in no frame, as whoever pressed it would look for the game";
}

} // namespace
} // namespace game::kit
