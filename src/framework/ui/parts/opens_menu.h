#pragma once

#include "framework/ui/menu/menu_controller.h"
#include "framework/ui/parts/widget.h"

namespace game {

/// Makes the HUD's button beside it open a menu of the scene. Without one of that name it stands there grey.
class OpensMenu final : public BaseWidget {
public:
    std::string menu; ///< as its object is called

    void List(engine::Fields& f) override { f("menu", menu); }

private:
    void InitializeInternal() override;
    void Open() { _uiSystem->Open(menu); }

    engine::Injected<UISystem> _uiSystem;
};

/// Reports menus without a place in the game's scene, and buttons whose menu isn't there.
void CheckMenus(engine::Container& game);

} // namespace game
