#pragma once

#include "engine/world/particles.h"

namespace game {

/// Dust, stars and paper where something was built or got better. The effects stand below its object, and each is used
/// again when it is over.
class WorldFxService final : public engine::Component {
public:
    void AddBuildEffect(const glm::vec3& position);
    /// Ends what still flies.
    void Dispose();

private:
    std::vector<engine::Ref<engine::Particles>> _buildEffects;
};

} // namespace game
