#pragma once

#include <functional>

#include "engine/canvas/canvas.h"
#include "engine/canvas/colour.h"
#include "engine/tween/tween.h"

namespace game {

/// Covers the whole screen with a colour. Durations in seconds.
struct ICoverService {
    virtual ~ICoverService() = default;
    virtual void ShowBlackCover(float duration, std::function<void()> onFinished = {}) = 0;
    virtual void ShowWhiteCover(float duration, std::function<void()> onFinished = {}) = 0;
    virtual void HideCover(float duration, std::function<void()> onFinished = {}) = 0;
};

/// Sits on the cover itself, beside its image and its canvas group. Scenes switch that off.
class CoverService final : public engine::Component, public ICoverService {
public:
    void ShowBlackCover(float duration, std::function<void()> onFinished) override;
    void ShowWhiteCover(float duration, std::function<void()> onFinished) override;
    void HideCover(float duration, std::function<void()> onFinished) override;

private:
    void Show(const engine::Colour& colour, float duration, std::function<void()> onFinished);
    engine::Sequence Fade(float alpha, float duration);
    engine::CanvasGroup& Group() const { return Host().Need<engine::CanvasGroup>(); }

    std::vector<engine::Tween> _fades; // under way, side by side
};

} // namespace game
