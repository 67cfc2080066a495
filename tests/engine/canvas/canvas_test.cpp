#include "engine/canvas/canvas.h"

#include <gtest/gtest.h>

#include "allocations.h"
#include "engine/base/random.h"
#include "engine/canvas/controls.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/canvas/layout.h"
#include "engine/canvas/painter.h"
#include "engine/canvas/scroll_view.h"
#include "engine/draw/window.h"
#include "engine/frame.h"
#include "engine/input/gestures.h"
#include "engine/scene/scenes.h"
#include "engine/text/localization.h"
#include "engine/world/camera.h"

namespace engine {
namespace {

class CanvasTest : public testing::Test {
protected:
    CanvasTest() {
        Scenes::The().Clear();
        Window::The().SetSize({720, 1280});
        root = &Scenes::The().Make("Scene", *container).AddChild("Root");
        root->Add<Canvas>();
    }
    ~CanvasTest() override {
        Window::The().SetSize({720, 1280});
        Scenes::The().Clear();
    }

    /// A picture at x y width height, from the upper left of its parent.
    static SceneObject& AddBox(SceneObject& parent, const char* name, const glm::vec4& box) {
        SceneObject& object = parent.AddChild(name);
        object.Add<Rect>().SetBox(Tie::TopLeft, box);
        object.Add<Image>();
        return object;
    }
    static std::string At(float x, float y) { // from the upper left
        const SceneObject* object = Canvases::The().ObjectAt({x, 1280 - y});
        return object ? object->Name() : "";
    }
    static void Frame() { FrameLoop::The().Step(1 / 30.0); }
    static void Touch(InputEvent::Kind kind, float x, float y, int finger = InputEvent::mouse) {
        Input::The().Add({.kind = kind, .position = {x, 1280 - y}, .finger = finger});
    }

    Owned<Container> container = MakeOwned<Container>();
    SceneObject* root = nullptr;
};

TEST_F(CanvasTest, RectsFollowTheirTiesOnEveryScreen) {
    SceneObject& corner = root->AddChild("corner");
    corner.Add<Rect>().SetBox(Tie::BottomRight, {12, 16, 128, 124});
    SceneObject& edge = root->AddChild("edge");
    edge.Add<Rect>().SetBox(Tie::TopEdge, {16, 0, 16, 88});
    struct {
        glm::ivec2 screen;
        glm::vec4 corner; // on the screen: its left, bottom, right, top
        float width;
    } cases[] = {
        {{720, 1280}, {580, 16, 708, 140}, 688},
        {{360, 840}, {290, 8, 354, 70}, 688},       // 9:21: the same width, more height
        {{768, 1280}, {628, 16, 756, 140}, 736},    // 3:5: the same height, a little more width
        {{960, 1280}, {820, 16, 948, 140}, 928},    // 3:4: the same height, more width
        {{1920, 1280}, {1300, 16, 1428, 140}, 928}, // landscape: the game in the middle
    };
    for (const auto& c : cases) {
        Window::The().SetSize(c.screen);
        Canvases::The().Refresh();
        const auto corners = corner.GetRect()->Corners();
        EXPECT_EQ(glm::vec4(corners[0], corners[2]), c.corner) << c.screen.x;
        EXPECT_EQ(edge.GetRect()->Size(), glm::vec2(c.width, 88)) << c.screen.x;
    }
}

TEST_F(CanvasTest, FingersFeelWhatIsSeenOnTop) {
    SceneObject& panel = AddBox(*root, "panel", {100, 100, 400, 400});
    AddBox(panel, "inside", {0, 0, 100, 100});
    AddBox(*root, "later", {150, 150, 100, 100});
    SceneObject& popup = AddBox(*root, "popup", {100, 100, 100, 100});
    popup.Add<Canvas>().SetSorting("UI", 100);
    popup.SetSiblingIndex(0); // first in the tree, but of a higher order
    EXPECT_EQ(At(110, 110), "popup");
    EXPECT_EQ(At(199.5f, 205), "later");
    EXPECT_EQ(At(300, 300), "panel");
    EXPECT_EQ(At(600, 600), "");
    auto& group = popup.Add<CanvasGroup>();
    group.blocksRaycasts = false;
    EXPECT_EQ(At(110, 110), "inside");
    panel.SetScale(glm::vec3(0));
    EXPECT_EQ(At(110, 110), "");
}

TEST_F(CanvasTest, SmallButtonsAreFeltInAFingertipButNotOverTheirNeighbours) {
    AddBox(*root, "small", {100, 100, 40, 40}).Add<Button>();
    AddBox(*root, "next", {150, 100, 40, 40}).Add<Button>();
    EXPECT_EQ(At(80, 120), "small");
    EXPECT_EQ(At(152, 120), "next");
    EXPECT_EQ(At(147, 120), "next");
    EXPECT_EQ(At(60, 120), "");
    SceneObject& card = AddBox(*root, "card", {100, 300, 400, 200});
    card.Add<Button>();
    AddBox(card, "help", {300, 0, 40, 40}).Add<Button>();
    EXPECT_EQ(At(390, 320), "help") << "it may also take from what it stands on";
}

/// Notes what it hears.
struct Ear : RectPart, PointerListener {
    std::string heard;
    bool isInteractable = true;
    bool IsInteractable() const override { return isInteractable; }
    void OnPointerDown(Pointer& pointer) override { heard += "down" + std::to_string(pointer.clickCount) + " "; }
    void OnPointerUp(Pointer& pointer) override { heard += pointer.isCancelled ? "cancelled " : "up "; }
    void OnPointerClick(Pointer&) override { heard += "click "; }
    void OnPointerEnter(Pointer&) override { heard += "enter "; }
    void OnPointerExit(Pointer&) override { heard += "exit "; }
    void OnDrop(Pointer&) override { heard += "drop "; }
    std::string Take() { return std::exchange(heard, ""); }
};
struct Handle : RectPart, DragListener {
    std::string heard;
    void OnBeginDrag(Pointer&) override { heard += "begin "; }
    void OnDrag(Pointer& pointer) override { heard += std::to_string(static_cast<int>(pointer.delta.x)) + " "; }
    void OnEndDrag(Pointer& pointer) override {
        heard += pointer.isCancelled ? "cancelled" : "end on " + pointer.over->Name();
    }
};
struct Taps : Object {
    std::string heard;
    void Note(bool isClick) { heard += isClick ? "click " : "nothing "; }
};

using Kind = InputEvent::Kind;

TEST_F(CanvasTest, OnlyTheNearestListenerHearsAFinger) {
    SceneObject& card = AddBox(*root, "card", {100, 100, 400, 200});
    SceneObject& button = AddBox(card, "button", {0, 0, 100, 100});
    Ear &outer = card.Add<Ear>(), &inner = button.Add<Ear>();
    Touch(Kind::Down, 150, 150);
    Touch(Kind::Up, 150, 150); // in one frame
    Frame();
    EXPECT_EQ(inner.Take(), "enter down1 up click ");
    Touch(Kind::Down, 150, 150);
    Touch(Kind::Move, 300, 250);
    Touch(Kind::Up, 300, 250);
    Frame();
    EXPECT_EQ(inner.Take(), "down2 exit up ") << "it hears of the end wherever that is";
    EXPECT_EQ(outer.Take(), "enter ");
    inner.SetEnabled(false);
    Touch(Kind::Down, 150, 150);
    Touch(Kind::Up, 150, 150);
    Frame();
    EXPECT_EQ(outer.Take(), "down1 up click ");
}

TEST_F(CanvasTest, ADragTakesThePressFromButtonsAndEndsInADrop) {
    SceneObject& list = AddBox(*root, "list", {0, 0, 720, 300});
    auto& handle = list.Add<Handle>();
    Ear& button = AddBox(list, "button", {0, 0, 100, 100}).Add<Ear>();
    Ear& bin = AddBox(*root, "bin", {0, 400, 100, 100}).Add<Ear>();
    Touch(Kind::Down, 50, 50);
    Frame();
    Touch(Kind::Move, 55, 50); // within what a finger slips
    Frame();
    EXPECT_EQ(button.Take(), "enter down1 ");
    Touch(Kind::Move, 70, 50);
    Touch(Kind::Move, 80, 50);
    Frame();
    EXPECT_EQ(button.Take(), "cancelled ");
    Touch(Kind::Move, 50, 450);
    Touch(Kind::Up, 50, 450);
    Frame();
    EXPECT_EQ(handle.heard, "begin 25 -30 end on bin");
    EXPECT_EQ(bin.Take(), "enter drop ");
}

TEST_F(CanvasTest, AFilterDecidesWhoReacts) {
    Ear& allowed = AddBox(*root, "allowed", {100, 100, 100, 100}).Add<Ear>();
    Ear& locked = AddBox(*root, "locked", {300, 100, 100, 100}).Add<Ear>();
    Taps taps;
    Pointers::The().tapped.Add(On<&Taps::Note>(taps));
    Pointers::The().allows = [](const SceneObject& object) { return object.Name() == "allowed"; };
    for (const float x : {150.0f, 350.0f, 600.0f}) {
        Touch(Kind::Down, x, 150);
        Touch(Kind::Up, x, 150);
        Frame();
    }
    EXPECT_EQ(Pointers::FindTapPlace("locked").trouble, "locked is locked at the moment");
    Pointers::The().allows = nullptr;
    EXPECT_EQ(allowed.Take(), "enter down1 up click exit ");
    EXPECT_EQ(locked.Take(), "enter exit ");
    EXPECT_EQ(taps.heard, "click nothing nothing ");
}

/// Notes presses only.
struct Key final : Ear {
    void OnPointerDown(Pointer&) override { heard += "down "; }
    void OnPointerEnter(Pointer&) override {}
    void OnPointerExit(Pointer&) override {}
};

TEST_F(CanvasTest, APressEndsForWhoeverHeardItAndForNobodyElse) {
    Key& key = AddBox(*root, "key", {100, 100, 100, 100}).Add<Key>();
    auto& group = root->Add<CanvasGroup>();
    const std::function<void(bool)> open[] = {
        [&](bool isOpen) { key.isInteractable = isOpen; },
        [&](bool isOpen) { group.interactable = isOpen; },
        [&](bool isOpen) { Pointers::The().allows = [isOpen](const SceneObject&) { return isOpen; }; },
    };
    for (const auto& set : open) {
        for (const bool isOpen : {false, true}) {
            set(isOpen);
            Touch(Kind::Down, 150, 150);
            Frame();
            set(!isOpen);
            Touch(Kind::Up, 150, 150);
            Frame();
            EXPECT_EQ(key.Take(), isOpen ? "down cancelled " : "");
        }
        set(true);
    }
    Pointers::The().allows = nullptr;
}

TEST_F(CanvasTest, TwoFingersOnOneButtonPressItOnce) {
    Key& key = AddBox(*root, "key", {100, 100, 100, 100}).Add<Key>();
    for (const Kind kind : {Kind::Down, Kind::Up})
        for (const int finger : {1, 2}) Touch(kind, 150, 150, finger);
    Frame();
    EXPECT_EQ(key.Take(), "down up click ");
}

TEST_F(CanvasTest, ABarThatOnlyShowsSomethingIsNotFelt) {
    SceneObject& card = AddBox(*root, "card", {100, 100, 400, 200});
    SceneObject& bar = AddBox(card, "bar", {0, 0, 400, 50});
    auto& slider = bar.Add<Slider>();
    Ear& ear = card.Add<Ear>();
    for (const bool isSetByFingers : {false, true}) {
        slider.interactable = isSetByFingers;
        Touch(Kind::Down, 300, 120);
        Touch(Kind::Up, 300, 120);
        Frame();
        EXPECT_EQ(ear.Take(), isSetByFingers ? "exit " : "enter down1 up click ");
        EXPECT_EQ(slider.Value(), isSetByFingers ? 0.5f : 0);
    }
}

struct Hand : Object {
    Hand() {
        auto& gestures = Gestures::The();
        gestures.simpleTap.Add(On<&Hand::Tap>(*this));
        gestures.swipe.Add(On<&Hand::Swipe>(*this));
        gestures.swipeEnd.Add(On<&Hand::SwipeEnd>(*this));
        gestures.pinchOut.Add(On<&Hand::Pinch>(*this));
    }
    void Note(const char* what, const Gesture& gesture) {
        heard += what;
        heard += gesture.beganOnInterface ? " on the interface " : " ";
        if (fails) throw std::runtime_error("a failing listener");
    }
    void Tap(const Gesture& gesture) { Note("tap", gesture); }
    void Swipe(const Gesture& gesture) { Note("swipe", gesture); }
    void SwipeEnd(const Gesture& gesture) { Note("end", gesture); }
    void Pinch(const Gesture& gesture) { Note("pinch", gesture); }
    std::string Take() { return std::exchange(heard, ""); }
    std::string heard;
    bool fails = false;
};

TEST_F(CanvasTest, AThumbOnTheInterfaceLeavesTheWorldToTheOtherFingers) {
    AddBox(*root, "button", {0, 1100, 200, 100}).Add<Ear>();
    Hand hand;
    Touch(Kind::Down, 100, 1150, 0);
    Touch(Kind::Down, 300, 300, 1);
    Frame();
    for (const float x : {350.0f, 400.0f}) {
        Touch(Kind::Move, x, 300, 1);
        Frame();
    }
    EXPECT_EQ(hand.Take(), "swipe ");
    Touch(Kind::Up, 100, 1150, 0);
    Frame();
    EXPECT_EQ(hand.Take(), "tap on the interface ");
    Touch(Kind::Up, 400, 300, 1);
    Frame();
    EXPECT_EQ(hand.Take(), "end ");
}

TEST_F(CanvasTest, OnlyASingleFingerThatHardlyMovesTaps) {
    Hand hand;
    for (const auto& [to, heard] : {std::pair(305, "tap "), std::pair(320, "end ")}) {
        Touch(Kind::Down, 300, 300);
        Touch(Kind::Move, to, 300);
        Touch(Kind::Up, to, 300);
        Frame();
        EXPECT_EQ(hand.Take(), heard);
    }
    for (const int finger : {0, 1}) Touch(Kind::Down, 300, 300, finger);
    Touch(Kind::Move, 500, 300, 1);
    Frame();
    for (const int finger : {1, 0}) Touch(Kind::Up, 300 + 200 * finger, 300, finger);
    Frame();
    EXPECT_EQ(hand.Take(), "pinch ");
}

TEST_F(CanvasTest, AListenerThatFailsKeepsNobodyFromTheRestOfTheInput) {
    Ear& ear = AddBox(*root, "ear", {0, 0, 100, 100}).Add<Ear>();
    Hand hand;
    hand.fails = true;
    for (const float x : {300.0f, 50.0f, 300.0f}) {
        Touch(Kind::Down, x, 50);
        Touch(Kind::Up, x, 50);
    }
    Frame();
    EXPECT_EQ(hand.Take(), "tap tap on the interface tap ");
    EXPECT_EQ(ear.Take(), "enter down1 up click exit ");
}

TEST_F(CanvasTest, APauseTakesTheFingersAway) {
    Ear& ear = AddBox(*root, "ear", {0, 0, 100, 100}).Add<Ear>();
    Hand hand;
    Touch(Kind::Down, 50, 50, 0);
    Touch(Kind::Down, 300, 300, 1);
    Frame();
    EXPECT_EQ(ear.Take(), "enter down1 ");
    AppEvents::The().paused.Raise(true); // both are lifted meanwhile, and nobody hears of it
    AppEvents::The().paused.Raise(false);
    Frame();
    EXPECT_EQ(ear.Take(), "cancelled exit ");
    Touch(Kind::Down, 300, 300, 2);
    Frame();
    for (const float x : {400.0f, 500.0f}) {
        Touch(Kind::Move, x, 300, 2);
        Frame();
    }
    Touch(Kind::Up, 500, 300, 2);
    Frame();
    EXPECT_EQ(hand.Take(), "swipe end ");
}

TEST_F(CanvasTest, TheWheelDoesNothingToWhatComesLater) {
    Input::The().Add({.kind = Kind::Wheel, .position = {360, 640}, .wheel = 5});
    Frame();
    Hand hand;
    Frame();
    EXPECT_EQ(hand.Take(), "");
}

struct World : Object {
    int taps = 0;
    void Tap(const Gesture& gesture) { taps += !Pointers::IsOverInterface(gesture.position); }
};

TEST_F(CanvasTest, AButtonThatGoesWithItsClickKeepsTheTapFromTheWorld) {
    struct Vanishing : RectPart, PointerListener {
        void OnPointerClick(Pointer&) override { Host().Destroy(); }
    };
    AddBox(*root, "button", {100, 100, 100, 100}).Add<Vanishing>();
    World world;
    Gestures::The().simpleTap.Add(On<&World::Tap>(world));
    for (int i = 0; i < 2; ++i) {
        Touch(Kind::Down, 150, 150);
        Touch(Kind::Up, 150, 150);
        Frame();
        EXPECT_EQ(world.taps, i);
    }
}

TEST_F(CanvasTest, ScriptsLearnWhereToTapOrWhyTheyCant) {
    Ear& button = AddBox(*root, "button", {100, 100, 100, 100}).Add<Ear>();
    AddBox(*root, "away", {800, 100, 100, 100});
    const auto trouble = [](const char* name) { return Pointers::FindTapPlace(name).trouble; };
    EXPECT_EQ(trouble("button"), "");
    EXPECT_EQ(trouble("away"), "away is outside the screen");
    EXPECT_EQ(trouble("nobody"), "there is no element nobody");
    button.isInteractable = false;
    EXPECT_EQ(trouble("button"), "button is disabled");
    button.isInteractable = true;
    AddBox(*root, "badge", {140, 140, 30, 30});
    EXPECT_EQ(Pointers::FindTapPlace("button").place, glm::vec2(120, 1100)) << "beside the badge";
    AddBox(*root, "cover", {0, 0, 720, 1280});
    EXPECT_EQ(trouble("button"), "button is covered by Scene/Root/cover");
}

class ListTest : public CanvasTest {
protected:
    ListTest() {
        SceneObject& window = AddBox(*root, "window", {0, 0, 720, 600});
        window.Remove(*window.Get<Image>());
        window.Add<Mask>();
        list = &window.Add<ScrollView>();
        SceneObject& content = window.AddChild("content");
        content.Add<Rect>().SetBox(Tie::TopEdge, {0, 0, 0, 0});
        auto& column = content.Add<Layout>();
        column.kind = Layout::Kind::Column;
        column.gap = {0, 10};
        column.spreads = true;
        for (int i = 0; i < 200; ++i) {
            SceneObject& card = AddBox(content, ("card" + std::to_string(i)).c_str(), {0, 0, 100, 90});
            auto& name = card.AddChild("name").Add<Label>();
            name.SetText("Card " + std::to_string(i));
            name.isHit = false;
        }
        list->content = content.GetRect();
    }
    ScrollView* list = nullptr;
};

TEST_F(ListTest, MovesGlidesAndSpringsBack) {
    EXPECT_EQ(list->Range().y, 200 * 90 + 199 * 10 - 600);
    EXPECT_EQ(At(10, 105), "card1");
    EXPECT_EQ(At(10, 601), "") << "the mask ends there";
    Touch(Kind::Down, 300, 500);
    for (int i = 1; i <= 5; ++i) {
        Touch(Kind::Move, 300, 500 - static_cast<float>(i) * 40);
        Frame();
    }
    EXPECT_EQ(list->Offset().y, 200);
    Touch(Kind::Up, 300, 300);
    for (int i = 0; i < 60; ++i) Frame();
    EXPECT_GT(list->Offset().y, 300) << "it glides on";
    list->SetNormalizedPosition(1);
    EXPECT_EQ(At(10, 5), "card0");
    Touch(Kind::Down, 300, 300);
    Touch(Kind::Move, 300, 500);
    Frame();
    EXPECT_LT(list->Offset().y, -50);
    Touch(Kind::Up, 300, 500);
    for (int i = 0; i < 60; ++i) Frame();
    EXPECT_EQ(list->Offset().y, 0);
}

TEST_F(CanvasTest, AListThatWasMovedBeforeItIsFirstSeenHasItsUpperEnd) {
    root->SetActive(false);
    SceneObject& window = AddBox(*root, "window", {0, 0, 720, 600});
    Rect& content = *AddBox(window, "content", {0, 0, 720, 1000}).GetRect();
    const glm::vec2 rest = content.Position();
    auto& moved = window.Add<ScrollView>();
    moved.content = &content;
    moved.SetOffset({0, 300});
    root->SetActive(true);
    Frame();
    moved.SetOffset({0, 0});
    EXPECT_EQ(content.Position(), rest);
}

TEST_F(ListTest, BringsACardToItsMiddle) {
    const auto& cards = list->content->Host().Children();
    list->Center(*cards[50]->GetRect());
    EXPECT_EQ(At(10, 300), "card50");
    list->Center(*cards[1]->GetRect());
    EXPECT_EQ(list->Offset().y, 0) << "no further than its end";
    root->SetScale(glm::vec3(0)); // its menu is about to pop up
    list->Center(*cards[70]->GetRect());
    root->SetScale(glm::vec3(1));
    EXPECT_EQ(At(10, 300), "card70");
    list->content->SetSize(1, 100);
    list->Center(*cards[1]->GetRect());
    EXPECT_EQ(list->Offset().y, 0) << "all of it is seen";
}

TEST_F(ListTest, OnlyWhatIsSeenIsAwake) {
    const auto awake = [this] {
        const auto& cards = list->content->Host().Children();
        return std::ranges::count_if(cards, [](const auto& card) { return card->IsActive(); });
    };
    Frame();
    EXPECT_EQ(awake(), 8);
    root->SetActive(false);
    root->SetActive(true);
    EXPECT_EQ(awake(), 8) << "from the first moment on";
    root->SetScale(glm::vec3(0)); // as a menu that appears
    Frame();
    EXPECT_EQ(awake(), 8);
    root->SetScale(glm::vec3(1));
    list->SetOffset({0, 5000});
    EXPECT_EQ(At(10, 5), "card50");
    EXPECT_EQ(list->Range().y, 200 * 90 + 199 * 10 - 600) << "the others keep their place";
    root->Find("card50")->Destroy();
    list->content->Host().Children()[51]->SetActive(false);
    EXPECT_EQ(At(10, 105), "card53");
}

TEST_F(ListTest, AListThatGetsShorterStillShowsItsEnd) {
    list->SetNormalizedPosition(0);
    Frame();
    const auto& cards = list->content->Host().Children();
    const auto shorten = [](const auto& rows) -> Flow<> {
        co_await NextFrame(); // as an answer of the server does it, when the list has already been updated
        for (size_t i = 20; i < rows.size(); ++i) rows[i]->SetActive(false);
    };
    shorten(cards).Detach();
    Frame();
    EXPECT_EQ(At(10, 595), "card19") << "in the very frame";
    Touch(Kind::Down, 300, 500);
    Touch(Kind::Move, 300, 300);
    Frame();
    EXPECT_GT(list->Offset().y, list->Range().y + 50) << "a finger may pull it further";
    Touch(Kind::Up, 300, 300);
    Frame();
}

TEST_F(ListTest, ARowMayTakeOthersAwayWhenItWakes) {
    struct Last : Component {
        void OnEnable() override {
            const auto& rows = Host().Parent()->Children();
            while (rows.back().get() != &Host()) rows.back()->Destroy();
        }
    };
    Frame();
    root->Find("window")->Find("card20", Include::Inactive)->Add<Last>();
    list->SetOffset({0, 1800});
    EXPECT_EQ(list->content->Host().Children().size(), 21u);
}

TEST_F(ListTest, AnUnchangedScreenCostsNothing) {
    Frame();
    EXPECT_EQ(Canvases::The().Refresh(), 1);
    EXPECT_EQ(Canvases::The().Refresh(), 0);
    Frame();
    const size_t before = Allocations();
    Frame();
    Canvases::The().Refresh();
    EXPECT_EQ(Allocations(), before);
    list->SetOffset({0, 500});
    EXPECT_EQ(Canvases::The().Refresh(), 1);
}

TEST_F(CanvasTest, LayoutsFitTheirContent) {
    SceneObject& row = root->AddChild("row");
    row.Add<Rect>().SetBox(Tie::TopLeft, {10, 10, 0, 0});
    auto& layout = row.Add<Layout>();
    layout.gap = {8, 8};
    layout.padding = {4, 4, 4, 4};
    AddBox(row, "a", {0, 0, 50, 20});
    SceneObject& b = AddBox(row, "b", {0, 0, 30, 40});
    EXPECT_EQ(row.GetRect()->Size(), glm::vec2(96, 48));
    b.SetActive(false);
    EXPECT_EQ(row.GetRect()->Size(), glm::vec2(58, 28));
    AddBox(row, "c", {0, 0, 10, 10});
    EXPECT_EQ(row.GetRect()->Size(), glm::vec2(76, 28));
    row.GetRect()->SetSize(0, 0);
    EXPECT_EQ(row.GetRect()->Size(), glm::vec2(0, 28)) << "it no longer asks its content";
}

TEST_F(CanvasTest, WhatIsSwitchedOffDoesNotArrangeItsRowAnew) {
    struct Asked : Graphic { // a row asks when it shares its room
        mutable int times = 0;
        void Draw(Painter&) const override {}
        bool CanShrink() const override { return ++times, true; }
    };
    SceneObject& row = root->AddChild("row");
    row.Add<Rect>().SetBox(Tie::TopLeft, {0, 0, 100, 100});
    row.Add<Layout>();
    SceneObject& seen = row.AddChild("seen");
    seen.Add<Rect>().SetBox(Tie::TopLeft, {0, 0, 80, 50});
    auto& asked = seen.Add<Asked>();
    for (int i = 0; i < 50; ++i) AddBox(row, "pooled", {0, 0, 70, 50}).SetActive(i == 0);
    asked.times = 0;
    for (const auto& child : row.Children()) EXPECT_EQ(child->GetRect()->Size().y, 50);
    EXPECT_EQ(seen.GetRect()->Size().x, 30) << "the other one can't shrink";
    EXPECT_LE(asked.times, 2);
}

TEST_F(CanvasTest, AMaskCutsWhatIsTurned) {
    Atlas atlas;
    Painter painter(atlas);
    std::vector<CanvasVertex> corners;
    const Box mask{{0, 0}, {100, 100}};
    const auto draw = [&](float degrees, const glm::vec2& at) {
        const float angle = glm::radians(degrees);
        painter.Begin(corners, 1);
        painter.SetPlace({{std::cos(angle), std::sin(angle), -std::sin(angle), std::cos(angle)}, at}, 1, mask);
        painter.Fill({{-50, -50}, {50, 50}}, Colour());
        float area = 0;
        for (size_t i = 0; i < corners.size(); i += 4) {
            for (size_t j = 0; j < 4; ++j) {
                const glm::vec2 one = corners[i + j].place, next = corners[i + (j + 1) % 4].place;
                EXPECT_TRUE(mask.Grown(0.01f).Has(one));
                area += (one.x * next.y - next.x * one.y) / 2;
            }
        }
        return area;
    };
    EXPECT_NEAR(draw(0, {0, 0}), 50 * 50, 1);
    EXPECT_NEAR(draw(45, {0, 0}), 50 * 50, 1); // a quarter of it
    EXPECT_NEAR(draw(45, {50, 50}), 10000 - 4 * 20.71f * 20.71f, 1) << "without its four corners";
    EXPECT_EQ(draw(30, {300, 0}), 0);
}

TEST_F(CanvasTest, ATextFollowsTheLanguageThoughItReadsAlike) {
    auto& label = root->AddChild("label").Add<Label>();
    Atlas atlas;
    Painter painter(atlas);
    std::vector<CanvasVertex> corners;
    const auto letter = [&](const char* code) { // its place on the page
        Localization::The().SwitchLanguage(code);
        label.SetText("骨");
        painter.Begin(corners, 1);
        painter.SetPlace({}, 1, std::nullopt);
        label.Draw(painter);
        return corners.at(0).at;
    };
    const glm::vec2 japanese = letter("JA");
    EXPECT_NE(letter("ZH"), japanese);
    EXPECT_EQ(letter("JA"), japanese);
    letter("EN"); // the fonts follow when a text is drawn
}

TEST_F(CanvasTest, WhatALayoutLeavesFreeCanBeMoved) {
    SceneObject& row = root->AddChild("row");
    row.Add<Rect>().SetBox(Tie::TopLeft, {100, 100, 400, 100});
    row.Add<Layout>();
    SceneObject& badge = AddBox(row, "badge", {0, 0, 50, 50});
    badge.Add<LayoutElement>().isFree = true;
    EXPECT_EQ(At(110, 110), "badge");
    badge.GetRect()->SetPosition(badge.GetRect()->Position() + glm::vec2(200, 0));
    EXPECT_EQ(At(110, 110), "");
    EXPECT_EQ(At(310, 110), "badge");
}

TEST_F(CanvasTest, WhatGetsAnotherParentFollowsThatOne) {
    SceneObject& pool = Scenes::The().Find("Scene")->AddChild("pool");
    SceneObject& box = pool.AddChild("box");
    box.Add<Rect>();
    box.Add<Image>();
    for (const float x : {100.0f, 300.0f}) {
        EXPECT_NE(box.GetRect()->Size(), glm::vec2(50)) << "somebody has read its size before";
        SceneObject& frame = root->AddChild("frame");
        frame.Add<Rect>().SetBox(Tie::TopLeft, {x, 100, 50, 50});
        box.SetParent(frame, SceneObject::Keep::Local);
        EXPECT_EQ(At(x + 10, 110), "box");
        frame.GetRect()->SetSizeDelta({60, 60});
    }
}

TEST_F(CanvasTest, ACanvasAndTheOneAroundItHearOfEachOthersChanges) {
    SceneObject& window = AddBox(*root, "window", {0, 0, 200, 200});
    SceneObject& front = window.AddChild("front");
    front.Add<Rect>();
    front.Add<Image>();
    Canvas& canvas = front.Add<Canvas>();
    EXPECT_EQ(Canvases::The().Refresh(), 1);
    canvas.SetSorting("UI", 1);
    EXPECT_EQ(Canvases::The().Refresh(), 2) << "it isn't a part of the other one any more";
    window.GetRect()->SetSize(0, 300);
    EXPECT_EQ(Canvases::The().Refresh(), 2) << "it is as wide as the window";
    window.Add<Layout>();
    AddBox(window, "beside", {0, 0, 20, 20});
    Canvases::The().Refresh();
    front.GetRect()->SetLeast({50, 50});
    EXPECT_EQ(Canvases::The().Refresh(), 2) << "what stands beside it has moved";
    EXPECT_EQ(Canvases::The().Refresh(), 0);
}

TEST_F(CanvasTest, OfCanvasesAlikeTheLastInTheTreeIsOnTop) {
    for (const char* name : {"a", "b", "c"}) AddBox(*root, name, {0, 0, 100, 100}).Add<Canvas>().SetSorting("UI", 1);
    EXPECT_EQ(At(50, 50), "c");
    root->Find("a")->SetSiblingIndex(2);
    EXPECT_EQ(At(50, 50), "a");
    root->Find("b")->SetParent(*root->Find("a"));
    EXPECT_EQ(At(50, 50), "b");
}

/// Does all sorts of things to a screen, the same for the same seed. Tells where everything is in the end.
std::vector<glm::vec2> Play(SceneObject& root, uint64_t seed, bool looksOn) {
    Random& chance = Random::The();
    chance.Seed(seed);
    const auto any = [&](size_t below) { return static_cast<size_t>(chance.Int(0, static_cast<int>(below))); };
    const auto place = [&] { return glm::vec2(any(200), any(200)); };
    std::vector<SceneObject*> all{&root.AddChild("stage")};
    all[0]->Add<Rect>();
    for (int i = 0; i < 10; ++i) {
        SceneObject& object = all[any(all.size())]->AddChild("");
        object.Add<Rect>().SetBox(static_cast<Tie>(any(14)), {place(), any(3) * 50, any(3) * 50});
        if (any(2)) object.Add<Layout>().kind = static_cast<Layout::Kind>(any(3));
        if (any(2)) object.Add<Label>().SetText("Text");
        if (!any(4)) object.Add<LayoutElement>().isFree = true;
        all.push_back(&object);
    }
    for (int i = 0; i < 20; ++i) {
        if (looksOn) Canvases::The().Refresh();
        SceneObject &object = *all[1 + any(all.size() - 1)], &other = *all[any(all.size())];
        Rect& rect = *object.GetRect();
        Label* const label = object.Get<Label>();
        const size_t change = any(9);
        if (change == 0) rect.SetPosition(place());
        if (change == 1) rect.SetSizeDelta(place());
        if (change == 2) rect.SetSize(0, place().x);
        if (change == 3) rect.SetLeast(place());
        if (change == 4) rect.SetPivot({any(2), any(2)});
        if (change == 5) object.SetActive(!object.IsActiveSelf());
        if (change == 6) object.SetSiblingIndex(0);
        if (change == 7 && label) label->SetText(std::string(any(20), 'i'));
        if (change == 8 && &object != &other && !other.IsBelow(object)) object.SetParent(other);
    }
    std::vector<glm::vec2> corners;
    for (SceneObject* object : all)
        for (const glm::vec2& corner : object->GetRect()->Corners()) corners.push_back(corner);
    all[0]->Destroy();
    return corners;
}

TEST_F(CanvasTest, LookingAtTheScreenChangesNothing) {
    for (uint64_t seed = 1; seed <= 300; ++seed) {
        const auto unseen = Play(*root, seed, false), seen = Play(*root, seed, true);
        for (size_t i = 0; i < seen.size(); ++i) ASSERT_LT(glm::distance(unseen[i], seen[i]), 0.1f) << "seed " << seed;
    }
}

TEST_F(CanvasTest, StandsInTheWorldWhereItsObjectIs) {
    Camera& camera = Scenes::The().Find("Scene")->AddChild("Camera").Add<Camera>();
    camera.LookAt({0, 0, 0}, 40);
    SceneObject& sign = Scenes::The().Find("Scene")->AddChild("Sign");
    sign.SetWorldPosition({3, 1, -2});
    sign.Add<Rect>().SetBox(Tie::Middle, {0, 0, 120, 60});
    Canvas& canvas = sign.Add<Canvas>();
    ReadText(R"({"layer": "World", "unitsToWorld": 60})", canvas);
    sign.Add<Image>();

    const auto width = [&] { return sign.GetRect()->Corners()[2].x - sign.GetRect()->Corners()[0].x; };
    EXPECT_LT(glm::distance(sign.GetRect()->ScreenPosition(), *camera.ScreenPoint({3, 1, -2})), 0.1f);
    const float far = width();
    camera.LookAt({3, 1, -2}, 20);
    EXPECT_NEAR(width(), 1280 / (2 * std::tan(glm::radians(12.0f)) * 20) * 2, 0.1f); // two units of the world
    EXPECT_GT(width(), far * 1.8f);
    EXPECT_EQ(At(360, 640), "Sign");
    camera.LookAt({30, 0, 0}, 20);
    EXPECT_EQ(At(360, 640), "");
}

} // namespace
} // namespace engine
