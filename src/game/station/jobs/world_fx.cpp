#include "game/station/jobs/world_fx.h"

#include <algorithm>

#include "engine/scene/template.h"

namespace game {

const auto worldFx = engine::ComponentType::Of<WorldFxService>("WorldFxService");

void WorldFxService::AddBuildEffect(const glm::vec3& position) {
    const auto isFree = [](const engine::Ref<engine::Particles>& effect) { return !effect->IsPlaying(); };
    auto effect = std::ranges::find_if(_buildEffects, isFree);
    if (effect == _buildEffects.end()) {
        auto& made = Host().AddChild("Build").Add<engine::Particles>();
        made.effect = "build";
        effect = _buildEffects.insert(effect, made);
    }
    (*effect)->Host().SetWorldPosition(position);
    (*effect)->Play();
}

void WorldFxService::Dispose() {
    for (const auto& effect : std::exchange(_buildEffects, {})) effect->Host().Destroy();
}

} // namespace game
