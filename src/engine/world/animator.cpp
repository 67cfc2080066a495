#include "engine/world/animator.h"

#include <algorithm>
#include <cmath>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/base/random.h"

namespace engine {
namespace {

const auto type = ComponentType::Of<Animator>("Animator");

/// Those with something to do in the next step. The others only play on, which costs nothing until somebody looks.
std::vector<Animator*>& Busy() {
    static std::vector<Animator*> busy;
    return busy;
}

} // namespace

Animator::~Animator() {
    if (_needsStep) std::ranges::replace(Busy(), this, nullptr);
}

// Parameters

float Animator::Get(std::string_view name) const {
    for (const Value& value : _values)
        if (value.name == name) return value.value;
    return 0;
}

void Animator::Set(std::string_view name, float value, bool isTrigger) {
    auto known = std::ranges::find(_values, name, &Value::name);
    if (known == _values.end()) known = _values.insert(known, {std::string(name), 0, false});
    if (known->value == value && known->isTrigger == isTrigger) return;
    known->value = value;
    known->isTrigger = isTrigger;
    _isChanged = true;
    NeedStep();
}

void Animator::Rebind() {
    _values.clear();
    SetModel(_model);
}

// Steps

void Animator::NeedStep() {
    if (std::exchange(_needsStep, true)) return;
    Busy().push_back(this);
}

void Animator::StepAll() {
    // What a step begins has its own first step in the next frame.
    const size_t count = Busy().size();
    for (size_t i = 0; i < count; ++i) {
        Animator* animator = Busy()[i];
        if (!animator) continue;
        animator->_needsStep = false;
        Busy()[i] = nullptr;
        if (animator->IsAlive()) Guarded("animator", [animator] { animator->Step(); });
    }
    std::erase(Busy(), nullptr);
}

void Animator::Step() {
    for (size_t i = 0; i < _layers.size(); ++i) {
        Choose(i);
        const Playing& playing = _layers[i];
        if (!playing.state) continue;
        SetSpeed(_layers[i]);
        if (playing.ends > 0 || !playing.state->behaviours.empty()) NeedStep();
    }
    _hasBegun = true;
    _isChanged = false;
    Tell();
}

void Animator::Tell() {
    // Whoever hears of it may show another model or destroy this one.
    const auto model = _model;
    const auto isSame = [this, &model] { return IsAlive() && _model == model; };
    for (size_t i = 0; i < _news.size() && isSame(); ++i) {
        const auto [what, state, layer] = _news[i];
        if (what == News::Finished)
            Guarded(state->name, [this, state] { finished.Raise(state->name); });
        else
            RunBehaviours(layer, *state, what == News::Entered ? &StateBehaviour::OnEnter : &StateBehaviour::OnExit);
    }
    if (isSame()) _news.clear();
    for (size_t i = 0; isSame() && i < _layers.size(); ++i)
        if (const Model::State* state = _layers[i].state) RunBehaviours(i, *state, &StateBehaviour::OnUpdate);
}

void Animator::RunBehaviours(size_t layer, const Model::State& state, void (StateBehaviour::*what)(Animator&)) {
    if (state.behaviours.empty()) return;
    auto& known = _behaviours[&state];
    if (!known) {
        known = std::make_shared<Behaviours>();
        for (const auto& [name, words] : state.behaviours) {
            known->push_back(StateBehaviour::Make(name));
            known->back()->layer = layer;
            Guarded(name, [&] { Read(words, *known->back()); });
        }
    }
    const auto behaviours = known; // they last until they have run, whatever they do to the model
    for (const auto& behaviour : *behaviours) Guarded(state.name, [&] { (behaviour.get()->*what)(*this); });
}

bool Animator::Holds(const Model::State& state) const {
    if (state.parameter.empty()) return true;
    const float value = Get(state.parameter);
    return state.value == 0 ? value != 0 : value == static_cast<float>(state.value);
}

void Animator::Choose(size_t layer) {
    const auto& states = _model->layers[layer].states;
    const auto found = std::ranges::find_if(states, [this](auto& state) { return state.slides || Holds(state); });
    const Model::State* wanted = found == states.end() ? nullptr : &*found;
    const auto trigger = std::ranges::find_if(_values, [wanted](const Value& value) {
        return wanted && value.isTrigger && value.value != 0 && value.name == wanted->parameter;
    });
    const bool isTriggered = trigger != _values.end();

    Playing& playing = _layers[layer];
    if (playing.ends > 0) {
        const bool isOver = Clock::The().Now() >= playing.ends || (std::isinf(playing.ends) && _isChanged);
        if (!isOver && !isTriggered && !(wanted && wanted < playing.state)) return;
    }
    if (isTriggered) {
        trigger->value = 0;
        Start(layer, *wanted, 0, false);
    } else if (wanted != playing.state) {
        float seconds = 0;
        if (wanted && wanted->clip->loops) {
            seconds = Random::The().Float(0, wanted->clip->length); // or a crowd would march in step
        } else if (wanted && !_hasBegun) {
            // At the start everything has already happened: doors stand open, signs are away.
            seconds = Holds(*wanted) ? wanted->clip->length : 0;
        }
        Enter(layer, wanted, seconds);
    } else if (playing.ends > 0) {
        playing.ends = 0; // it goes on by its own right
        _news.push_back({News::Finished, wanted, layer});
    }
}

void Animator::Play(std::string_view name, float seconds) {
    if (!_hasBegun && _model) Step();
    for (size_t i = 0; i < _layers.size(); ++i)
        for (const Model::State& state : _model->layers[i].states)
            if (state.name == name) return Start(i, state, seconds, state.clip->loops);
}

void Animator::Start(size_t layer, const Model::State& state, float seconds, bool isEndless) {
    Enter(layer, &state, seconds);
    Playing& playing = _layers[layer];
    SetSpeed(playing);
    playing.ends = isEndless ? HUGE_VAL : playing.since + (state.clip->length - seconds) / playing.speed;
    NeedStep();
}

void Animator::Enter(size_t layer, const Model::State* state, float seconds) {
    if (_hasBegun) KeepPose(_layers[layer].state, state);
    Leave(layer);
    _layers[layer] = {state, Clock::The().Now(), seconds, 0, seconds, 0};
    if (state) _news.push_back({News::Entered, state, layer});
}

void Animator::Leave(size_t layer) {
    const Playing left = std::exchange(_layers[layer], {});
    if (!left.state) return;
    _news.push_back({News::Left, left.state, layer});
    if (left.ends > 0) _news.push_back({News::Finished, left.state, layer});
}

std::unique_ptr<StateBehaviour> StateBehaviour::Make(std::string_view name) {
    auto record = RecordType::Make(name);
    auto* behaviour = dynamic_cast<StateBehaviour*>(record.get());
    if (!behaviour) throw JsonError(std::string(name) + " is no behaviour of states");
    record.release();
    return std::unique_ptr<StateBehaviour>(behaviour);
}

// Time and pose

namespace {

/// Seconds of the clip that have passed, rounds included.
float Passed(double since, float from, float speed) {
    return from + static_cast<float>(Clock::The().Now() - since) * speed;
}

float Within(const Clip& clip, float seconds) {
    if (!clip.loops) return std::clamp(seconds, 0.0f, clip.length);
    return seconds - static_cast<float>(static_cast<int>(seconds / clip.length)) * clip.length;
}

glm::vec3 TurnBetween(const glm::vec3& from, const glm::vec3& to, float share) {
    const glm::vec3 way = to - from; // the short way round
    return from + (way - glm::round(way / 360.0f) * 360.0f) * share;
}

} // namespace

void Animator::SetSpeed(Playing& playing) {
    const Model::State& state = *playing.state;
    const float pace = state.pace.empty() ? 0 : Get(state.pace);
    float speed = pace > 0 ? pace / state.stride * state.clip->length : state.speed;
    if (state.slides && !Holds(state)) speed = -speed;
    if (speed == playing.speed) return;
    playing.from = Passed(playing.since, playing.from, playing.speed);
    if (state.slides) playing.from = Within(*state.clip, playing.from);
    playing.since = Clock::The().Now();
    playing.speed = speed;
}

std::string_view Animator::State(size_t layer) const {
    return layer < _layers.size() && _layers[layer].state ? std::string_view(_layers[layer].state->name) : "";
}

float Animator::Rounds(size_t layer) const {
    if (State(layer).empty()) return 0;
    const Playing& playing = _layers[layer];
    return (Passed(playing.since, playing.from, playing.speed) - playing.first) / playing.state->clip->length;
}

void Animator::SetModel(std::shared_ptr<const Model> model) {
    _model = std::move(model);
    _layers.assign(_model->layers.size(), {});
    _behaviours.clear();
    _news.clear();
    _fades.clear();
    _fadeEnd = -1;
    _hasBegun = false;
    _isChanged = true;
    NeedStep();
}

void Animator::Pose(PartPose* parts) {
    _seenUntil = Clock::The().Frame() + 2;
    for (const Playing& playing : _layers) {
        if (!playing.state) continue;
        const Clip& clip = *playing.state->clip;
        const float time = Within(clip, Passed(playing.since, playing.from, playing.speed));
        for (const Model::Move& move : playing.state->moves)
            parts[move.part].*move.track->what = move.track->At(time, clip.even);
    }
    const double now = Clock::The().Now();
    if (now >= _fadeEnd) return;
    for (size_t i = 0; i < _fades.size(); ++i) {
        const Fade& fade = _fades[i];
        const float share = fade.length > 0 ? static_cast<float>(now - fade.since) / fade.length : 1;
        if (share >= 1) continue;
        parts[i].turn = TurnBetween(fade.from.turn, parts[i].turn, share);
        parts[i].shift = glm::mix(fade.from.shift, parts[i].shift, share);
        parts[i].size = glm::mix(fade.from.size, parts[i].size, share);
    }
}

void Animator::KeepPose(const Model::State* before, const Model::State* after) {
    // Nobody sees a change of what wasn't drawn just before.
    const float length = after ? after->fade : 0.15f;
    if (length <= 0 || Clock::The().Frame() >= _seenUntil) return;
    std::vector<PartPose> now(_model->parts.size());
    Pose(now.data());
    _fades.resize(now.size());
    for (const Model::State* state : {before, after}) {
        if (!state) continue;
        for (const Model::Move& move : state->moves)
            _fades[static_cast<size_t>(move.part)] = {now[static_cast<size_t>(move.part)], Clock::The().Now(), length};
    }
    _fadeEnd = std::max(_fadeEnd, Clock::The().Now() + length);
}

} // namespace engine
