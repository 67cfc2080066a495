#include "engine/inject/installer.h"
#include "engine/scene/scenes.h"
#include "kernel/tasks.h"
#include "ui/menu/input_filter.h"
#include "ui/menu/ui_system.h"

/// What a scene needs to have menus.
namespace game {
namespace {

using engine::ComponentType;
using engine::Container;
using engine::InScene;

/// Keeps the interface at its designed width on narrow screens and at its designed height on wide ones.
class iPadCanvasScaler final : public engine::Component {
    void OnUpdate() override {
        constexpr float widestNarrow = 0.625f; // width to height
        const glm::vec2 screen = engine::Screen::The().Size();
        const float match = screen.x / screen.y < widestNarrow ? 0 : 1;
        auto& canvas = *Host().Get<engine::Canvas>();
        if (canvas.MatchWidthOrHeight() != match) canvas.SetMatchWidthOrHeight(match);
    }
};

const ComponentType* const types[] = {
    &ComponentType::Of<iPadCanvasScaler>("iPadCanvasScaler"),
    &ComponentType::Of<TaskCalling<&UISystem::Initialize>>("TaskInitializeUi"),
};

const engine::Installer installers[] = {
    {"DIUIInstaller", [](Container& container) { container.Bind<UISystem>().From(&InScene<UISystem>); }},
    {"DIEventSystemInstaller",
     [](Container& container) { container.Bind<FilteredInputModule>().To<FilteredInputModule>(); }},
};

} // namespace
} // namespace game
