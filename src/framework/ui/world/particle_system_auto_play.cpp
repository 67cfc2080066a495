#include "engine/flow/flow.h"
#include "engine/world/particles.h"

namespace game {

/// Plays the effect beside it while its object is active.
class ParticleSystemAutoPlay final : public engine::Component {
public:
    void List(engine::Fields& f) override { f("_autoDestroy", _autoDestroy)("_autoDestroyTime", _autoDestroyTime); }

private:
    void OnAwake() override {
        if (_autoDestroy) AutoDestroy().Detach();
    }
    void OnEnable() override { Host().Need<engine::Particles>().Play(); }
    void OnDisable() override { Host().Need<engine::Particles>().Stop(); }

    engine::Flow<> AutoDestroy() {
        co_await engine::Seconds(_autoDestroyTime);
        Host().Destroy();
    }

    bool _autoDestroy = false;
    float _autoDestroyTime = 5; ///< seconds after it was made
};

namespace {
const auto& autoPlay = engine::ComponentType::Of<ParticleSystemAutoPlay>("ParticleSystemAutoPlay");
} // namespace

} // namespace game
