#pragma once

#include <optional>
#include <tuple>

#include "engine/inject/container.h"
#include "engine/machine/value.h"
#include "engine/record/enum_names.h"
#include "engine/scene/scene_object.h"

/// What machines can do. Nearly all actions are functions: see call.h. One that is updated in each frame, or has to
/// tidy up when its state is left, is a class that lists its parameters in the order of its line in
/// data/machines/actions.txt:
///
///     /// Keeps a door open.
///     struct HoldDoor final : Action {
///         In<Ref<Door>> door;
///         In<float> seconds;
///         void List(Parameters& p) override { p("door", door)("seconds", seconds); }
///
///         void OnEnter() override { door.Get()->Open(); … }
///         void OnUpdate() override { … }
///         void OnExit() override { … }
///     };
///     const auto holdDoor = ActionType::Of<HoldDoor>("HoldDoor");
///
/// Every machine has actions of its own. They are made when they are first needed, and anew once the machine has been
/// given another text or container.
namespace engine {

class Action;
class Machine;
struct Step;

namespace detail {
float ToFloat(const Value& value);
Range ToRange(const Value& value);
const std::string& ToText(const Value& value);
/// The scene object that is meant, looked for by name if need be.
SceneObject* ToObject(const std::any& object, const Action& action);

template <class T, class... Types>
constexpr size_t IndexIn(const std::variant<Types...>*) {
    size_t index = 0;
    static_cast<void>(((std::is_same_v<T, Types> || (++index, false)) || ...));
    return index;
}
template <class T>
inline constexpr size_t valueIndex = IndexIn<T>(static_cast<const Value*>(nullptr));
template <class T>
inline constexpr bool isValue = valueIndex<T> < std::variant_size_v<Value>;

/// An object as the action wants it: a Ref to a scene object or to a component of it, a list of these, or what
/// somebody stored there.
template <class T>
struct ToThing {
    static T From(const Value& value, const Action&) {
        const T* stored = std::any_cast<T>(&std::get<std::any>(value));
        return stored ? *stored : T();
    }
};
template <class T>
struct ToThing<Ref<T>> {
    static Ref<T> From(const Value& value, const Action& action) {
        const auto& object = std::get<std::any>(value);
        if (const auto* stored = std::any_cast<Ref<T>>(&object)) return *stored;
        SceneObject* found = ToObject(object, action);
        if constexpr (std::is_same_v<T, SceneObject>)
            return found;
        else
            return found ? found->Get<T>() : nullptr;
    }
};
template <class T>
struct ToThing<std::vector<Ref<T>>> {
    static std::vector<Ref<T>> From(const Value& value, const Action& action) {
        std::vector<Ref<T>> found;
        for (const std::string& name : std::get<std::vector<std::string>>(value))
            found.push_back(ToThing<Ref<T>>::From(std::any(name), action));
        return found;
    }
};
} // namespace detail

/// A parameter that the action reads: a constant, or a variable as it is at that moment.
template <class T>
class In {
public:
    decltype(auto) Get() const {
        if constexpr (std::is_enum_v<T>)
            return static_cast<T>(std::get<int>(*_from));
        else if constexpr (std::is_same_v<T, float>)
            return detail::ToFloat(*_from);
        else if constexpr (std::is_same_v<T, Range>)
            return detail::ToRange(*_from);
        else if constexpr (std::is_same_v<T, std::string>)
            return detail::ToText(*_from);
        else if constexpr (detail::isValue<T>)
            return std::get<T>(*_from);
        else
            return detail::ToThing<T>::From(*_from, *_action);
    }
    operator T() const { return Get(); }

private:
    friend class Parameters;
    const Value* _from = nullptr;
    const Action* _action = nullptr;
};

/// A parameter that the action writes: a variable, or nothing if the machine doesn't want to know.
template <class T>
class Out {
public:
    void operator=(const T& value) {
        if (!_to) return;
        if constexpr (detail::isValue<T>)
            *_to = value;
        else
            *_to = std::any(value);
    }

private:
    friend class Parameters;
    Value* _to = nullptr;
};

/// Takes an action's list of parameters: to hold it against actions.txt, or to bind it to what a machine's text gives.
class Parameters {
public:
    enum class Kind { In, Out, Event };
    struct Declared {
        Kind kind;
        std::string_view type; ///< as the texts name it
        std::string_view name;
        std::optional<int> (*valueOf)(std::string_view name); ///< of an enumeration
    };

    explicit Parameters(std::vector<Declared>& declared) : _declared(&declared) {}
    Parameters(const Action& action, const std::vector<Argument>& arguments, std::vector<Value>& variables)
        : _action(&action), _argument(arguments.data()), _end(_argument + arguments.size()), _variables(&variables) {}

    /// Without a name: whatever the text calls it.
    template <class T>
    Parameters& operator()(T& parameter) {
        return (*this)("", parameter);
    }
    template <class... T>
    Parameters& operator()(std::tuple<T...>& parameters) {
        std::apply([this](auto&... parameter) { ((*this)(parameter), ...); }, parameters);
        return *this;
    }
    template <class T>
    Parameters& operator()(const char* name, In<T>& in) {
        if (const Argument* given = Next(Kind::In, TypeWord<T>(), name, ValueOf<T>())) {
            in._from = given->variable < 0 ? &given->constant : &(*_variables)[static_cast<size_t>(given->variable)];
            in._action = _action;
        }
        return *this;
    }
    template <class T>
    Parameters& operator()(const char* name, Out<T>& out) {
        const Argument* given = Next(Kind::Out, TypeWord<T>(), name, nullptr);
        if (given && given->variable >= 0) out._to = &(*_variables)[static_cast<size_t>(given->variable)];
        return *this;
    }
    Parameters& operator()(const char* name, MachineEvent& event) {
        if (const Argument* given = Next(Kind::Event, "event", name, nullptr)) event = given->event;
        return *this;
    }

private:
    const Argument* Next(Kind kind, std::string_view type, const char* name,
                         std::optional<int> (*valueOf)(std::string_view)) {
        if (!_declared) return _argument == _end ? nullptr : _argument++;
        _declared->push_back({kind, type, name, valueOf});
        return nullptr;
    }

    template <class T>
    static constexpr std::string_view TypeWord() {
        constexpr std::string_view words[] = {"int",      "float",  "bool",    "string", "point",
                                              "rotation", "object", "strings", "range"};
        if constexpr (std::is_enum_v<T>)
            return TypeName<T>().substr(TypeName<T>().rfind(':') + 1);
        else if constexpr (detail::isValue<T>)
            return words[detail::valueIndex<T>];
        else
            return TypeName<T>().starts_with("std::vector") ? "objects" : "object";
    }
    template <class T>
    static constexpr std::optional<int> (*ValueOf())(std::string_view) {
        if constexpr (std::is_enum_v<T>)
            return [](std::string_view name) -> std::optional<int> {
                const auto value = EnumValue<T>(name);
                return value ? std::optional(static_cast<int>(*value)) : std::nullopt;
            };
        else
            return nullptr;
    }

    std::vector<Declared>* _declared = nullptr;
    const Action* _action = nullptr;
    const Argument* _argument = nullptr;
    const Argument* _end = nullptr;
    std::vector<Value>* _variables = nullptr;
};

/// One stay of a machine in a state. A callback that may come after the state was left carries it.
class Visit {
public:
    /// Finishes the action, if its state hasn't been left since.
    void Finish() const;
    /// Sends to the machine, whatever its state is by now; but nothing to its next owner.
    void Send(MachineEvent event) const;

private:
    friend class Action;
    Visit(Action& action, uint32_t number);
    Ref<Action> _action;
    uint32_t _number;
};

/// One thing that a machine does in a state. An error thrown by it is logged, and finishes it.
class Action : public Object {
public:
    virtual void List(Parameters&) {}

    /// When the machine comes to it. One that actions.txt declares as `now` or `walks` has finished when this returns;
    /// the others say so by Finish.
    virtual void OnEnter() {}
    /// At each of the machine's updates until it has finished.
    virtual void OnUpdate();
    /// When the state is left or the machine is switched off, also after it has finished.
    virtual void OnExit() {}

    /// The machine it belongs to.
    Machine& Owner() const { return *_machine; }
    /// Where its text stands, and its name: for the log.
    const std::string& Title() const;
    void Finish() { ThisVisit().Finish(); }
    /// Takes effect when the running entry, update or exit has returned; at once if none is running.
    void Send(MachineEvent event) { ThisVisit().Send(event); }
    Visit ThisVisit();

protected:
    /// No updates before this moment on the machine's clock: waiting costs nothing. An action that is answered while it
    /// sleeps may say another moment.
    void SleepUntil(double time);

private:
    friend class Machine;
    friend class Visit;
    friend SceneObject* detail::ToObject(const std::any&, const Action&);

    Machine* _machine = nullptr;
    const Step* _step = nullptr;
    double _wake = 0;
    uint32_t _visit = 0;
    bool _finished = false;
    bool _isOutdated = false; // it has its services from another container
};

/// Makes an action known to machines by its name.
class ActionType {
public:
    template <class T>
    static const ActionType& Of(const char* name) {
        Container::AddProbe(name, []() -> Owned<Object> { return MakeOwned<T>(); });
        return Add(name, []() -> Owned<Action> { return MakeOwned<T>(); });
    }
    /// Null if there is none of that name.
    static const ActionType* Find(std::string_view name);

    const char* name;
    Owned<Action> (*make)();

private:
    static const ActionType& Add(const char* name, Owned<Action> (*make)());
};

} // namespace engine
