#include "framework/server/accounts/user_model.h"

namespace game {

void UserModel::SocialNetworkData::List(engine::Fields& f) {
    f("id", id)("social_network", social_network)("real_name", real_name)("email", email)("extra", extra);
}

void UserModel::List(engine::Fields& f) {
    f("funnel", funnel)("id_user", id_user)("clanId", clanId)("clanName", clanName)("clanVisuals", clanVisuals);
    f("clanLeaveDate", clanLeaveDate)("clanExpelDate", clanExpelDate)("nick", nick)("device", device)("data", data);
    f("last_attack_recieved", last_attack_recieved)("shield_until", shield_until)("resources", resources)("elo", elo);
    f("social_network_data", social_network_data)("isfirstSessionOfDay", isfirstSessionOfDay);
    f("first_session", first_session)("arena_rank", arena_rank)("data_save_time", data_save_time);
}

} // namespace game
