#pragma once

#include "framework/ui/world/world_bars.h"
#include "framework/views/pools.h"

namespace game {

/// A bar over somebody at work.
class JobView final : public engine::Component {
public:
    void List(engine::Fields& f) override { f("slider", slider)("container", container); }

    /// It grows out of nothing.
    void ShowStart();
    /// 0 to 1.
    void ShowProgress(float progress) { slider->SetCurrentValue(progress); }
    void ShowFinish();

private:
    void ScaleTo(float scale, engine::Ease ease);

    engine::Ref<SpriteRendererSlider> slider;
    engine::Ref<engine::SceneObject> container;
};

class JobViewsPool final : public Pool<JobView> {};

} // namespace game
