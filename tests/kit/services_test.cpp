#include <gtest/gtest.h>

#include <cmath>

#include "engine/base/files.h"
#include "engine/base/random.h"
#include "engine/canvas/controls.h"
#include "game/gamedata/quillan_game_models.h"
#include "kit/editor/game_editor.h"
#include "kit/prizes/quests.h"
#include "kit/services/service_section.h"
#include "standin/server_service.h"
#include "standin/store.h"
#include "support/kit_game.h"

namespace game::kit {
namespace {

/// What there is to be seen. When a boost is over, and what lies in no inventory, only one side knows.
std::map<std::string, std::string> Seen(const GameDynamicModel& data, const UserModel& player) {
    std::map<std::string, std::string> seen;
    for (const auto& [id, amount] : player.resources) seen[id] = std::to_string(amount);
    for (const auto& [id, building] : data.buildings)
        seen[id] = fmt::format("{}, level {}, {}", building->templateId, building->level, building->bIsBuilding);
    for (const auto& [id, inventory] : data.inventories)
        for (const auto& [place, slot] : inventory.slots)
            if (const ItemDynamicModel* item = data.items.Find(slot.itemId))
                seen[fmt::format("{} {}", id, place)] = engine::Write(*item).Write();
    const engine::Json all = engine::Write(data);
    for (const char* table : {"characters", "quests", "playerChests", "freeChests", "friends", "inbox", "sales"})
        for (const auto& [id, record] : *all.Find(table)->As<engine::Json::Object>())
            seen[std::string(table) + " " + id] = record.Write();
    return seen;
}

void ExpectWhatTheServerHas(KitGame& game) {
    auto& server = KitGame::Scene().Get<standin::ServerService>().Server();
    auto& player = game.app->Project().Get<UserModel>();
    standin::Account& account = *server.FindAccount(player.id_user);
    QuillanGameDynamicModel there;
    engine::Read(server.DynamicData(account), there);
    EXPECT_EQ(Seen(game.app->Project().Get<GameDynamicModel>(), player), Seen(there, account.player));
}

/// Somebody who presses whatever the page "Services" shows, and doesn't wait for a slow server.
class ServicesTest : public testing::TestWithParam<uint64_t> {
protected:
    ServicesTest() {
        engine::Random::The().Seed(GetParam());
        engine::Web::The().faults.delay = 4;
        standin::Store::verdict.kind = standin::StoreVerdict::Buy;
        GameEditor::instance->PushMenu("Services");
    }
    ~ServicesTest() override {
        engine::Web::The().faults.delay = 0;
        standin::Store::verdict = {};
    }
    template <class T>
    static T& Pick(const std::vector<T*>& all) {
        return *all[static_cast<size_t>(engine::Random::The().Int(0, static_cast<int>(all.size())))];
    }
    static void PressSomething() {
        auto sections = KitGame::Scene().All<ServiceSection>();
        std::erase_if(sections, [](ServiceSection* section) {
            const bool leadsAway = section->name == "Scenes";
            if (leadsAway) section->isOpen = false;
            return leadsAway;
        });
        if (engine::Random::The().Int(0, 5) == 0)
            for (ServiceSection* section : sections) section->isOpen = false;
        if (std::ranges::none_of(sections, &ServiceSection::isOpen)) Pick(sections).isOpen = true;
        GameEditor::instance->isShown = true;
        KitGame::Advance(0.1);
        Pick(GameEditor::instance->Host().Find("Page")->AllBelow<engine::Button>()).clicked.Raise();
        KitGame::Advance(std::pow(10.0f, engine::Random::The().Float(-1, 1)));
    }

    KitGame game;
};

TEST_P(ServicesTest, EndWithWhatTheServerHas) {
    for (int presses = 60; presses > 0; --presses) {
        if (engine::Scenes::The().Find("Template"))
            PressSomething();
        else
            KitGame::Advance(10); // the game starts over
    }
    KitGame::Advance(300);
    ExpectWhatTheServerHas(game);
}
/// Each of them once found something that the other side didn't have.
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
    ExpectWhatTheServerHas(game);
}

} // namespace
} // namespace game::kit
