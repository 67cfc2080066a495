#include "framework/ui/menu/sliding_menu.h"

#include "framework/ui/menu/ui_animations.h"

namespace game {

constexpr float hiddenY = -500; // where it comes from

void SlidingMenu::List(engine::Fields& f) {
    Menu::List(f);
    f("container", container)("dimming", dimming);
}

engine::Tween SlidingMenu::ShowInternal() {
    engine::Sequence show = UIAnimations::AppearVertical(Panel(), hiddenY, 0);
    return dimming ? show.Join(UIAnimations::FadeIn(*dimming)) : show;
}

engine::Tween SlidingMenu::HideInternal() {
    engine::Sequence hide = UIAnimations::DisappearVertical(Panel(), 0, hiddenY);
    return dimming ? hide.Join(UIAnimations::FadeOut(*dimming)) : hide;
}

} // namespace game
