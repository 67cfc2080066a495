#include "framework/text/words.h"
#include "kit/prizes/quests.h"
#include "standin/kit/prizes.h"

/// The server's half of the kit's quests. Goals are counted by the game, which is believed; quests that the server has
/// to judge itself are never complete here.
namespace game::standin {
namespace {

using engine::Json;
using kit::Quest;

const KitCommand claim("Quests/Claim", [](Request& request, KitRecords& records) {
    GameDynamicModel& data = records.Player();
    const std::string& id = request.Text("quest_id");
    QuestGroupDynamicModel* group = data.GetQuestGroup(request.Text("quest_group"));
    QuestDynamicModel* record = data.GetQuest(id);
    const QuestStaticModel* kind = record ? request.server.Data().quests.Find(record->template_id) : nullptr;
    if (!group || !kind || std::erase(group->quests, id) == 0) throw Refusal{ErrorCodes::QuestsNotFound};
    const Quest quest(*kind, *record);
    if (quest.IsCheckedInServer() && !quest.IsCompleted()) throw Refusal{ErrorCodes::QuestsNotComplete};
    if (quest.HasRewardGacha()) { // before all else, as it may be refused
        GivePrizes(request, records, DrawPrizes(records, quest.RewardGachaId()));
        request.reply["questGachaReward"] = Json::Object{{"gacha", request.reply["prizes"]}};
    }
    for (int i = 0; i < quest.RewardsCount(); ++i)
        Give(request, quest.GetResourceRewardId(i), quest.GetResourceRewardAmount(i));
    if (request.server.Data().chests.Has(quest.RewardChestId())) {
        const std::string chest = GenerateNewId();
        data.playerChests.Set(chest, {.id = chest, .templateId = quest.RewardChestId()});
    }
    data.RemoveQuest(id);
});

/// Marks what is complete by now, as other quests may wait for that.
const KitCommand refresh("Quests/Refresh", [](Request& request, KitRecords& records) {
    GameDynamicModel& data = records.Player();
    // The game reports progress by a command that isn't the kit's.
    for (const auto& [chapter, reached] : request.account->progress) data.progress.Set(chapter, reached);
    const kit::QuestRules rules{request.server.Data(), data, request.account->player, Now()};
    for (auto& [id, record] : data.quests) {
        const QuestStaticModel* kind = rules.gameData.quests.Find(record.template_id);
        if (kind && rules.CheckQuestCompletion(Quest(*kind, record))) record.is_completed = true;
    }
    request.reply["dynamicData"] = request.server.DynamicData(*request.account);
});

} // namespace
} // namespace game::standin
