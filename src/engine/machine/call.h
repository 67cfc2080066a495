#pragma once

#include <functional>
#include <tuple>

#include "engine/base/log.h"
#include "engine/machine/action.h"
#include "engine/machine/by_id.h"
#include "engine/tween/tween.h"

/// An action is a function, a row beside it, and its line in data/machines/actions.txt:
///
///     /// The cabinet with most files in zones of these types; null if there is none.
///     const Zone* FindFullestCabinet(Worker&, Zones& zones, const std::vector<std::string>& types) { … }
///
///     &ActionType::Of<Call<FindFullestCabinet>>("FindFullestCabinet"),
///
///     FindFullestCabinet  now  in int workerId, in strings types, out string zoneId, event found, event notFound
///
/// The types say what there is, actions.txt what it is called: first what is read, then what is written, then events,
/// each in the function's order.
///
///     It takes                             and gets
///     int, const std::string&, an enum …   what the machine's text gives
///     Ref<Label>                           a scene object, or a component of one
///     Worker&, Worker*                     somebody by id (see ById)
///     Zones&, Zones*                       a service
///     std::function<void()>                what sends an event
///     Visit                                what finishes the action later
///
///     It returns                           and the machine gets
///     T, std::tuple<T, U>                  a result, or several
///     bool                                 the first of two events, or the second
///     std::optional<T>, Worker*            a result and the first event, or only the second
///     Flow<>, Tween                        the end of the action, when that is over
///
/// By reference it takes whom it can't do without: if they are missing, it isn't called and the action finishes. By
/// pointer it takes who may be missing, also a service. Of an answer the machine gets only what actions.txt names.
///
/// A member function takes its object first, and `Call<&Worker::hands, &Hands::Wash>` the object whose part has the
/// function. A plain struct belongs to the action: what it remembers lasts from one entry to the next.
///
/// What is updated in each frame or has to tidy up when its state is left is a class: see action.h.
namespace engine {

template <auto... function>
class Call;

// How it is done.

namespace detail {

template <class T>
concept HasId = requires { sizeof(ById<std::remove_const_t<T>>); };
template <class T>
concept IsService = !HasId<T> && std::is_polymorphic_v<T>;
template <class T>
concept IsOwn = !HasId<T> && !IsService<T> && !std::is_const_v<T>;

// What the action keeps for each thing that the function takes: it lists what the machine's text gives, and gets the
// thing for a call. What is taken by reference it gets as a pointer.

/// A value.
template <class T>
struct Given {
    void List(Parameters& p) { p(value); }
    decltype(auto) Get(Action&) const { return value.Get(); }
    In<std::remove_cvref_t<T>> value;
};
template <>
struct Given<std::string_view> : Given<std::string> {};

/// Empty if the machine doesn't want to know.
template <>
struct Given<std::function<void()>> {
    void List(Parameters& p) { p(event); }
    std::function<void()> Get(Action& action) const {
        if (!event) return {};
        return [visit = action.ThisVisit(), event = event] { visit.Send(event); };
    }
    MachineEvent event;
};
template <>
struct Given<const std::function<void()>&> : Given<std::function<void()>> {};

template <class T>
struct GivenById {
    template <class... Parts>
    static std::tuple<In<std::remove_cvref_t<Parts>>...> PartsOf(T* (ById<T>::*find)(Parts...) const);

    void List(Parameters& p) { p(id); }
    T* Get(Action&) const {
        return std::apply([this](const auto&... part) { return all.Find(part.Get()...); }, id);
    }
    ById<T> all;
    decltype(PartsOf(&ById<T>::Find)) id;
};
template <HasId T>
struct Given<T*> : GivenById<std::remove_const_t<T>> {};
template <HasId T>
struct Given<T&> : GivenById<std::remove_const_t<T>> {
    T* Get(Action& action) const {
        using Known = ById<std::remove_const_t<T>>;
        T* found = GivenById<std::remove_const_t<T>>::Get(action);
        if constexpr (requires { Known::missing; }) {
            const auto tell = [&](const auto&... part) { log::Error(Known::missing, part.Get()..., action.Title()); };
            if (!found) std::apply(tell, this->id);
        }
        return found;
    }
};

struct NotInTheText {
    void List(Parameters&) {}
};
template <>
struct Given<Visit> : NotInTheText {
    Visit Get(Action& action) const { return action.ThisVisit(); }
};
template <IsService T>
struct Given<T*> : NotInTheText {
    T* Get(Action&) const { return _service.Get(); }
    MaybeInjected<std::remove_const_t<T>> _service;
};
template <IsService T>
struct Given<T&> : NotInTheText {
    T* Get(Action&) const { return &*_service; }
    Injected<std::remove_const_t<T>> _service;
};
template <IsOwn T>
struct Given<T&> : NotInTheText {
    static_assert(std::is_aggregate_v<T>, "it is neither a service nor known by an id, see ById");
    T* Get(Action&) { return &own; }
    T own;
};

// What the action does with the function's answer.

template <class T>
struct Answer {
    void List(Parameters& p) { p(result); }
    void Give(Action&, const std::remove_cvref_t<T>& value) { result = value; }
    Out<std::remove_cvref_t<T>> result;
};
template <class... T>
struct Answer<std::tuple<T...>> {
    void List(Parameters& p) { p(results); }
    void Give(Action&, const std::tuple<T...>& values) { results = values; }
    std::tuple<Out<std::remove_cvref_t<T>>...> results;
};
template <>
struct Answer<void> : NotInTheText {};

template <>
struct Answer<bool> {
    void List(Parameters& p) { p(yes)(no); }
    void Give(Action& action, bool isSo) const { action.Send(isSo ? yes : no); }
    MachineEvent yes, no;
};
/// What may be missing, and whether it isn't.
template <class T>
struct Found {
    void List(Parameters& p) {
        found.List(p);
        isFound.List(p);
    }
    Answer<T> found;
    Answer<bool> isFound;
};
template <class T>
struct Answer<std::optional<T>> : Found<T> {
    void Give(Action& action, const std::optional<T>& value) {
        if (value) this->found.Give(action, *value);
        this->isFound.Give(action, value.has_value());
    }
};
template <HasId T>
struct Answer<T*> : Found<decltype(ById<std::remove_const_t<T>>::IdOf(std::declval<T&>()))> {
    void Give(Action& action, T* one) {
        if (one) this->found.Give(action, ById<std::remove_const_t<T>>::IdOf(*one));
        this->isFound.Give(action, one != nullptr);
    }
};

void FinishAfter(Action& action, Flow<> flow);
void FinishAfter(Action& action, Tween tween);
template <class T>
struct Later : NotInTheText {
    void Give(Action& action, T over) const { FinishAfter(action, std::move(over)); }
};
template <>
struct Answer<Flow<>> : Later<Flow<>> {};
template <>
struct Answer<Tween> : Later<Tween> {};
template <>
struct Answer<Sequence> : Later<Tween> {};

// The function with all that.

template <class Result, class... Taken>
struct Called {
    void List(Parameters& p) {
        std::apply([&p](auto&... one) { (one.List(p), ...); }, given);
        answer.List(p);
    }
    template <class F>
    void Run(Action& action, F function) {
        std::apply([&](auto&... one) { RunWith(action, function, one.Get(action)...); }, given);
    }
    template <class F, class... Got>
    void RunWith(Action& action, F function, Got&&... got) {
        if ((IsMissing<Taken>(got) || ...)) return action.Finish();
        if constexpr (std::is_void_v<Result>)
            std::invoke(function, Pass<Taken>(std::forward<Got>(got))...);
        else
            answer.Give(action, std::invoke(function, Pass<Taken>(std::forward<Got>(got))...));
    }

    template <class T, class Got>
    static constexpr bool isPointedAt = std::conjunction_v<std::is_reference<T>, std::is_pointer<std::decay_t<Got>>>;
    template <class T, class Got>
    static bool IsMissing(const Got& got) {
        if constexpr (isPointedAt<T, Got>) return !got;
        return false;
    }
    template <class T, class Got>
    static decltype(auto) Pass(Got&& got) {
        if constexpr (isPointedAt<T, Got>)
            return *got;
        else
            return std::forward<Got>(got);
    }

    template <class T>
    static constexpr bool mayBeGone = HasId<std::remove_reference_t<T>> || std::is_same_v<T, const std::string&>;
    static_assert(!std::is_same_v<Result, Flow<>> || !(mayBeGone<Taken> || ...),
                  "a flow outlives the call: it takes texts by value, and nobody by id");

    std::tuple<Given<Taken>...> given;
    Answer<Result> answer;
};

template <class Result, class... Taken>
Called<Result, Taken...> CalledBy(Result (*function)(Taken...));
template <class Result, class C, class... Taken>
Called<Result, C&, Taken...> CalledBy(Result (C::*function)(Taken...));
template <class Result, class C, class... Taken>
Called<Result, C&, Taken...> CalledBy(Result (C::*function)(Taken...) const);
template <class C>
Called<bool, C&> CalledBy(bool C::* member);
template <class C, class Part, class Result, class... Taken>
Called<Result, C&, Taken...> CalledBy(Part C::* part, Result (Part::*function)(Taken...));
template <class C, class Part, class Result, class... Taken>
Called<Result, C&, Taken...> CalledBy(Part C::* part, Result (Part::*function)(Taken...) const);

/// The function itself or, if a part is given, one that calls it for that part of an object.
template <auto function>
constexpr auto Function() {
    return function;
}
template <auto part, auto function>
constexpr auto Function() {
    return [](auto& whole, auto&&... taken) {
        return std::invoke(function, whole.*part, std::forward<decltype(taken)>(taken)...);
    };
}

} // namespace detail

template <auto... function>
class Call final : public Action {
    void List(Parameters& p) override { _called.List(p); }
    void OnEnter() override { _called.Run(*this, detail::Function<function...>()); }

    decltype(detail::CalledBy(function...)) _called;
};

} // namespace engine
