#include "framework/ui/menu/ui_animations.h"

#include <algorithm>
#include <cmath>
#include <glm/gtc/constants.hpp>
#include <limits>

#include "engine/base/parse.h"
#include "engine/canvas/layout.h"

namespace game::UIAnimations {
namespace {

using engine::Ease;
using engine::LayoutElement;
using engine::SceneObject;
using engine::Tween;
using glm::vec2;

/// A pair of numbers that an element has.
struct Property {
    vec2 (*get)(const SceneObject&);
    void (*set)(SceneObject&, vec2);
};
constexpr Property position{[](const SceneObject& object) { return object.GetRect()->Position(); },
                            [](SceneObject& object, vec2 value) { object.GetRect()->SetPosition(value); }};
constexpr Property size{[](const SceneObject& object) { return object.GetRect()->SizeDelta(); },
                        [](SceneObject& object, vec2 value) { object.GetRect()->SetSizeDelta(value); }};
constexpr Property preferredSize{
    [](const SceneObject& object) { return object.Need<LayoutElement>().PreferredSize(); },
    [](SceneObject& object, vec2 value) { object.Need<LayoutElement>().SetPreferredSize(value); }};

Tween Fade(CanvasGroup& group, float alpha, float duration) {
    return engine::Animate(group, &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, alpha, duration);
}

enum class Fading { None, In, Out };

Sequence Change(CanvasGroup& group, Fading fading, const Property& property, vec2 start, vec2 end, float duration) {
    SceneObject& element = group.Host();
    Sequence sequence(group);
    sequence.AppendCallback([&group, &element, fading, &property, start] {
        if (fading == Fading::In) element.SetActive(true);
        if (fading != Fading::None) group.SetAlpha(fading == Fading::In ? 0 : 1);
        property.set(element, start);
    });
    sequence.Append(engine::Animate<vec2>(
        *element.GetRect(), [&element, &property] { return property.get(element); },
        [&element, &property](vec2 value) { property.set(element, value); }, end, duration));
    if (fading != Fading::None) sequence.Join(Fade(group, fading == Fading::In ? 1 : 0, duration));
    if (fading == Fading::Out) sequence.AppendCallback([&element] { element.SetActive(false); });
    return sequence;
}

enum Axis { Horizontal, Vertical };

/// Between two values on one axis; the other one stays as it is now.
Sequence Along(Axis axis, CanvasGroup& group, Fading fading, const Property& property, float from, float to,
               float duration) {
    vec2 start = property.get(group.Host()), end = start;
    start[axis] = from;
    end[axis] = to;
    return Change(group, fading, property, start, end, duration);
}

Sequence Scale(CanvasGroup& group, float from, float to, Ease ease, float bounciness, float duration) {
    SceneObject& element = group.Host();
    Sequence sequence(group);
    sequence.AppendCallback([&element, from, to] {
        if (to > from) element.SetActive(true);
        element.SetScale(glm::vec3(from));
    });
    sequence.Append(engine::Animate(element, &SceneObject::Scale, &SceneObject::SetScale, glm::vec3(to), duration)
                        .SetEase(ease, bounciness));
    if (to < from) sequence.AppendCallback([&element] { element.SetActive(false); });
    return sequence;
}

/// From another size to its own.
void Settle(SceneObject& element, float size, float duration) {
    engine::Tweens::The().Kill(element);
    element.SetScale(glm::vec3(size));
    engine::Animate(element, &SceneObject::Scale, &SceneObject::SetScale, glm::vec3(1), duration)
        .SetEase(Ease::OutBack);
}

} // namespace

Sequence Shake(CanvasGroup& group, float duration) {
    constexpr float farthest = 9, swings = 5; // degrees; there and back
    SceneObject& element = group.Host();
    const auto turn = [&element](float time) {
        const float angle = time * farthest * std::sin(time * swings * glm::two_pi<float>());
        element.SetRotation(glm::angleAxis(glm::radians(angle), glm::vec3(0, 0, 1)));
    };
    return Sequence(group).Append(
        engine::Animate<float>(element, [] { return 0.0f; }, turn, 1, duration).SetEase(Ease::Linear));
}

Sequence FadeIn(CanvasGroup& group, float duration) {
    Sequence sequence(group);
    sequence.AppendCallback([&group] { group.Host().SetActive(true); }).Append(Fade(group, 1, duration));
    return sequence;
}
Sequence FadeOut(CanvasGroup& group, float duration) {
    Sequence sequence(group);
    sequence.Append(Fade(group, 0, duration)).AppendCallback([&group] { group.Host().SetActive(false); });
    return sequence;
}

Sequence AppearVertical(CanvasGroup& group, float startY, float finalY, float duration) {
    return Along(Vertical, group, Fading::In, position, startY, finalY, duration);
}
Sequence AppearHorizontal(CanvasGroup& group, float startX, float finalX, float duration) {
    return Along(Horizontal, group, Fading::In, position, startX, finalX, duration);
}
Sequence DisappearVertical(CanvasGroup& group, float startY, float finalY, float duration) {
    const float y = position.get(group.Host()).y;
    return Along(Vertical, group, Fading::Out, position, y + startY, y + finalY, duration);
}
Sequence DisappearHorizontal(CanvasGroup& group, float startX, float finalX, float duration) {
    const float x = position.get(group.Host()).x;
    return Along(Horizontal, group, Fading::Out, position, x + startX, x + finalX, duration);
}

Sequence ResizeHorizontal(CanvasGroup& group, float startWidth, float finalWidth, float duration) {
    return Along(Horizontal, group, Fading::None, size, startWidth, finalWidth, duration);
}
Sequence ResizeVertical(CanvasGroup& group, float startHeight, float finalHeight, float duration) {
    return Along(Vertical, group, Fading::None, size, startHeight, finalHeight, duration);
}
Sequence ResizeHorizontalLayout(CanvasGroup& group, float startWidth, float finalWidth, float duration) {
    return Along(Horizontal, group, Fading::None, preferredSize, startWidth, finalWidth, duration);
}
Sequence ResizeVerticalLayout(CanvasGroup& group, float startHeight, float finalHeight, float duration) {
    return Along(Vertical, group, Fading::None, preferredSize, startHeight, finalHeight, duration);
}
Sequence AppearResizingHorizontal(CanvasGroup& group, float startWidth, float finalWidth, float duration) {
    return Along(Horizontal, group, Fading::In, size, startWidth, finalWidth, duration);
}
Sequence DisappearResizingHorizontal(CanvasGroup& group, float startWidth, float finalWidth, float duration) {
    return Along(Horizontal, group, Fading::Out, size, startWidth, finalWidth, duration);
}

Sequence BouncyScaleIn(CanvasGroup& group, float bounciness, float duration) {
    return Scale(group, 0, 1, Ease::OutBack, bounciness, duration);
}
Sequence BouncyScaleOut(CanvasGroup& group, float bounciness, float duration) {
    return Scale(group, 1, 0, Ease::InBack, bounciness, duration);
}

Tween Type(engine::Label& label, std::string_view text, float lettersPerSecond) {
    const auto letters = static_cast<int>(std::ranges::count(text, false, engine::IsContinuationByte));
    label.SetText(text);
    label.SetVisibleCharacters(0);
    const float duration = lettersPerSecond > 0 ? static_cast<float>(letters) / lettersPerSecond : 0;
    return engine::Animate(label, &engine::Label::VisibleCharacters, &engine::Label::SetVisibleCharacters, letters,
                           duration)
        .SetEase(Ease::Linear)
        .OnComplete([&label] { label.SetVisibleCharacters(std::numeric_limits<int>::max()); }); // for longer texts
}

void BounceIn(SceneObject& element) {
    Settle(element, 0, usualDuration);
}
void Punch(SceneObject& value) {
    Settle(value, 1.1f, 0.4f);
}

} // namespace game::UIAnimations
