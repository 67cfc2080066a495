#include "engine/inject/installer.h"
#include "engine/scene/scenes.h"
#include "framework/start/tasks.h"
#include "framework/ui/menu/input_filter.h"
#include "framework/ui/menu/ui_system.h"

/// What a scene needs to have menus.
namespace game {
namespace {

using engine::Container;
using engine::InScene;

/// Gives the canvas beside it a fixed width on phones, a fixed height on tablets. It looks at the screen's shape once;
/// a canvas without this component follows a window that changes its shape.
class iPadCanvasScaler final : public engine::Component {
public:
    void AdjustForMobile() { Host().Need<engine::Canvas>().SetMatchWidthOrHeight(0); }
    void AdjustForTablet() { Host().Need<engine::Canvas>().SetMatchWidthOrHeight(1); }

private:
    void OnAwake() override {
        constexpr float widestPhone = 0.625f; // width to height
        const glm::vec2 screen = engine::Screen::The().Size();
        screen.x / screen.y < widestPhone ? AdjustForMobile() : AdjustForTablet();
    }
};
const auto& scaler = engine::ComponentType::Of<iPadCanvasScaler>("iPadCanvasScaler");

const auto& initialize = engine::ComponentType::Of<TaskCalling<&UISystem::Initialize>>("TaskInitializeUi");

const engine::Installer installers[] = {
    {"DIUIInstaller", [](Container& container) { container.Bind<UISystem>().From(&InScene<UISystem>); }},
    {"DIEventSystemInstaller",
     [](Container& container) { container.Bind<FilteredInputModule>().To<FilteredInputModule>(); }},
};

} // namespace
} // namespace game
