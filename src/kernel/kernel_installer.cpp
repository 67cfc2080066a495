/*
 * Registers the kernel's services with the container: Kernel and RestartManager through
 * engine::InScene, both settings classes as themselves, and the container itself under a name.
 */
#include "engine/inject/installer.h"
#include "kernel/game_settings.h"
#include "kernel/restart_manager.h"

namespace game {

const engine::Installer installer("DIKernelInstaller", [](engine::Container& container) {
    container.Bind<engine::Container>("MainContainer").To(container);
    container.Bind<KernelSettings>().To<KernelSettings>();
    container.Bind<Kernel>().From(&engine::InScene<Kernel>);
    container.Bind<RestartManager>().From(&engine::InScene<RestartManager>);
    container.Bind<GameSettings>().To<GameSettings>();
});

} // namespace game
