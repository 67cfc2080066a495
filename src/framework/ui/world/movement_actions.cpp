#include "engine/machine/call.h"
#include "engine/tween/tween.h"

/// What machines do with things in the world.
namespace game {
namespace {

using namespace engine;

/// Puts a thing at one place and moves it to another.
void MoveTransform(const Ref<SceneObject>& moved, const Ref<SceneObject>& from, const Ref<SceneObject>& to,
                   float seconds, bool waitUntilFinish, const std::function<void()>& tell) {
    moved->SetWorldPosition(from->WorldPosition());
    Tween movement =
        Animate(*moved, &SceneObject::WorldPosition, &SceneObject::SetWorldPosition, to->WorldPosition(), seconds);
    if (!tell) return;
    waitUntilFinish ? static_cast<void>(movement.OnComplete(tell)) : tell();
}
const auto moveTransform = ActionType::Of<Call<MoveTransform>>("MoveTransform");

} // namespace
} // namespace game
