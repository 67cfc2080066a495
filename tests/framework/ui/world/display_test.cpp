#include <gmock/gmock.h>

#include "engine/frame.h"
#include "engine/scene/scenes.h"
#include "framework/random_numbers_box.h"
#include "framework/ui/world/materials.h"
#include "framework/ui/world/world_bars.h"
#include "game/money/money_utils.h"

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
    const auto appearAt = [&](float x) {
        person.SetWorldPosition({x, 0, 0});
        changer.ForceOverlap();
        return body.MaterialName();
    };
    EXPECT_EQ(appearAt(10), "outside");
    EXPECT_EQ(appearAt(1), "inside");
    EXPECT_EQ(appearAt(2.8f), "outside"); // only near the room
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

class WorldBars : public testing::Test {
protected:
    ~WorldBars() override { engine::Scenes::The().Clear(); }
    engine::Owned<engine::Container> nothing = engine::MakeOwned<engine::Container>();
    engine::SceneObject& scene = engine::Scenes::The().Make("Scene", *nothing);
};

TEST_F(WorldBars, FillTheirRowOneAfterTheOther) {
    engine::SceneObject& row = engine::Create("world/step_bar", scene);
    auto& bars = *row.Get<SpriteRendererMultiStepSlider>();
    bars.Initialize(3);
    bars.ShowProgress(1, 0.5f);
    const float width = (208 - 2 * 10 - 2 * 6) / 3.0f;
    const auto bar = [&](const char* name) { return row.Find(name)->GetRect(); };
    EXPECT_FLOAT_EQ(bar("Step3")->Position().x, 10 + 2 * (width + 6));
    EXPECT_FLOAT_EQ(bar("Step1/Fill")->Size().x, width);
    EXPECT_FLOAT_EQ(bar("Step2/Fill")->Size().x, width / 2);
    EXPECT_FLOAT_EQ(bar("Step3/Fill")->Size().x, 0);
    EXPECT_FALSE(row.Find("Step4"));
    bars.Initialize(100);
    EXPECT_TRUE(row.Find("Step6"));
}

TEST_F(WorldBars, ComeBackThoughTheyWereAboutToGo) {
    engine::SceneObject& row = engine::Create("world/step_bar", scene);
    auto& bar = *row.GetBelow<SpriteRendererSlider>();
    bar.Hide(0.2f);
    for (int i = 0; i < 50; ++i) {
        engine::FrameLoop::The().Step(0.02);
        if (i == 5) bar.Show(0.2f);
    }
    EXPECT_TRUE(bar.Host().IsActive());
    EXPECT_EQ(bar.Host().Scale().x, 1);
}

TEST_F(WorldBars, NeverTellOfMoreThanThereIsRoomFor) {
    engine::SceneObject& cell = engine::Create("world/capacity", scene);
    cell.Get<CapacityDisplayer>()->SetValues(7, 5);
    EXPECT_EQ(cell.GetBelow<engine::Label>()->Text(), "5/5");
}

TEST_F(WorldBars, CountMoneyInTheColourThatGoesWithIt) {
    auto& label = scene.AddChild("Balance").Add<engine::Label>();
    const engine::Colour green{0, 1, 0}, red{1, 0, 0};
    MoneyUtils::DOMoneyBalance(label, -500, 1e9, green, red, 1);
    engine::FrameLoop::The().Step(0);
    engine::FrameLoop::The().Step(0);
    EXPECT_EQ(label.Text(), "-500");
    EXPECT_EQ(label.Colour(), red);
    engine::FrameLoop::The().Step(1);
    EXPECT_EQ(label.Text(), "+1B");
    EXPECT_EQ(label.Colour(), green);
    EXPECT_EQ(MoneyUtils::ToReadableMoneyDelta(0), "+0");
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
