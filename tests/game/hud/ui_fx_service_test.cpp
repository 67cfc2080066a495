#include <gtest/gtest.h>

#include "engine/draw/window.h"
#include "engine/frame.h"
#include "engine/inject/installer.h"
#include "engine/scene/scenes.h"
#include "framework/ui/covers/cover_service.h"
#include "game/hud/ui_fx_service.h"
#include "game/money/money_service.h"

namespace game {
namespace {

/// The server's gems, as far as rewards need it.
struct Gems final : engine::Object, ICurrencyPremiumResourceProvider {
    int GetActualAmount() const override { return total; }
    void Add(int amount) override { total += amount; }
    void Spend(int amount) override { total -= amount; }
    int total = 0;
};

class EffectsTest : public testing::Test, public engine::Object {
protected:
    EffectsTest() {
        for (const char* name :
             {"AudioInstaller", "CameraGameInstaller", "CoverModuleInstaller", "DIMessageBusInstaller"})
            engine::Installer::Run(name, *container);
        container->Bind<MoneyService>().To<MoneyService>();
        container->Bind<IGemsService>().To<GemsService>();
        container->Bind<ICurrencyController>().To<CurrencyController>();
        container->Bind<ICurrencyPremiumResourceProvider>().To(gems);
        scene.AddChild("Interface").Add<engine::Canvas>();
        container->Get<IMessageBus>().Subscribe(engine::On<&EffectsTest::OnMoney>(*this));
    }
    ~EffectsTest() override {
        container.reset();
        engine::Scenes::The().Clear();
    }
    engine::SceneObject& Create(const char* name) { return engine::Create(name, *scene.Find("Interface")); }
    static void Pass(double seconds) {
        for (; seconds > 0; seconds -= 1 / 30.0) engine::FrameLoop::The().Step(1 / 30.0);
    }

    Gems gems;
    engine::Owned<engine::Container> container = engine::MakeOwned<engine::Container>();
    engine::SceneObject& scene = engine::Scenes::The().Make("Scene", *container);
    double Money() const { return container->Get<MoneyService>().Money(); }
    int payments = 0; // of money

private:
    void OnMoney(const MoneyBusEvent&) { ++payments; }
};

TEST_F(EffectsTest, RewardsAreCreditedWhenTheyArriveButNeverLost) {
    auto& effects = *Create("ui/reward_effects").Get<UIFxService>();
    effects.AddMoneyAnimated(100, glm::vec2(0), "VIP");
    effects.AddMoneyAnimated(50, glm::vec2(0), "+");
    effects.AddGemsAnimated(5, glm::vec2(0));
    Pass(0.9);
    EXPECT_EQ(Money(), 0);
    Pass(0.2);
    EXPECT_EQ(Money(), 150);
    EXPECT_EQ(gems.total, 5);

    effects.AddGemsAnimated(7, glm::vec2(0));
    Pass(0.5);
    effects.PayPending(); // the game is about to be saved
    EXPECT_EQ(gems.total, 12);
    Pass(2);
    EXPECT_EQ(gems.total, 12);
}

TEST_F(EffectsTest, EachRewardFliesByItself) {
    auto& effects = *Create("ui/reward_effects").Get<UIFxService>();
    const auto trails = [&effects] {
        std::vector<glm::vec2> places;
        for (const auto& object : effects.Host().Children())
            if (object->Name() == "MoneyTrail" && object->IsActive()) places.push_back(object->GetRect()->Position());
        return places;
    };
    for (int round = 0; round < 2; ++round) {
        effects.AddMoneyAnimated(1, glm::vec2(0), "");
        Pass(0.5);
        effects.AddMoneyAnimated(1, glm::vec2(100, -300), "");
        Pass(0.1);
        ASSERT_EQ(trails().size(), 2u);
        EXPECT_GT(glm::distance(trails()[0], trails()[1]), 100);
        Pass(0.5);
        EXPECT_EQ(trails().size(), 1u) << "the second one is still on its way";
        Pass(0.5);
        EXPECT_EQ(trails().size(), 0u);
    }
    EXPECT_EQ(effects.Host().Children().size(), 7u) << "trails are used again";
}

TEST_F(EffectsTest, AllRewardsAreSeenWhileTheGameStandsStill) {
    auto& effects = *Create("ui/reward_effects").Get<UIFxService>();
    engine::Clock::The().isPlaying = false;
    effects.AddMoneyAnimated(1, glm::vec2(0), "");
    effects.AddMoneyAnimated(1, glm::vec2(0, -300), "");
    Pass(0.5);
    int seen = 0;
    for (const auto* trail : effects.Host().AllBelow<engine::Particles>()) {
        bool isSeen = false;
        trail->ForEach([&isSeen](const auto& particle) { isSeen |= particle.age > 0.1f; });
        seen += isSeen;
    }
    EXPECT_EQ(seen, 2);
}

TEST_F(EffectsTest, NoGemsAreNoMoney) {
    auto& effects = *Create("ui/reward_effects").Get<UIFxService>();
    effects.AddGemsAnimated(0, glm::vec2(0));
    effects.PayPending();
    EXPECT_EQ(payments, 0);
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

    service.ShowBlackCover(0);
    Pass(0.1);
    service.HideCover(0.5f, [&] { ++finished; });
    service.HideCover(0);
    Pass(0.3);
    service.ShowBlackCover(0.5f); // an earlier one still fades
    EXPECT_EQ(finished, 3);
    Pass(1);
    EXPECT_TRUE(cover.IsActive());
}

} // namespace
} // namespace game
