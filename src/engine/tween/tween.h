#pragma once

#include <cmath>
#include <functional>
#include <glm/common.hpp>
#include <glm/gtc/quaternion.hpp>
#include <memory>
#include <string>
#include <type_traits>
#include <vector>

#include "engine/flow/flow.h"

/// Values that change over time:
///
///     Animate(*this, &Door::Angle, &Door::SetAngle, 90.0f, 0.5f).SetEase(Ease::OutBack);
///
///     Sequence show;
///     show.Append(Fade(group, 1, 0.2f)).Join(Rise(panel)).AppendInterval(1).AppendCallback([] { … });
///
/// A tween plays by itself and first moves in the next frame's tween step, in the order in which tweens were made. It
/// reads its start value when it first runs; its end value is fixed from the start. It dies quietly with its target. It
/// plays on while the game stands still.
namespace engine {

enum class Ease {
    Linear,
    OutQuad,
    InCubic,
    OutCubic,
    InOutSine,
    InExpo,
    OutExpo,
    InBack,
    OutBack,
    OutBounce,
    Flash, ///< there in the first half, back in the second
};

/// Where an ease has got to at a share of the time, 0 to 1. The overshoot counts for the Back ones.
float Eased(Ease ease, float share, float overshoot = 1.70158f);

namespace detail {
class TweenState;
}

/// The handle of a tween or a sequence. Copies mean the same one; it plays on when all are gone.
class Tween {
public:
    Tween() = default;
    explicit Tween(std::shared_ptr<detail::TweenState> state) : _state(std::move(state)) {}

    /// Has no effect on a sequence.
    Tween& SetEase(Ease ease, float overshoot = 1.70158f);
    /// Plays again and again.
    Tween& SetEndless();
    /// A name for all tweens of a kind, to end them together.
    Tween& SetId(std::string id);
    /// Called when it has reached its end, after those that were added before.
    Tween& OnComplete(std::function<void()> callback);

    /// Neither at its end nor killed.
    bool IsActive() const;
    /// Jumps to the end, also of what is endless, and runs all callbacks that remain.
    void Complete();
    /// Stops where it is; no callback runs any more.
    void Kill();

protected:
    friend class Sequence;
    friend class Tweens;
    std::shared_ptr<detail::TweenState> _state;
};

/// Tweens and callbacks on one line of time. What is due in one update runs in the order in which it was put in, also
/// in a sequence of no length. A tween that is put in no longer plays by itself. An empty sequence ends in its first
/// frame, and what is added after the end never happens.
class Sequence : public Tween {
public:
    Sequence();
    /// Dies quietly with its owner, so that its callbacks may use that.
    explicit Sequence(const Object& owner);

    Sequence& Append(const Tween& tween);
    /// Begins together with the last one appended.
    Sequence& Join(const Tween& tween);
    Sequence& Insert(double at, const Tween& tween);
    Sequence& AppendInterval(float seconds);
    Sequence& AppendCallback(std::function<void()> callback);
    Sequence& InsertCallback(double at, std::function<void()> callback);

private:
    double _lastBegin = 0;
};

/// Everything that plays. The frame loop calls Step.
class Tweens {
public:
    static Tweens& The();

    void Step();
    void Play(std::shared_ptr<detail::TweenState> state);
    /// All that change this object, or carry this id. What a sequence plays ends only with that.
    void Complete(const Object& target);
    void Kill(const Object& target);
    void Kill(std::string_view id);
    void KillAll();
    size_t Count() const { return _playing.size(); }

private:
    template <class Condition, class Action>
    void ForEach(Condition condition, Action action);

    std::vector<std::shared_ptr<detail::TweenState>> _playing;
};

/// Waiting for a tween: `co_await tween;`
inline auto AsWait(Tween tween) {
    auto isOver = [tween = std::move(tween)] { return !tween.IsActive(); };
    return Until<decltype(isOver)>(std::move(isOver));
}

// How it is done.

namespace detail {

class TweenState {
public:
    virtual ~TweenState() = default;

    virtual void Begin() {}
    /// Shows the state after so many seconds of one round.
    virtual void Apply(double time) = 0;
    virtual void Rewind() {}
    virtual bool IsGone() const { return target.IsSet() && !target.IsAlive(); }

    /// To a place on its own line of time. Tells whether it is over.
    bool MoveTo(double time);
    void RunToEnd();
    double Length() const { return isEndless ? HUGE_VAL : duration; }

    LifeRef target;
    const Object* object = nullptr;
    std::string id;
    double duration = 0; ///< exact, unlike a sum of floats: else a sequence in another one might never reach its end
    bool isEndless = false;
    Ease ease = Ease::OutQuad;
    float overshoot = 1.70158f;
    std::vector<std::function<void()>> onComplete;

    double elapsed = 0;
    uint64_t madeIn = 0; // frame
    double roundBegan = 0;
    bool begun = false;
    bool isOver = false;
    bool isOwned = false; // by a sequence
};

template <class T>
T Between(const T& from, const T& to, float share) {
    if constexpr (std::is_integral_v<T>) {
        return static_cast<T>(
            std::llround(static_cast<double>(from) + (static_cast<double>(to) - static_cast<double>(from)) * share));
    } else if constexpr (std::is_same_v<T, glm::quat>) {
        return glm::slerp(from, to, share); // mixed like other numbers, it would squash what it turns
    } else {
        return static_cast<T>(from + (to - from) * share);
    }
}

template <class T, class Get, class Set>
class ValueTween final : public TweenState {
public:
    ValueTween(Get get, Set set, T end) : _get(std::move(get)), _set(std::move(set)), _start(end), _end(end) {}
    void Begin() override { _start = _get(); }
    void Apply(double time) override {
        const float share = duration > 0 ? static_cast<float>(time / duration) : 1.0f;
        // The end is set exactly, not computed; only Flash doesn't end there.
        _set(share >= 1 && ease != Ease::Flash ? _end : Between(_start, _end, Eased(ease, share, overshoot)));
    }

private:
    Get _get;
    Set _set;
    T _start, _end;
};

} // namespace detail

/// Changes what `get` and `set` speak of to `end`. It lives as long as the target.
template <class T, class Get, class Set>
    requires std::is_invocable_v<Get>
Tween Animate(const Object& target, Get get, Set set, T end, float seconds) {
    auto state = std::make_shared<detail::ValueTween<T, Get, Set>>(std::move(get), std::move(set), end);
    state->target = LifeRef(&target);
    state->object = &target;
    state->duration = seconds;
    Tweens::The().Play(state);
    return Tween(std::move(state));
}

/// The same with a pair of methods of the target.
template <class C, class Value, class B, class Argument, class End>
Tween Animate(C& target, Value (B::*get)() const, void (B::*set)(Argument), End end, float seconds) {
    using T = std::remove_cvref_t<Value>;
    C* object = &target;
    return Animate(
        target, [object, get] { return (object->*get)(); }, [object, set](const T& value) { (object->*set)(value); },
        T(end), seconds);
}

} // namespace engine
