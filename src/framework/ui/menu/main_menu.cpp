#include "framework/ui/menu/main_menu.h"

namespace game {

using engine::ComponentType;

const auto mainMenu = ComponentType::Of<MainMenu>("MainMenu");
const auto notifications = ComponentType::Of<UINotificationController>("UINotificationController");
/// The template's, with nothing on it. This game has its own.
const auto templateSettingsMenu = ComponentType::Of<Menu>("TemplateSettingsMenu");

void MainMenu::OnVideoAdsButtonClick() {
    if (_videoAdSystem) _videoAdSystem->ShowVideo("MAIN_MENU");
}

} // namespace game
