#include "engine/inject/installer.h"
#include "engine/scene/scenes.h"
#include "kernel/tasks.h"
#include "ui/menu/input_filter.h"
#include "ui/menu/ui_system.h"

/// What a scene needs to have menus.
namespace game {
namespace {

using engine::Container;
using engine::InScene;

const auto& initialize = engine::ComponentType::Of<TaskCalling<&UISystem::Initialize>>("TaskInitializeUi");

const engine::Installer installers[] = {
    {"DIUIInstaller", [](Container& container) { container.Bind<UISystem>().From(&InScene<UISystem>); }},
    {"DIEventSystemInstaller",
     [](Container& container) { container.Bind<FilteredInputModule>().To<FilteredInputModule>(); }},
};

} // namespace
} // namespace game
