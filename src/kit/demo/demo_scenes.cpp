#include "engine/inject/installer.h"
#include "framework/start/kernel.h"
#include "kit/editor/game_editor.h"
#include "kit/services/service_section.h"

namespace game::kit {
namespace {

/// Leads from scene to scene.
class ScenesSection final : public ServiceSection {
public:
    using ServiceSection::ServiceSection;
    void Draw() override {
        for (SceneModel& scene : _settings->scenes) {
            if (scene.id == _settings->initialSceneId || &scene == _kernel->CurrentScene()) continue;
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
