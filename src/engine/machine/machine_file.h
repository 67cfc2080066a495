#pragma once

#include <memory>

#include "engine/machine/vocabulary.h"

/// State machines are text files below data/machines/, a state a line:
///
///     # Comments run to the end of the line. An indented line goes on with the one before.
///     use shared/way_out                        # the lines of that file, here
///     int WindowSlot, Rounds = 0                # variables: int float bool string point rotation object
///     string Window                             # without a value: 0, false, "", nowhere, nothing
///     clock frame                               # measure waits also while the game is paused
///     piece LATER(s) = Wait(s); Rounds += 1     # a text of our own: stands wherever its name does, outside quotes
///
///     *:        | FORCE_SIT -> Forced           # from every state
///     Start:    NextFrame | F -> Look           # every machine begins in Start; F: all actions have finished
///     Look:     PeopleFindSlot(Window, Use, true > WindowSlot; YES, NO) | YES -> Tell; NO, F -> Start
///     Tell:     LATER(3); Window = "" | F -> Gone
///     Gone:     PeopleDespawn | end             # no way out, and that is meant
///     Look:     | REFRESH -> Start              # a state named again, or several (A, B: …), gets more of both
///
/// Arguments are three lists, `Action(read > written; events)`, each in the order of actions.txt. `name = value` names
/// one, after those without a name. `-` or nothing is the default: a result nobody wants, an event nobody needs.
/// Values: a variable, 12, -1.5, 2..4 (drawn at each entry), true, "text", ["a", "b"], a point [x, y, z], a rotation in
/// degrees about the vertical, a name of the parameter's enumeration. An object is a variable, `self` (the machine's
/// own) or a name or path ("Card/Bar"), looked for below `self` first, then everywhere.
namespace engine {

/// Where something stands in the texts.
struct Place {
    std::string file;
    int line = 0;
};

/// An action of a state with its arguments, or a change of a variable.
struct Step {
    Place place;
    std::string title; ///< place and name, for the log
    const Signature* action = nullptr;
    size_t index = 0;                ///< among all actions of the machine
    std::vector<Argument> arguments; ///< one for each parameter; of a change the one new value
    int variable = -1;               ///< to change
    bool adds = false;               ///< it adds to the variable
};

struct Transition {
    MachineEvent event;
    std::string target;
    int state = -1;
};

struct State {
    std::string name;
    Place place;
    std::vector<Step> steps;
    std::vector<Transition> transitions;
    bool isEnd = false;
};

/// A machine's text, read once and run by any number of machines.
class MachineFile {
public:
    /// data/machines/NAME.txt. All machines are read and checked at first use, and what is wrong is reported; null if
    /// this one can't be used.
    static std::shared_ptr<const MachineFile> Get(const std::string& name);
    /// A machine that stands in no file. Throws a ContentError if the text can't be used. A transition to a state that
    /// doesn't exist is no error here: the machine stays where it is.
    static std::shared_ptr<const MachineFile> Read(const std::string& name, std::string_view text);
    /// Reports all that is wrong with all machines, also actions that the code lacks or knows differently.
    static void CheckAll();
    /// Forgets what was read, for changed files. Machines go on with theirs.
    static void ForgetAll();

    struct Variable {
        std::string name;
        std::string type;
        Value initial;
    };

    const std::string& Name() const { return _name; }
    /// Waits are measured while the game is paused, too.
    bool RunsInPause() const { return _runsInPause; }
    const std::vector<Variable>& Variables() const { return _variables; }
    const std::vector<State>& States() const { return _states; }
    const State& Start() const { return _states[static_cast<size_t>(FindState("Start"))]; }
    size_t ActionCount() const { return _actionCount; }
    /// -1 if there is none of that name.
    int FindVariable(std::string_view name) const;
    int FindState(std::string_view name) const;
    /// Where an event leads from a state; null: nowhere.
    const State* Target(const State& state, MachineEvent event) const;

    /// The event that stands for "all actions have finished".
    static const MachineEvent finished;

private:
    struct Reader;
    struct Checker;

    MachineFile() = default;
    static std::shared_ptr<const MachineFile> Read(const std::string& name, const std::vector<Line>& lines);
    static void ReadAll();
    void FindTargets();

    std::string _name;
    std::shared_ptr<const Vocabulary> _words; // the steps point into it
    std::vector<Variable> _variables;
    std::vector<State> _states;
    std::vector<Transition> _everywhere;
    size_t _actionCount = 0;
    bool _runsInPause = false;
};

} // namespace engine
