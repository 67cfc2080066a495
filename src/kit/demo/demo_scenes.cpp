#include "engine/inject/installer.h"
#include "framework/start/kernel.h"
#include "framework/ui/menu/ui_system.h"
#include "kit/editor/game_editor.h"
#include "kit/services/service_section.h"

namespace game::kit {
namespace {

/// Leads from scene to scene of the kit, once somebody is logged in. The game's own are left out: this player has none
/// of its quests.
class ScenesSection final : public ServiceSection {
public:
    using ServiceSection::ServiceSection;
    void Draw() override {
        if (UISystem::IsCovered()) return;
        for (SceneModel& scene : _settings->scenes) {
            if (scene.id < _settings->gameSceneId || &scene == _kernel->CurrentScene()) continue;
            if (!GameEditorUI::Button("To " + scene.sceneName)) continue;
            _kernel->EnterScene(&scene);
            isOpen = false;
            GameEditor::instance->Toggle(); // it would hide it
        }
    }

private:
    engine::Injected<KernelSettings> _settings;
    engine::Injected<Kernel> _kernel;
};

const engine::Installer installer("DemoScenesInstaller", [](engine::Container& container) {
    container.Bind<engine::Each<ServiceSection>>().To<ScenesSection>("Scenes");
});

} // namespace
} // namespace game::kit
