#pragma once

#include "framework/gamedata/game_dynamic_model.h"
#include "framework/gamedata/game_static_model.h"
#include "framework/server/accounts/user_model.h"
#include "game/gamedata/records.h"

namespace game {

/// The framework's tables and the game's own.
class QuillanGameStaticModel final : public GameStaticModel {
public:
    Table<CityStaticModel> cityLevels;
    Table<ZoneQuillanStaticModel> zones;
    Table<PeopleQuillanStaticModel> people;
    Table<CriminalCaseStaticModel> criminalCases;
    Table<SpecialWorkerStaticModel> specialWorkers;
    Table<SpecialCriminalStaticModel> specialCriminals;
    Table<VipStaticModel> vip;
    Table<TipStaticModel> tip;
    Table<CityDistrictStaticModel> districts;
    Table<IncomeBonusStaticModel> incomeBonus;
    Table<ConfessionStepStaticModel> interrogations;
    Table<RotatingEventStaticModel> rotatingEvents;
    Table<RotatingEventRewardStaticModel> rotatingEventsRewards;
    Table<CardStaticModel> cards; ///< "premiumResearches" in documents

    void List(engine::Fields& f) override;
};

/// What the server knows of the player, with cards and the planned live event.
class QuillanGameDynamicModel final : public GameDynamicModel {
public:
    Table<CardDynamicModel> cards; ///< "premiumResearches" in documents
    std::optional<RotatingEventDynamicModel> rotatingEvent;

    void List(engine::Fields& f) override;
    std::vector<GachaPrizesModel> DrawnSince(const engine::Json& members) const override;

private:
    int FragmentsOf(const CardDynamicModel& card) const;

    engine::Injected<QuillanGameStaticModel> _gameData;
};

/// The player at the game server, with what they took of the live event.
class QuillanUserModel final : public UserModel {
public:
    std::string rotating_event_id;
    std::string rotating_events_claimed_rewards; ///< ids with commas between them

    std::vector<std::string> RotatingEventsClaimedRewards() const;

    void List(engine::Fields& f) override;
};

} // namespace game
