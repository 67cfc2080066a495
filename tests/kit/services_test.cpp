#include <gtest/gtest.h>

#include "kit/prizes/quests.h"
#include "standin/store.h"
#include "support/kit_game.h"

namespace game::kit {
namespace {

/// Somebody who presses whatever the page "Services" shows, and doesn't wait for a slow server.
class ServicesTest : public testing::TestWithParam<uint64_t> {
protected:
    ServicesTest() {
        engine::Random::The().Seed(GetParam());
        engine::Web::The().faults.delay = 4;
        standin::Store::outcome.kind = standin::StoreOutcome::Buy;
        GameEditor::instance->PushMenu("Services");
    }
    ~ServicesTest() override {
        engine::Web::The().faults.delay = 0;
        standin::Store::outcome = {};
    }

    KitGame game;
};

TEST_P(ServicesTest, EndWithWhatTheServerHas) {
    for (int presses = 60; presses > 0; --presses) {
        if (engine::Scenes::The().Find("Template"))
            KitGame::PressSomething();
        else
            KitGame::Advance(10); // the game starts over
    }
    KitGame::Advance(300);
    EXPECT_EQ(KitGame::Disagreement(), "");
}
/// Each of these seeds once led to a difference between the game and its server.
INSTANTIATE_TEST_SUITE_P(Players, ServicesTest, testing::Values(43, 65, 119, 136));

TEST(Services, HearTheirAnswersAlsoInTheNextScene) {
    KitGame game;
    const auto press = [](const char* service, const char* button) {
        for (ServiceSection* section : KitGame::Scene().All<ServiceSection>())
            section->isOpen = section->name == service;
        KitGame::Advance(0.1);
        GameEditor::instance->Host().Find(button)->Get<engine::Button>()->clicked.Raise();
        KitGame::Advance(0.1);
    };
    engine::Web::The().faults.delay = 4;
    GameEditor::instance->Toggle();
    GameEditor::instance->PushMenu("Services");
    press("Quests", "Refresh quests"); // brings the next one back before the server hears of the claim
    KitGame::Scene().Get<QuestsSystem>().Claim(*KitGame::Scene().Get<IWarehouse<QuestGroup>>().Find("G1"),
                                               *KitGame::Scene().Get<IWarehouse<Quest>>().Find("Q1"), {}, {});
    press("Quests", "Claim Q10"); // is refused
    press("Friends", "Sample Bo, level 4");
    press("Friends", "Invite");
    press("Chests", "CH2, Wooden chest");
    press("Chests", "Finish free");
    auto& project = game.app->Project();
    project.Get<Kernel>().EnterScene(project.Get<KernelSettings>().gameSceneId);
    KitGame::Advance(40);
    engine::Web::The().faults.delay = 0;
    EXPECT_FALSE(project.Get<GameDynamicModel>().GetFreeChest("CH2"));
    EXPECT_EQ(KitGame::Disagreement(), "");
}

} // namespace
} // namespace game::kit
