#include "engine/tween/tween.h"

#include <algorithm>
#include <numbers>
#include <utility>

#include "engine/base/log.h"

namespace engine {
namespace {

float Bounce(float t) {
    constexpr struct {
        float until, middle, floor;
    } hops[] = {{1, 0, 0}, {2, 1.5f, 0.75f}, {2.5f, 2.25f, 0.9375f}, {2.75f, 2.625f, 0.984375f}};
    for (const auto& hop : hops) {
        const float u = t - hop.middle / 2.75f;
        if (t * 2.75f <= hop.until) return 7.5625f * u * u + hop.floor;
    }
    return 1;
}

void Call(const std::function<void()>& callback) {
    if (callback) Guarded("tween", callback);
}

} // namespace

float Eased(Ease ease, float t, float s) {
    const float u = t - 1;
    switch (ease) {
        case Ease::Linear:
            return t;
        case Ease::OutQuad:
            return 1 - u * u;
        case Ease::InCubic:
            return t * t * t;
        case Ease::OutCubic:
            return 1 + u * u * u;
        case Ease::InOutSine:
            return (1 - std::cos(t * std::numbers::pi_v<float>)) / 2;
        case Ease::InExpo:
            return t <= 0 ? 0 : std::exp2(10 * u);
        case Ease::OutExpo:
            return t >= 1 ? 1 : 1 - std::exp2(-10 * t);
        case Ease::InBack:
            return t * t * ((s + 1) * t - s);
        case Ease::OutBack:
            return 1 + u * u * ((s + 1) * u + s);
        case Ease::OutBounce:
            return Bounce(t);
        case Ease::Flash:
            return t < 0.5f ? t * 2 : 2 - t * 2;
    }
    return t;
}

namespace detail {

/// The line of time of a sequence.
class SequenceState final : public TweenState {
public:
    struct Item {
        double at;
        std::shared_ptr<TweenState> tween; // or, where there is none, the callback
        std::function<void()> callback;
        bool done = false;
    };
    std::vector<Item> items;

    void Apply(double time) override {
        for (size_t i = 0; i < items.size() && !isOver; ++i) {
            if (items[i].done || items[i].at > time) continue;
            if (const auto tween = items[i].tween) {
                if (time >= duration) tween->RunToEnd(); // what remains of it may be lost in rounding, or have no end
                items[i].done = tween->MoveTo(time - items[i].at);
            } else {
                items[i].done = true;
                Call(std::function(items[i].callback));
            }
        }
    }
    void Rewind() override {
        for (Item& item : items) {
            item.done = false;
            if (!item.tween) continue;
            item.tween->isOver = false;
            item.tween->roundBegan = 0;
            item.tween->Rewind();
        }
    }
};

bool TweenState::MoveTo(double time) {
    if (isOver) return true;
    if (IsGone()) return isOver = true;
    elapsed = time;
    if (!std::exchange(begun, true)) Guarded("tween", [this] { Begin(); });
    const bool atEnd = time >= Length();
    const bool hasRounds = isEndless && duration > 0 && std::isfinite(duration);
    const double began = hasRounds ? std::floor(time / duration) * duration : 0;
    if (began > roundBegan) { // what was left of the last round still happens
        Guarded("tween", [this] { Apply(duration); });
        if (isOver) return true;
        Rewind();
        roundBegan = began;
    }
    if (!Guarded("tween", [&] { Apply(atEnd ? duration : time - began); })) isOver = true;
    if (isOver || !atEnd) return isOver;
    isOver = true;
    const auto callbacks = isOwned ? onComplete : std::move(onComplete); // a sequence may play it again
    for (const auto& callback : callbacks) Call(callback);
    return true;
}

void TweenState::RunToEnd() {
    isEndless = false;
    MoveTo(Length());
}

} // namespace detail

Tween& Tween::SetEase(Ease ease, float overshoot) {
    _state->ease = ease;
    _state->overshoot = overshoot;
    return *this;
}
Tween& Tween::SetEndless() {
    _state->isEndless = true;
    return *this;
}
Tween& Tween::SetId(std::string id) {
    _state->id = std::move(id);
    return *this;
}
Tween& Tween::OnComplete(std::function<void()> callback) {
    _state->onComplete.push_back(std::move(callback));
    return *this;
}
bool Tween::IsActive() const {
    return _state && !_state->isOver && !_state->IsGone();
}
void Tween::Complete() {
    if (_state && !_state->isOver) _state->RunToEnd();
}
void Tween::Kill() {
    if (_state) _state->isOver = true;
}

Sequence::Sequence() : Tween(std::make_shared<detail::SequenceState>()) {
    Tweens::The().Play(_state);
}
Sequence::Sequence(const Object& owner) : Sequence() {
    _state->target = LifeRef(&owner);
}

Sequence& Sequence::Insert(double at, const Tween& tween) {
    auto& state = static_cast<detail::SequenceState&>(*_state);
    if (!tween._state) return *this;
    tween._state->isOwned = true;
    state.items.push_back({at, tween._state, nullptr});
    state.duration = std::max(state.duration, at + tween._state->Length());
    return *this;
}
Sequence& Sequence::Append(const Tween& tween) {
    return Insert(_lastBegin = _state->duration, tween);
}
Sequence& Sequence::Join(const Tween& tween) {
    return Insert(_lastBegin, tween);
}
Sequence& Sequence::AppendInterval(float seconds) {
    _lastBegin = _state->duration;
    _state->duration += seconds;
    return *this;
}
Sequence& Sequence::InsertCallback(double at, std::function<void()> callback) {
    auto& state = static_cast<detail::SequenceState&>(*_state);
    state.items.push_back({at, nullptr, std::move(callback)});
    state.duration = std::max(state.duration, at);
    return *this;
}
Sequence& Sequence::AppendCallback(std::function<void()> callback) {
    return InsertCallback(_state->duration, std::move(callback));
}

Tweens& Tweens::The() {
    static Tweens& tweens = *new Tweens;
    return tweens;
}

void Tweens::Play(std::shared_ptr<detail::TweenState> state) {
    state->madeIn = Clock::The().Frame();
    _playing.push_back(std::move(state));
}

void Tweens::Step() {
    const Clock& clock = Clock::The();
    const size_t count = _playing.size();
    for (size_t i = 0; i < count; ++i) {
        const auto state = _playing[i]; // the list may move while callbacks run
        if (!state->isOwned && state->madeIn < clock.Frame())
            state->MoveTo(state->elapsed + static_cast<double>(clock.Delta()));
    }
    std::erase_if(_playing, [](const auto& state) { return state->isOver || state->isOwned; });
}

template <class Condition, class Action>
void Tweens::ForEach(Condition condition, Action action) {
    const size_t count = _playing.size();
    for (size_t i = 0; i < count; ++i) {
        if (_playing[i]->isOver || _playing[i]->isOwned || !condition(*_playing[i])) continue;
        const auto state = _playing[i]; // the list may move while callbacks run
        action(*state);
    }
}

void Tweens::Complete(const Object& target) {
    ForEach([&](auto& state) { return state.object == &target; }, [](auto& state) { state.RunToEnd(); });
}
void Tweens::Kill(const Object& target) {
    ForEach([&](auto& state) { return state.object == &target; }, [](auto& state) { state.isOver = true; });
}
void Tweens::Kill(std::string_view id) {
    ForEach([&](auto& state) { return state.id == id; }, [](auto& state) { state.isOver = true; });
}
void Tweens::KillAll() {
    for (const auto& state : _playing) state->isOver = true;
}

} // namespace engine
