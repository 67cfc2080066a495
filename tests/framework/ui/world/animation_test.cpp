#include "framework/ui/world/state_behaviours.h"

#include <gtest/gtest.h>

#include "engine/base/files.h"
#include "engine/frame.h"
#include "engine/scene/scenes.h"
#include "engine/text/content.h"
#include "engine/world/model_view.h"
#include "engine/world/palette.h"
#include "framework/fsm.h"
#include "support/folder.h"

namespace game {
namespace {

TEST(StateBehaviours, JoinAnimationsToObjectsAndMachines) {
    // Read from the game's data; the model comes from a folder of the test's own.
    const auto text = engine::MachineFile::Read("test", R"(
Start:  | ANIMATION_FINISHED -> Left
Left:   | WAVED -> Told
Told:   | end)");
    engine::Material::Get("plain");
    engine::Palette::The();
    const TestData data;
    engine::WriteFile(data.path / "models/clips/wave.txt", "length 0.6\nloop\nturn arm 0 0 0 0 0.6 0 0 90\n");
    engine::WriteFile(data.path / "models/waver.txt", R"(part arm 0 0 0
layer body
state wave
    EnableChildObjects objectNames Flag
    DisableChildObjects objectNames Flag Nothing onEnter false onExit true
    SendEventToFsm onExit true onExitEvent WAVED onExitDelay 0.5
    TriggerOnLoopCount triggerName tired loopsCount 2
    AnimationFinishedInformer
)");
    {
        const auto nothing = engine::MakeOwned<engine::Container>();
        engine::SceneObject& person = engine::Scenes::The().Make("Scene", *nothing).AddChild("Person");
        auto& machine = person.Add<engine::Machine>(text);
        auto& fsm = person.Add<Fsm>();
        person.Add<FsmAnimationFinishedListener>();
        engine::SceneObject& body = person.AddChild("Body");
        body.Add<engine::ModelView>().Show("waver");
        engine::SceneObject& flag = body.AddChild("Hand").AddChild("Flag");
        flag.SetActive(false);
        auto& animator = *body.Get<engine::Animator>();
        const auto pass = [&](double seconds) {
            for (; seconds > 0; seconds -= 0.1) {
                engine::FrameLoop::The().Step(0.1);
                fsm.Tick();
            }
        };
        fsm.Initialize();
        fsm.Enable();

        animator.SetBool("wave", true);
        pass(0.2);
        EXPECT_TRUE(flag.IsActive());
        pass(1.5); // it looks once a second, and the second round ends at 1.2
        EXPECT_FALSE(animator.GetBool("tired"));
        pass(0.6);
        EXPECT_TRUE(animator.GetBool("tired"));

        animator.SetBool("wave", false);
        pass(0.2);
        EXPECT_FALSE(flag.IsActive());
        EXPECT_EQ(machine.CurrentState()->name, "Left");
        pass(0.6); // the event comes though the state is over
        EXPECT_EQ(machine.CurrentState()->name, "Told");
        EXPECT_EQ(engine::ReportedContentErrors(), 0);
        engine::Scenes::The().Clear();
    }
    engine::Model::ForgetAll();
}

} // namespace
} // namespace game
