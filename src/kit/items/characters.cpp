#include "kit/items/characters.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/inject/installer.h"
#include "kit/services/service_section.h"
#include "kit/warehouses/warehouse_filler.h"

namespace game::kit {

void Character::OnMade() {
    for (const std::string& id : Data.inventories)
        if (Inventory* inventory = _warehouse->Find(id)) _inventories.emplace_back(inventory);
    MAX_HP.SetValue(EStatValueType::Character, CalculateStatValue(Template.hp, Template.hp_curve));
    HP.SetValue(EStatValueType::Character, MAX_HP.GetCurrentValue());
    SetupStats();
    EquipAllItems();
    for (const auto& inventory : _inventories)
        if (inventory->IsOwnerAffected()) inventory->changed.Add(engine::On<&Character::EquipAllItems>(*this));
}

float Character::CalculateStatValue(const std::vector<int>& statLimits, std::string_view curve) const {
    const LevelingStaticModel* leveling = _gameData->GetLeveling().Find(curve);
    if (statLimits.size() < 2 || !leveling || leveling->curve.empty()) return 0;
    const auto count = static_cast<int64_t>(leveling->curve.size());
    const int64_t reached = Template.max_level == 0 ? 0 : Level() * count / Template.max_level;
    const float share = leveling->curve[static_cast<size_t>(std::clamp<int64_t>(reached, 0, count - 1))];
    const auto lowest = static_cast<float>(statLimits[0]), highest = static_cast<float>(statLimits[1]);
    return std::ceil((highest - lowest) * share + lowest);
}

Inventory* Character::GetInventoryByTemplate(std::string_view templateId) const {
    for (const auto& inventory : _inventories)
        if (inventory && inventory->TemplateId() == templateId) return inventory.Get();
    return nullptr;
}

void Character::EquipAllItems() {
    for (const Equipped& worn : std::exchange(equipedItems, {})) statsCollection.RemoveModifierList(worn.modifiers);
    for (const auto& inventory : _inventories)
        if (inventory && inventory->IsOwnerAffected()) EquipItems(inventory->GetItems());
}

void Character::EquipItems(const std::vector<Item*>& items) {
    for (const Item* item : items) EquipItem(item);
}

void Character::EquipItem(const Item* item) {
    if (!item) {
        engine::log::Warning("#Item# trying to add null item");
        return;
    }
    statsCollection.AddModifierList(item->Modifiers());
    equipedItems.push_back({item, item->Modifiers()});
}

void Character::UnEquipItems(const std::vector<Item*>& items) {
    for (const Item* item : items) UnEquipitem(item);
}

void Character::UnEquipitem(const Item* item) {
    const auto worn =
        std::ranges::find(equipedItems, item, [](const Equipped& equipped) { return equipped.item.Get(); });
    if (worn == equipedItems.end()) {
        engine::log::Error("#Item# trying to delete unequiped item");
        return;
    }
    statsCollection.RemoveModifierList(worn->modifiers);
    equipedItems.erase(worn);
}

bool CharacterWarehouse::ResolveReferences(Character& character) {
    const std::string& target = character.Template.evolution_target;
    character.EvolutionTarget = Find(target);
    return target.empty() || character.EvolutionTarget;
}

bool PlayerWarehouse::ResolveReferences(Player& player) {
    player.OwnedCharacters.clear();
    for (const std::string& id : player.Data.ownedCharactersId)
        if (Character* character = _characters->Find(id)) player.OwnedCharacters.emplace_back(character);
    return player.OwnedCharacters.size() == player.Data.ownedCharactersId.size();
}

namespace {

/// By their records' own ids, since the table has the main character, who comes last, under another one.
void FillCharacters(engine::Container& container) {
    auto& warehouse = container.Get<IWarehouse<Character>>();
    auto& data = container.Get<GameDynamicModel>();
    std::vector<std::string> ids = data.Characters();
    ids.push_back(data.main_player_id);
    for (const std::string& id : ids)
        engine::Guarded(id, [&] {
            CharacterDynamicModel* record = data.GetCharacter(id);
            const CharacterStaticModel* known =
                record ? container.Get<GameStaticModel>().GetCharacter(record->templateId) : nullptr;
            if (known && !warehouse.Find(record->id))
                warehouse.Register(record->id, container.Make<Character>(*known, *record));
        });
    warehouse.ResolvePending();
}

void FillPlayers(engine::Container& container) {
    FillFrom(container.Get<GameDynamicModel>().players, container.Get<IWarehouse<Player>>(),
             [](PlayerDynamicModel& record) { return engine::MakeOwned<Player>(record); });
}

class CharactersSection final : public ServiceSection {
public:
    using ServiceSection::ServiceSection;
    void Draw() override {
        using namespace GameEditorUI;
        for (Character& character : *_characters) {
            Box(character.Template.name);
            Label(fmt::format("level {}, {} points", character.Level(), character.Data.xp.Get()));
            for (const auto& [type, stat] : character.statsCollection)
                Label(fmt::format("{} {} ({})", stat->Type().Name, stat->GetCurrentValue(), stat->GetBaseValue()));
            for (const Character::Equipped& worn : character.equipedItems)
                Label("wears " + (worn.item ? worn.item->TemplateId() : ""));
            StartRow();
            if (Button("Dress " + character.Template.name)) character.EquipAllItems();
            if (Button("Undress " + character.Template.name))
                while (!character.equipedItems.empty())
                    character.UnEquipitem(character.equipedItems.front().item.Get());
            EndRow();
        }
        if (_player) Label(fmt::format("The player has {} of them", _player->OwnedCharacters.size()));
    }

private:
    engine::Injected<IWarehouse<Character>> _characters;
    engine::MaybeInjected<Player> _player;
};

/// Their record is the first one of the table. None before the login has brought it.
Player* FindPlayer(engine::Container& container) {
    const auto& players = container.Get<IWarehouse<Player>>();
    return players.begin() == players.end() ? nullptr : &*players.begin();
}

} // namespace

const engine::Installer characters("DICharacterInstaller", [](engine::Container& container) {
    container.Bind<IWarehouse<Character>>().To<CharacterWarehouse>();
    container.Bind<IWarehouse<Player>>().To<PlayerWarehouse>();
    container.Bind<engine::Each<WarehouseFiller>>().To<WarehouseFiller>(WarehouseFiller::Characters, &FillCharacters);
    container.Bind<engine::Each<WarehouseFiller>>().To<WarehouseFiller>(WarehouseFiller::Players, &FillPlayers);
    container.Bind<engine::Each<ServiceSection>>().To<CharactersSection>("Characters");
});

const engine::Installer player("DIPlayerInstaller",
                               [](engine::Container& container) { container.Bind<Player>().From(&FindPlayer); });

} // namespace game::kit
