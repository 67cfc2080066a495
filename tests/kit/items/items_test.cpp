#include <gmock/gmock.h>

#include "engine/inject/installer.h"
#include "framework/server/accounts/user_model.h"
#include "framework/server/error_codes.h"
#include "kit/items/characters.h"
#include "kit/items/item_rules.h"
#include "kit/warehouses/warehouse_filler.h"

namespace game::kit {
namespace {

using testing::ElementsAre;

/// A player with some wood in a bag, and a hero with a sword.
class ItemsTest : public testing::Test {
protected:
    ItemsTest() {
        engine::ReadText(R"({
            "items": {
                "WOOD": {"id":"WOOD","type":"CRAFTING","categories":["CRAFTING"],"crafting_materials":["None yet"]},
                "HAT": {"id":"HAT","type":"SLOTITEM","categories":["HEAD"],"crafting_materials":["WOOD"],
                        "crafting_amount":[2],"crafting_currency":"coins","crafting_cost":10},
                "SWORD": {"id":"SWORD","type":"SLOTITEM","categories":["WEAPON","ONE_HAND"]}},
            "inventories": {
                "BAG": {"id":"BAG","size":[2,6],"slot_groups":["WEAPON","ALL"]},
                "WORN": {"id":"WORN","affect_owner":true,"size":[2],"slot_groups":["WEAPON","HEAD"]}},
            "leveling": {"LINEAR": {"id":"LINEAR","curve":[0,0.25,0.5,0.75,1]}},
            "characters": {"HERO": {"id":"HERO","max_level":10,"hp":[100,500],"hp_curve":"LINEAR"}}})",
                         gameData);
        engine::ReadText(R"({
            "items": {
                "W": {"id":"W","templateId":"WOOD","quantity":5},
                "H": {"id":"H","templateId":"HAT","quantity":1,"stats_modified":["MAX_HP"],"stats_modified_values":["20"]},
                "S": {"id":"S","templateId":"SWORD","quantity":1,
                      "stats_modified":["MAX_HP","MAX_HP","","HP"],"stats_modified_values":["25","%10","7","lots"]},
                "LOST": {"id":"LOST","templateId":"NOTHING","quantity":1}},
            "inventories": {
                "B": {"id":"B","templateId":"BAG","slots":[{"position":1,"itemId":"W"},{"position":2,"itemId":"H"}]},
                "E": {"id":"E","templateId":"WORN","slots":[{"position":0,"itemId":"S"}]}},
            "characters": {"C": {"id":"C","templateId":"HERO","level":4,"inventories":["E","GONE"]}}})",
                         data);
        player.resources["coins"] = 25;
        rules.FillItems();
        rules.FillInventories();
        container.Bind<GameStaticModel>().To(gameData);
        container.Bind<IWarehouse<Inventory>>().To(inventories);
    }
    Inventory& Bag() const { return *inventories.Find("B"); }
    Item& Get(const char* id) const { return *items.Find(id); }
    /// As "position id".
    std::vector<std::string> Slots(const char* inventory) {
        std::vector<std::string> slots;
        for (const auto& [position, slot] : data.GetInventory(inventory)->slots)
            slots.push_back(std::to_string(position) + " " + slot.itemId);
        return slots;
    }

    GameStaticModel gameData;
    GameDynamicModel data;
    UserModel player;
    ItemWarehouse items;
    InventoryWarehouse inventories;
    ItemRules rules{gameData, data, player, items, inventories};
    engine::Container container;
};

TEST_F(ItemsTest, SlotsTakeWhatFits) {
    EXPECT_FALSE(items.Find("LOST")); // it has no template
    const Inventory& bag = Bag();
    EXPECT_EQ(bag.Size(), 2);
    EXPECT_EQ(bag.CategoriesAllowed.size(), 6);
    const struct {
        int position;
        const char* item;
        bool isValid;
    } cases[] = {{0, "S", true}, {0, "H", false}, {1, "H", false}, {1, "W", true},
                 {3, "H", true}, {5, "H", true},  {6, "H", false}, {-1, "H", false}};
    for (const auto& [position, item, isValid] : cases)
        EXPECT_EQ(bag.IsValidSlot(position, Get(item)), isValid) << position << item;
    EXPECT_EQ(bag.FindFreeValidSlotForItem(Get("H")), 2);
    EXPECT_EQ(inventories.Find("E")->FindFreeValidSlotForItem(Get("W")), -1);
    EXPECT_EQ(Get("S").Level(), 1);
    EXPECT_EQ(Get("S").SellPrice(), 0);
}

TEST_F(ItemsTest, AreKnownOnceSomebodyHasAskedForTheirPlace) {
    ItemDynamicModel record{.id = "N", .templateId = "SWORD"};
    const Item found(*gameData.GetItem("SWORD"), record);
    EXPECT_EQ(Bag().GetSlotPostion(found), -1);
    ASSERT_TRUE(items.Find("N"));
    EXPECT_EQ(&items.Find("N")->Data, &record);
    items.Unregister("N");
}

TEST_F(ItemsTest, StacksGrowByTemplate) {
    Get("W").SetQuantity(0);
    const Item& more = *rules.CreateNewItem("WOOD");
    EXPECT_TRUE(Bag().AddItemAtSlot(4, more)); // joins the empty stack
    EXPECT_EQ(Get("W").Quantity(), 1);
    EXPECT_FALSE(Bag().AddItem(Get("W")));
    Get("W").SetQuantity(0);
    Bag().SetOrRemoveSlot(5, more.Id());
    EXPECT_EQ(Bag().GetitemByTemplate("WOOD"), &more);
    EXPECT_EQ(Bag().GetSlotPostion(Get("W")), 5);
    EXPECT_TRUE(Bag().AddItem(Get("S")));
    EXPECT_THAT(Slots("B"), ElementsAre("1 W", "2 H", "5 " + more.Id(), "0 S"));
    EXPECT_FALSE(Bag().AddItemAtSlot(3, Get("S")));
}

TEST_F(ItemsTest, AreMovedAndThrownAway) {
    EXPECT_EQ(rules.Move("B", 4, "E", 1), ErrorCodes::InventoryInvalidSlot);
    EXPECT_EQ(rules.Move("B", 1, "NONE", 1), ErrorCodes::InventoryInvalidInstanceId);
    EXPECT_EQ(rules.Move("B", 1, "E", 1), ErrorCodes::InventoryInvalidSlot); // wood is no hat
    EXPECT_EQ(rules.Move("E", 0, "B", 2), ErrorCodes::InventoryInvalidSlot); // the hat there is no weapon
    EXPECT_EQ(rules.Move("B", 1, "B", 6), ErrorCodes::InventoryInvalidSlot);
    EXPECT_EQ(rules.Move("B", 1, "B", 2), ErrorCodes::ItemsNone);
    EXPECT_THAT(Slots("B"), ElementsAre("1 H", "2 W"));
    EXPECT_EQ(rules.Move("B", 1, "E", 1), ErrorCodes::ItemsNone);
    EXPECT_EQ(rules.Move("B", 2, "B", 4), ErrorCodes::ItemsNone);
    EXPECT_THAT(Slots("B"), ElementsAre("4 W"));
    EXPECT_THAT(Slots("E"), ElementsAre("0 S", "1 H"));

    EXPECT_EQ(rules.Remove("B", 4, 6), ErrorCodes::ItemsNoQuantity);
    EXPECT_EQ(rules.Remove("B", 4, -1), ErrorCodes::ItemsNoQuantity);
    EXPECT_EQ(rules.Remove("B", 4, 2), ErrorCodes::ItemsNone);
    EXPECT_EQ(Get("W").Quantity(), 3);
    EXPECT_EQ(rules.Remove("B", 4, 3), ErrorCodes::ItemsNone);
    EXPECT_FALSE(items.Find("W") || data.GetItem("W"));
    EXPECT_TRUE(Slots("B").empty());
}

TEST_F(ItemsTest, AreCraftedAndImproved) {
    const Item& hat = Get("H");
    EXPECT_EQ(rules.ImproveItem(Get("W"), Bag()), ErrorCodes::ItemsInvalidOperation);
    EXPECT_EQ(rules.ImproveItem(Get("S"), Bag()), ErrorCodes::ItemsInvalidOperation); // nothing says of what
    EXPECT_EQ(rules.ImproveItem(Get("H"), *inventories.Find("E")), ErrorCodes::ItemsSourceItemNotFound);
    EXPECT_EQ(rules.ImproveItem(Get("H"), Bag()), ErrorCodes::ItemsNone);
    EXPECT_TRUE(rules.ValidateImproveItem("H", 2, {{"W", 3}}, Bag()));
    EXPECT_FALSE(rules.ValidateImproveItem("H", 2, {{"W", 5}}, Bag()));

    Bag().Remove(hat);
    EXPECT_EQ(rules.CraftItem(hat, Bag()), ErrorCodes::ItemsNone);
    EXPECT_TRUE(rules.ValidateCraftItem("HAT", {{"W", 1}}, Bag(), 15));
    EXPECT_EQ(rules.CraftItem(hat, Bag()), ErrorCodes::ItemsCraftingInsufficientItems);
    Get("W").SetQuantity(2);
    EXPECT_EQ(rules.CraftItem(hat, Bag()), ErrorCodes::ItemsNone);
    EXPECT_THAT(Slots("B"), ElementsAre("2 H")); // the wood is used up
    EXPECT_TRUE(data.GetItem("W"));
    EXPECT_EQ(rules.CraftItem(hat, Bag()), ErrorCodes::ItemsCraftingNotEnoughResources);
    player.resources["coins"] = 10;
    EXPECT_EQ(rules.CraftItem(hat, Bag()), ErrorCodes::ItemsSourceItemNotFound);
    EXPECT_EQ(player.resources.Find("coins")->Get(), 10);
}

TEST_F(ItemsTest, ChangeWhoWearsThem) {
    const auto hero = container.Make<Character>(*gameData.GetCharacter("HERO"), *data.GetCharacter("C"));
    EXPECT_EQ(hero->ToString(), "C[HERO]");
    EXPECT_FLOAT_EQ(hero->MAX_HP.GetBaseValue(), 325);
    EXPECT_FLOAT_EQ(hero->GetStatValue(StatType::MAX_HP), 357.5);
    EXPECT_FLOAT_EQ(hero->GetStatValue(StatType::HP), 300);
    EXPECT_FLOAT_EQ(hero->GetStatValue(StatType::NONE), 0);
    EXPECT_EQ(hero->GetInventoryByTemplate("WORN"), inventories.Find("E"));
    EXPECT_FALSE(hero->GetInventoryByTemplate("BAG"));

    rules.Move("B", 2, "E", 1);
    EXPECT_FLOAT_EQ(hero->MAX_HP.GetCurrentValue(), 379.5);
    hero->EquipItem(&Get("H"));
    EXPECT_FLOAT_EQ(hero->MAX_HP.GetCurrentValue(), 401.5);
    hero->UnEquipItems({&Get("H"), &Get("W")});
    EXPECT_FLOAT_EQ(hero->MAX_HP.GetCurrentValue(), 379.5);
    rules.Remove("E", 0, 1);
    EXPECT_FLOAT_EQ(hero->MAX_HP.GetCurrentValue(), 320);
    EXPECT_EQ(hero->equipedItems.size(), 1);
}

TEST_F(ItemsTest, HeroesGrowAlongACurve) {
    const std::pair<int, float> cases[] = {{0, 100}, {1, 100}, {2, 200}, {4, 300}, {9, 500}, {10, 500}, {99, 500}};
    for (const auto& [level, health] : cases) {
        data.GetCharacter("C")->level = level;
        const auto hero = container.Make<Character>(*gameData.GetCharacter("HERO"), *data.GetCharacter("C"));
        EXPECT_FLOAT_EQ(hero->HP.GetCurrentValue(), health) << level;
    }
}

TEST_F(ItemsTest, HeroesFindEachOther) {
    engine::ReadText(R"({"characters": {"CUB": {"id":"CUB","evolution_target":"LION"}, "CAT": {"id":"CAT"}}})",
                     gameData);
    engine::ReadText(R"({
        "main_player": {"id":"MAIN_PLAYER-7","templateId":"CAT"},
        "characters": {
            "C": {"id":"C","templateId":"CUB"}, "D": {"id":"D","templateId":"NOBODY"},
            "LION": {"id":"LION","templateId":"CAT"}},
        "players": {"P": {"ownedCharactersId":["MAIN_PLAYER-7","D","C"]}}})",
                     data);
    container.Bind<GameDynamicModel>().To(data);
    engine::Installer::Run("DICharacterInstaller", container);
    const auto& characters = container.Get<IWarehouse<Character>>();
    const auto& players = container.Get<IWarehouse<Player>>();
    for (int i = 0; i < 2; ++i) {
        for (const WarehouseFiller* filler : container.All<WarehouseFiller>()) filler->fill(container);
        std::vector<std::string> ids;
        for (const Character& character : characters) ids.push_back(character.Id());
        EXPECT_THAT(ids, ElementsAre("C", "LION", "MAIN_PLAYER-7"));
        EXPECT_EQ(characters.Find("C")->EvolutionTarget, characters.Find("LION"));
        EXPECT_THAT(players.Find("P")->OwnedCharacters,
                    ElementsAre(characters.Find("MAIN_PLAYER-7"), characters.Find("C")));
    }
}

} // namespace
} // namespace game::kit
