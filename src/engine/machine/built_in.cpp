#include "engine/base/clock.h"
#include "engine/canvas/image.h"
#include "engine/machine/call.h"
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

bool IsEmpty(const std::string& text) {
    return text.empty();
}

bool AreEqual(const std::string& a, const std::string& b) {
    return a == b;
}

bool IsTrue(bool value) {
    return value;
}

void SendEvent(const std::string& name, Visit visit) {
    visit.Send(MachineEvent(name));
}

void SetActive(const Ref<SceneObject>& target, bool active) {
    if (target) target->SetActive(active);
}

void ShowOnly(const Ref<SceneObject>& target, int child) {
    for (int i = 0; target && i < std::ssize(target->Children()); ++i)
        target->Children()[static_cast<size_t>(i)]->SetActive(i == child);
}

void SetImage(const Ref<Image>& target, const Sprite& sprite) {
    if (target) target->SetSprite(sprite);
}

void SetBool(const Ref<Animator>& animator, const std::string& parameter, bool value) {
    if (animator) animator->SetBool(parameter, value);
}

void SetTrigger(const Ref<Animator>& animator, const std::string& parameter) {
    if (animator) animator->SetTrigger(parameter);
}

const ActionType* const types[] = {
    &ActionType::Of<Call<IsEmpty>>("StringEmpty"),
    &ActionType::Of<Call<IsTrue>>("BoolTest"),
    &ActionType::Of<Call<AreEqual>>("StringCompare"),
    &ActionType::Of<Call<SendEvent>>("SendEvent"),
    &ActionType::Of<Call<SetActive>>("SetActive"),
    &ActionType::Of<Call<ShowOnly>>("ShowOnly"),
    &ActionType::Of<Call<SetImage>>("SetImage"),
    &ActionType::Of<Call<SetBool>>("AnimatorSetBool"),
    &ActionType::Of<Call<SetTrigger>>("AnimatorSetTrigger"),
};

} // namespace
} // namespace engine
