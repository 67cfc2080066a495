#pragma once

#include "kit/items/item_rules.h"
#include "standin/kit/kit_command.h"

namespace game::standin {

/// Changes what the player has by the rules of their game, and refuses the call if that gives another code than
/// ItemsNone. The answer has all items as they are then, whatever the game did meanwhile.
void ChangeItems(Request& request, KitRecords& records, const std::function<int(const kit::ItemRules&)>& change);

} // namespace game::standin
