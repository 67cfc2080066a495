#pragma once

#include "engine/canvas/canvas.h"
#include "engine/canvas/label.h"
#include "engine/tween/tween.h"

/// The standard transitions of the interface. Each takes the element as its canvas group, remembers the places and
/// sizes it needs when it is called, and returns a sequence that plays by itself or as part of another one. What
/// appears is switched on first; what disappears is switched off in the end, also if another sequence shows it again
/// meanwhile: kill the one that hides it. Durations in seconds.
namespace game::UIAnimations {

using engine::CanvasGroup;
using engine::Sequence;

// What nearly all of the interface moves with.
constexpr float usualDuration = 0.2f;
constexpr float usualBounciness = 1.7f;

/// From the alpha it has by then.
Sequence FadeIn(CanvasGroup& group, float duration = usualDuration);
Sequence FadeOut(CanvasGroup& group, float duration = usualDuration);

/// Fade in while moving between two places on one axis.
Sequence AppearVertical(CanvasGroup& group, float startY, float finalY, float duration = usualDuration);
Sequence AppearHorizontal(CanvasGroup& group, float startX, float finalX, float duration = usualDuration);
/// Fade out while moving. Unlike the above, the places count from where the element is now.
Sequence DisappearVertical(CanvasGroup& group, float startY, float finalY, float duration = usualDuration);
Sequence DisappearHorizontal(CanvasGroup& group, float startX, float finalX, float duration = usualDuration);

Sequence ResizeHorizontal(CanvasGroup& group, float startWidth, float finalWidth, float duration);
Sequence ResizeVertical(CanvasGroup& group, float startHeight, float finalHeight, float duration);
/// The same for an element whose size a layout decides: they change what it asks for.
Sequence ResizeHorizontalLayout(CanvasGroup& group, float startWidth, float finalWidth, float duration);
Sequence ResizeVerticalLayout(CanvasGroup& group, float startHeight, float finalHeight, float duration);
Sequence AppearResizingHorizontal(CanvasGroup& group, float startWidth, float finalWidth, float duration);
Sequence DisappearResizingHorizontal(CanvasGroup& group, float startWidth, float finalWidth, float duration);

/// From nothing to scale 1, a little beyond it on the way, and back to nothing.
Sequence BouncyScaleIn(CanvasGroup& group, float bounciness = usualBounciness, float duration = usualDuration);
Sequence BouncyScaleOut(CanvasGroup& group, float bounciness = usualBounciness, float duration = usualDuration);

/// Turns it to and fro, farther each time, as if something wanted to get out.
Sequence Shake(CanvasGroup& group, float duration);

/// Writes a text letter by letter; at no speed all of it at once.
engine::Tween Type(engine::Label& label, std::string_view text, float lettersPerSecond);

/// For a small thing that comes into sight.
void BounceIn(engine::SceneObject& element);
/// A changed value jumps to a little more than scale 1, and settles at 1.
void Punch(engine::SceneObject& value);

} // namespace game::UIAnimations
