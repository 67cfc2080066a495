#pragma once

#include <coroutine>
#include <cstdint>
#include <exception>
#include <optional>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/clock.h"
#include "engine/base/object.h"

/// Flows are functions that can wait:
///
///     Flow<> Door::OpenForAWhile() {
///         SetOpen(true);
///         co_await Seconds(2);
///         SetOpen(false);
///     }
///
/// A flow runs inside the call up to its first real wait; then it goes on in the flows step of a later frame. It
/// belongs to its first argument (`this` in a member function) if that is or refers to an Object, and ends with it. It
/// takes texts and records by value, since it outlives the call, and is never started by a lambda that captures.
namespace engine {

/// Thrown into a flow that waits for one that was stopped. Ends the waiting flow quietly.
struct FlowStopped {};

namespace detail {

/// What is known of every flow, whatever it returns.
class FlowState {
public:
    FlowState();
    FlowState(const FlowState&) = delete;
    virtual ~FlowState() = default;

    void SetOwner(const Object& object) {
        owner = &object;
        ownerLife = LifeRef(&object);
    }
    void Stop();
    void StopIfOrphaned();
    void Finish();
    void Fail() noexcept;
    /// Logs an error that nobody has got, and that no flow is waiting to get.
    void LogUnheardError();
    void Free();
    /// This flow goes on when the other one is over. `isPart`: it was started only for that, and is stopped with this.
    void Await(FlowState& other, bool isPart);

    bool IsOver() const { return done || stopped; }

    std::coroutine_handle<> frame;
    const Object* owner = nullptr;
    LifeRef ownerLife;
    std::exception_ptr error;
    bool errorIsKnown = false;    // a flow that waited has got it, or the log
    FlowState** handle = nullptr; // the pointer in its handle, if somebody has one; set to null when this is freed
    FlowState* awaited = nullptr; // whose result this flow is waiting for or about to take
    bool awaitsPart = false;
    FlowState* firstAwaiter = nullptr; // the flows that wait for this one …
    FlowState* nextAwaiter = nullptr;  // … are linked through here
    bool needed = false;               // while flows are freed: a living flow will read the result
    bool done = false;
    bool stopped = false;

private:
    void WakeAwaiters();
};

template <class F>
constexpr bool IsCapturingLambda() {
    return TypeName<F>().find("(lambda") != std::string_view::npos && !std::is_empty_v<F>;
}

template <class T>
class Promise;

} // namespace detail

/// What a flow waits for. It lives in the waiting flow.
class Wait {
public:
    virtual ~Wait() = default;
    /// Asked once a frame, in the order in which the flows began to wait.
    virtual bool IsOver() = 0;

    bool await_ready() { return !_flow->stopped && _when == When::Now && IsOver(); }
    void await_suspend(std::coroutine_handle<>);
    void await_resume() {
        if (_error) std::rethrow_exception(_error);
    }

protected:
    /// When it is asked for the first time.
    enum class When { Now, NextFrame, EndOfFrame };
    explicit Wait(When when = When::NextFrame) : _when(when) {}

private:
    friend class Flows;
    template <class T>
    friend class detail::Promise;

    When _when;
    detail::FlowState* _flow = nullptr;
    uint64_t _since = 0;
    std::exception_ptr _error;
};

/// The handle of a flow. Letting go of it lets the flow run on. An error that ends a flow reaches those who await it;
/// if nobody does by the end of the frame, it is logged. An empty handle counts as a flow that was stopped: awaiting it
/// ends the waiting flow quietly.
template <class T = void>
class [[nodiscard]] Flow {
public:
    using promise_type = detail::Promise<T>;

    Flow() = default;
    explicit Flow(promise_type* promise) : _flow(promise) { Hold(); }
    Flow(Flow&& other) noexcept : _flow(std::exchange(other._flow, nullptr)) { Hold(); }
    Flow& operator=(Flow other) noexcept {
        std::swap(_flow, other._flow);
        Hold();
        other.Hold();
        return *this;
    }
    ~Flow() {
        if (_flow) _flow->handle = nullptr;
    }

    /// Started, and neither ended nor stopped.
    bool IsRunning() const { return _flow && !_flow->IsOver(); }
    /// Ends it at its next wait, or now if it is waiting. A flow may stop itself.
    void Stop() {
        if (_flow) _flow->Stop();
    }
    /// Lets it run on by itself.
    void Detach() { *this = Flow(); }

private:
    template <class U>
    friend class detail::Promise;
    void Hold() {
        if (_flow) _flow->handle = &_flow;
    }
    detail::FlowState* _flow = nullptr;
};

/// Runs the waiting flows. The frame loop calls it.
class Flows {
public:
    static Flows& The();

    /// The flows step: goes on with every flow whose wait, begun in an earlier frame, is over.
    void Resume();
    /// The end of the frame: goes on with those that wait for it.
    void ResumeFrameEnd();
    /// Frees flows that ended, were stopped, or lost their owner. FreeDestroyed calls it.
    void Free();

    /// Stops every flow that belongs to this object.
    void StopAllOf(const Object& owner);
    void StopAll();
    size_t Count() const { return _all.size(); }

private:
    friend class detail::FlowState;
    friend class Wait;

    void ResumeDue(std::vector<Wait*>& waits, bool evenThisFrame);
    void ResumeReady();
    void MarkNeeded();

    std::vector<detail::FlowState*> _all;
    std::vector<Wait*> _waits;
    std::vector<Wait*> _frameEndWaits;
    std::vector<detail::FlowState*> _ready; // the flow they waited for is over
};

inline void StopAllOf(const Object& owner) {
    Flows::The().StopAllOf(owner);
}

/// The next frame's flows step.
class NextFrame : public Wait {
    bool IsOver() override { return true; }
};

/// The end of this frame: all has moved, and nothing is drawn yet.
class EndOfFrame : public Wait {
public:
    EndOfFrame() : Wait(When::EndOfFrame) {}

private:
    bool IsOver() override { return true; }
};

/// So many seconds, but at least until the next frame. They pass while the game stands still, too.
class Seconds : public Wait {
public:
    explicit Seconds(double seconds) : _due(Clock::The().Now() + seconds) {}

private:
    bool IsOver() override { return Clock::The().Now() >= _due; }
    double _due;
};

/// Until a condition holds: asked at once, and then in every frame.
template <class Condition>
class Until : public Wait {
public:
    explicit Until(Condition condition) : Wait(When::Now), _condition(std::move(condition)) {}

private:
    bool IsOver() override { return _condition(); }
    Condition _condition;
};

// How it is done.

namespace detail {

template <class T>
class PromiseResult : public FlowState {
public:
    void return_value(T value) { _value = std::move(value); }
    T Take() { return std::move(*_value); }
    const T& Result() const { return *_value; }

private:
    std::optional<T> _value;
};

template <>
class PromiseResult<void> : public FlowState {
public:
    void return_void() {}
    void Take() {}
    void Result() const {}
};

template <class T>
class Promise : public PromiseResult<T> {
public:
    Promise() = default;
    template <class First, class... Rest>
    explicit Promise(First& first, Rest&...) {
        using Type = std::remove_const_t<First>;
        static_assert(!IsCapturingLambda<Type>(), "captures die with the lambda, before the flow ends");
        if constexpr (std::is_base_of_v<Object, Type>) {
            this->SetOwner(first);
        } else if constexpr (requires { first->IsAlive(); }) {
            if (first) this->SetOwner(*first);
        }
    }

    Flow<T> get_return_object() {
        this->frame = std::coroutine_handle<Promise>::from_promise(*this);
        return Flow<T>(this);
    }
    std::suspend_never initial_suspend() noexcept { return {}; }
    auto final_suspend() noexcept {
        struct Last {
            bool await_ready() noexcept { return false; }
            void await_suspend(std::coroutine_handle<Promise> flow) noexcept { flow.promise().Finish(); }
            void await_resume() noexcept {}
        };
        return Last();
    }
    void unhandled_exception() { this->Fail(); }

    template <class W>
        requires std::is_base_of_v<Wait, W>
    W&& await_transform(W&& wait) {
        wait._flow = this;
        return std::forward<W>(wait);
    }

    /// A flow started only to be awaited is a part of this one and is stopped with it.
    template <class U>
    auto await_transform(Flow<U>&& flow) {
        return FlowWait<U, Flow<U>>{*this, std::move(flow)};
    }
    template <class U>
    auto await_transform(Flow<U>& flow) {
        return FlowWait<U, Flow<U>&>{*this, flow};
    }
    /// Whatever else can be waited for says so by a function AsWait.
    template <class W>
        requires requires(W&& thing) { AsWait(std::forward<W>(thing)); }
    auto await_transform(W&& thing) {
        auto wait = AsWait(std::forward<W>(thing));
        wait._flow = this;
        return wait;
    }

private:
    template <class U, class Held>
    struct FlowWait {
        FlowState& waiting;
        Held flow;
        Promise<U>* promise = static_cast<Promise<U>*>(flow._flow);

        bool await_ready() { return !waiting.stopped && (!promise || promise->IsOver()); }
        void await_suspend(std::coroutine_handle<>) {
            if (promise) waiting.Await(*promise, !std::is_reference_v<Held>);
        }
        U await_resume() {
            waiting.awaited = nullptr;
            if (!promise || promise->stopped) throw FlowStopped();
            if (promise->error) {
                promise->errorIsKnown = true;
                std::rethrow_exception(promise->error);
            }
            if constexpr (std::is_reference_v<Held>)
                return promise->Result(); // others may want it, too
            else
                return promise->Take();
        }
    };
};

} // namespace detail

} // namespace engine
