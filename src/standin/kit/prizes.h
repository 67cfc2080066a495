#pragma once

#include "standin/kit/kit_command.h"

namespace game::standin {

/// Whatever a lottery of data/kit/server/lotteries.json gives this time. Refuses the call if there is no such lottery.
std::vector<GachaPrizesModel> DrawPrizes(KitRecords& records, const std::string& gacha);
/// Gives the player what they have won, and tells of it in the answer.
void GivePrizes(Request& request, KitRecords& records, std::vector<GachaPrizesModel> prizes);

} // namespace game::standin
