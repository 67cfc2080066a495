#include "framework/ui/world/select_service.h"

#include <gtest/gtest.h>

#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/frame.h"
#include "engine/inject/installer.h"
#include "engine/input/input.h"
#include "engine/machine/machine.h"
#include "engine/scene/collider.h"
#include "engine/scene/scenes.h"
#include "framework/ui/camera/camera_service.h"
#include "framework/ui/menu/input_filter.h"

namespace game {
namespace {

struct Listener final : engine::Object, ISelectServiceEventsListener {
    std::string selected;
    void OnSceneObjectSelected(engine::SceneObject& sceneObject) override { selected += sceneObject.Name() + " "; }
};

class SelectTest : public testing::Test {
protected:
    SelectTest() {
        for (const char* name : {"CameraGameInstaller", "DIEventSystemInstaller", "SelectModuleInstaller"})
            engine::Installer::Run(name, *container);
        container->Bind<ISelectServiceEventsListener>().To(listener);
        engine::Create("world_camera", scene);
        camera = &container->Get<ICameraService>();
        camera->Initialize();
        container->Get<ISelectService>().Initialize();
        AddRoom("Desk", {-4, 0, 0}, "Gameplay");
        AddRoom("Cell", {4, 0, 0}, "Gameplay");
        AddRoom("Tree", {-4, 3, 0}, ""); // above the desk
    }
    ~SelectTest() override {
        container->Get<ISelectService>().Dispose();
        camera->Dispose();
        container.reset();
        engine::Scenes::The().Clear();
    }
    void AddRoom(const char* name, const glm::vec3& place, const char* layer) {
        engine::SceneObject& room = scene.AddChild(name);
        room.layer = layer;
        room.SetWorldPosition(place);
        room.Add<engine::Collider>().size = {3, 0.1f, 3};
    }
    std::string Tap(const glm::vec3& place, const std::function<void()>& meanwhile = {}) {
        listener.selected.clear();
        const glm::vec2 at = *camera->Camera().ScreenPoint(place);
        engine::Input::The().Add({engine::InputEvent::Kind::Down, at});
        engine::FrameLoop::The().Step(0.02);
        if (meanwhile) meanwhile();
        engine::Input::The().Add({engine::InputEvent::Kind::Up, at});
        engine::FrameLoop::The().Step(0.02);
        return listener.selected;
    }

    Listener listener;
    engine::Owned<engine::Container> container = engine::MakeOwned<engine::Container>();
    engine::SceneObject& scene = engine::Scenes::The().Make("Scene", *container);
    ICameraService* camera;
};

TEST_F(SelectTest, TapsReachWhatCanBeSelected) {
    EXPECT_EQ(Tap({-4, 0, 0}), "Desk ");
    EXPECT_EQ(Tap({0, 0, 0}), "");
    auto& menu = scene.AddChild("Menu");
    menu.Add<engine::Canvas>();
    menu.Add<engine::Image>();
    EXPECT_EQ(Tap({-4, 0, 0}), "");
    EXPECT_EQ(Tap({-4, 0, 0}, [&menu] { menu.SetActive(false); }), "") << "it was a tap on the menu";
    EXPECT_EQ(Tap({-4, 0, 0}), "") << "it was the second half of a double click there";
    engine::FrameLoop::The().Step(0.5);
    EXPECT_EQ(Tap({-4, 0, 0}), "Desk ");
}

TEST_F(SelectTest, MachinesLockAllButOne) {
    auto& machine = scene.AddChild("Lesson").Add<engine::Machine>(engine::MachineFile::Read("test", R"(
Start: LockInput | GO -> One
One:   LockInputToElement("Cell") | GO -> All
All:   UnlockInput | end)"));
    machine.Enable();
    machine.Update();
    const auto& filter = container->Get<FilteredInputModule>();
    EXPECT_EQ(Tap({-4, 0, 0}) + Tap({4, 0, 0}), "");
    machine.SendEvent("GO");
    EXPECT_EQ(Tap({-4, 0, 0}) + Tap({4, 0, 0}), "Cell ");
    EXPECT_EQ(filter.clickableObject, "Cell");
    machine.SendEvent("GO");
    EXPECT_EQ(Tap({-4, 0, 0}), "Desk ");
    EXPECT_FALSE(filter.clickableObject);
}

} // namespace
} // namespace game
