#include "engine/machine/machine.h"
#include "engine/tween/tween.h"

/// What machines do with things in the world.
namespace game {
namespace {

using namespace engine;

/// Puts a thing at one place and moves it to another.
struct MoveTransform final : Action {
    In<Ref<SceneObject>> transform, pointA, pointB;
    In<float> movementTime;
    In<bool> waitUntilFinish;
    MachineEvent eventCallback;

    void List(Parameters& p) override {
        p("transform", transform)("pointA", pointA)("pointB", pointB)("movementTime", movementTime);
        p("waitUntilFinish", waitUntilFinish)("eventCallback", eventCallback);
    }
    void OnEnter() override {
        const Ref<SceneObject> moved = transform, from = pointA, to = pointB;
        moved->SetWorldPosition(from->WorldPosition());
        Tween movement = Animate(*moved, &SceneObject::WorldPosition, &SceneObject::SetWorldPosition,
                                 to->WorldPosition(), movementTime);
        if (waitUntilFinish)
            movement.Listen([visit = ThisVisit(), event = eventCallback] { visit.Send(event); });
        else
            Send(eventCallback);
    }
};
const auto moveTransform = ActionType::Of<MoveTransform>("MoveTransform");

} // namespace
} // namespace game
