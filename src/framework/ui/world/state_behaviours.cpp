#include "framework/ui/world/state_behaviours.h"

#include <cmath>

#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/flow/flow.h"
#include "framework/fsm.h"

namespace game {
namespace {

using engine::Animator;
using engine::Fields;
using engine::SceneObject;

const auto listener = engine::ComponentType::Of<FsmAnimationFinishedListener>("FsmAnimationFinishedListener");

/// The object itself or the first one below it, also if it is switched off.
SceneObject* FindNamed(SceneObject& object, const std::string& name) {
    SceneObject* found = nullptr;
    object.Visit(engine::Include::Inactive, [&](SceneObject& one) {
        if (one.Name() == name) found = &one;
        return found != nullptr;
    });
    return found;
}

/// Switches objects on or off, by their names.
struct ChildObjects : engine::StateBehaviour {
    std::vector<std::string> objectNames;

    void SetActive(Animator& animator, bool active, bool areNeeded = false) const {
        for (const std::string& name : objectNames) {
            if (SceneObject* object = FindNamed(animator.Host(), name))
                object->SetActive(active);
            else if (areNeeded)
                engine::log::Error("Unable to find object with name {} under {}", name, animator.Host().Name());
        }
    }
};

template <bool Active>
struct SwitchChildObjects final : ChildObjects {
    bool onEnter = true, onExit = false;
    void List(Fields& f) override { f("objectNames", objectNames)("onEnter", onEnter)("onExit", onExit); }
    void OnEnter(Animator& animator) override {
        if (onEnter) SetActive(animator, Active, Active);
    }
    void OnExit(Animator& animator) override {
        if (onExit) SetActive(animator, Active, Active);
    }
};

struct ShowChildObjects final : ChildObjects {
    void List(Fields& f) override { f("objectNames", objectNames); }
    void OnEnter(Animator& animator) override { SetActive(animator, true); }
    void OnExit(Animator& animator) override { SetActive(animator, false); }
};

struct RandomizeValue final : engine::StateBehaviour {
    std::string parameterName;
    int minValue = 1, maxValue = 2;
    void List(Fields& f) override { f("parameterName", parameterName)("minValue", minValue)("maxValue", maxValue); }
    void OnEnter(Animator& animator) override {
        animator.SetInt(parameterName, engine::Random::The().Int(minValue, maxValue + 1));
    }
};

struct SendEventToFsm final : engine::StateBehaviour {
    bool onEnter = false, onExit = false;
    std::string onEnterEvent, onExitEvent;
    float onEnterDelay = 0, onExitDelay = 0;

    void List(Fields& f) override {
        f("onEnter", onEnter)("onEnterEvent", onEnterEvent)("onEnterDelay", onEnterDelay);
        f("onExit", onExit)("onExitEvent", onExitEvent)("onExitDelay", onExitDelay);
    }
    void OnEnter(Animator& animator) override {
        if (onEnter) Send(animator, onEnterEvent, onEnterDelay).Detach();
    }
    void OnExit(Animator& animator) override {
        if (onExit) Send(animator, onExitEvent, onExitDelay).Detach();
    }
    /// Also if the state is left meanwhile.
    static engine::Flow<> Send(Animator& animator, std::string event, float delay) {
        if (delay > 0) co_await engine::Seconds(delay);
        if (Fsm* fsm = animator.Host().GetAbove<Fsm>()) fsm->SendEvent(event);
    }
};

/// Sets a trigger once the state has been played so many times.
struct TriggerOnLoopCount final : engine::StateBehaviour {
    std::string triggerName;
    int loopsCount = 1;
    float secondsBetweenChecks = 1;
    bool hasTriggered = false;
    float secondsSinceLastCheck = 0;

    void List(Fields& f) override {
        f("triggerName", triggerName)("loopsCount", loopsCount)("secondsBetweenChecks", secondsBetweenChecks);
    }
    void OnEnter(Animator&) override {
        hasTriggered = false;
        secondsSinceLastCheck = 0;
    }
    void OnUpdate(Animator& animator) override {
        if (hasTriggered) return;
        secondsSinceLastCheck += engine::Clock::The().Delta();
        if (secondsSinceLastCheck < secondsBetweenChecks) return;
        secondsSinceLastCheck -= secondsBetweenChecks;
        hasTriggered = std::floor(animator.LoopsPlayed(layer)) >= static_cast<float>(loopsCount);
        if (hasTriggered) animator.SetTrigger(triggerName);
    }
};

struct AnimationFinishedInformer final : engine::StateBehaviour {
    void OnExit(Animator& animator) override {
        for (SceneObject* object = &animator.Host(); object; object = object->Parent())
            for (const auto& component : object->Components())
                if (auto* hears = dynamic_cast<IAnimationFinishedListener*>(component.get()))
                    hears->OnAnimationFinished();
    }
};

const engine::RecordType types[] = {
    engine::RecordType::Of<SwitchChildObjects<true>>("EnableChildObjects"),
    engine::RecordType::Of<SwitchChildObjects<false>>("DisableChildObjects"),
    engine::RecordType::Of<ShowChildObjects>("ShowChildObjects"),
    engine::RecordType::Of<RandomizeValue>("RandomizeValue"),
    engine::RecordType::Of<SendEventToFsm>("SendEventToFsm"),
    engine::RecordType::Of<TriggerOnLoopCount>("TriggerOnLoopCount"),
    engine::RecordType::Of<AnimationFinishedInformer>("AnimationFinishedInformer"),
};

} // namespace

void FsmAnimationFinishedListener::OnAnimationFinished() {
    if (Fsm* fsm = Host().Get<Fsm>()) fsm->SendEvent("ANIMATION_FINISHED");
}

} // namespace game
