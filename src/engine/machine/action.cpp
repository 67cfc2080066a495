#include "engine/machine/call.h"

#include <limits>
#include <map>
#include <set>

#include "engine/base/random.h"
#include "engine/machine/machine.h"
#include "engine/scene/scenes.h"

namespace engine {

// Values

MachineEvent::MachineEvent(std::string_view name) {
    static std::set<std::string, std::less<>> names;
    if (name.empty()) return;
    const auto known = names.find(name); // most are, and cost no memory
    _name = known != names.end() ? &*known : &*names.emplace(name).first;
}

float Range::Draw() const {
    return Random::The().Float(low, high);
}

namespace detail {

float ToFloat(const Value& value) {
    if (const int* whole = std::get_if<int>(&value)) return static_cast<float>(*whole);
    return std::get<float>(value);
}

Range ToRange(const Value& value) {
    if (const Range* range = std::get_if<Range>(&value)) return *range;
    return {ToFloat(value), ToFloat(value)};
}

const std::string& ToText(const Value& value) {
    static const std::string none;
    if (const auto* text = std::get_if<std::string>(&value)) return *text;
    const auto* name = std::any_cast<std::string>(&std::get<std::any>(value));
    return name ? *name : none;
}

SceneObject* ToObject(const std::any& object, const Action& action) {
    if (const auto* found = std::any_cast<Ref<SceneObject>>(&object)) return found->Get();
    const auto* name = std::any_cast<std::string>(&object);
    if (!name || name->empty()) return nullptr;
    SceneObject& self = action.Owner().Host();
    if (*name == "self") return &self;
    if (SceneObject* below = self.Find(*name, Include::Inactive)) return below;
    const SceneObject& root = Scenes::The().Root();
    if (SceneObject* active = root.Find(*name)) return active;
    if (SceneObject* hidden = root.Find(*name, Include::Inactive)) return hidden;
    const Place& place = action._step->place;
    ReportContent(ContentError(place.file, place.line, "there is no object \"" + *name + "\""));
    return nullptr;
}

namespace {
/// It belongs to the action, and with it what it waits for.
Flow<> FinishAfterFlow(Action&, Flow<> flow, Visit visit, std::string title) {
    try {
        co_await std::move(flow);
    } catch (const FlowStopped&) {
        // whatever it was about is gone
    } catch (const std::exception& error) {
        log::Error("{}: {}", title, error.what());
    }
    visit.Finish();
}

Flow<> EndOf(Tween tween) {
    co_await tween;
}
} // namespace

void FinishAfter(Action& action, Flow<> flow) {
    FinishAfterFlow(action, std::move(flow), action.ThisVisit(), action.Title()).Detach();
}

void FinishAfter(Action& action, Tween tween) {
    if (!tween.IsActive()) return action.Finish();
    tween.OnComplete([visit = action.ThisVisit()] { visit.Finish(); });
    FinishAfter(action, EndOf(tween)); // a tween that is killed, as when its target is gone, doesn't complete
}

} // namespace detail

// Actions

Visit::Visit(Action& action, uint32_t number) : _action(action), _number(number) {}

void Visit::Finish() const {
    if (!_action || _action->_visit != _number) return;
    Machine& machine = _action->Owner();
    if (machine._visit != _number || !machine.IsActive()) return;
    _action->_finished = true;
    if (!machine._isRunning) machine.Settle();
}

void Visit::Send(MachineEvent event) const {
    if (_action && _number > _action->Owner()._life) _action->Owner().SendEvent(event);
}

const std::string& Action::Title() const {
    return _step->title;
}

void Action::SleepUntil(double time) {
    _wake = time;
    if (_machine->_visit == _visit) _machine->WakeAt(time);
}

void Action::OnUpdate() {
    SleepUntil(std::numeric_limits<double>::infinity());
}

Visit Action::ThisVisit() {
    // An action that has given the machine away in its own entry, and was entered anew for the next owner, still speaks
    // for the old one.
    const uint32_t called = _machine->_calledFor;
    return {*this, called ? std::min(called, _visit) : _visit};
}

// ActionType

namespace {
std::map<std::string_view, ActionType>& Types() {
    static std::map<std::string_view, ActionType> types;
    return types;
}
} // namespace

const ActionType& ActionType::Add(const char* name, Owned<Action> (*make)()) {
    const auto [place, isNew] = Types().emplace(name, ActionType{name, make});
    if (!isNew) throw std::logic_error("two actions are named " + std::string(name));
    return place->second;
}

const ActionType* ActionType::Find(std::string_view name) {
    const auto found = Types().find(name);
    return found == Types().end() ? nullptr : &found->second;
}

} // namespace engine
