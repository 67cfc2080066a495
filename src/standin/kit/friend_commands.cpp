#include "kit/social/inbox.h"
#include "standin/kit/prizes.h"

/// What players get from each other. All friends are samples, who agree to everything at once.
namespace game::standin {
namespace {

using engine::Json;

template <class T>
T& Made(std::optional<T>& records) {
    return records ? *records : records.emplace();
}

// Messages

void Remove(KitRecords& records, const std::string& messageId) {
    InBoxModel& inbox = Made(records.Player().inbox);
    inbox.messages.Remove(messageId);
    inbox.message_count = static_cast<int>(inbox.messages.Size());
}

/// Whoever asks for what isn't there, or is over, is refused.
const Message& MessageOf(const Request& request, KitRecords& records) {
    const Message* message = Made(records.Player().inbox).messages.Find(request.Text("message_id"));
    if (!message || message->expiration < Now()) throw Refusal{ErrorCodes::InBoxMessageNotFound};
    return *message;
}

const KitCommand refreshInbox("InBox/Refresh", [](Request& request, KitRecords& records) {
    Made(records.Player().inbox).last_refresh = Now();
    request.reply["dynamicData"] = request.server.DynamicData(*request.account);
});

const KitCommand deleteMessage("InBox/Delete", [](Request& request, KitRecords& records) {
    const std::string& id = request.Text("message_id");
    if (!Made(records.Player().inbox).messages.Has(id)) throw Refusal{ErrorCodes::InBoxMessageNotFound};
    Remove(records, id);
});

const KitCommand claim("InBox/Claim", [](Request& request, KitRecords& records) {
    const Message& message = MessageOf(request, records);
    std::vector<GachaPrizesModel> prizes = message.body.loot;
    if (!message.gacha.empty()) std::ranges::move(DrawPrizes(records, message.gacha), std::back_inserter(prizes));
    if (prizes.empty()) throw Refusal{ErrorCodes::InBoxMessageHasNoRewards};
    GivePrizes(request, records, std::move(prizes));
    Remove(records, std::string(message.id));
});

// Friends

/// A new day, a new gift.
FriendModel& FriendsOf(KitRecords& records) {
    constexpr int day = 24 * 3600;
    FriendModel& list = Made(records.Player().friends);
    if (Now() / day != list.last_refresh / day) {
        for (auto& [nick, record] : list.friends) record.todayGifted = false;
        for (auto& [nick, record] : Made(records.Player().suggested_friends).friends) record.todayGifted = false;
    }
    list.last_refresh = Now();
    return list;
}

const KitLoginData newDay([](const Account&, KitRecords& records, Json& dynamicData) {
    dynamicData["friends"]["friends"] = engine::Write(FriendsOf(records).friends);
});

Friend& FriendOf(KitRecords& records, const std::string& nick) {
    Friend* found = FriendsOf(records).friends.Find(nick);
    if (!found) throw Refusal{ErrorCodes::FriendsNotFriends};
    return *found;
}

void Move(SuggestedFriendsModel& from, SuggestedFriendsModel& to, const std::string& nick) {
    to.friends.Set(nick, Friend(*from.friends.Find(nick)));
    from.friends.Remove(nick);
    for (SuggestedFriendsModel* list : {&from, &to}) list->friendsCount = static_cast<int>(list->friends.Size());
}

void Befriend(KitRecords& records, const std::string& nick) {
    FriendModel& list = FriendsOf(records);
    SuggestedFriendsModel& others = Made(records.Player().suggested_friends);
    if (list.friends.Has(nick)) throw Refusal{ErrorCodes::FriendsUserAlreadyFriend};
    if (!others.friends.Has(nick)) throw Refusal{ErrorCodes::FriendsInvalidUser};
    Move(others, list, nick);
}

/// Ends an invitation that has come from that player.
void Answer(Request& request, KitRecords& records) {
    const Message& message = MessageOf(request, records);
    if (kit::GetType(message) != kit::MessageType::FRIEND_REQUEST || message.from != request.Text("nick"))
        throw Refusal{ErrorCodes::FriendsUserNotPending};
    Remove(records, request.Text("message_id"));
}

const KitCommand refresh("Friends/Refresh", [](Request& request, KitRecords& records) {
    FriendsOf(records);
    request.reply["dynamicData"] = request.server.DynamicData(*request.account);
});

const KitCommand invite("Friends/Invite",
                        [](Request& request, KitRecords& records) { Befriend(records, request.Text("nick")); });

const KitCommand accept("Friends/Accept", [](Request& request, KitRecords& records) {
    Befriend(records, request.Text("nick"));
    Answer(request, records);
});

const KitCommand cancel("Friends/Cancel", &Answer);

const KitCommand removeFriends("Friends/Delete", [](Request& request, KitRecords& records) {
    const Json* nicks = request.parameters.Find("nicks");
    const auto* list = nicks ? nicks->As<Json::Array>() : nullptr;
    if (!list) throw Refusal{ErrorCodes::BadParameters};
    for (const Json& item : *list) {
        const auto* nick = item.As<std::string>();
        if (!nick) throw Refusal{ErrorCodes::BadParameters};
        FriendOf(records, *nick);
        Move(*records.Player().friends, Made(records.Player().suggested_friends), *nick);
    }
});

const KitCommand sendGift("Friends/SendGift", [](Request& request, KitRecords& records) {
    Friend& gifted = FriendOf(records, request.Text("nick"));
    if (gifted.todayGifted) throw Refusal{ErrorCodes::FriendsTodayMaxFriendsReached};
    gifted.todayGifted = true;
});

// Fights: there are none here

const KitCommand refreshLog("CombatLog/RefreshData", [](Request&, KitRecords&) {}, Command::Nothing);

} // namespace
} // namespace game::standin
