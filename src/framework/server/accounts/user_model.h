#pragma once

#include "engine/record/fields.h"

namespace game {

/// The player as the game server knows them. Its replies fill this record in place, so whoever observes a value hears
/// of it. Some members belong to features that this game doesn't have.
class UserModel : public engine::Object {
public:
    struct SocialNetworkData {
        std::string id;
        std::string social_network;
        std::string real_name;
        std::string email;
        std::string extra;
        void List(engine::Fields& f);
    };

    std::string id_user; ///< also what the player logs in with
    engine::Observable<std::string> nick;
    std::string device;
    int funnel = -1;                                                    ///< which sales the player is shown
    engine::OrderedMap<std::string, engine::Observable<int>> resources; ///< gems among them; the server's word counts
    engine::OrderedMap<std::string, SocialNetworkData> social_network_data; ///< linked accounts by network
    int64_t first_session = 0;                                              ///< seconds since 1970, as all times here
    int64_t data_save_time = 0; ///< of the game that the server keeps; 0 if it keeps none
    bool isfirstSessionOfDay = false;

    std::string clanId;
    std::string clanName;
    engine::Json clanVisuals;
    int64_t clanLeaveDate = 0;
    int64_t clanExpelDate = 0;
    std::string data;
    std::string last_attack_recieved;
    std::string shield_until;
    engine::Observable<int> elo;
    std::string arena_rank = "notRanked";

    // Known only here

    bool isTutorialRunning = false;
    std::string currentTutorialId;

    /// 0 of a resource that the player has never had.
    int AmountOf(std::string_view resource) const {
        const auto* amount = resources.Find(resource);
        return amount ? amount->Get() : 0;
    }
    bool IsUserModelLinked() const { return !social_network_data.IsEmpty(); }

    virtual void List(engine::Fields& f);
};

} // namespace game
