#include "kit/items/item_system.h"

#include <gmock/gmock.h>

#include "engine/input/pointer.h"
#include "framework/server/accounts/user_model.h"
#include "framework/server/error_codes.h"
#include "framework/start/restart_manager.h"
#include "framework/ui/menu/ui_system.h"
#include "kit/items/characters.h"
#include "kit/warehouses/warehouse_filler.h"
#include "standin/kit/kit_command.h"
#include "standin/server_service.h"
#include "support/kit_game.h"

namespace game::kit {
namespace {

using standin::GameServer;

/// The sample player and their hero, with a server that answers.
class ItemSystemTest : public testing::Test {
protected:
    ItemSystemTest() {
        Get<IMessageBusGlobalSubscriber>().SubscribeToGlobalBus(engine::On<&ItemSystemTest::OnSyncError>(*this));
    }
    ~ItemSystemTest() override { GameServer::faults = {}; }
    void OnSyncError(const SyncErrorEvent& event) { syncErrors.push_back(event.ErrorCode); }

    template <class T>
    static T& Get() {
        return KitGame::Scene().Get<T>();
    }
    static Inventory& Bag() { return *Get<IWarehouse<Inventory>>().Find("INV1"); }
    static float Health() {
        for (const Character& character : Get<IWarehouse<Character>>())
            if (character.TemplateId() == "HERO") return character.GetStatValue(StatType::MAX_HP);
        return 0;
    }
    /// The game has just what the server has.
    static void ExpectTheServersRecords() {
        auto& server = Get<standin::ServerService>().Server();
        standin::KitRecords records(server.ledger, server.FindAccount(Get<UserModel>().id_user));
        const GameDynamicModel& kept = records.Player();
        const auto& data = Get<GameDynamicModel>();
        ExpectSame(data.items, kept.items);
        ExpectSame(data.inventories, kept.inventories);
    }
    /// In any order.
    template <class T>
    static void ExpectSame(const engine::OrderedMap<std::string, T>& records,
                           const engine::OrderedMap<std::string, T>& kept) {
        EXPECT_EQ(records.Size(), kept.Size());
        for (const auto& [id, record] : kept) {
            ASSERT_TRUE(records.Has(id)) << id;
            EXPECT_EQ(engine::Write(*records.Find(id)).Write(), engine::Write(record).Write());
        }
    }

    KitGame game;
    std::vector<int> syncErrors;
};

TEST_F(ItemSystemTest, EndsWithTheServersRecords) {
    auto& items = Get<ItemSystem>();
    std::vector<bool> answers;
    const auto note = [&](bool isDone) { answers.push_back(isDone); };
    // All of this is under way at once.
    EXPECT_EQ(items.Remove("INV1", 4, 3), ErrorCodes::ItemsNone);
    EXPECT_EQ(items.CraftItem("POT_LID", Bag(), note), ErrorCodes::ItemsNone);
    EXPECT_EQ(items.CraftItem("SWORD", Bag(), note), ErrorCodes::ItemsNone);
    EXPECT_EQ(items.CraftItem("TEA", Bag(), note), ErrorCodes::ItemsNone);
    EXPECT_EQ(items.Remove("INV1", 4, 2), ErrorCodes::ItemsNone);
    EXPECT_EQ(items.MoveOrSwap("INV1", 9, "INV2", 3), ErrorCodes::ItemsNone);
    EXPECT_EQ(items.MoveOrSwap("INV1", 0, "INV1", 15), ErrorCodes::ItemsNone);
    EXPECT_EQ(items.ImproveItem("U1", Bag(), note), ErrorCodes::ItemsNone);
    KitGame::Advance(2);
    EXPECT_THAT(answers, testing::ElementsAre(true, true, true, true));
    EXPECT_TRUE(syncErrors.empty());
    ExpectTheServersRecords();
    EXPECT_EQ(Bag().GetitemByTemplate("TEA")->Quantity(), 5);
    EXPECT_EQ(Get<UserModel>().resources.Find("coins")->Get(), 200 - 6 - 10 - 1);

    // What was crafted makes a difference to whoever wears it.
    EXPECT_FLOAT_EQ(Health(), (300 + 25 + 20) * 1.1f);
    const int lid = Bag().GetSlotPostion(*Bag().GetitemByTemplate("POT_LID"));
    EXPECT_EQ(items.MoveOrSwap("INV1", lid, "INV2", 2), ErrorCodes::ItemsNone);
    EXPECT_FLOAT_EQ(Health(), (300 + 25 + 20 + 10) * 1.1f);
}

TEST_F(ItemSystemTest, StartsOverWhenTheServerRefuses) {
    GameServer::faults = {
        .kind = GameServer::faults.Refuse, .count = 1, .errorCode = ErrorCodes::ItemsNoQuantity, .command = {}};
    EXPECT_EQ(Get<ItemSystem>().Remove("INV1", 0, 10), ErrorCodes::ItemsNone);
    EXPECT_EQ(Bag().GetItemBySlotPosition(0), nullptr);
    KitGame::Advance(5);
    EXPECT_THAT(syncErrors, testing::ElementsAre(ErrorCodes::ItemsNoQuantity));
    ASSERT_TRUE(Bag().GetItemBySlotPosition(0));
    EXPECT_EQ(Bag().GetItemBySlotPosition(0)->Quantity(), 10);
    ExpectTheServersRecords();

    GameServer::faults.count = 1;
    size_t errorsWhenTold = 0;
    const auto note = [&](bool) { errorsWhenTold = syncErrors.size(); };
    EXPECT_EQ(Get<ItemSystem>().CraftItem("SWORD", Bag(), note), ErrorCodes::ItemsNone);
    KitGame::Advance(5);
    EXPECT_EQ(syncErrors.size(), 2);
    EXPECT_EQ(errorsWhenTold, 2) << "the error comes first";
    ExpectTheServersRecords(); // nothing is left of the sword
}

/// A finger on the menu.
class InventoryMenuTest : public ItemSystemTest {
protected:
    InventoryMenuTest() {
        Get<UISystem>().Open("InventoryMenu");
        KitGame::Advance(1);
    }
    static engine::SceneObject& SlotOf(const char* widget, size_t slot) {
        return *engine::Scenes::The().Root().Find(widget)->Find("SlotsContainer")->Children().at(slot);
    }
    static void Drag(const engine::SceneObject& from, const engine::SceneObject& to, bool isLetGo = true) {
        using Kind = engine::InputEvent::Kind;
        const auto middle = [](const engine::SceneObject& object) {
            const auto corners = object.GetRect()->Corners();
            return (corners[0] + corners[2]) * 0.5f;
        };
        const glm::vec2 places[] = {middle(from), middle(to), middle(to)};
        for (int i = 0; i < (isLetGo ? 3 : 2); ++i) {
            engine::Input::The().Add({.kind = std::array{Kind::Down, Kind::Move, Kind::Up}[i], .position = places[i]});
            KitGame::Advance(0.02);
        }
    }
    /// How many items each slot shows.
    static std::string Shown(const char* widget) {
        std::string shown;
        for (const auto& slot : engine::Scenes::The().Root().Find(widget)->Find("SlotsContainer")->Children())
            shown += std::to_string(slot->Children().size());
        return shown;
    }
};

TEST_F(InventoryMenuTest, LetsItemsBeDragged) {
    EXPECT_EQ(Shown("EquipmentWidget"), "10000");
    EXPECT_EQ(Shown("InventoryWidget"), "1111111111110000");
    Drag(SlotOf("InventoryWidget", 9), SlotOf("EquipmentWidget", 3)); // a vest
    Drag(SlotOf("InventoryWidget", 0), SlotOf("EquipmentWidget", 1)); // wood on the head
    Drag(SlotOf("InventoryWidget", 1), SlotOf("InventoryWidget", 2)); // iron on cloth
    Drag(SlotOf("InventoryWidget", 5), SlotOf("InventoryWidget", 15));
    Drag(SlotOf("InventoryWidget", 4), *engine::Scenes::The().Root().Find("RemoveItemSlotWidget"));
    EXPECT_EQ(Shown("EquipmentWidget"), "10010");
    EXPECT_EQ(Shown("InventoryWidget"), "1111001110110001");
    KitGame::Advance(1);
    EXPECT_TRUE(syncErrors.empty());
    EXPECT_FALSE(Get<IWarehouse<Item>>().Find("H1"));
    ExpectTheServersRecords();

    Bag().Data.level = 1;
    Bag().changed.Raise();
    KitGame::Advance(0.1);
    EXPECT_EQ(Shown("InventoryWidget").size(), 24);
    Bag().Data.level = 0;
    Bag().changed.Raise();
    KitGame::Advance(0.1);
    EXPECT_EQ(Shown("InventoryWidget").size(), 16);
}

TEST_F(InventoryMenuTest, StaysInStepWhenThereIsSomethingNew) {
    FillWarehouses(KitGame::Scene());
    EXPECT_EQ(Get<ItemSystem>().Remove("INV1", 0, 3), ErrorCodes::ItemsNone);
    KitGame::Advance(0.1);
    EXPECT_EQ(SlotOf("InventoryWidget", 0).GetBelow<engine::Label>()->Text(), "7");
}

TEST_F(InventoryMenuTest, MayCloseWhileSomethingIsDragged) {
    Drag(SlotOf("InventoryWidget", 0), SlotOf("InventoryWidget", 15), false);
    EXPECT_EQ(Shown("InventoryWidget"), "0111111111110000");
    Get<UISystem>().HideTopMostMenu();
    KitGame::Advance(1);
    engine::Input::The().Add({.kind = engine::InputEvent::Kind::Up});
    Get<UISystem>().Open("InventoryMenu");
    KitGame::Advance(1);
    EXPECT_EQ(Shown("InventoryWidget"), "1111111111110000");
    EXPECT_TRUE(engine::Scenes::The().Root().Find("DraggingItemTransform")->Children().empty());
}

} // namespace
} // namespace game::kit
