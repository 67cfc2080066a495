#include "standin/kit/kit_command.h"

namespace game::standin {

const KitCommand refreshRanking("User/RefreshRanking", [](Request& request, KitRecords& records) {
    request.reply["rankingData"] = records.OfPlayer<engine::Json>("rankings");
});

} // namespace game::standin
