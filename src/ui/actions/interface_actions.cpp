#include <algorithm>
#include "engine/canvas/controls.h"

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/machine/action.h"
#include "engine/text/localization.h"
#include "engine/tween/tween.h"

/// What machines do with the interface.
namespace game {
namespace {

using namespace engine;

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
        const std::string text = message;
        const auto isLetter = [](char byte) { return (byte & 0xC0) != 0x80; };
        const auto letters = static_cast<int>(std::ranges::count_if(text, isLetter));
        shown->SetText(text);
        shown->SetVisibleCharacters(0);
        Animate(*shown, &Label::VisibleCharacters, &Label::SetVisibleCharacters, letters,
                static_cast<float>(letters) / charactersPerSecond)
            .SetEase(Ease::Linear)
            .Listen([visit = ThisVisit()] { visit.Finish(); });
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

const ActionType* const types[] = {
    &ActionType::Of<UIAnimateSliderValue>("UIAnimateSliderValue"),
    &ActionType::Of<UIAnimatedImageFill>("UIAnimatedImageFill"),
    &ActionType::Of<UIAnimateTextAction>("UIAnimateTextAction"),
    &ActionType::Of<LocalizeText>("LocalizeText"),
    &ActionType::Of<SetLabelText>("SetLabelText"),
};

} // namespace
} // namespace game
