#include "engine/base/files.h"
#include "engine/crypto.h"
#include "engine/preferences.h"
#include "engine/scene/component.h"
#include "framework/server/accounts/login.h"
#include "framework/server/accounts/user_model.h"
#include "framework/server/calls/call_events.h"
#include "game/gamedata/quillan_game_models.h"

namespace game::kit {
namespace {

/// A login tells what the player has, but not what they have no more: what was made here and refused, or what belongs
/// to whom the developer was before. No scene refers to the records by then.
class ForgetfulLogin final : public engine::Component {
    void OnAwake() override { _messageBus->SubscribeToGlobalBus(engine::On<&ForgetfulLogin::OnCallStarted>(*this)); }
    void OnCallStarted(const CallStartedEvent& event) {
        const std::string_view command = event.Call.Kind().command;
        if (command != CallUserLogin.command && command != CallUserRegister.command) return;
        _data->Clear();
        _data->cards.Clear();
        _data->SetCharacter(_data->main_player_id, {});
        const std::string next = _gameData->LocalUserId(), last = std::exchange(_user->id_user, next);
        if (!last.empty() && next != last) ExchangeFiles(last, next);
    }

    /// The station, the lessons and what was shown once are the player's. Whoever comes back finds their own.
    static void ExchangeFiles(const std::string& last, const std::string& next) {
        const std::filesystem::path here = engine::SaveFolder(), others = here / "players";
        for (const char* name : {"Save", "preferences.txt"}) {
            Move(here / name, others / engine::Md5(last) / name);
            Move(others / engine::Md5(next) / name, here / name);
        }
        engine::Preferences::The() = engine::Preferences(here / "preferences.txt");
    }
    static void Move(const std::filesystem::path& from, const std::filesystem::path& to) {
        std::error_code none;
        if (!std::filesystem::exists(from, none)) return;
        std::filesystem::create_directories(to.parent_path(), none);
        std::filesystem::remove_all(to, none);
        std::filesystem::rename(from, to, none);
    }

    engine::Injected<QuillanGameStaticModel> _gameData;
    engine::Injected<QuillanGameDynamicModel> _data;
    engine::Injected<UserModel> _user;
    engine::Injected<IMessageBusGlobalSubscriber> _messageBus;
};
const auto& forgetfulLogin = engine::ComponentType::Of<ForgetfulLogin>("ForgetfulLogin");

} // namespace
} // namespace game::kit
