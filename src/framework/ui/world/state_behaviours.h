#pragma once

#include "engine/world/animator.h"

/// What happens beside an animation. Model files name these below a state, with their members; Enable- and
/// DisableChildObjects, ShowChildObjects, RandomizeValue, SendEventToFsm, TriggerOnLoopCount and
/// AnimationFinishedInformer are known there.
namespace game {

/// Hears of it when a state with an AnimationFinishedInformer was left, on the animator's object or above it.
struct IAnimationFinishedListener {
    virtual ~IAnimationFinishedListener() = default;
    virtual void OnAnimationFinished() = 0;
};

/// Hands it on to the state machine beside it, as "ANIMATION_FINISHED".
class FsmAnimationFinishedListener final : public engine::Component, public IAnimationFinishedListener {
public:
    void OnAnimationFinished() override;
};

} // namespace game
