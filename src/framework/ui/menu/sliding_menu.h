#pragma once

#include "framework/ui/menu/menu.h"

namespace game {

/// A menu that slides up into its place, and down again.
class SlidingMenu : public Menu {
public:
    void List(engine::Fields& f) override;

protected:
    engine::Tween ShowInternal() override;
    engine::Tween HideInternal() override;

private:
    engine::CanvasGroup& Panel() const { return container ? *container : Group(); }

    engine::Ref<engine::CanvasGroup> container; ///< what slides; none: all of it
    engine::Ref<engine::CanvasGroup> dimming;   ///< darkens the game behind it meanwhile; may be none
};

} // namespace game
