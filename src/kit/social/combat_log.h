#pragma once

#include "framework/server/calls/call_factory.h"
#include "kit/warehouses/data_warehouse.h"

/// The player's fights against others, as the server keeps them.
namespace game::kit {

struct CombatLogEntryDynamicModel {
    using Texts = engine::OrderedMap<std::string, std::string>;
    using Amounts = engine::OrderedMap<std::string, int>;

    std::string id;
    int64_t time = 0; ///< the server's
    std::string opponentId, opponentNick;
    int opponentElo = 0, opponentLevel = 0;
    std::string opponentClanId, opponentClanName;
    Texts opponentClanVisuals;
    std::string context; ///< where it happened, in a game's own words
    bool isVictory = false;
    int eloDelta = 0;
    Amounts resourceDeltas, itemDeltas; ///< by id; below 0: lost
    bool isDefense = false;
    bool isRevenge = false;
    bool isRevengeAvailable = false;
    void List(engine::Fields& f);
};

/// Reads the record that it stands for.
class CombatLogEntry final : public engine::Object {
public:
    explicit CombatLogEntry(const CombatLogEntryDynamicModel* data = nullptr) : Data(data) {}
    void AssociateWith(const CombatLogEntryDynamicModel& data) { Data = &data; }

    const CombatLogEntryDynamicModel* Data; ///< null until there is one

    const std::string& Id() const { return Data->id; }
    int64_t Time() const { return Data->time; }
    const std::string& OpponentId() const { return Data->opponentId; }
    const std::string& OpponentNick() const { return Data->opponentNick; }
    int OpponentElo() const { return Data->opponentElo; }
    int OpponentLevel() const { return Data->opponentLevel; }
    const std::string& OpponentClanId() const { return Data->opponentClanId; }
    const std::string& OpponentClanName() const { return Data->opponentClanName; }
    std::vector<std::string> OpponentClanVisualElements() const { return Data->opponentClanVisuals.Keys(); }
    const std::string& Context() const { return Data->context; }
    bool IsVictory() const { return Data->isVictory; }
    bool IsDefeat() const { return !IsVictory(); }
    int EloDelta() const { return Data->eloDelta; }
    std::vector<std::string> ResourceIds() const { return Data->resourceDeltas.Keys(); }
    std::vector<std::string> ItemIds() const { return Data->itemDeltas.Keys(); }
    bool IsDefense() const { return Data->isDefense; }
    bool IsAttack() const { return !IsDefense(); }
    bool IsRevenge() const { return Data->isRevenge; }
    bool IsRevengeAvailable() const { return Data->isRevengeAvailable; }

    /// Empty, with a warning in the log, for one that the clan hasn't.
    std::string GetOpponentClanVisual(std::string_view elementId) const;
    /// 0 for what the fight didn't change.
    int GetResourceDelta(std::string_view resourceId) const { return Amount(Data->resourceDeltas, resourceId); }
    int GetItemDelta(std::string_view itemId) const { return Amount(Data->itemDeltas, itemId); }

private:
    static int Amount(const CombatLogEntryDynamicModel::Amounts& amounts, std::string_view id) {
        const int* amount = amounts.Find(id);
        return amount ? *amount : 0;
    }
};
using ICombatLogEntry = CombatLogEntry;
using CombatLogEntryWarehouse = DataWarehouse<CombatLogEntry>;

enum class EVictoryFilter { None, Victory, Defeat };
enum class ETypeFilter { None, Attack, Defense };

class CombatLogSystem final : public engine::Object {
public:
    /// Asks the server to bring the log up to date, and tells whether it did. The function may be empty. The answer
    /// brings no fights: the game has to put them into the warehouse.
    void RefreshData(std::function<void(bool)> onServerReply);

    /// Those in the warehouse at the time when they are walked. An empty context means any.
    auto FindEntries(std::string contextFilter, EVictoryFilter victoryFilter, ETypeFilter typeFilter) const {
        return _entries->Find([=](const CombatLogEntry& entry) {
            return (contextFilter.empty() || entry.Context() == contextFilter) &&
                   (victoryFilter != EVictoryFilter::Victory || entry.IsVictory()) &&
                   (victoryFilter != EVictoryFilter::Defeat || entry.IsDefeat()) &&
                   (typeFilter != ETypeFilter::Attack || entry.IsAttack()) &&
                   (typeFilter != ETypeFilter::Defense || entry.IsDefense());
        });
    }

private:
    engine::Injected<IWarehouse<ICombatLogEntry>> _entries;
    engine::Injected<CallFactory> _calls;
    engine::Injected<UserModel> _user;
    engine::Injected<ServerTimeController> _time;
};
using ICombatLogSystem = CombatLogSystem;

} // namespace game::kit
