#pragma once

#include <algorithm>

#include "engine/base/ordered_map.h"
#include "engine/record/json.h"
#include "game/game_system.h"
#include "game/gamedata/records.h"

/// Cards make the station better for good. The server owns them: it gives fragments, and a level when there are enough.
namespace game {

class QuillanGameDynamicModel;
class QuillanGameStaticModel;
class ZonesSystem;
struct ISpecialWorkersSystem;

/// What the player's cards are good for.
struct ICardsSystem {
    virtual ~ICardsSystem() = default;
    /// What all unlocked cards of a type give together, in per cent.
    virtual float SumBonuses(std::string_view cardType) const = 0;
    /// What they increase is multiplied by this.
    float Factor(std::string_view cardType) const { return 1 + SumBonuses(cardType) / 100; }
    /// What one card gives by its level; 0 if it is locked.
    virtual float Bonus(std::string_view cardId) const = 0;
};

enum class CardRarity { Common, Uncommon, Rare, Legendary };
/// Common for a tier that there isn't.
CardRarity ToCardRarity(int tier);

/// A card that there is, whether the player has it or not.
class CardController final : public engine::Object {
public:
    explicit CardController(const CardStaticModel& staticModel) : staticModel(staticModel) {}

    const CardStaticModel& staticModel;

    const std::string& Id() const { return staticModel.id; }
    CardRarity Rarity() const { return ToCardRarity(staticModel.tier); }
    /// From 0 to 3: each has its own frame, colours and place.
    int Tier() const { return std::clamp(staticModel.tier, 0, static_cast<int>(CardRarity::Legendary)); }
    const std::string& Name() const;
    const std::string& Description() const;
    std::string PictureName() const;
    std::string BonusPictureName() const;
    int Level() const { return _owned->level; }
    int Fragments() const { return _owned->tokens; }               ///< collected for the next level
    const std::string& EventId() const { return _owned->eventId; } ///< whose key it is; empty for all others
    bool IsUnlocked() const { return Level() > 0; }
    bool IsAtMaxLevel() const { return Level() >= staticModel.maxLevel; }

    // By level. Beyond the last one that the game data knows it stays as it is there

    float GetBonus(int level) const;
    float GetBonus() const { return GetBonus(Level()); }
    /// As the player reads it.
    std::string GetFormattedBonus(int level) const;
    int GetRequiredFragmentsForLevel(int level) const; ///< to get from there to the next one
    int FragmentsRequiredForNextLevel() const { return GetRequiredFragmentsForLevel(Level()); }

private:
    friend class CardsSystem;
    static const CardDynamicModel nothing;

    const CardDynamicModel* _owned = &nothing; // the player's record, in which the server's answers are read
};

class CardsSystem final : public engine::Object, public ICardsSystem, public GamePart<ICardsSystem> {
public:
    static constexpr std::string_view EVENT_MASTER_KEY_ID = "MASTER_KEY_EVENT";

    /// By id, in the order of the game data.
    const engine::OrderedMap<std::string, engine::Owned<CardController>>& Cards() const { return _cards; }
    /// Null if there is none.
    const CardController* Find(std::string_view id) const;
    float SumBonuses(std::string_view cardType) const override;
    float Bonus(std::string_view cardId) const override;

    /// To be called when the server has sent cards, so that the station feels them at once.
    void Refresh();

    void Initialize() override;
    void Dispose() override;

private:
    void OnMade() override;
    void FindOwned();
    void Report(engine::Json& cards);

    engine::OrderedMap<std::string, engine::Owned<CardController>> _cards;
    engine::OrderedMap<std::string, std::vector<const CardController*>> _cardsByType; // zones ask all the time
    engine::Injected<QuillanGameStaticModel> _gameStaticModel;
    engine::Injected<QuillanGameDynamicModel> _gameDynamicModel;
    engine::Injected<ZonesSystem> _zonesSystem;
    engine::Injected<ISpecialWorkersSystem> _specialWorkersSystem;
};

} // namespace game
