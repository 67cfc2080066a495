#include "ui/menu/main_menu.h"

namespace game {

const auto mainMenu = engine::ComponentType::Of<MainMenu>("MainMenu");

void MainMenu::OnVideoAdsButtonClick() {
    if (_videoAdSystem) _videoAdSystem->ShowVideo("MAIN_MENU");
}

} // namespace game
