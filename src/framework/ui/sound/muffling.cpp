#include "framework/ui/sound/muffling.h"

#include "engine/base/log.h"
#include "engine/machine/call.h"
#include "engine/scene/scenes.h"
#include "engine/sound/sound.h"

namespace game {

using engine::LowPassFilter;

engine::Tween Muffle(bool active, float duration) {
    constexpr float behindWall = 550, open = 22000; // Hz
    auto* filter = engine::Scenes::The().Root().GetBelow<LowPassFilter>(engine::Include::Inactive);
    if (!filter) {
        engine::log::Error("The scene need a low pass filter attached to the AudioListener.");
        return engine::Sequence();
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

static const auto animate = engine::ActionType::Of<engine::Call<Muffle>>("AnimateLowPassFilterAction");

} // namespace game
