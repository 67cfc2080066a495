#include "framework/ui/sound/muffling.h"

#include "engine/base/log.h"
#include "engine/machine/action.h"
#include "engine/scene/scenes.h"
#include "engine/sound/sound.h"

namespace game {

using engine::LowPassFilter;

engine::Tween Muffle(bool active, float duration) {
    constexpr float behindWall = 550, open = 22000; // Hz
    auto* filter = engine::Scenes::The().Root().GetBelow<LowPassFilter>(engine::Include::Inactive);
    if (!filter) {
        engine::log::Error("The scene need a low pass filter attached to the AudioListener.");
        return {};
    }
    engine::Tweens::The().Kill(*filter);
    if (active) filter->SetEnabled(true);
    const auto cutOff = [filter] { return filter->cutOff; };
    const auto setCutOff = [filter](float frequency) { filter->cutOff = frequency; };
    engine::Tween change = engine::Animate(*filter, cutOff, setCutOff, active ? behindWall : open, duration);
    change.SetEase(active ? engine::Ease::OutCubic : engine::Ease::InCubic);
    if (!active) change.OnComplete([filter] { filter->SetEnabled(false); });
    return change;
}

namespace {

struct AnimateLowPassFilterAction final : engine::Action {
    engine::In<bool> active;
    engine::In<float> duration;
    void List(engine::Parameters& p) override { p("active", active)("duration", duration); }
    void OnEnter() override {
        engine::Tween change = Muffle(active, duration);
        if (!change.IsActive()) return Finish();
        change.Listen([visit = ThisVisit()] { visit.Finish(); });
    }
};

const auto animate = engine::ActionType::Of<AnimateLowPassFilterAction>("AnimateLowPassFilterAction");

} // namespace
} // namespace game
