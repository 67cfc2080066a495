#include "kit/social/friends.h"

#include <fmt/format.h>

#include "engine/inject/installer.h"
#include "framework/gamedata/game_dynamic_model.h"
#include "framework/server/calls/catalogue.h"
#include "kit/services/service_section.h"
#include "kit/social/answers.h"

namespace game::kit {

void FriendsSystem::InviteFriend(const std::string& fullNick, OnSuccess onSuccess, OnFailure onFailure) {
    _calls->Create(CallInvite)->Set("nick", fullNick).Call(IgnoringAnswer(onSuccess), WithErrorCode(onFailure));
}

void FriendsSystem::AcceptFriend(const std::string& fullNick, const std::string& messageId, OnSuccess onSuccess,
                                 OnFailure onFailure) {
    _calls->Create(CallAccept)
        ->Set("nick", fullNick)
        .Set("message_id", messageId)
        .Call(IgnoringAnswer(onSuccess), WithErrorCode(onFailure));
}

void FriendsSystem::CancelFriend(const std::string& fullNick, const std::string& messageId, OnSuccess onSuccess,
                                 OnFailure onFailure) {
    _calls->Create(CallCancel)
        ->Set("nick", fullNick)
        .Set("message_id", messageId)
        .Call(IgnoringAnswer(onSuccess), WithErrorCode(onFailure));
}

void FriendsSystem::DeleteFriends(const std::vector<std::string>& friendsFullNicks, OnSuccess onSuccess,
                                  OnFailure onFailure) {
    _calls->Create(CallRemoveFriends)
        ->Set("nicks", engine::Write(friendsFullNicks))
        .Call(IgnoringAnswer(onSuccess), WithErrorCode(onFailure));
}

void FriendsSystem::RefreshFriends(OnSuccess onSuccess, OnFailure onFailure) {
    _calls->Create(CallRefreshFriends)->Call(IgnoringAnswer(onSuccess), WithErrorCode(onFailure));
}

void FriendsSystem::SendGift(const std::string& fullNick, OnSuccess onSuccess, OnFailure onFailure) {
    _calls->Create(CallSendGift)->Set("nick", fullNick).Call(IgnoringAnswer(onSuccess), WithErrorCode(onFailure));
}

namespace {

using namespace GameEditorUI;

/// The buttons act on the player who was tapped last.
class FriendsSection final : public ServiceSection {
public:
    using ServiceSection::ServiceSection;
    void Draw() override {
        const Friend* chosen = _data->friends ? _data->friends->friends.Find(_nick) : nullptr;
        const bool isOther = _data->suggested_friends && _data->suggested_friends->friends.Has(_nick);
        StartRow();
        if (Button("Refresh friends")) _friends->RefreshFriends();
        if (chosen && !chosen->todayGifted && Button("Send gift")) _friends->SendGift(_nick);
        EndRow();
        StartRow();
        if (isOther && Button("Invite"))
            _friends->InviteFriend(_nick,
                                   [calls = engine::Ref(*_calls)] { calls->Create(CallRefreshFriends)->Call(); });
        if (chosen && Button("Remove friend")) _friends->DeleteFriends({_nick});
        EndRow();
        if (!_nick.empty()) Label(_nick + " is chosen");
        if (_data->friends) DrawList("Friends", *_data->friends);
        if (_data->suggested_friends) DrawList("Others", *_data->suggested_friends);
    }

private:
    void DrawList(const char* title, const SuggestedFriendsModel& list) {
        Box(fmt::format("{}: {}", title, list.friendsCount.Get()));
        for (const auto& [nick, record] : list.friends)
            if (Button(fmt::format("{}, level {}{}", nick, record.Level, record.todayGifted ? ", has a gift" : "")))
                _nick = nick;
    }

    engine::Injected<GameDynamicModel> _data;
    engine::Injected<FriendsSystem> _friends;
    std::string _nick;
};

} // namespace

const engine::Installer friends("DIFriendSystemInstaller", [](engine::Container& container) {
    container.Bind<FriendsSystem>().To<FriendsSystem>();
    container.Bind<engine::Each<ServiceSection>>().To<FriendsSection>("Friends");
});

} // namespace game::kit
