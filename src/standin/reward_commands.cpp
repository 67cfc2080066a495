#include <algorithm>

#include "engine/base/random.h"
#include "framework/text/durations.h"
#include "standin/game_server.h"

/// What the player pays, buys, draws and earns. Nothing is given or taken before everything that was asked is checked.
namespace game::standin {

void Pay(Request& request, const std::string& resource, int amount, int errorCode) {
    auto* owned = request.account->player.resources.Find(resource);
    if (!owned || amount < 0 || *owned < amount) throw Refusal{errorCode};
    *owned = *owned - amount;
}

void Give(Request& request, const std::string& resource, int amount) {
    auto* owned = request.account->player.resources.Find(resource);
    if (owned && amount > 0) *owned = static_cast<int>(std::min<int64_t>(int64_t{*owned} + amount, INT32_MAX));
}

constexpr std::string_view masterKey = "MASTER_KEY_EVENT";

void TurnToEvent(Account& account, const std::string& id) {
    constexpr size_t maxOthers = 2;
    QuillanUserModel& player = account.player;
    if (player.rotating_event_id == id) return;
    const CardDynamicModel* key = account.cards.Find(masterKey);
    EventRecord last{player.rotating_event_id, player.rotating_events_claimed_rewards, {}}, next{id, {}, {}};
    if (key && key->eventId == last.id) last.key = *key;

    auto& others = account.otherEvents;
    if (const auto known = std::ranges::find(others, id, &EventRecord::id); known != others.end()) {
        next = *known;
        others.erase(known);
    }
    if (!last.claimedRewards.empty() || !last.key.id.empty()) others.push_back(last);
    if (others.size() > maxOthers) others.erase(others.begin());
    player.rotating_event_id = id;
    player.rotating_events_claimed_rewards = next.claimedRewards;
    if (!next.key.id.empty()) account.cards.Set(std::string(masterKey), next.key);
}

namespace {

using engine::Json;

constexpr int legendary = 3;

const std::string& Premium(const Request& request) {
    for (const auto& [id, resource] : request.server.Data().resources)
        if (resource.premium) return id;
    throw std::runtime_error("no resource is bought for money");
}

// Cards

void LevelUp(const CardStaticModel& kind, CardDynamicModel& card) {
    while (card.level < kind.maxLevel && static_cast<size_t>(card.level) < kind.fragmentsToLevelUp.size()) {
        const int needed = kind.fragmentsToLevelUp[static_cast<size_t>(card.level)];
        if (card.tokens < needed) return;
        card.tokens -= needed;
        ++card.level;
    }
}

void GiveFragments(Request& request, const std::string& id, int count) {
    CardDynamicModel& card = request.account->cards[id];
    const std::string event = id == masterKey ? request.server.CurrentEvent().id : "";
    if (card.eventId != event) card = {}; // the key of an event that is over
    card.id = card.templateId = id;
    card.eventId = event;
    card.tokens += count;
    LevelUp(*request.server.Data().cards.Find(id), card);
}

/// Tells what was given: fragments by card.
void ReplyCards(Request& request, const engine::OrderedMap<std::string, int>& fragments) {
    for (const auto& [id, count] : fragments) {
        request.reply["dynamicData"]["premiumResearches"][id] = engine::Write(request.account->cards[id]);
        request.reply["prizes"].Add(engine::Write(GachaPrizesModel{.type = "ITEMS", .json = id, .value = count}));
    }
}

bool HasMasterKey(const Request& request) {
    const CardDynamicModel* key = request.account->cards.Find(masterKey);
    return key && key->eventId == request.server.CurrentEvent().id;
}

/// The master key is only in the event's pack, where it comes before all other legendary cards. A card at its last
/// level comes only once all of its rarity are.
std::string DrawCard(const Request& request, int tier, bool isEventPack) {
    if (tier == legendary && isEventPack && !HasMasterKey(request)) return std::string(masterKey);
    std::vector<std::string> unfinished, all;
    for (const auto& [id, card] : request.server.Data().cards) {
        if (card.tier != tier || id == masterKey) continue;
        const CardDynamicModel* owned = request.account->cards.Find(id);
        all.push_back(id);
        if (!owned || owned->level < card.maxLevel) unfinished.push_back(id);
    }
    if (all.empty()) throw std::runtime_error("no card of this rarity");
    return *engine::Random::The().Any(unfinished.empty() ? all : unfinished);
}

/// Whoever has the master key gets some fragments twice.
void DrawPack(Request& request, const GachaSpinStaticModel& spin) {
    const float twice = HasMasterKey(request) ? 0.05f : 0;
    engine::OrderedMap<std::string, int> fragments;
    for (size_t tier = 0; tier < spin.amount_by_rarity.size(); ++tier)
        for (int i = 0; i < spin.amount_by_rarity[tier]; ++i) {
            const std::string card = DrawCard(request, static_cast<int>(tier), spin.store_location == "EVENT");
            const int count = engine::Random::The().Float() < twice ? 2 : 1;
            GiveFragments(request, card, count); // at once: the next draw looks at what is finished
            fragments[card] += count;
        }
    ReplyCards(request, fragments);
}

/// The one that the server calls so.
const GachaSpinStaticModel& PackOf(const QuillanGameStaticModel& data, const std::string& gacha) {
    for (const auto& [id, spin] : data.spins)
        if (spin.gacha == gacha) return spin;
    throw std::runtime_error("no pack is called " + gacha);
}

const Command launchSpin("Spin/Launch", [](Request& request) {
    const GachaSpinStaticModel* spin = request.server.Data().spins.Find(request.Text("spin"));
    const engine::DateTime now = ToDateTime(Now());
    if (!spin) throw Refusal{ErrorCodes::SpinNotFound};
    if (!spin->active) throw Refusal{ErrorCodes::SpinNotActive};
    if (now < spin->start_date || now >= spin->end_date) throw Refusal{ErrorCodes::SpinInvalidDate};
    Pay(request, spin->resource, spin->amount, ErrorCodes::SpinNotEnoughResources);
    DrawPack(request, *spin);
});

// Gems and purchases

const Command usePremium("User/UsePremium", [](Request& request) {
    const int amount = request.Whole("amount");
    if (amount < 1) throw Refusal{ErrorCodes::BadParameters};
    Pay(request, Premium(request), amount, ErrorCodes::InGameInsufficientResources);
});

/// Gives what was paid, once for each receipt. One that proves nothing is refused.
void GivePaid(Request& request) {
    const InAppStaticModel* product = request.server.Data().inApps.Find(request.Text("inApp"));
    if (!product) throw Refusal{ErrorCodes::InAppNotFound};
    const std::string& id = request.Text("receipt");
    const StoreReceipt* receipt = request.server.receipts.Find(id);
    if (!receipt || receipt->product != product->sku) throw Refusal{ErrorCodes::BadParameters};
    const auto hasIt = [&id](const Account& account) { return std::ranges::count(account.receipts, id) > 0; };
    if (!request.server.FindAccount(hasIt)) { // also if somebody else plays on this device by now
        request.account->receipts.push_back(id);
        for (const auto& [resource, amount] : product->Resources()) Give(request, resource, amount);
    }
    request.reply["prizes"] = Json::Array();
    request.reply["tid"] = id;
}

const Command buyInApp("Buy/InApp", GivePaid);

void ReplySales(Request& request) {
    request.reply["dynamicData"]["sales"] = engine::Write(request.account->sales);
    request.reply["noSales"] = request.account->sales.IsEmpty();
}

/// Nobody has a sale twice. Who has paid in time gets it, also if it is over by now.
const Command purchaseSale("Sales/Purchase", [](Request& request) {
    const std::string& id = request.Text("saleId");
    const SaleDynamicModel* sale = request.account->sales.Find(id);
    if (sale && sale->in_app != request.Text("inApp")) throw Refusal{ErrorCodes::BadParameters};
    GivePaid(request);
    request.account->sales.Remove(id);
    ReplySales(request);
});
const Command refreshSales("Sales/Refresh", ReplySales);
const Command refreshIncrementalSales("IncrementalSales/Refresh",
                                      [](Request& request) { request.reply["noIncrementalSales"] = true; });

const Command buyInGame("Buy/InGame", [](Request& request) {
    const InGameStaticModel* product = request.server.Data().inGames.Find(request.Text("inGame"));
    if (!product) throw Refusal{ErrorCodes::InGameNotFound};
    Pay(request, product->resource, product->amount, ErrorCodes::InGameInsufficientResources);
    Give(request, product->result_resource, product->amount_result);
    request.reply["prizes"] = Json::Array();
});

// Quests, goals and the live event

const Command claimQuest("Quests/Claim", [](Request& request) {
    const std::string &groupId = request.Text("quest_group"), &questId = request.Text("quest_id");
    const QuestGroupStaticModel* group = request.server.Data().questGroups.Find(groupId);
    const QuestStaticModel* quest = request.server.Data().quests.Find(questId);
    auto& claimed = request.account->claimedQuests;
    if (!group || !quest || std::ranges::count(group->quests, questId) == 0) throw Refusal{ErrorCodes::QuestsNotFound};
    if (std::ranges::count(claimed, questId) > 0) throw Refusal{ErrorCodes::QuestsAlreadyClaimed};
    if (quest->resolved_at_server && !request.server.QuestOf(*request.account, *quest).is_completed)
        throw Refusal{ErrorCodes::QuestsNotComplete};
    claimed.push_back(questId);
    for (size_t i = 0; i < std::min(quest->reward_resource.size(), quest->reward_amount.size()); ++i)
        Give(request, quest->reward_resource[i], quest->reward_amount[i]);
    request.reply["dynamicData"]["questGroups"][groupId] =
        *request.server.DynamicData(*request.account)["questGroups"].Find(groupId);
    for (const auto& [id, other] : request.server.Data().quests) // an arrest may bring them on
        if (other.resolved_at_server)
            request.reply["dynamicData"]["quests"][id] = engine::Write(request.server.QuestOf(*request.account, other));
    request.reply["questGachaReward"] = Json::Object{{"gacha", Json::Array()}};
});

const Command refreshQuests("Quests/Refresh", [](Request& request) {
    request.reply["dynamicData"] = request.server.DynamicData(*request.account);
});

const Command reachGoal("Goal/Reach", [](Request& request) {
    const std::string& goal = request.Text("goal_id");
    auto& reached = request.account->reachedGoals;
    if (std::ranges::count(reached, goal) > 0) return;
    RefuseBeyond(1000, reached.size());
    reached.push_back(goal);
});

const Command claimPrize("RotatingEvents/ClaimPrize", [](Request& request) {
    const QuillanGameStaticModel& data = request.server.Data();
    const RotatingEventDynamicModel event = request.server.CurrentEvent();
    const RotatingEventStaticModel* kind = data.rotatingEvents.Find(event.templateID);
    const std::string& id = request.Text("reward_ids");
    const RotatingEventRewardStaticModel* prize = data.rotatingEventsRewards.Find(id);
    if (request.Text("event_id") != event.id || !kind || !prize || std::ranges::count(kind->rewardIds, id) == 0)
        throw Refusal{ErrorCodes::BadParameters};

    std::string& claimed = request.account->player.rotating_events_claimed_rewards;
    if (("," + claimed + ",").find("," + id + ",") != claimed.npos) throw Refusal{ErrorCodes::QuestsAlreadyClaimed};
    claimed += (claimed.empty() ? "" : ",") + id;

    request.reply["prizes"] = Json::Array();
    if (prize->type == "Gems") {
        Give(request, Premium(request), prize->amount);
    } else if (prize->type == "PremiumResearch") {
        GiveFragments(request, kind->premiumResearchReward, prize->amount);
        ReplyCards(request, {{kind->premiumResearchReward, prize->amount}});
    } else if (prize->type == "Gacha") {
        DrawPack(request, PackOf(data, prize->internalId));
    }
});

} // namespace
} // namespace game::standin
