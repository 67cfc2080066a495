#pragma once

#include <gtest/gtest.h>

#include "engine/canvas/label.h"
#include "engine/frame.h"
#include "engine/input/pointer.h"
#include "engine/scene/scenes.h"
#include "engine/text/localization.h"
#include "installed.h"
#include "ui/menu/ui_system.h"

namespace game {

/// A screen with a menu stack and a finger, without a game behind it.
template <class System>
class ScreenTest : public testing::Test {
protected:
    explicit ScreenTest(std::initializer_list<const char*> installers) : container(Installed(installers)) {
        scene.Add<engine::Canvas>();
    }
    ~ScreenTest() override {
        engine::Scenes::The().Clear();
        engine::Localization::The().SwitchLanguage(engine::LanguageCode::EN);
    }

    /// A menu stack whose own parts are in place.
    struct TestUISystem : System {
        explicit TestUISystem(engine::SceneObject& screen) {
            for (auto* rect : {&this->_uiContainer, &this->_menusContainer, &this->_topBarRect})
                *rect = screen.AddChild("Rect").Add<engine::Rect>();
            engine::SceneObject& hud = screen.AddChild("HUD");
            hud.Add<engine::Canvas>();
            hud.Add<engine::CanvasGroup>();
            this->_mainMenu = hud.Add<Menu>();
        }
    };

    void Pass(double seconds, double frame = 0.1) {
        for (double left = seconds; left > 1e-9; left -= frame) {
            engine::FrameLoop::The().Step(frame);
            ui.Tick(static_cast<float>(frame));
        }
    }

    void Touch(engine::InputEvent::Kind kind, const char* name) {
        const auto [place, trouble] = engine::Pointers::FindTapPlace(name);
        EXPECT_EQ(trouble, "");
        engine::Input::The().Add({.kind = kind, .position = place});
    }
    void Press(const char* name) { Touch(engine::InputEvent::Kind::Down, name); }
    void Release(const char* name) { Touch(engine::InputEvent::Kind::Up, name); }
    /// Down and up within one frame.
    void Tap(const char* name) {
        Press(name);
        Release(name);
    }

    /// No text that can be seen is cut off or leaves the screen.
    void ExpectTextsFit() {
        const glm::vec2 screen = engine::Screen::The().Size();
        for (const engine::Label* label : scene.AllBelow<engine::Label>()) {
            const auto corners = label->GetRect().Corners();
            const bool isInside =
                corners[0].x >= 0 && corners[0].y >= 0 && corners[2].x <= screen.x && corners[2].y <= screen.y;
            EXPECT_TRUE(isInside && !label->IsCut()) << label->Host().Path() << ": " << label->Text();
        }
    }

    engine::Owned<engine::Container> container;
    engine::SceneObject& scene = engine::Scenes::The().Make("Screen", *container);
    TestUISystem& ui = scene.Add<TestUISystem>(scene);
};

} // namespace game
