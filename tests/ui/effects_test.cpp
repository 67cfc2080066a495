#include <gtest/gtest.h>

#include "engine/draw/window.h"
#include "engine/frame.h"
#include "engine/inject/installer.h"
#include "engine/scene/scenes.h"
#include "ui/cover/cover_service.h"
#include "ui/effects/ui_fx_service.h"

namespace game {
namespace {

struct Accounts final : engine::Object, IRewardAccounts {
    double money = 0;
    int gems = 0;
    std::string labels;
    void AddMoney(double amount, std::string_view label) override {
        money += amount;
        labels += label;
    }
    void AddGems(int amount) override { gems += amount; }
};

class EffectsTest : public testing::Test {
protected:
    EffectsTest() {
        for (const char* name : {"AudioInstaller", "CameraGameInstaller", "CoverModuleInstaller"})
            engine::Installer::Run(name, *container);
        container->Bind<IRewardAccounts>().To(accounts);
        scene.AddChild("Interface").Add<engine::Canvas>();
    }
    ~EffectsTest() override {
        container.reset();
        engine::Scenes::The().Clear();
    }
    engine::SceneObject& Create(const char* name) { return engine::Create(name, *scene.Find("Interface")); }
    static void Pass(double seconds) {
        for (; seconds > 0; seconds -= 1 / 30.0) engine::FrameLoop::The().Step(1 / 30.0);
    }

    Accounts accounts;
    engine::Owned<engine::Container> container = engine::MakeOwned<engine::Container>();
    engine::SceneObject& scene = engine::Scenes::The().Make("Scene", *container);
};

TEST_F(EffectsTest, RewardsAreCreditedWhenTheyArriveButNeverLost) {
    auto& effects = *Create("ui/reward_effects").Get<UIFxService>();
    effects.AddMoneyAnimated(100, glm::vec2(0), "VIP");
    effects.AddMoneyAnimated(50, glm::vec2(0), "+");
    effects.AddGemsAnimated(5, glm::vec2(0));
    Pass(0.9);
    EXPECT_EQ(accounts.money, 0);
    Pass(0.2);
    EXPECT_EQ(accounts.money, 150);
    EXPECT_EQ(accounts.labels, "VIP+");
    EXPECT_EQ(accounts.gems, 5);

    effects.AddGemsAnimated(7, glm::vec2(0));
    Pass(0.5);
    effects.PayPending(); // the game is about to be saved
    EXPECT_EQ(accounts.gems, 12);
    Pass(2);
    EXPECT_EQ(accounts.gems, 12);
}

TEST_F(EffectsTest, TheCoverHidesAndShowsTheScreen) {
    engine::SceneObject& cover = *Create("ui/cover").Find("Cover", engine::Include::Inactive);
    auto& service = container->Get<ICoverService>();
    EXPECT_FALSE(cover.IsActive());
    int finished = 0;
    service.ShowBlackCover(0.5f, [&] { ++finished; });
    Pass(0.3);
    EXPECT_GT(cover.Get<engine::CanvasGroup>()->Alpha(), 0.3f);
    EXPECT_EQ(finished, 0);
    Pass(0.3);
    EXPECT_EQ(finished, 1);
    service.HideCover(0, [&] { ++finished; });
    Pass(0.1);
    EXPECT_EQ(finished, 2);
    EXPECT_FALSE(cover.IsActive());
}

} // namespace
} // namespace game
