#include "kit/base/colours.h"

#include "engine/inject/installer.h"

namespace game::kit {

const engine::Installer colours("DIColorLibraryInstaller", [](engine::Container& container) {
    container.Bind<IColorLibrary>().To<ColorLibrary>();
});

} // namespace game::kit
