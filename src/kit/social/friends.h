#pragma once

#include "framework/server/calls/call_factory.h"

namespace game::kit {

/// What players do with their friends, whom the server knows. Its answers bring changed friends into the player's
/// record, but not after an invitation: call RefreshFriends when that has worked. Callbacks may be missing.
///
/// The server in this program has only samples as friends: its players can't invite each other.
class FriendsSystem final : public engine::Object {
public:
    using OnSuccess = std::function<void()>;
    using OnFailure = std::function<void(int errorCode)>;

    void InviteFriend(const std::string& fullNick, OnSuccess onSuccess = {}, OnFailure onFailure = {});
    /// An invitation has come as a message.
    void AcceptFriend(const std::string& fullNick, const std::string& messageId, OnSuccess onSuccess = {},
                      OnFailure onFailure = {});
    void CancelFriend(const std::string& fullNick, const std::string& messageId, OnSuccess onSuccess = {},
                      OnFailure onFailure = {});
    void DeleteFriends(const std::vector<std::string>& friendsFullNicks, OnSuccess onSuccess = {},
                       OnFailure onFailure = {});
    void RefreshFriends(OnSuccess onSuccess = {}, OnFailure onFailure = {});
    /// One a day to each. After midnight `todayGifted` stays as it was until RefreshFriends.
    void SendGift(const std::string& fullNick, OnSuccess onSuccess = {}, OnFailure onFailure = {});

private:
    engine::Injected<CallFactory> _calls;
};

} // namespace game::kit
