#include "engine/inject/installer.h"
#include "framework/game_settings.h"
#include "framework/gamedata/json_system.h"
#include "framework/start/restart_manager.h"

namespace game {

const engine::Installer kernelInstaller("DIKernelInstaller", [](engine::Container& container) {
    container.Bind<engine::Container>("MainContainer").To(container);
    container.Bind<KernelSettings>().To<KernelSettings>();
    container.Bind<Kernel>().From(&engine::InScene<Kernel>);
    container.Bind<RestartManager>().From(&engine::InScene<RestartManager>);
    container.Bind<GameSettings>().To<GameSettings>();
});

const engine::Installer jsonInstaller("DIJsonInstaller", [](engine::Container& container) {
    container.Bind<IJsonSystem>().To<JsonSystem>();
});

/// What outlives every scene, as one object.
const engine::Installer wirrelInstaller("DIWirrelInstaller", [](engine::Container& container) {
    container.Bind<engine::SceneObject>("mainProjectContext").To(engine::Scenes::The().Persistent());
});

} // namespace game
