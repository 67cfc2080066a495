#pragma once

#include "framework/ui/menu/menu_controller.h"
#include "framework/ui/parts/widget.h"

namespace game {

/// Makes the button beside it open a menu of the scene. Without one of that name it stands there grey.
class OpensMenu final : public BaseWidget {
public:
    void List(engine::Fields& f) override { f("menu", menu); }

private:
    void InitializeInternal() override;
    void Open() { _uiSystem->Open(menu); }

    std::string menu; ///< as its object is called
    engine::Injected<UISystem> _uiSystem;
};

} // namespace game
