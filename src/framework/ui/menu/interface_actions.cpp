#include <array>

#include "engine/base/log.h"
#include "engine/canvas/controls.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/machine/machine.h"
#include "engine/text/localization.h"
#include "engine/tween/tween.h"
#include "framework/ui/menu/ui_animations.h"
#include "framework/ui/menu/ui_system.h"

/// What machines do with the interface.
namespace game {
namespace {

using namespace engine;

/// Plays a standard transition of an element. The names are those of the numbers that it takes besides its duration.
template <auto Build, FixedText... Names>
struct UIAnimation final : Action {
    In<float> duration;
    In<Ref<CanvasGroup>> canvasGroup;
    std::array<In<float>, sizeof...(Names)> numbers;

    void List(Parameters& p) override {
        p("duration", duration)("canvasGroup", canvasGroup);
        [[maybe_unused]] auto number = numbers.begin();
        (p(Names.chars, *number++), ...);
    }
    void OnEnter() override {
        const Ref<CanvasGroup> group = canvasGroup;
        if (!group) {
            log::Error("{} needs a valid canvas group", Owner().Host().Name());
            Finish();
            return;
        }
        const auto build = [&](auto&... number) { return Build(*group, number.Get()..., duration.Get()); };
        std::apply(build, numbers).AppendCallback([visit = ThisVisit()] { visit.Finish(); });
    }
};

/// Changes one value of an element and finishes when that has got there.
struct ValueAction : Action {
    In<float> duration;
    In<std::string> ease;

    template <class Element, class Get, class Set>
    void Change(Element* element, Get get, Set set, float value) {
        if (!element) {
            Finish();
            return;
        }
        Animate(*element, get, set, value, duration)
            .SetEase(EnumValue<Ease>(ease.Get()).value_or(Ease::Linear))
            .Listen([visit = ThisVisit()] { visit.Finish(); });
    }
};

struct UIAnimateSliderValue final : ValueAction {
    In<Ref<Slider>> slider;
    In<float> value;
    void List(Parameters& p) override { p("slider", slider)("duration", duration)("value", value)("ease", ease); }
    void OnEnter() override { Change(slider.Get().Get(), &Slider::Value, &Slider::SetValue, value); }
};

struct UIAnimatedImageFill final : ValueAction {
    In<Ref<Image>> target;
    In<float> fill;
    void List(Parameters& p) override { p("target", target)("fill", fill)("duration", duration)("ease", ease); }
    void OnEnter() override { Change(target.Get().Get(), &Image::FillAmount, &Image::SetFillAmount, fill); }
};

/// Writes a text letter by letter.
struct UIAnimateTextAction final : Action {
    In<Ref<Label>> label;
    In<std::string> message;
    In<float> charactersPerSecond;
    void List(Parameters& p) override {
        p("label", label)("message", message)("charactersPerSecond", charactersPerSecond);
    }
    void OnEnter() override {
        const Ref<Label> shown = label;
        if (!shown) {
            Finish();
            return;
        }
        UIAnimations::Type(*shown, message.Get(), charactersPerSecond).Listen([visit = ThisVisit()] {
            visit.Finish();
        });
    }
};

struct UIAction : Action {
    Injected<UISystem> _uiSystem;
};

struct ShowMainMenu final : UIAction {
    void OnEnter() override {
        _uiSystem->ShowMainMenu([visit = ThisVisit()] { visit.Finish(); });
    }
};

struct HideMainMenu final : UIAction {
    void OnEnter() override {
        _uiSystem->HideMainMenu([visit = ThisVisit()] { visit.Finish(); }).Detach();
    }
};

template <auto Change>
struct ChangeMenu final : UIAction {
    In<Ref<Menu>> menu;
    void List(Parameters& p) override { p("menu", menu); }
    void OnEnter() override {
        const Ref<Menu> view = menu;
        if (view)
            ((*_uiSystem).*Change)(*view).Listen([visit = ThisVisit()] { visit.Finish(); });
        else
            Finish();
    }
};

struct LocalizeText final : Action {
    In<std::string> key, sheet;
    Out<std::string> storeLocalizedText;
    void List(Parameters& p) override { p("key", key)("sheet", sheet)("storeLocalizedText", storeLocalizedText); }
    void OnEnter() override { storeLocalizedText = Text(key.Get(), sheet.Get()); }
};

struct SetLabelText final : Action {
    In<Ref<Label>> target;
    In<std::string> text;
    In<bool> changeColor;
    In<std::string> color;
    void List(Parameters& p) override { p("target", target)("text", text)("changeColor", changeColor)("color", color); }
    void OnEnter() override {
        const Ref<Label> label = target;
        if (!label) return;
        label->SetText(text.Get());
        if (changeColor) label->SetColour(Colour::Parse(color.Get()).value_or(label->Colour()));
    }
};

namespace Transitions = UIAnimations;
const ActionType* const types[] = {
    &ActionType::Of<UIAnimation<Transitions::FadeIn>>("UIAnimationFadeInAction"),
    &ActionType::Of<UIAnimation<Transitions::FadeOut>>("UIAnimationFadeOutAction"),
    &ActionType::Of<UIAnimation<Transitions::AppearVertical, "initialY", "finalY">>("UIAnimationAppearVerticalAction"),
    &ActionType::Of<UIAnimation<Transitions::DisappearVertical, "initialY", "finalY">>(
        "UIAnimationDisappearVerticalAction"),
    &ActionType::Of<UIAnimation<Transitions::AppearHorizontal, "initialX", "finalX">>(
        "UIAnimationAppearHorizontalAction"),
    &ActionType::Of<UIAnimation<Transitions::DisappearHorizontal, "initialX", "finalX">>(
        "UIAnimationDisappearHorizontalAction"),
    &ActionType::Of<UIAnimation<Transitions::AppearResizingHorizontal, "initialWidth", "finalWidth">>(
        "UIAnimationAppearResizingHorizontalAction"),
    &ActionType::Of<UIAnimation<Transitions::DisappearResizingHorizontal, "initialWidth", "finalWidth">>(
        "UIAnimationDisappearResizingHorizontalAction"),
    &ActionType::Of<UIAnimation<Transitions::ResizeHorizontal, "initialWidth", "finalWidth">>(
        "UIAnimationResizeHorizontalAction"),
    &ActionType::Of<UIAnimation<Transitions::ResizeHorizontalLayout, "initialWidth", "finalWidth">>(
        "UIAnimationResizeHorizontalLayoutAction"),
    &ActionType::Of<UIAnimation<Transitions::ResizeVertical, "initialHeight", "finalHeight">>(
        "UIAnimationResizeVerticalAction"),
    &ActionType::Of<UIAnimation<Transitions::ResizeVerticalLayout, "initialHeight", "finalHeight">>(
        "UIAnimationResizeVerticalLayoutAction"),
    &ActionType::Of<UIAnimation<Transitions::BouncyScaleIn, "bounciness">>("UIAnimationBouncyScaleInAction"),
    &ActionType::Of<UIAnimation<Transitions::BouncyScaleOut, "bounciness">>("UIAnimationBouncyScaleOutAction"),
    &ActionType::Of<UIAnimateSliderValue>("UIAnimateSliderValue"),
    &ActionType::Of<UIAnimatedImageFill>("UIAnimatedImageFill"),
    &ActionType::Of<UIAnimateTextAction>("UIAnimateTextAction"),
    &ActionType::Of<ShowMainMenu>("ShowMainMenu"),
    &ActionType::Of<HideMainMenu>("HideMainMenu"),
    &ActionType::Of<ChangeMenu<&UISystem::ShowMenu>>("ShowMenuUIAction"),
    &ActionType::Of<ChangeMenu<&UISystem::HideMenu>>("HideMenuUIAction"),
    &ActionType::Of<LocalizeText>("LocalizeText"),
    &ActionType::Of<SetLabelText>("SetLabelText"),
};

} // namespace
} // namespace game
