#include <gmock/gmock.h>

#include "engine/frame.h"
#include "engine/scene/scenes.h"
#include "ui/display/materials.h"
#include "ui/display/random_numbers_box.h"

namespace game {
namespace {

using engine::ModelView;

TEST(Materials, FollowAPersonThroughTheStation) {
    const auto nothing = engine::MakeOwned<engine::Container>();
    engine::SceneObject& scene = engine::Scenes::The().Make("Scene", *nothing);
    engine::SceneObject& room = scene.AddChild("Room");
    room.Add<engine::Collider>().size = {4, 4, 4};
    room.Add<InteriorArea>();
    engine::SceneObject& person = scene.AddChild("Person");
    person.SetWorldPosition({10, 0, 0});
    person.Add<engine::Collider>();
    auto& changer = person.Add<InteriorMaterialChanger>();
    auto& body = person.AddChild("Body").Add<ModelView>();
    auto& sign = person.AddChild("Sign").Add<ModelView>();
    sign.SetMaterial("highlight");

    const auto walkTo = [&](float x) {
        person.SetWorldPosition({x, 0, 0});
        engine::FrameLoop::The().Step(0.1);
        return body.MaterialName();
    };
    EXPECT_EQ(walkTo(0), "plain"); // nobody set it up yet
    changer.Initialize();
    EXPECT_EQ(body.MaterialName(), "outside");
    changer.ForceOverlap();
    EXPECT_EQ(body.MaterialName(), "inside");
    EXPECT_EQ(walkTo(10), "outside");
    EXPECT_EQ(walkTo(1), "inside");
    room.SetActive(false);
    EXPECT_EQ(walkTo(1), "outside");
    changer.Dispose();
    EXPECT_EQ(body.MaterialName(), "plain");
    EXPECT_EQ(sign.MaterialName(), "highlight");

    MaterialChanger chosen({&body, &sign});
    chosen.ChangeMaterial("placeholder", {"light"});
    EXPECT_EQ(body.MaterialName(), "placeholder");
    EXPECT_EQ(sign.MaterialName(), "highlight");
    engine::Scenes::The().Clear();
}

TEST(RandomNumbersBox, GivesEachNumberOnceBeforeAnyAgain) {
    RandomNumbersBox box(3, 5);
    for (int round = 0; round < 10; ++round) {
        const std::vector<int> drawn{box.PopRandomNumber(), box.PopRandomNumber(), box.PopRandomNumber()};
        EXPECT_THAT(drawn, testing::UnorderedElementsAre(3, 4, 5));
    }
}

} // namespace
} // namespace game
