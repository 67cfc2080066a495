#pragma once

#include "framework/gamedata/game_dynamic_model.h"
#include "framework/gamedata/game_static_model.h"
#include "framework/server/accounts/user_model.h"
#include "kit/buildings/buildings_controller.h"

namespace game::kit {

/// The rules as a player's game and its server go by them, each with records of its own. Every operation leaves a
/// record.
class PlayerBuildings final : public BuildingsController {
public:
    /// What can be built, what the player has built, and what they have to pay with.
    void Load(const GameStaticModel& gameData, const GameDynamicModel& data, const UserModel& player);

    /// What the player can store of a resource: what their buildings hold, but at least its min_warehouse_capacity.
    int GetMaxCapacity(Id resource);

    /// What there is no room for doesn't come back; the record says what did.
    bool CancelBuild(Id id) override;
    /// By ProduceResources or ProduceCombinedResources, whichever suits its template.
    int Produce(Id id);
    /// Also what was made since the last time.
    int CollectResources(Id id) override;
    /// Works again once the time of the last boost is over.
    bool BoostProduction(Id id) override;
};

} // namespace game::kit
