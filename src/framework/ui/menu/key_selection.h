#pragma once

#include "engine/canvas/rect.h"
#include "engine/input/input.h"
#include "engine/scene/template.h"

namespace game {

/// For whoever plays on a keyboard: the arrows choose something that can be pressed, and go on while they are held;
/// Enter presses it. The frame around it goes as soon as a finger or the mouse is used.
class KeySelection final : public engine::Component {
public:
    void List(engine::Fields& f) override {
        f("frame", frame)("repeatDelay", repeatDelay)("stepsPerSecond", stepsPerSecond);
    }

private:
    void OnUpdate() override;
    bool CanPress() const;
    /// To the nearest one in that direction; at first to any, if there is none. Lists follow.
    void Move(const glm::vec2& direction);
    void Press() const;
    void ShowFrame() const;

    engine::Ref<engine::Rect> frame;
    float repeatDelay = 0.5f; ///< seconds that a key is held until it goes on by itself
    float stepsPerSecond = 10;

    engine::Ref<engine::SceneObject> _selected;
    double _next = 0; // when a held key takes its next step
};

} // namespace game
