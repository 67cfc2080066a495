#pragma once

#include "engine/canvas/label.h"
#include "engine/canvas/scroll_view.h"
#include "framework/start/kernel.h"
#include "framework/ui/menu/menu_controller.h"

namespace game::kit {

/// A level in the list of all. A tap enters the kit's scene, since there are no levels.
class LevelCellView final : public engine::Component {
public:
    void Show(std::string_view text) { _text->SetText(text); }
    void List(engine::Fields& f) override { f("text", _text); }

private:
    void OnAwake() override;
    void OnCellViewClick();

    engine::Ref<engine::Label> _text;
    engine::Injected<Kernel> _kernel;
};

/// Shows how long a list may be.
class LevelMenu final : public Menu {
public:
    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;

    engine::Ref<engine::ScrollView> _scroller;
    engine::TemplateName _levelCellView;
};

class LevelMenuController final : public MenuController<LevelMenu> {};

} // namespace game::kit
