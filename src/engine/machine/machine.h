#pragma once

#include "engine/base/clock.h"
#include "engine/machine/machine_file.h"

namespace engine {

/// Runs a machine's text (machine_file.h) for the object it sits on. In a scene file:
///
///     Machine file people/citizen manual true
///         set
///             - name WindowSlot value 2
///
/// How it runs, until nothing of this happens any more:
///
///     an event is waiting     -> the state's own transition, else one of *, else it is dropped
///     else an action is next  -> its entry
///     else all have finished  -> F
///     a transition was found  -> leave the state (exits), go there
///
/// All of it within the call that caused it, also while nobody updates the machine. Loads and absences rely on that.
/// After 200 transitions in one call, an error is logged, and the machine goes on in its next update.
class Machine final : public Component {
public:
    Machine() = default;
    explicit Machine(std::shared_ptr<const MachineFile> file) { SetFile(std::move(file)); }
    /// Begins anew with another text, as if it had been switched off and on again.
    void SetFile(std::shared_ptr<const MachineFile> file);
    const std::shared_ptr<const MachineFile>& File() const { return _file; }
    void List(Fields& f) override;

    /// Its actions have their services from this container from now on; those of the state it is in, when they are next
    /// entered. Variables stay as they are.
    void Initialize(Container& container);
    /// Only arms it: Start is entered at the first update or the first event, which is then matched against Start.
    /// So what is written to variables straight after this still counts.
    void Enable() { SetEnabled(true); }
    /// The state is left. In the middle of its own run the rest of the state's actions are still entered.
    void Disable() { SetEnabled(false); }

    /// Updates itself in every frame unless this is set. An owner may update it twice a frame.
    void SetManual(bool isManual) { SetUpdating(!isManual); }
    void Update() {
        if (Time() >= _wake) UpdateActions();
    }
    void SendEvent(std::string_view name) { SendEvent(MachineEvent(name)); }
    /// Dropped while the machine is off, and where it leads nowhere. Waits while the machine itself is running.
    void SendEvent(MachineEvent event);

    /// The variable of that type and name, to read and to write; null if there is none. Objects are std::any.
    template <class T>
    T* Variable(std::string_view name) {
        const int index = _file ? _file->FindVariable(name) : -1;
        return index < 0 ? nullptr : std::get_if<T>(&_variables[static_cast<size_t>(index)]);
    }
    /// False, and nothing has changed, if there is none.
    template <class T>
    bool Set(std::string_view name, T value) {
        T* variable = Variable<T>(name);
        if (variable) *variable = std::move(value);
        return variable != nullptr;
    }
    /// In the order of the file's.
    const std::vector<Value>& Variables() const { return _variables; }
    /// Gives all variables their first values, for an object that is used again.
    void ResetVariables();

    /// None while it is off or only armed.
    const State* CurrentState() const { return _state; }
    /// For so many seconds it has been in that state.
    double StateTime() const { return Time() - _since; }
    /// Goes there at once, as if an event had led there; an armed machine doesn't enter Start then. Waits like an event
    /// while the machine itself is running.
    void GoTo(const State& state);
    /// The actions of a state, in order.
    std::vector<Action*> Actions(const State& state);

    /// Seconds on the clock that its waits go by.
    double Time() const { return _runsInPause ? Clock::The().Now() : Clock::The().Played(); }

    std::string label; ///< who it is in a trace (log::Trace), beside its file; the object's name if empty

private:
    friend class Visit;
    friend class Action;

    void OnEnable() override;
    void OnDisable() override;
    void OnUpdate() override { Update(); }

    /// An event, or a state to go to.
    struct Waiting {
        MachineEvent event;
        const State* state = nullptr;
    };

    void BeginLife();
    void WakeAt(double time) {
        if (IsActive() && time < _wake) _wake = time;
    }
    void UpdateActions();
    void Settle(const State* next = nullptr);
    const State* RunState();
    void Go(const State& state);
    void Leave();
    void Rest();
    void EnterNext();
    void Change(const Step& step);
    bool HaveAllFinished() const;
    Action* Made(const Step& step);
    Action* Entered(const State& state, size_t index) const;
    void Call(Action& action, void (Action::*what)());

    // An update of a waiting machine looks at these two and no further.
    double _wake = 0; // there is nothing to do before this moment
    bool _runsInPause = false;

    bool _isRunning = false;
    const State* _state = nullptr;
    double _since = 0;       // it was entered then
    size_t _next = 0;        // the step that will be entered next
    uint32_t _visit = 0;     // grows with every state entered, and whenever it is switched on
    uint32_t _life = 0;      // the visit with which it was switched on
    uint32_t _calledFor = 0; // the visit whose action is being called; 0: none is
    std::vector<Waiting> _waiting;
    std::vector<Action*> _leaving; // entered, but not yet left, while a state is left; the next one last

    std::shared_ptr<const MachineFile> _file;
    std::vector<Value> _variables;
    std::vector<std::pair<size_t, Value>> _settings; // the scene's own first values
    std::vector<Owned<Action>> _actions;
    Container* _container = nullptr; // none: the object's
};

/// In scene files a machine's text is given by its name.
template <>
struct Codec<std::shared_ptr<const MachineFile>> {
    static void Read(const Json& from, std::shared_ptr<const MachineFile>& file);
    static Json Write(const std::shared_ptr<const MachineFile>& file, WriteOptions);
};

} // namespace engine
