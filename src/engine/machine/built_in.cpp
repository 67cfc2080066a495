#include "engine/base/clock.h"
#include "engine/canvas/image.h"
#include "engine/machine/machine.h"
#include "engine/world/animator.h"

/// The actions that every game's machines need. data/machines/actions.txt explains them to those who write machines.
namespace engine {

/// A sprite is what another action has stored, or named by the text.
template <>
struct detail::ToThing<Sprite> {
    static Sprite From(const Value& value, const Action&) {
        const auto& object = std::get<std::any>(value);
        if (const auto* name = std::any_cast<std::string>(&object)) return Sprite(*name);
        const auto* stored = std::any_cast<Sprite>(&object);
        return stored ? *stored : Sprite();
    }
};

namespace {

struct NextFrame final : Action {
    uint64_t begun = 0;
    void OnEnter() override { begun = Clock::The().Frame(); }
    void OnUpdate() override {
        if (Clock::The().Frame() != begun) Finish();
    }
};
const auto nextFrame = ActionType::Of<NextFrame>("NextFrame");

struct Wait final : Action {
    In<Range> seconds;
    MachineEvent over;
    void List(Parameters& p) override { p("seconds", seconds)("over", over); }
    void OnEnter() override { SleepUntil(Owner().Time() + seconds.Get().Draw()); }
    void OnUpdate() override {
        Send(over);
        Finish();
    }
};
const auto wait = ActionType::Of<Wait>("Wait");

struct IntCompare final : Action {
    In<int> a, b;
    MachineEvent equal, less, greater;
    void List(Parameters& p) override { p("a", a)("b", b)("equal", equal)("less", less)("greater", greater); }
    void OnEnter() override { Send(a == b ? equal : a < b ? less : greater); }
};
const auto intCompare = ActionType::Of<IntCompare>("IntCompare");

struct StringEmpty final : Action {
    In<std::string> text;
    MachineEvent yes, no;
    void List(Parameters& p) override { p("text", text)("yes", yes)("no", no); }
    void OnEnter() override { Send(text.Get().empty() ? yes : no); }
};
const auto stringEmpty = ActionType::Of<StringEmpty>("StringEmpty");

struct BoolTest final : Action {
    In<bool> value;
    MachineEvent yes, no;
    void List(Parameters& p) override { p("value", value)("yes", yes)("no", no); }
    void OnEnter() override { Send(value ? yes : no); }
};
const auto boolTest = ActionType::Of<BoolTest>("BoolTest");

struct SendEvent final : Action {
    In<std::string> eventName;
    void List(Parameters& p) override { p("eventName", eventName); }
    void OnEnter() override { Send(MachineEvent(eventName.Get())); }
};
const auto sendEvent = ActionType::Of<SendEvent>("SendEvent");

struct SetActive final : Action {
    In<Ref<SceneObject>> target;
    In<bool> active;
    void List(Parameters& p) override { p("target", target)("active", active); }
    void OnEnter() override {
        if (const auto object = target.Get()) object->SetActive(active);
    }
};
const auto setActive = ActionType::Of<SetActive>("SetActive");

struct ShowOnly final : Action {
    In<Ref<SceneObject>> target;
    In<int> child;
    void List(Parameters& p) override { p("target", target)("child", child); }
    void OnEnter() override {
        const auto object = target.Get();
        for (int i = 0; object && i < static_cast<int>(object->Children().size()); ++i)
            object->Children()[static_cast<size_t>(i)]->SetActive(i == child);
    }
};
const auto showOnly = ActionType::Of<ShowOnly>("ShowOnly");

struct SetImage final : Action {
    In<Ref<Image>> target;
    In<Sprite> sprite;
    void List(Parameters& p) override { p("target", target)("sprite", sprite); }
    void OnEnter() override {
        if (const auto image = target.Get()) image->SetSprite(sprite);
    }
};
const auto setImage = ActionType::Of<SetImage>("SetImage");

struct AnimatorSetBool final : Action {
    In<Ref<Animator>> animator;
    In<std::string> parameter;
    In<bool> value;
    void List(Parameters& p) override { p("animator", animator)("parameter", parameter)("value", value); }
    void OnEnter() override {
        if (const auto moved = animator.Get()) moved->SetBool(parameter.Get(), value);
    }
};
const auto animatorSetBool = ActionType::Of<AnimatorSetBool>("AnimatorSetBool");

struct AnimatorSetTrigger final : Action {
    In<Ref<Animator>> animator;
    In<std::string> parameter;
    void List(Parameters& p) override { p("animator", animator)("parameter", parameter); }
    void OnEnter() override {
        if (const auto moved = animator.Get()) moved->SetTrigger(parameter.Get());
    }
};
const auto animatorSetTrigger = ActionType::Of<AnimatorSetTrigger>("AnimatorSetTrigger");

} // namespace
} // namespace engine
