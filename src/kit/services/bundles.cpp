#include <fmt/format.h>

#include "engine/inject/installer.h"
#include "engine/scene/scenes.h"
#include "framework/gamedata/game_static_model.h"
#include "kit/services/service_section.h"

/// What can be downloaded, and a scene that does so.
namespace game::kit {
namespace {

class BundlesSection final : public ServiceSection {
public:
    using ServiceSection::ServiceSection;
    void Draw() override {
        constexpr const char* tester = "BundleTester";
        auto& scenes = engine::Scenes::The();
        const bool isOpen = scenes.IsLoaded(tester);
        if (GameEditorUI::Button(isOpen ? "Close the tester" : "Open the tester"))
            isOpen ? scenes.Unload(tester) : void(scenes.Load(tester, engine::Scenes::Mode::Add, *_container));
        for (const auto& [id, bundle] : _gameData->bundles)
            GameEditorUI::Label(fmt::format("{}: {} bytes", id, bundle.size));
    }

private:
    engine::Injected<engine::Container> _container;
    engine::Injected<GameStaticModel> _gameData;
};

} // namespace

const engine::Installer bundles("BundlesSectionInstaller", [](engine::Container& container) {
    container.Bind<engine::Each<ServiceSection>>().To<BundlesSection>("Bundles");
});

} // namespace game::kit
