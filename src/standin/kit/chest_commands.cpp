#include "framework/text/durations.h"
#include "kit/buildings/player_resources.h"
#include "kit/prizes/chests.h"
#include "standin/kit/prizes.h"

/// The server's half of chests. It judges by its own clock.
namespace game::standin {
namespace {

using kit::ChestOperation;
using Chests = GameDynamicModel::Table<ChestDynamicModel>;

struct AskedChest {
    std::string key; ///< in its table
    ChestDynamicModel& record;
    const ChestStaticModel& kind;
};

/// Refuses the call if that can't be done with it.
AskedChest Find(const Request& request, Chests& chests, const ChestOperation& operation) {
    const std::string& id = request.Text("id");
    std::string key;
    for (const auto& [index, chest] : chests)
        if (chest.id == id) key = index;
    ChestDynamicModel* record = chests.Find(key);
    const int code = operation.Check(record, ToDateTime(Now()));
    if (code != ErrorCodes::ChestsNone) throw Refusal{code};
    const ChestStaticModel* kind = request.server.Data().chests.Find(record->templateId);
    if (!kind) throw Refusal{ErrorCodes::ChestsInvalidTemplateId};
    return {key, *record, *kind};
}

const KitCommand startOpen("ChestsService/StartOpen", [](Request& request, KitRecords& records) {
    auto [key, chest, kind] = Find(request, records.Player().playerChests, kit::ChestOperations::StartOpen);
    chest.isOpening = true;
    chest.startOpenTime = ToDateTime(Now());
    chest.finishOpenTime = ToDateTime(Now() + kind.time_to_open);
});

void Open(Request& request, KitRecords& records, Chests& chests, const ChestOperation& operation) {
    auto [key, chest, kind] = Find(request, chests, operation);
    std::vector<GachaPrizesModel> prizes = DrawPrizes(records, kind.gacha);
    if (operation.isPaid) {
        const auto resources = kit::ResourcesOf(request.account->player, request.server.Data());
        Pay(request, resources.GetPremiumId(),
            kit::PremiumFor(kit::ChestModel(chest, kind).TimeLeft(ToDateTime(Now())), resources),
            ErrorCodes::ChestsNotEnoughResources);
    }
    GivePrizes(request, records, std::move(prizes));
    chests.Remove(key);
}

template <const ChestOperation& operation>
void OpenOwn(Request& request, KitRecords& records) {
    Open(request, records, records.Player().playerChests, operation);
}
const KitCommand openInstantly("ChestsService/OpenInstantly", &OpenOwn<kit::ChestOperations::OpenInstantly>);
const KitCommand finishOpen("ChestsService/FinishOpen", &OpenOwn<kit::ChestOperations::FinishOpen>);
const KitCommand finishInstantly("ChestsService/FinishOpenInstantly",
                                 &OpenOwn<kit::ChestOperations::FinishOpenInstantly>);
const KitCommand finishOpenFree("FreeChestsService/FinishOpen", [](Request& request, KitRecords& records) {
    Open(request, records, records.Player().freeChests, kit::ChestOperations::FinishOpenFree);
});

} // namespace
} // namespace game::standin
