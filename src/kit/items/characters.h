#pragma once

#include "framework/gamedata/game_static_model.h"
#include "kit/items/items.h"

/// The player's heroes, whose numbers follow what they wear.
namespace game::kit {

/// A template and a record of the player's. Characters of a game's own may derive from it and add numbers in
/// SetupStats.
class Character : public engine::Object {
public:
    Character(const CharacterStaticModel& theTemplate, CharacterDynamicModel& data)
        : Template(theTemplate), Data(data) {}

    const CharacterStaticModel& Template;
    CharacterDynamicModel& Data;
    /// How much they can bear, and how much is left, by their level when this object is made. Experience doesn't raise
    /// the level. Health that the server keeps is in the record.
    Stat MAX_HP{StatType::MAX_HP, 0}, HP{StatType::HP, 0};
    StatsCollection statsCollection{&MAX_HP, &HP};
    engine::Ref<Character> EvolutionTarget; ///< what becomes of them; none if nothing does

    const std::string& Id() const { return Data.id; }
    const std::string& TemplateId() const { return Template.id; }
    int Level() const { return Data.level.Get(); }
    std::string ToString() const { return Id() + "[" + TemplateId() + "]"; }

    IStat& GetStat(const StatType& type) const { return statsCollection.GetStat(type); }
    float GetStatValue(const StatType& type) const { return GetStat(type).GetCurrentValue(); }

    /// Null if they have none such.
    Inventory* GetInventoryByTemplate(std::string_view templateId) const;

    /// Something that is worn. It may be gone by now, so what it does to the numbers is kept.
    struct Equipped {
        engine::Ref<const Item> item;
        Modifiers modifiers;
    };
    std::vector<Equipped> equipedItems; ///< in the order in which they were put on
    /// Takes everything off, and puts on what lies in the inventories for worn items. Each change to these calls it.
    void EquipAllItems();
    void EquipItems(const std::vector<Item*>& items);
    void EquipItem(const Item* item); ///< one that is worn twice counts twice
    void UnEquipItems(const std::vector<Item*>& items);
    void UnEquipitem(const Item* item);

    /// A value between the lowest and the highest, by how much of their highest level is reached.
    float CalculateStatValue(const std::vector<int>& statLimits, std::string_view curve) const;

protected:
    void OnMade() override;
    virtual void SetupStats() {}

private:
    engine::Injected<GameStaticModel> _gameData;
    engine::Injected<IWarehouse<Inventory>> _warehouse;
    std::vector<engine::Ref<Inventory>> _inventories;
};

class CharacterWarehouse final : public DataWarehouse<Character> {
public:
    using DataWarehouse::ResolveReferences;
    /// A template's evolution_target is the id of one of the player's characters, not of another template.
    bool ResolveReferences(Character& character) override;
};

/// What a player owns.
class Player final : public engine::Object {
public:
    explicit Player(PlayerDynamicModel& data) : Data(data) {}

    PlayerDynamicModel& Data;
    std::vector<engine::Ref<Character>> OwnedCharacters;
};

class PlayerWarehouse final : public DataWarehouse<Player> {
public:
    using DataWarehouse::ResolveReferences;
    /// Takes the characters that there are, and waits for the others.
    bool ResolveReferences(Player& player) override;

private:
    engine::Injected<IWarehouse<Character>> _characters;
};

} // namespace game::kit
