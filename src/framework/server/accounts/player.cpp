#include "engine/inject/installer.h"
#include "framework/server/accounts/call_user_controller.h"
#include "framework/server/accounts/user_controller.h"
#include "framework/start/restart_manager.h"

namespace game {

/// The player, as the framework around the account asks for them.
class Player final : public engine::Object, public IPlayerActivity {
    bool IsTutorialRunning() const override { return _user->isTutorialRunning; }
    engine::Injected<UserModel> _user;
};

const engine::Installer installer("DIUserControllerInstaller", [](engine::Container& container) {
    container.Bind<UserController>().To<UserController>();
    container.Bind<CallUserController>().To<CallUserController>();
    container.Bind<IPlayerActivity>().To<Player>();
});

} // namespace game
