#include "framework/ui/parts/opens_menu.h"

#include "engine/canvas/image.h"

namespace game {

const auto& opensMenu = engine::ComponentType::Of<OpensMenu>("OpensMenu");

void OpensMenu::InitializeInternal() {
    auto& button = Host().Need<ButtonBase>();
    Use(button, engine::On<&OpensMenu::Open>(*this));
    const bool isThere = _uiSystem->FindMenu(menu) != nullptr;
    button.SetInteractable(isThere);
    if (const engine::SceneObject* icon = Host().Find("Icon", engine::Include::Inactive))
        icon->Need<engine::Image>().SetGrey(!isThere);
}

} // namespace game
