#include "engine/base/files.h"
#include "engine/crypto.h"
#include "engine/preferences.h"
#include "engine/scene/component.h"
#include "framework/server/accounts/login.h"
#include "framework/server/accounts/user_model.h"
#include "framework/server/calls/call.h"
#include "framework/server/calls/call_events.h"
#include "game/gamedata/quillan_game_models.h"

namespace game::kit {
namespace {

/// A login tells what the player has, but not what they no longer have: what was made here and refused, or what belongs
/// to the player that the developer was before. So all records are cleared first, when no scene refers to them.
class ForgetfulLogin final : public engine::Component {
    void OnAwake() override {
        _messageBus->SubscribeToGlobalBus(engine::On<&ForgetfulLogin::OnCallStarted>(*this));
        _messageBus->SubscribeToGlobalBus(engine::On<&ForgetfulLogin::OnCallSuccess>(*this));
    }
    static bool IsLogin(const CallBase& call) {
        const std::string_view command = call.Kind().command;
        return command == CallUserLogin.command || command == CallUserRegister.command;
    }
    void OnCallStarted(const CallStartedEvent& event) {
        if (!IsLogin(event.Call)) return;
        _data->Clear();
        _data->cards.Clear();
        _data->SetCharacter(_data->main_player_id, {});
        _user->id_user = _gameData->LocalUserId();
        TurnTo(engine::Md5(_user->id_user), _user->id_user.empty()); // without an id the next start registers, too
    }
    void OnCallSuccess(const OnCallBaseOk& event) {
        if (!IsLogin(event.CallObject)) return;
        const std::string player = engine::Md5(_user->id_user);
        TurnTo(player, true);
        engine::Preferences::The().SetString(owner, player);
    }

    /// The saved game and the preferences belong to one player, whom the preferences name. So whoever comes back finds
    /// their own, even if the server was away and the next start is without --developer. For an id that is new here,
    /// nothing moves until the server lets it in: the last player may come back.
    static void TurnTo(const std::string& next, bool isLetIn) {
        const std::filesystem::path here = engine::SaveFolder(), others = here / "players";
        const std::string last = engine::Preferences::The().GetString(owner);
        if (last == next || (!isLetIn && !engine::MayExist(others / next))) return;
        constexpr const char* files[] = {"Save", "preferences.txt"};
        if (!last.empty())
            for (const char* name : files) Move(here / name, others / last / name);
        for (const char* name : files) Move(others / next / name, here / name);
        engine::Preferences::The() = engine::Preferences(here / "preferences.txt");
    }
    static void Move(const std::filesystem::path& from, const std::filesystem::path& to) {
        std::error_code none;
        if (!std::filesystem::exists(from, none)) return;
        std::filesystem::create_directories(to.parent_path(), none);
        std::filesystem::remove_all(to, none);
        std::filesystem::rename(from, to, none);
    }

    static constexpr std::string_view owner = "whose"; // in the preferences
    engine::Injected<QuillanGameStaticModel> _gameData;
    engine::Injected<QuillanGameDynamicModel> _data;
    engine::Injected<UserModel> _user;
    engine::Injected<IMessageBusGlobalSubscriber> _messageBus;
};
const auto& forgetfulLogin = engine::ComponentType::Of<ForgetfulLogin>("ForgetfulLogin");

} // namespace
} // namespace game::kit
