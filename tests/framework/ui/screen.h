#pragma once

#include <gtest/gtest.h>

#include "engine/canvas/label.h"
#include "engine/frame.h"
#include "engine/input/pointer.h"
#include "engine/scene/scenes.h"
#include "framework/ui/menu/ui_system.h"
#include "installed.h"

namespace game {

/// A screen with a menu stack and a finger, without a game behind it.
template <class System>
class ScreenTest : public testing::Test {
protected:
    explicit ScreenTest(std::initializer_list<const char*> installers) : container(Installed(installers)) {
        scene.Add<engine::Canvas>();
    }
    ~ScreenTest() override { engine::Scenes::The().Clear(); }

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

    static void Touch(engine::InputEvent::Kind kind, const glm::vec2& place) {
        engine::Input::The().Add({.kind = kind, .position = place});
    }
    static void Touch(engine::InputEvent::Kind kind, const char* name) {
        const auto [place, trouble] = engine::Pointers::FindTapPlace(name);
        EXPECT_EQ(trouble, "");
        Touch(kind, place);
    }
    void Press(const char* name) { Touch(engine::InputEvent::Kind::Down, name); }
    void Release(const char* name) { Touch(engine::InputEvent::Kind::Up, name); }
    /// Down and up within one frame.
    void Tap(const char* name) {
        Press(name);
        Release(name);
    }

    engine::Owned<engine::Container> container;
    engine::SceneObject& scene = engine::Scenes::The().Make("Screen", *container);
    TestUISystem& ui = scene.Add<TestUISystem>(scene);
};

} // namespace game
