#include "kit/kit.h"

#include "engine/base/files.h"
#include "engine/inject/installer.h"
#include "framework/gamedata/game_dynamic_model.h"
#include "framework/server/accounts/login.h"
#include "framework/server/calls/call_events.h"
#include "framework/start/app.h"
#include "framework/start/kernel.h"
#include "kit/editor/game_editor.h"

namespace game::kit {
namespace {

constexpr int sceneId = 2;

/// A login tells what the player has, but not what they have no more: what another player had, or what was made here and
/// refused. No scene refers to the records by then.
class RecordsOfLogin final : public engine::Object, public engine::Initializable {
    void Initialize() override { _messageBus->SubscribeToGlobalBus(engine::On<&RecordsOfLogin::OnCallStarted>(*this)); }
    void OnCallStarted(const CallStartedEvent& event) {
        const std::string_view command = event.Call.Kind().command;
        if (command != CallUserLogin.command && command != CallUserRegister.command) return;
        _data->Clear();
        _data->SetCharacter(_data->main_player_id, {});
    }

    engine::Injected<GameDynamicModel> _data;
    engine::Injected<IMessageBusGlobalSubscriber> _messageBus;
};

} // namespace

const engine::Installer installer("KitInstaller", [](engine::Container& container) {
    container.Get<KernelSettings>().gameSceneId = sceneId;
    container.Bind<RecordsOfLogin>().To<RecordsOfLogin>();
});

void Open() {
    StartForDevelopers();
    App::persistentScenes.push_back("Kit");
    const std::filesystem::path folder = (engine::SaveFolder() / "").parent_path(); // without a slash at its end
    engine::SetSaveFolder(folder.string() + "-kit");
}

} // namespace game::kit
