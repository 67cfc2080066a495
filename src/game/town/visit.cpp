#include "engine/base/clock.h"
#include "engine/world/model_view.h"
#include "ui/camera/camera_service.h"
#include "ui/sound/music_service.h"

namespace game {
namespace {

/// Lets the player look round in the city whose model stands on its object: all of it at first, never beyond its edge.
class Visit final : public engine::Component {
    void OnStart() override {
        auto& city = *Host().Get<engine::ModelView>();
        _camera->Initialize();
        _camera->SetLimits(*city.At("Camera_min"), *city.At("Camera_max"));
        _camera->CenterOnPoint(city.At("Zoom")->WorldPosition(), 1, 0.45f, 0).Detach();
    }
    void OnUpdate() override {
        _camera->Tick(engine::Clock::The().Delta());
        _music->Tick(engine::Clock::The().Delta());
    }
    void OnDestroy() override { _camera->Dispose(); }

    engine::Injected<ICameraService> _camera;
    engine::Injected<IMusicService> _music;
};
const auto visit = engine::ComponentType::Of<Visit>("Visit");

} // namespace
} // namespace game
