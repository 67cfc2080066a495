#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/canvas/scroll_view.h"
#include "framework/ui/covers/cover_service.h"
#include "framework/ui/menu/input_filter.h"
#include "framework/ui/menu/ui_animations.h"
#include "framework/ui/parts/toggles.h"
#include "framework/ui/screen.h"
#include "game/money/money_button.h"
#include "game/money/money_service.h"
#include "support/cinema.h"
#include "support/folder.h"

namespace game {
namespace {

using engine::On;

struct Listener : engine::Object {
    void OnClick() { ++clicks; }
    void OnRefused() { ++refusals; }
    void OnValue(bool value) { told += value ? "on " : "off "; }
    void OnTab(int index) { told += std::to_string(index) + " "; }
    int clicks = 0, refusals = 0;
    std::string told;
};

class ButtonsTest : public ScreenTest<UISystem> {
protected:
    ButtonsTest() : ScreenTest({"AudioInstaller", "DIMessageBusInstaller", "DIEventSystemInstaller", "DIUIInstaller"}) {
        container->Bind<MoneyService>().To<MoneyService>();
        container->Bind<IVideoService>().To(cinema);
        ui.Initialize();
        Pass(1); // so that no button was clicked lately
    }

    template <class T>
    T& Make(const char* name, engine::SceneObject& parent, const char* look = "button") {
        engine::SceneObject& object = engine::Create("ui/parts/" + std::string(look), parent);
        object.SetName(name);
        T& button = object.Add<T>();
        button.Initialize();
        button.onClick.Add(On<&Listener::OnClick>(listener));
        return button;
    }
    template <class T>
    T& Make(const char* name) {
        return Make<T>(name, scene);
    }

    Listener listener;
    Cinema cinema;
};

TEST_F(ButtonsTest, ClickWhereverTheFingerIsReleasedAndHoldTheListMeanwhile) {
    engine::SceneObject& object = scene.AddChild("List");
    auto& list = object.Add<engine::ScrollView>();
    auto& button = Make<ButtonBase>("Button", object);
    Tap("Button"); // within one frame
    Pass(0.1);
    EXPECT_EQ(listener.clicks, 1);
    Press("Button");
    Pass(0.1);
    EXPECT_TRUE(button.IsPressedDown());
    EXPECT_FALSE(list.IsEnabled());
    engine::Input::The().Add({.kind = engine::InputEvent::Kind::Up, .position = {700, 10}});
    Pass(0.1);
    EXPECT_EQ(listener.clicks, 2);
    EXPECT_TRUE(list.IsEnabled());
    // Held while it is switched off: no click, but the list is free again.
    Press("Button");
    Pass(0.1);
    button.SetInteractable(false);
    Touch(engine::InputEvent::Kind::Up, {360, 640});
    Pass(0.1);
    EXPECT_EQ(listener.clicks, 2);
    EXPECT_TRUE(list.IsEnabled());
    EXPECT_FALSE(button.IsPressedDown());
}

TEST_F(ButtonsTest, RefuseOnlyWhoeverCantUseThem) {
    auto& button = Make<ButtonBase>("Button");
    button.onRefused.Add(On<&Listener::OnRefused>(listener));
    Tap("Button");
    Pass(0.1);
    EXPECT_EQ(listener.clicks, 1);
    EXPECT_EQ(listener.refusals, 0);
    const glm::vec2 place = engine::Pointers::FindTapPlace("Button").place;
    button.SetInteractable(false);
    Touch(engine::InputEvent::Kind::Down, place);
    Touch(engine::InputEvent::Kind::Up, place);
    Pass(0.1);
    EXPECT_EQ(listener.clicks, 1);
    EXPECT_EQ(listener.refusals, 1);
}

TEST_F(ButtonsTest, RefuseNobodyWhileTheirMenuComesOrGoes) {
    struct SlowMenu : Menu {
        engine::Tween ShowInternal() override { return engine::Sequence(*this).AppendInterval(0.5f); }
        engine::Tween HideInternal() override { return engine::Sequence(*this).AppendInterval(0.5f); }
    };
    engine::SceneObject& object = scene.AddChild("Menu");
    object.Add<engine::Canvas>();
    object.Add<engine::CanvasGroup>();
    auto& menu = object.Add<SlowMenu>();
    Make<ButtonBase>("Button", object).onRefused.Add(On<&Listener::OnRefused>(listener));
    const glm::vec2 place = engine::Pointers::FindTapPlace("Button").place;
    menu.Initialize();
    menu.HideInstantly();
    const auto tap = [&](double held) {
        Touch(engine::InputEvent::Kind::Down, place);
        Pass(held);
        Touch(engine::InputEvent::Kind::Up, place);
        Pass(0.1);
    };
    menu.Show();
    Pass(0.2);
    tap(0.1);
    tap(0.5); // until it is there
    ASSERT_TRUE(menu.IsVisible());
    menu.Hide();
    Pass(0.2);
    tap(0.1);
    EXPECT_EQ(listener.refusals, 0);
}

TEST_F(ButtonsTest, APressThatSomethingEndsIsNoClick) {
    auto& group = scene.Add<engine::CanvasGroup>();
    auto& outer = scene.AddChild("Pages").Add<engine::ScrollView>(); // turned sideways, with a list on each page
    outer.GetRect().SetBox(engine::Tie::TopLeft, {0, 0, 720, 1280});
    auto& list = outer.Host().AddChild("List").Add<engine::ScrollView>();
    auto& button = Make<ButtonBase>("Button", list.Host());
    auto& filter = container->Get<FilteredInputModule>();
    const glm::vec2 place = engine::Pointers::FindTapPlace("Button").place;
    const std::function<void()> ends[] = {
        [&] { Touch(engine::InputEvent::Kind::Move, place + glm::vec2(100, 0)); },
        [&] { group.interactable = false; },
        [&] { filter.Lock(); },
        [&] {
            for (const bool isPaused : {true, false}) engine::AppEvents::The().paused.Raise(isPaused);
        },
        [&] {
            group.interactable = false; // a menu that closes
            button.Host().SetActive(false);
        },
    };
    for (const auto& end : ends) {
        Touch(engine::InputEvent::Kind::Down, place);
        Pass(0.1);
        EXPECT_TRUE(button.IsPressedDown());
        end();
        Pass(0.1);
        Touch(engine::InputEvent::Kind::Up, place);
        Pass(0.1);
        EXPECT_FALSE(button.IsPressedDown());
        EXPECT_TRUE(list.IsEnabled());
        EXPECT_EQ(listener.clicks, 0);
        group.interactable = true;
        filter.clickableObject.reset();
        button.Host().SetActive(true);
    }
}

TEST_F(ButtonsTest, APressedButtonClicksWhenItDisappearsButNotWhenItIsDestroyed) {
    for (const bool isDestroyed : {false, true}) {
        auto& button = Make<ButtonBase>("Button");
        Press("Button");
        Pass(0.1);
        if (isDestroyed)
            button.Host().Destroy();
        else
            button.Host().SetActive(false);
        Touch(engine::InputEvent::Kind::Up, {1, 1});
        Pass(0.1);
        EXPECT_EQ(listener.clicks, 1);
    }
}

TEST_F(ButtonsTest, AHeldButtonRepeatsEverFaster) {
    Make<ButtonRepeatable>("Plus");
    Press("Plus");
    std::vector<int> times; // in hundredths of a second
    for (int time = 0; time < 400; ++time) {
        const int before = listener.clicks;
        Pass(0.01, 0.01);
        if (listener.clicks > before) times.push_back(time);
    }
    ASSERT_GT(times.size(), 30u);
    EXPECT_EQ(times[0], 0);
    EXPECT_NEAR(times[1] - times[0], 50, 1);
    EXPECT_NEAR(times[2] - times[1], 20, 1);
    EXPECT_NEAR(times[3] - times[2], 18, 1);
    EXPECT_NEAR(times[30] - times[29], 5, 1);
    Release("Plus");
    Pass(1);
    const int clicks = listener.clicks;
    for (int i = 0; i < 3; ++i) {
        Tap("Plus"); // within one frame
        Pass(0.1);
    }
    EXPECT_EQ(listener.clicks, clicks + 3);
}

TEST_F(ButtonsTest, OnlyWhatTheFilterNamesReacts) {
    for (const char* name : {"Plain", "Listed", "Wanted"}) {
        auto& button = Make<ButtonBase>(name);
        button.Host().GetRect()->SetPosition({200, -200 * static_cast<float>(scene.Children().size() - 3)});
    }
    auto& filter = container->Get<FilteredInputModule>();
    std::string told;
    filter.onTouchHandled = [&told] { told += "handled "; };
    filter.onTouchUnhandled = [&told] { told += "unhandled "; };
    const auto places = [] {
        std::vector<glm::vec2> found;
        for (const char* name : {"Plain", "Listed", "Wanted"})
            found.push_back(engine::Pointers::FindTapPlace(name).place);
        found.emplace_back(700, 10); // nothing
        return found;
    }();
    struct {
        std::optional<std::string> name;
        const char* told;
        int clicks;
    } cases[] = {
        {{}, "handled handled handled unhandled ", 3},
        {"Wanted", "unhandled handled unhandled ", 2},
        {"", "unhandled unhandled unhandled ", 1},
        {"wanted", "unhandled unhandled unhandled ", 1},
    };
    for (const auto& [name, expected, clicks] : cases) {
        filter.clickableObject = name;
        filter.clickableWithoutCallbackObjects = {"Listed"};
        told.clear();
        listener.clicks = 0;
        for (const glm::vec2& place : places) {
            Touch(engine::InputEvent::Kind::Down, place);
            Touch(engine::InputEvent::Kind::Up, place);
            Pass(0.1);
        }
        EXPECT_EQ(told, expected);
        EXPECT_EQ(listener.clicks, clicks);
    }
}

TEST_F(ButtonsTest, APriceGreysOutWithTheMoney) {
    auto& buy = engine::Create("ui/parts/wanted/not_revealed", scene).Find("Button")->Need<MoneyButton>();
    buy.Initialize();
    container->Get<MoneyService>().AddMoney(100, "test");
    buy.SetPrice(100);
    EXPECT_TRUE(buy.IsInteractable());
    container->Get<MoneyService>().SpendMoney(0.01, "test");
    buy.Refresh();
    EXPECT_FALSE(buy.IsInteractable());
}

TEST_F(ButtonsTest, AVideoButtonShowsWhetherThereIsOneAndGoesWhenItWasWatched) {
    auto& button = *engine::Create("ui/parts/video_button", scene).Get<VideoButton>();
    button.onVideoWatched.Add(On<&Listener::OnClick>(listener));
    button.Initialize();
    EXPECT_EQ(button.CurrentMode(), VideoButton::Mode::NoVideo);
    cinema.hasVideo = true;
    container->Get<IMessageBus>().Notify(SecondElapsedEvent());
    EXPECT_EQ(button.CurrentMode(), VideoButton::Mode::Normal);
    Pass(0.4);
    Tap("VideoButton");
    Pass(0.1);
    EXPECT_EQ(cinema.shownIn, "DEFAULT_CONTEXT");
    cinema.viewer->OnVideoCanceled();
    EXPECT_TRUE(button.Host().IsActive());
    cinema.viewer->OnVideoFinished();
    EXPECT_FALSE(button.Host().IsActive());
    EXPECT_EQ(listener.clicks, 1);
    button.Host().Destroy();
    EXPECT_FALSE(cinema.viewer) << "a video may end after its menu";
}

TEST_F(ButtonsTest, AVideoThatComesBackAtOnceIsSeen) {
    auto& button = *engine::Create("ui/parts/video_button", scene).Get<VideoButton>();
    button.Initialize();
    for (const bool hasVideo : {true, false, true}) {
        cinema.hasVideo = hasVideo;
        button.Refresh();
        Pass(0.1, 0.02);
    }
    Pass(0.5);
    const auto isSeen = [&](const char* area) {
        const auto* object = button.Host().Find(area);
        return object && object->Scale().x == 1;
    };
    EXPECT_TRUE(isSeen("ButtonArea") && isSeen("NormalArea"));
    EXPECT_FALSE(isSeen("NoVideoArea") || isSeen("NoAdsArea"));
}

TEST_F(ButtonsTest, ASwitchTellsOfAChangeWhenItHasBeenSeen) {
    auto& toggle = *engine::Create("ui/parts/switch", scene).Get<ToggleButton>();
    toggle.OnValueChanged.Add(On<&Listener::OnValue>(listener));
    toggle.SwitchTo(true, true);
    Pass(1);
    EXPECT_EQ(listener.told, "") << "what code sets isn't the player's choice";
    Tap("Switch");
    Pass(0.05);
    EXPECT_FALSE(toggle.isOn);
    EXPECT_TRUE(engine::Scenes::The().Persistent().GetBelow<engine::AudioSource>()->IsPlaying());
    EXPECT_EQ(listener.told, "");
    Pass(0.3);
    EXPECT_EQ(listener.told, "off ");
}

class TabsTest : public ButtonsTest {
protected:
    TabsTest() {
        tabs.Add<engine::Rect>();
        for (const char* name : {"First", "Second", "Third"}) {
            engine::SceneObject& tab = engine::Create("ui/parts/tab", tabs);
            tab.SetName(name);
            tab.GetRect()->SetPosition({150 * static_cast<float>(tabs.Children().size()), -100});
        }
    }
    /// Those that look open.
    std::string Open() const {
        std::string open;
        for (const auto& tab : tabs.Children())
            if (tab->Find("Open")) open += tab->Name() + " ";
        return open;
    }

    engine::SceneObject& tabs = scene.AddChild("Tabs");
    TabButtonsGroup& group = tabs.Add<TabButtonsGroup>();
};

TEST_F(TabsTest, AlwaysOneIsOpen) {
    group.Initialize();
    group.Select(2); // at once
    Pass(1);
    EXPECT_EQ(Open(), "Third ");
    EXPECT_EQ(engine::Pointers::FindTapPlace("First").trouble, "");
    group.Select(1);
    Pass(0.1);
    group.Select(0); // though it is still locked
    Pass(1);
    EXPECT_EQ(Open(), "First ");
    EXPECT_EQ(engine::Pointers::FindTapPlace("First").trouble, "");
    group.Select(2);
    Pass(1);
    tabs.Find("Second")->Destroy();
    group.Select(0);
    Pass(1);
    EXPECT_EQ(Open(), "First ");
    group.Select(2);
    Pass(1);
    group.Dispose();
    group.Initialize();
    Pass(1);
    EXPECT_EQ(Open(), "First ");
}

TEST_F(TabsTest, TheOthersWaitForTheChange) {
    group.Initialize();
    group.onTabSelected.Add(On<&Listener::OnTab>(listener));
    Pass(0.5);
    group.Select(5);
    Tap("First"); // it is selected already
    Pass(0.1);
    EXPECT_EQ(listener.told, "");
    Tap("Third");
    Pass(0.2); // it begins in the next frame
    EXPECT_EQ(engine::Pointers::FindTapPlace("First").trouble, "First is disabled");
    Pass(0.4);
    Tap("First");
    Pass(0.5);
    EXPECT_EQ(listener.told, "2 0 ");
    EXPECT_EQ(group.SelectedTabButtonIndex(), 0);
}

/// Builds a template that the game doesn't have.
engine::SceneObject& Build(const std::string& name, std::string_view text, engine::SceneObject& parent) {
    const TestData data;
    engine::WriteFile(data.path / "templates" / (name + ".txt"), text);
    return engine::Create(name, parent);
}

TEST_F(ButtonsTest, AWrongLineOfContentIsAnErrorAndNoCrash) {
    std::string errors;
    const auto before = engine::log::Listen([&errors](engine::LogLevel level, std::string_view text) {
        if (level == engine::LogLevel::Error) errors += text;
    });
    engine::SceneObject& object = Build("wrong", R"(
object Wrong
    CanvasGroup
    ParticleSystemAutoPlay
    GoToZoneButton
    ButtonToggle
    CoverService)",
                                        scene);
    Pass(0.1);
    engine::log::Listen(before);
    for (const char* missing : {"Wrong has no Particles", "Wrong has no Button", "Wrong has no Toggle"})
        EXPECT_NE(errors.find(missing), std::string::npos) << errors;
    EXPECT_THROW(object.Get<CoverService>()->ShowBlackCover(1, {}), std::logic_error);
    auto& group = *object.Get<engine::CanvasGroup>();
    EXPECT_THROW(UIAnimations::ResizeHorizontalLayout(group, 0, 1, 1), std::logic_error);
}

TEST_F(ButtonsTest, AToggleTurnedBackAtOnceLooksAsItIs) {
    engine::SceneObject& object = Build("toggle", R"(
object Toggle
    Rect
    Image
    Toggle
    LayoutElement size 100 50
    ButtonToggle _element self _background self _nameGroup Name _normalSize 100 50 _expandedSize 200 50
    object Name
        CanvasGroup alpha 0)",
                                        scene);
    const auto& name = *object.Find("Name")->Get<engine::CanvasGroup>();
    auto& toggle = *object.Get<ButtonToggle>();
    Pass(0.1);
    toggle.Select();
    Pass(0.08, 0.02);
    toggle.Deselect();
    Pass(1);
    EXPECT_EQ(object.Get<engine::LayoutElement>()->PreferredSize().x, 100);
    EXPECT_EQ(name.Alpha(), 0);
}

TEST_F(ButtonsTest, TransitionsEndWhereTheyAreMeantTo) {
    using namespace UIAnimations;
    struct Look {
        glm::vec2 place{100, 50}, size{40, 20}, asked{10, 10};
        float alpha = 1, scale = 1;
        bool isActive = true;
        bool operator==(const Look&) const = default;
    };
    const struct {
        const char* what;
        Sequence (*play)(engine::CanvasGroup&);
        Look end;
    } cases[] = {
        {"fades in", [](auto& group) { return FadeIn(group); }, {}},
        {"fades out", [](auto& group) { return FadeOut(group); }, {.alpha = 0, .isActive = false}},
        {"rises", [](auto& group) { return AppearVertical(group, 0, 70); }, {.place = {100, 70}}},
        {"slides in", [](auto& group) { return AppearHorizontal(group, 0, 70); }, {.place = {70, 50}}},
        {"sinks",
         [](auto& group) { return DisappearVertical(group, 0, -30); },
         {.place = {100, 20}, .alpha = 0, .isActive = false}},
        {"slides out",
         [](auto& group) { return DisappearHorizontal(group, 0, -30); },
         {.place = {70, 50}, .alpha = 0, .isActive = false}},
        {"gets wide", [](auto& group) { return ResizeHorizontal(group, 0, 90, 0.2f); }, {.size = {90, 20}}},
        {"gets high", [](auto& group) { return ResizeVertical(group, 0, 90, 0.2f); }, {.size = {40, 90}}},
        {"asks for width", [](auto& group) { return ResizeHorizontalLayout(group, 0, 90, 0.2f); }, {.asked = {90, 10}}},
        {"asks for height", [](auto& group) { return ResizeVerticalLayout(group, 0, 90, 0.2f); }, {.asked = {10, 90}}},
        {"unfolds", [](auto& group) { return AppearResizingHorizontal(group, 0, 90, 0.2f); }, {.size = {90, 20}}},
        {"folds",
         [](auto& group) { return DisappearResizingHorizontal(group, 40, 0, 0.2f); },
         {.size = {0, 20}, .alpha = 0, .isActive = false}},
        {"pops up", [](auto& group) { return BouncyScaleIn(group); }, {}},
        {"shrinks", [](auto& group) { return BouncyScaleOut(group); }, {.scale = 0, .isActive = false}},
        {"shakes", [](auto& group) { return Shake(group, 0.2f); }, {}},
    };
    for (const auto& [what, play, end] : cases) {
        engine::SceneObject& object = scene.AddChild(what);
        auto& rect = object.Add<engine::Rect>();
        rect.SetPosition({100, 50});
        rect.SetSizeDelta({40, 20});
        auto& group = object.Add<engine::CanvasGroup>();
        auto& layout = object.Add<engine::LayoutElement>();
        layout.SetPreferredSize({10, 10});
        play(group);
        Pass(0.5);
        const Look look{rect.Position(), rect.SizeDelta(), layout.PreferredSize(),
                        group.Alpha(),   object.Scale().x, object.IsActiveSelf()};
        EXPECT_TRUE(look == end) << what << " " << look.place.x << " " << look.place.y << ", " << look.size.x << " "
                                 << look.size.y << ", " << look.asked.x << " " << look.asked.y << ", " << look.alpha
                                 << " " << look.scale;
    }
}

} // namespace
} // namespace game
