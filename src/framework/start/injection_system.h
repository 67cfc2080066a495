#pragma once

#include "engine/scene/scene_object.h"

namespace game {

/// The container that tools outside all scenes may ask; none at the start.
struct InjectionSystem {
    static inline engine::Ref<engine::Container> Wirrel;

    /// The container of that scene, or none.
    static void UpdateContext(const engine::SceneObject* sceneContext) {
        Wirrel = sceneContext ? &sceneContext->Home() : nullptr;
    }
};

} // namespace game
