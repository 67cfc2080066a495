#include "engine/machine/machine.h"

#include <algorithm>
#include <limits>

#include "engine/base/log.h"
#include "engine/machine/trace_log.h"
#include "engine/scene/placement.h"
#include "engine/scene/scenes.h"
#include "engine/scene/template.h"

namespace engine {
namespace {

const auto machine = ComponentType::Of<Machine>("Machine");

constexpr double always = -std::numeric_limits<double>::infinity();
constexpr double never = std::numeric_limits<double>::infinity();
constexpr int maxTransitions = 200;

/// A variable's first value as a scene file gives it.
struct Setting {
    std::string name;
    Json value;
    void List(Fields& f) { f("name", name)("value", value); }
    bool operator==(const Setting&) const = default;
};

/// What an action may still read once its machine has been given another text. It is freed when the frame ends.
struct Remains : Object {
    Remains(std::shared_ptr<const MachineFile> read, std::vector<Value> written)
        : file(std::move(read)), variables(std::move(written)) {}
    std::shared_ptr<const MachineFile> file;
    std::vector<Value> variables;
};

void ReadSetting(const Json& from, Value& value) {
    const auto read = [&from]<class T>(T& variable) {
        if constexpr (std::is_same_v<T, glm::quat>) {
            float degrees = 0;
            Codec<float>::Read(from, degrees);
            variable = TurnedBy(degrees);
        } else if constexpr (std::is_same_v<T, std::any>) {
            Ref<SceneObject> object;
            Codec<Ref<SceneObject>>::Read(from, object);
            variable = object;
        } else if constexpr (!std::is_same_v<T, Range>) { // which no variable is
            Codec<T>::Read(from, variable);
        }
    };
    std::visit(read, value);
}

} // namespace

void Codec<std::shared_ptr<const MachineFile>>::Read(const Json& from, std::shared_ptr<const MachineFile>& file) {
    std::string name;
    Codec<std::string>::Read(from, name);
    file = MachineFile::Get(name);
    if (!file) throw JsonError("there is no machine \"" + name + "\" that can be used");
}

Json Codec<std::shared_ptr<const MachineFile>>::Write(const std::shared_ptr<const MachineFile>& file, WriteOptions) {
    return file ? Json(file->Name()) : Json();
}

void Machine::List(Fields& f) {
    std::shared_ptr<const MachineFile> file = _file;
    std::vector<Setting> settings;
    std::optional<bool> isManual;
    f("file", file)("manual", isManual)("set", settings);
    if (!f.IsReading()) return;
    if (file != _file) SetFile(std::move(file));
    if (isManual) SetManual(*isManual);
    for (const Setting& setting : settings) {
        const int index = _file ? _file->FindVariable(setting.name) : -1;
        if (index < 0) throw JsonError("there is no variable " + setting.name);
        Value& value = _variables[static_cast<size_t>(index)];
        ReadSetting(setting.value, value);
        _settings.emplace_back(index, value);
    }
}

void Machine::SetFile(std::shared_ptr<const MachineFile> file) {
    // The machine has no text while it leaves the state, so that nothing new begins.
    if (_file) MakeOwned<Remains>(std::exchange(_file, nullptr), std::vector<Value>());
    Leave();
    if (_file) return; // at its end an action has given it yet another one
    if (!_variables.empty()) MakeOwned<Remains>(nullptr, std::exchange(_variables, {}));
    _file = std::move(file);
    _runsInPause = _file && _file->RunsInPause();
    _settings.clear();
    _actions.clear();
    if (_file) {
        _actions.resize(_file->ActionCount());
        for (const auto& variable : _file->Variables()) _variables.push_back(variable.initial);
    }
    BeginLife();
}

void Machine::Initialize(Container& container) {
    if (&container == (_container ? _container : &Host().Home())) return;
    _container = &container;
    for (const auto& action : _actions)
        if (action) action->_isOutdated = true;
}

void Machine::ResetVariables() {
    if (!_file) return; // it is given another one, whose variables are new
    for (size_t i = 0; i < _variables.size(); ++i) _variables[i] = _file->Variables()[i].initial;
    for (const auto& [index, value] : _settings) _variables[index] = value;
}

// On and off

void Machine::OnEnable() {
    Leave(); // there is a state left if it was switched off and on again in the middle of its own run
    BeginLife();
}

void Machine::BeginLife() {
    _life = ++_visit;
    _isRunning = false;
    _waiting.clear();
    _wake = _file && IsActive() ? always : never;
}

void Machine::OnDisable() {
    _waiting.clear();
    _wake = never;
    if (!_isRunning) Leave();
}

// Running. Whatever is called may switch the machine off, or off and on again for somebody else, or give it another
// text: then it has another life, and the run that made the call touches nothing any more.

void Machine::SendEvent(MachineEvent event) {
    if (!event || !_file || !IsActive()) return;
    _waiting.push_back({event});
    if (!_isRunning) Settle();
}

void Machine::GoTo(const State& state) {
    if (!_file || !IsActive()) return;
    if (_isRunning)
        _waiting.push_back({{}, &state});
    else
        Settle(&state);
}

void Machine::UpdateActions() {
    if (_isRunning) return;
    const uint32_t visit = _visit;
    const double now = Time();
    for (size_t i = 0; i < _next; ++i) {
        Action* action = Entered(*_state, i);
        if (!action || action->_finished || now < action->_wake) continue;
        _isRunning = true;
        Call(*action, &Action::OnUpdate);
        if (_visit != visit) return;
        _isRunning = false;
        if (!IsActive()) return Leave();
        if (!_waiting.empty()) Settle();
        if (_visit != visit || !IsActive()) return;
    }
    Settle();
}

void Machine::Settle(const State* next) {
    if (!_file) return; // it is given another one, and this is the end of the old one's state
    const uint32_t life = _life;
    const State* before = _state;
    _isRunning = true;
    if (!next && !_state) next = &_file->Start();
    for (int transitions = 0;; ++transitions) {
        if (next) Go(*next);
        if (_life != life) return;
        if (transitions == maxTransitions && _state) {
            log::Error("{} ({}) runs in circles at {}", _file->Name(), Host().Name(), _state->name);
            _isRunning = false;
            _wake = always; // the next update goes on
            return;
        }
        next = RunState();
        if (_life != life) return;
        if (!next) break;
    }
    _isRunning = false;
    TraceLog::The().End(*this, before);
    IsActive() ? Rest() : Leave();
}

/// Does what there is to do until a transition leads out of the state, and tells where; null if it waits.
const State* Machine::RunState() {
    const uint32_t life = _life;
    while (_state && _life == life) {
        if (!_waiting.empty()) {
            const Waiting next = _waiting.front();
            _waiting.erase(_waiting.begin());
            if (next.state) return next.state;
            const State* target = _file->Target(*_state, next.event);
            TraceLog::The().Add(*this, next.event.Name(), target ? "" : "(dropped)");
            if (target) return target;
        } else if (_next < _state->steps.size()) {
            EnterNext();
        } else {
            return IsActive() && HaveAllFinished() ? _file->Target(*_state, MachineFile::finished) : nullptr;
        }
    }
    return nullptr;
}

void Machine::Go(const State& state) {
    const uint32_t life = _life;
    Leave();
    if (_life != life || !IsActive()) return;
    _state = &state;
    _since = Time();
    ++_visit;
    TraceLog::The().Add(*this, "->", state.name);
}

void Machine::Leave() {
    for (size_t i = _next; i-- > 0;)
        if (Action* action = Entered(*_state, i)) _leaving.push_back(action);
    _state = nullptr;
    _next = 0;
    while (!_leaving.empty()) { // whoever begins a new life in the middle of this leaves the rest first
        Action* action = _leaving.back();
        _leaving.pop_back();
        Call(*action, &Action::OnExit);
    }
}

void Machine::Rest() {
    _wake = never;
    for (size_t i = 0; i < _next; ++i) {
        const Action* action = Entered(*_state, i);
        if (action && !action->_finished) _wake = std::min(_wake, action->_wake);
    }
}

bool Machine::HaveAllFinished() const {
    for (size_t i = 0; i < _next; ++i) {
        const Action* action = Entered(*_state, i);
        if (action && !action->_finished) return false;
    }
    return true;
}

// Actions

void Machine::EnterNext() {
    const Step& step = _state->steps[_next++];
    if (!step.action) return Change(step);
    Action* action = Made(step);
    if (!action) return;
    const uint32_t visit = _visit;
    action->_visit = visit;
    action->_wake = always;
    action->_finished = false;
    Call(*action, &Action::OnEnter);
    const bool endsByItself = step.action->ends == Signature::Ends::Now || step.action->ends == Signature::Ends::Walks;
    if (endsByItself && _visit == visit) action->_finished = true;
}

void Machine::Change(const Step& step) {
    Value& variable = _variables[static_cast<size_t>(step.variable)];
    const Argument& given = step.arguments[0];
    const Value& value = given.variable < 0 ? given.constant : _variables[static_cast<size_t>(given.variable)];
    if (auto* whole = std::get_if<int>(&variable))
        *whole = (step.adds ? *whole : 0) + std::get<int>(value);
    else if (auto* number = std::get_if<float>(&variable))
        *number = (step.adds ? *number : 0) + detail::ToFloat(value);
    else
        variable = value;
}

/// The machine's own action of a step; null if there is no code for it.
Action* Machine::Made(const Step& step) {
    Owned<Action>& made = _actions[step.index];
    if (!step.action->type) step.action->ReportTrouble();
    const bool isEntered = made && _state && made->_visit == _visit;
    if (made && made->_isOutdated && !isEntered) made.reset();
    if (made || !step.action->type) return made.get();
    Container& home = _container ? *_container : Host().Home();
    const Container::Scope scope(home);
    made = step.action->type->make();
    made->_machine = this;
    made->_step = &step;
    Parameters parameters(*made, step.arguments, _variables);
    made->List(parameters);
    Guarded(step.title, [&made] { Container::TellMade(*made); });
    return made.get();
}

std::vector<Action*> Machine::Actions(const State& state) {
    std::vector<Action*> actions;
    for (const Step& step : state.steps)
        if (Action* action = step.action ? Made(step) : nullptr) actions.push_back(action);
    return actions;
}

Action* Machine::Entered(const State& state, size_t index) const {
    const Step& step = state.steps[index];
    return step.action ? _actions[step.index].get() : nullptr;
}

void Machine::Call(Action& action, void (Action::*what)()) {
    const uint32_t visit = action._visit;
    const uint32_t before = std::exchange(_calledFor, visit);
    const bool cameThrough = Guarded(action._step->title, [&action, what] { (action.*what)(); });
    if (!cameThrough && action._visit == visit) action._finished = true;
    _calledFor = before;
}

} // namespace engine
