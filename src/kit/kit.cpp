#include "kit/kit.h"

#include "engine/base/files.h"
#include "engine/inject/installer.h"
#include "framework/start/app.h"
#include "framework/start/kernel.h"
#include "kit/editor/game_editor.h"

namespace game::kit {

constexpr int sceneId = 2;

const engine::Installer installer("KitInstaller", [](engine::Container& container) {
    container.Get<KernelSettings>().gameSceneId = sceneId;
});

const auto option = App::options.emplace("--kit", Open);

void Open() {
    StartForDevelopers();
    App::persistentScenes.push_back("Kit");
    const std::filesystem::path folder = (engine::SaveFolder() / "").parent_path(); // without a slash at its end
    engine::SetSaveFolder(folder.string() + "-kit");
}

} // namespace game::kit
