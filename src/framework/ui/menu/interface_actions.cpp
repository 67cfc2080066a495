#include "engine/canvas/controls.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/machine/call.h"
#include "engine/text/localization.h"
#include "engine/tween/tween.h"
#include "framework/ui/menu/ui_animations.h"
#include "framework/ui/menu/ui_system.h"

/// What machines do with the interface.
namespace game {
namespace {

using namespace engine;

/// Plays a standard transition of an element, which takes some numbers besides its duration.
template <auto Build, class... Numbers>
Tween Transition(float duration, const Ref<CanvasGroup>& group, Numbers... numbers) {
    if (!group) throw std::runtime_error("it needs a valid canvas group");
    return Build(*group, numbers..., duration);
}

/// Changes one value of an element.
template <class Element, auto Get, auto Set>
Tween Change(const Ref<Element>& element, float value, float duration, const std::string& ease) {
    if (!element) return {};
    return Animate(*element, Get, Set, value, duration).SetEase(EnumValue<Ease>(ease).value_or(Ease::Linear));
}
Tween ChangeSlider(const Ref<Slider>& slider, float duration, float value, const std::string& ease) {
    return Change<Slider, &Slider::Value, &Slider::SetValue>(slider, value, duration, ease);
}

/// Writes a text letter by letter.
Tween TypeText(const Ref<Label>& label, const std::string& message, float charactersPerSecond) {
    return label ? UIAnimations::Type(*label, message, charactersPerSecond) : Tween();
}

void ShowMainMenu(UISystem& uiSystem, Visit visit) {
    uiSystem.ShowMainMenu([visit] { visit.Finish(); });
}
Flow<> HideMainMenu(UISystem& uiSystem) {
    return uiSystem.HideMainMenu();
}
template <auto Change>
Tween ChangeMenu(UISystem& uiSystem, const Ref<Menu>& menu) {
    return menu ? (uiSystem.*Change)(*menu) : Tween();
}

std::string Localize(const std::string& key, const std::string& sheet) {
    return std::string(Text(key, sheet));
}

void SetLabelText(const Ref<Label>& label, const std::string& text, bool changeColor, const std::string& color) {
    if (!label) return;
    label->SetText(text);
    if (changeColor) label->SetColour(Colour::Parse(color).value_or(label->Colour()));
}

namespace Transitions = UIAnimations;
const ActionType* const types[] = {
    &ActionType::Of<Call<Transition<Transitions::FadeIn>>>("UIAnimationFadeInAction"),
    &ActionType::Of<Call<Transition<Transitions::FadeOut>>>("UIAnimationFadeOutAction"),
    &ActionType::Of<Call<Transition<Transitions::AppearVertical, float, float>>>("UIAnimationAppearVerticalAction"),
    &ActionType::Of<Call<Transition<Transitions::DisappearVertical, float, float>>>(
        "UIAnimationDisappearVerticalAction"),
    &ActionType::Of<Call<Transition<Transitions::AppearHorizontal, float, float>>>("UIAnimationAppearHorizontalAction"),
    &ActionType::Of<Call<Transition<Transitions::DisappearHorizontal, float, float>>>(
        "UIAnimationDisappearHorizontalAction"),
    &ActionType::Of<Call<Transition<Transitions::AppearResizingHorizontal, float, float>>>(
        "UIAnimationAppearResizingHorizontalAction"),
    &ActionType::Of<Call<Transition<Transitions::DisappearResizingHorizontal, float, float>>>(
        "UIAnimationDisappearResizingHorizontalAction"),
    &ActionType::Of<Call<Transition<Transitions::ResizeHorizontal, float, float>>>("UIAnimationResizeHorizontalAction"),
    &ActionType::Of<Call<Transition<Transitions::ResizeHorizontalLayout, float, float>>>(
        "UIAnimationResizeHorizontalLayoutAction"),
    &ActionType::Of<Call<Transition<Transitions::ResizeVertical, float, float>>>("UIAnimationResizeVerticalAction"),
    &ActionType::Of<Call<Transition<Transitions::ResizeVerticalLayout, float, float>>>(
        "UIAnimationResizeVerticalLayoutAction"),
    &ActionType::Of<Call<Transition<Transitions::BouncyScaleIn, float>>>("UIAnimationBouncyScaleInAction"),
    &ActionType::Of<Call<Transition<Transitions::BouncyScaleOut, float>>>("UIAnimationBouncyScaleOutAction"),
    &ActionType::Of<Call<Transition<Transitions::Shake>>>("UIAnimationShakeAction"),
    &ActionType::Of<Call<ChangeSlider>>("UIAnimateSliderValue"),
    &ActionType::Of<Call<Change<Image, &Image::FillAmount, &Image::SetFillAmount>>>("UIAnimatedImageFill"),
    &ActionType::Of<Call<TypeText>>("UIAnimateTextAction"),
    &ActionType::Of<Call<ShowMainMenu>>("ShowMainMenu"),
    &ActionType::Of<Call<HideMainMenu>>("HideMainMenu"),
    &ActionType::Of<Call<ChangeMenu<&UISystem::ShowMenu>>>("ShowMenuUIAction"),
    &ActionType::Of<Call<ChangeMenu<&UISystem::HideMenu>>>("HideMenuUIAction"),
    &ActionType::Of<Call<Localize>>("LocalizeText"),
    &ActionType::Of<Call<SetLabelText>>("SetLabelText"),
};

} // namespace
} // namespace game
