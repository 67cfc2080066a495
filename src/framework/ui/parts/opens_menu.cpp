#include "framework/ui/parts/opens_menu.h"

#include <set>

#include "engine/base/log.h"
#include "engine/canvas/image.h"
#include "engine/text/content.h"

namespace game {

const auto& opensMenu = engine::ComponentType::Of<OpensMenu>("OpensMenu");

void OpensMenu::InitializeInternal() {
    auto& button = Host().Need<ButtonBase>();
    Use(button, engine::On<&OpensMenu::Open>(*this));
    const bool isThere = _uiSystem->FindMenu(menu) != nullptr;
    button.SetInteractable(isThere);
    if (!isThere) engine::log::Error("{} can't open {}: there is no such menu", Host().Name(), menu);
    if (const engine::SceneObject* icon = Host().Find("Icon", engine::Include::Inactive))
        icon->Need<engine::Image>().SetGrey(!isThere);
}

void CheckMenus(engine::Container& game) {
    std::set<std::string> menus, faults;
    for (MenuControllerBase* menu : game.All<MenuControllerBase>()) {
        try {
            menus.insert(menu->MenuName());
        } catch (const std::exception& error) {
            faults.insert(fmt::format("a menu is missing here: {}", error.what()));
        }
    }
    for (const OpensMenu* button : engine::Scenes::The().Root().AllBelow<OpensMenu>(engine::Include::Inactive))
        if (!menus.contains(button->menu))
            faults.insert(fmt::format("{} opens {}, which is missing here or has no installer", button->Host().Name(),
                                      button->menu));
    for (const std::string& fault : faults)
        engine::ReportContent(engine::ContentError("templates/ui/game_screen.txt", 0, fault));
}

} // namespace game
