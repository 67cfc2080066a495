#pragma once

#include "framework/gamedata/game_static_model.h"
#include "framework/server/accounts/user_model.h"
#include "kit/buildings/resources_warehouse.h"

namespace game::kit {

/// What a player has by now of each resource of the game data.
inline ResourcesWarehouse ResourcesOf(const UserModel& player, const GameStaticModel& gameData) {
    ResourcesWarehouse resources;
    for (const auto& [id, definition] : gameData.resources) {
        resources.Set(id, player.AmountOf(id));
        resources.definitions.Set(id, definition);
    }
    return resources;
}

} // namespace game::kit
