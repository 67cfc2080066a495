#include "engine/machine/machine_file.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <set>

#include "engine/base/files.h"
#include "engine/base/parse.h"
#include "engine/scene/placement.h"
#include "engine/text/localization.h"

namespace engine {
namespace {

std::map<std::string, std::shared_ptr<const MachineFile>>& Known() {
    static std::map<std::string, std::shared_ptr<const MachineFile>> known;
    return known;
}
bool allAreRead = false;

std::string PathOf(const std::string& machine) {
    return "machines/" + machine + ".txt";
}

/// The values with which variables of each type begin.
const std::map<std::string_view, Value> initials = {
    {"int", 0},
    {"float", 0.0f},
    {"bool", false},
    {"string", std::string()},
    {"point", glm::vec3(0)},
    {"rotation", glm::quat(1, 0, 0, 0)},
    {"object", std::any()},
};

bool IsLetter(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_';
}
bool IsDigit(char c) {
    return c >= '0' && c <= '9';
}

/// The text up to a mark and the text after it, without the blanks around them.
std::pair<std::string_view, std::string_view> Cut(std::string_view text, char mark) {
    const size_t at = text.find(mark);
    if (at == std::string_view::npos) return {Trimmed(text), {}};
    return {Trimmed(text.substr(0, at)), Trimmed(text.substr(at + 1))};
}

/// Takes a text in quotes, a name, or else a single character. A path of names counts as one if slashes are allowed.
std::string_view TakeToken(std::string_view& text, bool withSlashes) {
    size_t end = 1;
    if (text[0] == '"') {
        end = std::min(text.find('"', 1), text.size() - 1) + 1;
    } else if (IsLetter(text[0]) || IsDigit(text[0])) {
        while (end < text.size() && (IsLetter(text[end]) || IsDigit(text[end]) || (withSlashes && text[end] == '/')))
            ++end;
    }
    const std::string_view token = text.substr(0, end);
    text.remove_prefix(end);
    return token;
}

/// The name at the text's start.
std::string_view NameOf(std::string_view text) {
    return !text.empty() && IsLetter(text[0]) ? TakeToken(text, false) : std::string_view();
}

bool IsQuoted(std::string_view text) {
    return text.size() > 1 && text.front() == '"' && text.find('"', 1) == text.size() - 1;
}

std::optional<std::vector<std::string_view>> ListItems(std::string_view text) {
    if (text.size() < 2 || text.front() != '[' || text.back() != ']') return std::nullopt;
    const std::string_view inside = Trimmed(text.substr(1, text.size() - 2));
    return inside.empty() ? std::vector<std::string_view>() : Split(inside, ',');
}

std::optional<glm::vec3> ToPoint(std::string_view text) {
    if (text == "0") return glm::vec3(0);
    const auto items = ListItems(text);
    if (!items || items->size() != 3) return std::nullopt;
    glm::vec3 point;
    for (int i = 0; i < 3; ++i) {
        const auto number = ParseNumber<float>((*items)[static_cast<size_t>(i)]);
        if (!number) return std::nullopt;
        point[i] = *number;
    }
    return point;
}

template <class T>
std::optional<Value> ToValue(const std::optional<T>& read) {
    return read ? std::optional<Value>(*read) : std::nullopt;
}

/// A constant of one of the built-in types; nothing if the text says something else.
std::optional<Value> ToConstant(std::string_view text, std::string_view type) {
    if (type == "int") return ToValue(ParseNumber<int>(text));
    if (type == "float") return ToValue(ParseNumber<float>(text));
    if (type == "point") return ToValue(ToPoint(text));
    if (type == "bool") {
        if (text != "true" && text != "false") return std::nullopt;
        return text == "true";
    }
    if (type == "rotation") {
        const auto degrees = ParseNumber<float>(text);
        return degrees ? std::optional<Value>(TurnedBy(*degrees)) : std::nullopt;
    }
    if (type == "range") {
        const size_t dots = text.find("..");
        const auto low = ParseNumber<float>(text.substr(0, dots));
        const auto high = dots == std::string_view::npos ? low : ParseNumber<float>(text.substr(dots + 2));
        if (!low || !high) return std::nullopt;
        return Range{*low, *high};
    }
    if (type == "string" || type == "object") {
        if (type == "object" && text == "self") return std::any(std::string(text));
        if (!IsQuoted(text)) return std::nullopt;
        std::string inside(text.substr(1, text.size() - 2));
        return type == "object" ? Value(std::any(std::move(inside))) : Value(std::move(inside));
    }
    const auto items = ListItems(text); // strings, objects
    if (!items || !std::all_of(items->begin(), items->end(), IsQuoted)) return std::nullopt;
    std::vector<std::string> texts;
    for (const std::string_view item : *items) texts.emplace_back(item.substr(1, item.size() - 2));
    return texts;
}

/// Looks up the text that a step says, since a key that no sheet has is reported then.
void CheckText(const Step& step) {
    const auto wordOf = [&step](std::string_view parameter) -> const std::string* {
        const auto& parameters = step.action->parameters;
        const auto found = std::ranges::find(parameters, parameter, &Parameter::name);
        if (found == parameters.end()) return nullptr;
        return std::get_if<std::string>(&step.arguments[static_cast<size_t>(found - parameters.begin())].constant);
    };
    const std::string *key = wordOf("MessageKey"), *sheet = wordOf("MessageSheet");
    if (key && sheet) Text(*key, *sheet);
}

} // namespace

const MachineEvent MachineFile::finished("F");

/// Reads statements, which may stand in several files, into one machine.
struct MachineFile::Reader {
    struct Piece {
        std::vector<std::string> names;
        std::string body;
    };

    explicit Reader(MachineFile& read) : machine(read) {}

    MachineFile& machine;
    std::map<std::string, Piece, std::less<>> pieces;
    Place place; // of the statement that is being read
    int depth = 0;

    [[noreturn]] void Fail(std::string_view reason) const { throw ContentError(place.file, place.line, reason); }

    void ReadStatements(const std::vector<Line>& lines) {
        if (++depth > 20) Fail("a file uses itself");
        const Place before = place;
        for (size_t i = 0; i < lines.size();) {
            place = {lines[i].File(), lines[i].Number()};
            std::string text(lines[i].Rest());
            for (++i; i < lines.size() && lines[i].Indent() > 0; ++i) text.append(" ").append(lines[i].Rest());
            ReadStatement(text);
        }
        place = before;
        --depth;
    }

    void ReadStatement(std::string_view text) {
        const auto [first, definition] = Cut(text, ' ');
        if (first == "piece") return ReadPiece(definition);
        const std::string whole = Expand(text);
        const auto [word, rest] = Cut(whole, ' ');
        if (word == "use") return Use(std::string(rest));
        if (word == "clock") {
            if (rest != "frame" && rest != "playing") Fail("a clock is frame or playing");
            machine._runsInPause = rest == "frame";
        } else if (initials.contains(word) && Split(whole, ':').size() == 1) {
            for (const std::string_view variable : Split(rest, ',')) ReadVariable(word, variable);
        } else {
            ReadState(whole);
        }
    }

    void Use(const std::string& name) {
        const std::string path = PathOf(name);
        if (!HasDataFile(path)) Fail(fmt::format("there is no file {}", path));
        ReadStatements(ReadDataLines(path));
    }

    // Pieces

    void ReadPiece(std::string_view text) {
        const auto [head, body] = Cut(text, '=');
        const auto [name, names] = Cut(head, '(');
        if (name.empty() || NameOf(name) != name) Fail("a piece needs a name");
        Piece piece{{}, std::string(body)};
        if (!names.empty())
            for (const std::string_view parameter : Split(names.substr(0, names.find(')')), ','))
                piece.names.emplace_back(parameter);
        pieces.insert_or_assign(std::string(name), std::move(piece));
    }

    std::string Expand(std::string_view text, int nested = 0) const {
        constexpr size_t longest = 100'000; // one that holds itself several times grows faster than it nests
        std::string expanded;
        while (!text.empty()) {
            if (nested > 20 || text.size() + expanded.size() > longest) Fail("a piece holds itself");
            const std::string_view token = TakeToken(text, true);
            const auto piece = pieces.find(token);
            if (piece == pieces.end())
                expanded += token;
            else
                expanded += Expand(Fill(piece->first, piece->second, text), nested + 1);
        }
        return expanded;
    }

    /// The piece's text with what is given for its parameters, which is taken off the text behind its name.
    std::string Fill(const std::string& name, const Piece& piece, std::string_view& text) const {
        if (piece.names.empty()) return piece.body;
        const size_t end = text.starts_with('(') ? ClosingBracket(text) : 0;
        const auto given = Split(end > 0 ? text.substr(1, end - 1) : std::string_view(), ',');
        if (end == 0 || given.size() != piece.names.size())
            Fail(fmt::format("{} needs ({})", name, fmt::join(piece.names, ", ")));
        text.remove_prefix(end + 1);
        std::string filled;
        for (std::string_view rest = piece.body; !rest.empty();) {
            const std::string_view token = TakeToken(rest, false);
            const auto parameter = std::find(piece.names.begin(), piece.names.end(), token);
            filled +=
                parameter == piece.names.end() ? token : given[static_cast<size_t>(parameter - piece.names.begin())];
        }
        return filled;
    }

    size_t ClosingBracket(std::string_view text) const {
        int open = 0;
        bool quoted = false;
        for (size_t i = 0; i < text.size(); ++i) {
            if (text[i] == '"') quoted = !quoted;
            if (quoted) continue;
            if (text[i] == '(') ++open;
            if (text[i] == ')' && --open == 0) return i;
        }
        Fail(quoted ? "the closing quotation mark is missing" : "a closing bracket is missing");
    }

    // Variables

    void ReadVariable(std::string_view type, std::string_view text) {
        const auto [name, given] = Cut(text, '=');
        if (name.empty() || NameOf(name) != name) Fail(fmt::format("\"{}\" is no name for a variable", name));
        const Value initial = given.empty() ? initials.at(type) : ReadConstant(given, type);
        const int known = machine.FindVariable(name);
        if (known < 0) {
            machine._variables.push_back({std::string(name), std::string(type), initial});
        } else {
            Variable& variable = machine._variables[static_cast<size_t>(known)];
            if (variable.type != type) Fail(fmt::format("{} has two types", name));
            variable.initial = initial;
        }
    }

    Value ReadConstant(std::string_view text, std::string_view type) const {
        auto constant = ToConstant(text, type);
        if (!constant) Fail(fmt::format("{} is no {}", text, type));
        return *constant;
    }

    // States

    void ReadState(std::string_view text) {
        if (text.find(':') == std::string_view::npos)
            Fail(fmt::format("\"{}\" is neither a state nor a statement", text));
        const auto [names, rest] = Cut(text, ':');
        const auto parts = Split(rest, '|');
        if (parts.size() > 2) Fail("a state has its actions before one | and its transitions after it");
        std::vector<Step> steps;
        for (const std::string_view action : Split(parts[0], ';'))
            if (!action.empty()) steps.push_back(ReadStep(action));
        for (const std::string_view name : Split(names, ',')) {
            if (name == "*" && !steps.empty()) Fail("* has transitions, but no actions");
            State* state = name == "*" ? nullptr : &FindOrAddState(name);
            for (Step step : steps) {
                if (step.action) step.index = machine._actionCount++;
                state->steps.push_back(std::move(step));
            }
            if (parts.size() == 2) ReadTransitions(parts[1], state);
        }
    }

    State& FindOrAddState(std::string_view name) {
        if (NameOf(name) != name || name.empty()) Fail(fmt::format("\"{}\" is no name for a state", name));
        const int known = machine.FindState(name);
        if (known >= 0) return machine._states[static_cast<size_t>(known)];
        machine._states.push_back({std::string(name), place, {}, {}});
        return machine._states.back();
    }

    void ReadTransitions(std::string_view text, State* state) {
        auto& transitions = state ? state->transitions : machine._everywhere;
        for (const std::string_view part : Split(text, ';')) {
            if (part.empty()) continue;
            if (part == "end" && state) {
                state->isEnd = true;
                continue;
            }
            const size_t arrow = part.find("->");
            if (arrow == std::string_view::npos)
                Fail(fmt::format("\"{}\" leads nowhere: EVENT -> State is wanted", part));
            const std::string target(Trimmed(part.substr(arrow + 2)));
            for (const std::string_view name : Split(part.substr(0, arrow), ',')) {
                if (name.empty()) Fail("an event is missing");
                const MachineEvent event(name);
                if (event == finished && !state) Fail("* can't wait for F");
                std::erase_if(transitions, [event](const Transition& other) { return other.event == event; });
                transitions.push_back({event, target});
            }
        }
    }

    // Actions

    Step ReadStep(std::string_view text) {
        const std::string_view name = NameOf(text);
        const std::string_view rest = Trimmed(text.substr(name.size()));
        if (rest.starts_with('=')) return ReadChange(name, rest.substr(1), false);
        if (rest.starts_with("+=")) return ReadChange(name, rest.substr(2), true);

        const auto signature = machine._words->Actions().find(name);
        if (signature == machine._words->Actions().end())
            Fail(fmt::format("there is no action \"{}\"", name.empty() ? text : name));
        Step step{place, fmt::format("{}:{}: {}", place.file, place.line, name), &signature->second};
        std::string_view inside;
        if (!rest.empty()) {
            if (rest[0] != '(' || ClosingBracket(rest) != rest.size() - 1)
                Fail(fmt::format("\"{}\" is not understood", text));
            inside = rest.substr(1, rest.size() - 2);
        }
        ReadArguments(inside, step);
        return step;
    }

    Step ReadChange(std::string_view name, std::string_view value, bool adds) {
        Step step{place};
        step.variable = IndexOf(name);
        step.adds = adds;
        const std::string& type = machine._variables[static_cast<size_t>(step.variable)].type;
        if (adds && type != "int" && type != "float") Fail(fmt::format("{} is {}: nothing can be added", name, type));
        step.arguments.push_back(ReadIn(Trimmed(value), {Parameters::Kind::In, type, std::string(name), {}}));
        return step;
    }

    int IndexOf(std::string_view name) const {
        const int index = machine.FindVariable(name);
        if (index < 0) Fail(fmt::format("there is no variable {}", name));
        return index;
    }

    /// `read > written; events`
    void ReadArguments(std::string_view text, Step& step) {
        const auto& parameters = step.action->parameters;
        std::vector<std::string_view> given(parameters.size());
        const auto halves = Split(text, ';');
        const auto values = Split(halves[0], '>');
        if (halves.size() > 2 || values.size() > 2)
            Fail(fmt::format("{}: (read > written; events) is wanted", step.action->name));
        Assign(values[0], Parameters::Kind::In, *step.action, given);
        if (values.size() > 1) Assign(values[1], Parameters::Kind::Out, *step.action, given);
        if (halves.size() > 1) Assign(halves[1], Parameters::Kind::Event, *step.action, given);
        for (size_t i = 0; i < parameters.size(); ++i)
            step.arguments.push_back(ReadArgument(given[i], parameters[i], *step.action));
    }

    /// Says which parameter each part of a list is for.
    void Assign(std::string_view list, Parameters::Kind kind, const Signature& action,
                std::vector<std::string_view>& given) {
        if (list.empty()) return;
        size_t next = 0;
        for (const std::string_view part : Split(list, ',')) {
            const std::string_view label = NameOf(part);
            const std::string_view behind = Trimmed(part.substr(label.size()));
            const bool isNamed = !label.empty() && behind.starts_with('=');
            const auto fits = [&](size_t i) {
                const Parameter& parameter = action.parameters[i];
                if (parameter.kind != kind || !given[i].empty()) return false;
                return isNamed ? parameter.name == label : !parameter.isOwn;
            };
            size_t i = isNamed ? 0 : next;
            while (i < given.size() && !fits(i)) ++i;
            if (i == given.size())
                Fail(fmt::format("{}: {} is one too many, or in the wrong place", action.name, part));
            given[i] = isNamed ? Trimmed(behind.substr(1)) : part;
            if (!isNamed) next = i + 1;
        }
    }

    Argument ReadArgument(std::string_view text, const Parameter& parameter, const Signature& action) const {
        const bool isGiven = !text.empty() && text != "-";
        if (parameter.kind == Parameters::Kind::Event) return {.event = isGiven ? MachineEvent(text) : MachineEvent()};
        if (parameter.kind == Parameters::Kind::Out) {
            if (!isGiven) return {};
            if (NameOf(text) != text) Fail(fmt::format("{}: {} is no variable to write to", action.name, text));
            return {.variable = Typed(text, parameter)};
        }
        if (isGiven) return ReadIn(text, parameter);
        if (!parameter.fallback) Fail(fmt::format("{}: {} is missing", action.name, parameter.name));
        if (parameter.isOwn && machine.FindVariable(*parameter.fallback) < 0)
            Fail(fmt::format("{}: give {}, there is no variable {}", action.name, parameter.name, *parameter.fallback));
        return ReadIn(*parameter.fallback, parameter);
    }

    Argument ReadIn(std::string_view text, const Parameter& parameter) const {
        if (const auto* names = machine._words->Enumeration(parameter.type)) {
            const auto found = std::find(names->begin(), names->end(), text);
            if (found == names->end()) Fail(fmt::format("{} is no {}", text, parameter.type));
            const auto value = parameter.valueOf ? parameter.valueOf(text) : std::nullopt;
            return {.constant = value.value_or(static_cast<int>(found - names->begin()))};
        }
        const bool isName = NameOf(text) == text && text != "true" && text != "false" && text != "self";
        if (isName) return {.variable = Typed(text, parameter)};
        return {.constant = ReadConstant(text, parameter.type)};
    }

    /// The variable, if it has the parameter's type. An int will do where a float is read, and either where a range is.
    int Typed(std::string_view name, const Parameter& parameter) const {
        const int index = IndexOf(name);
        const std::string& type = machine._variables[static_cast<size_t>(index)].type;
        const bool isNumber = type == "int" || type == "float";
        const bool takesNumbers = parameter.type == "float" || parameter.type == "range";
        if (type != parameter.type && !(parameter.kind == Parameters::Kind::In && takesNumbers && isNumber))
            Fail(fmt::format("{} is {}, but {} wants {}", name, type, parameter.name, parameter.type));
        return index;
    }
};

/// Finds what can be read but makes no sense.
struct MachineFile::Checker {
    const MachineFile& machine;
    const std::set<std::string>& told; ///< events that machines send to each other

    void Report(const State& state, std::string_view reason) const {
        ReportContent(ContentError(state.place.file, state.place.line, reason));
    }
    void Report(std::string_view reason) const { ReportContent(ContentError(PathOf(machine._name), 0, reason)); }

    /// Adds the events that a machine's actions send to others: their parameters named "eventName…".
    static void AddTold(const MachineFile& machine, std::set<std::string>& told) {
        for (const State& state : machine._states)
            for (const Step& step : state.steps)
                for (size_t i = 0; step.action && i < step.arguments.size(); ++i)
                    if (step.action->parameters[i].name.starts_with("eventName"))
                        if (const auto* event = std::get_if<std::string>(&step.arguments[i].constant))
                            told.insert(*event);
    }

    void CheckAll() const {
        for (const State& state : machine._states) {
            CheckEvents(state);
            CheckWaysOut(state);
        }
        CheckEverywhere();
        CheckWaysIn();
    }

    /// What a state's actions send: while the machine is in it, or later, when a walk has come to its end.
    struct Sent {
        std::set<std::string, std::less<>> now, late;
        explicit Sent(const State& state) {
            for (const Step& step : state.steps) {
                if (!step.action) continue;
                auto& events = step.action->ends == Signature::Ends::Walks ? late : now;
                for (const Argument& argument : step.arguments)
                    if (argument.event) events.insert(argument.event.Name());
                if (step.action->name == "SendEvent")
                    if (const auto* event = std::get_if<std::string>(&step.arguments[0].constant))
                        events.insert(*event);
            }
        }
        bool Has(const std::string& event) const { return now.contains(event) || late.contains(event); }
    };

    void CheckEvents(const State& state) const {
        const Sent sent(state);
        for (const std::string& event : sent.now)
            if (!machine.Target(state, MachineEvent(event)))
                Report(state, fmt::format("{} sends {}, which leads nowhere", state.name, event));
        for (const Transition& transition : state.transitions) {
            const std::string& event = transition.event.Name();
            if (transition.state < 0)
                Report(state, fmt::format("{} leads to {}, which doesn't exist", state.name, transition.target));
            if (transition.event != finished && !sent.Has(event) && !IsToldFromOutside(event))
                Report(state, fmt::format("{}: nobody sends {}", state.name, event));
        }
    }

    void CheckEverywhere() const {
        for (const Transition& transition : machine._everywhere) {
            const std::string& event = transition.event.Name();
            const auto sends = [&event](const State& state) { return Sent(state).Has(event); };
            if (transition.state < 0) Report(fmt::format("* leads to {}, which doesn't exist", transition.target));
            if (!IsToldFromOutside(event) && std::none_of(machine._states.begin(), machine._states.end(), sends))
                Report(fmt::format("*: nobody sends {}", event));
        }
    }

    bool IsToldFromOutside(const std::string& event) const {
        return told.contains(event) || machine._words->IsSent(event);
    }

    void CheckWaysOut(const State& state) const {
        const auto ends = [&state](Signature::Ends how) {
            return std::any_of(state.steps.begin(), state.steps.end(),
                               [how](const Step& step) { return step.action && step.action->ends == how; });
        };
        const auto isFinish = [](const Transition& transition) { return transition.event == finished; };
        const auto isWait = [](const Step& step) { return step.action && step.action->name == "Wait"; };
        if (state.transitions.empty() && !state.isEnd)
            Report(state, fmt::format("no way out of {}; write | end if that is meant", state.name));
        if (!state.transitions.empty() && state.isEnd)
            Report(state, fmt::format("{} is an end and has ways out", state.name));
        if (!ends(Signature::Ends::Walks)) return;
        if (std::any_of(state.transitions.begin(), state.transitions.end(), isFinish) && !ends(Signature::Ends::Later))
            Report(state, fmt::format("{} is left before the walk has begun", state.name));
        if (std::none_of(state.steps.begin(), state.steps.end(), isWait))
            Report(state, fmt::format("{} walks without a time-out", state.name));
    }

    void CheckWaysIn() const {
        std::set<int> reached;
        std::vector<int> next = {machine.FindState("Start")};
        for (const Transition& transition : machine._everywhere) next.push_back(transition.state);
        while (!next.empty()) {
            const int index = next.back();
            next.pop_back();
            if (index < 0 || !reached.insert(index).second) continue;
            for (const Transition& transition : machine._states[static_cast<size_t>(index)].transitions)
                next.push_back(transition.state);
        }
        for (size_t i = 0; i < machine._states.size(); ++i)
            if (!reached.contains(static_cast<int>(i)))
                Report(machine._states[i], fmt::format("{} is never reached", machine._states[i].name));
    }
};

std::shared_ptr<const MachineFile> MachineFile::Get(const std::string& name) {
    ReadAll();
    const auto found = Known().find(name);
    if (found != Known().end()) return found->second;
    ReportContent(ContentError(PathOf(name), 0, "there is no such machine"));
    return nullptr;
}

std::shared_ptr<const MachineFile> MachineFile::Read(const std::string& name, std::string_view text) {
    return Read(name, ReadLines(name, text));
}

std::shared_ptr<const MachineFile> MachineFile::Read(const std::string& name, const std::vector<Line>& lines) {
    const std::shared_ptr<MachineFile> file(new MachineFile);
    file->_name = name;
    file->_words = Vocabulary::Get();
    Reader(*file).ReadStatements(lines);
    file->FindTargets();
    if (file->FindState("Start") < 0)
        throw ContentError(lines.empty() ? name : lines[0].File(), 0, "there is no state Start");
    return file;
}

void MachineFile::ReadAll() {
    if (std::exchange(allAreRead, true)) return;
    bool allAreGood = true;
    for (const std::string& path : DataFiles("machines", ".txt")) {
        if (path == Vocabulary::path || path.starts_with("machines/shared/")) continue;
        const std::string name = path.substr(9, path.size() - 13);
        auto& known = Known()[name];
        try {
            known = Read(name, ReadDataLines(path));
        } catch (const ContentError& error) {
            ReportContent(error);
            allAreGood = false;
        }
    }
    if (!allAreGood) return; // the sense of one machine may depend on another
    std::set<std::string> told;
    for (const auto& [name, machine] : Known()) Checker::AddTold(*machine, told);
    for (const auto& [name, machine] : Known()) Checker{*machine, told}.CheckAll();
}

void MachineFile::CheckAll() {
    ReadAll();
    for (const auto& [name, machine] : Known())
        for (const State& state : machine ? machine->_states : std::vector<State>())
            for (const Step& step : state.steps) {
                if (!step.action) continue;
                step.action->ReportTrouble();
                CheckText(step);
            }
    for (const auto& [name, action] : Vocabulary::Get()->Actions())
        if (ActionType::Find(name)) action.ReportTrouble();
}

void MachineFile::ForgetAll() {
    Known().clear();
    Vocabulary::Forget();
    allAreRead = false;
}

void MachineFile::FindTargets() {
    for (Transition& transition : _everywhere) transition.state = FindState(transition.target);
    for (State& state : _states)
        for (Transition& transition : state.transitions) transition.state = FindState(transition.target);
}

int MachineFile::FindVariable(std::string_view name) const {
    const auto isMeant = [name](const Variable& variable) { return variable.name == name; };
    const auto found = std::find_if(_variables.begin(), _variables.end(), isMeant);
    return found == _variables.end() ? -1 : static_cast<int>(found - _variables.begin());
}

int MachineFile::FindState(std::string_view name) const {
    const auto isMeant = [name](const State& state) { return state.name == name; };
    const auto found = std::find_if(_states.begin(), _states.end(), isMeant);
    return found == _states.end() ? -1 : static_cast<int>(found - _states.begin());
}

const State* MachineFile::Target(const State& state, MachineEvent event) const {
    for (const auto* transitions : {&state.transitions, &_everywhere})
        for (const Transition& transition : *transitions)
            if (transition.event == event)
                return transition.state < 0 ? nullptr : &_states[static_cast<size_t>(transition.state)];
    return nullptr;
}

} // namespace engine
