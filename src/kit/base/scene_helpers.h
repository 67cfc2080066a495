#pragma once

#include "engine/input/pointer.h"
#include "engine/scene/template.h"
#include "engine/world/camera.h"

/// Small components that a scene may use.
namespace game::kit {

/// Lets the camera beside it draw into a picture for a moment, whenever somebody asks.
class SnapshotCamera final : public engine::Component {
public:
    int resolutionDownsampling = 1; ///< the picture is so many times smaller than the screen
    float exposureTime = 0;         ///< seconds; has to be above 0

    void List(engine::Fields& f) override {
        f("resolutionDownsampling", resolutionDownsampling)("exposureTime", exposureTime);
    }
    void TakeSnapshot();
    /// Null before the first one.
    const engine::Texture* TargetTexture() const { return _camera->Picture(); }

private:
    void OnAwake() override;
    void OnUpdate() override;

    engine::Ref<engine::Camera> _camera;
    float _elapsedTime = 0;
    bool _isOpen = false;
};

/// Turns something like a wheel under the finger that drags over this, a degree for each pixel.
class RotateTargetByTouch final : public engine::Component, public engine::DragListener {
public:
    engine::Ref<engine::SceneObject> target;

    void List(engine::Fields& f) override { f("target", target); }
    void OnDrag(engine::Pointer& pointer) override;
};

} // namespace game::kit
