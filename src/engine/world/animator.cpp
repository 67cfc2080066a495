#include "engine/world/animator.h"

#include <algorithm>
#include <cmath>
#include <queue>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/scene/scene_object.h"
#include "engine/sound/sound.h"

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
    if (_model) SetModel(_model);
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
    PlayAllPlanned();
}

void Animator::Step() {
    for (size_t i = 0; i < _layers.size(); ++i) {
        Choose(i);
        const Playing& playing = _layers[i];
        if (!playing.state) continue;
        SetSpeed(i);
        if (playing.ends > 0 || !playing.state->behaviours.empty()) NeedStep();
    }
    _hasBegun = true;
    _isChanged = false;
    Tell();
}

void Animator::Tell() {
    // Whoever hears of it may show another model or destroy this one.
    std::vector<News> told = std::exchange(_news, {});
    for (const News& news : told) {
        if (!IsAlive()) return;
        if (news.what == News::Finished)
            Guarded(news.state->name, [&] { finished.Raise(news.state->name); });
        else
            RunBehaviours(news, news.what == News::Entered ? &StateBehaviour::OnEnter : &StateBehaviour::OnExit);
    }
    told.clear();
    if (_news.empty()) std::swap(_news, told); // its memory serves again
    const auto model = _model;
    for (size_t i = 0; IsAlive() && _model == model && i < _layers.size(); ++i)
        if (_layers[i].state && !_layers[i].state->behaviours.empty())
            RunBehaviours({News::Entered, model, _layers[i].state, i}, &StateBehaviour::OnUpdate);
    if (_news.empty()) std::erase_if(_behaviours, [this](const auto& known) { return known.second->model != _model; });
}

void Animator::RunBehaviours(const News& news, void (StateBehaviour::*what)(Animator&)) {
    const Model::State& state = *news.state;
    if (state.behaviours.empty()) return;
    auto& known = _behaviours[&state];
    if (!known) {
        known = std::make_shared<Behaviours>(news.model);
        for (const auto& [name, words] : state.behaviours) {
            known->all.push_back(StateBehaviour::Make(name));
            known->all.back()->layer = news.layer;
            Guarded(name, [&] { Read(words, *known->all.back()); });
        }
    }
    const auto behaviours = known; // they last until they have run, whatever they do to the model
    for (const auto& behaviour : behaviours->all) Guarded(state.name, [&] { (behaviour.get()->*what)(*this); });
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
        const bool isOver = Time() >= playing.ends || (std::isinf(playing.ends) && _isChanged);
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
        playing.ends = 0; // the state goes on, as it is wanted anyway
        _news.push_back({News::Finished, _model, wanted, layer});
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
    SetSpeed(layer);
    Playing& playing = _layers[layer];
    const double end = playing.since + (state.clip->length - seconds) / playing.speed;
    playing.ends = isEndless ? HUGE_VAL : std::max(end, 1e-9); // 0 would mean that it has no end of its own
    NeedStep();
}

void Animator::Enter(size_t layer, const Model::State* state, float seconds) {
    if (_hasBegun) KeepPose(_layers[layer].state, state);
    Leave(layer);
    _layers[layer] = {state, Time(), seconds, 0, seconds, 0, -1};
    if (!state) return;
    _news.push_back({News::Entered, _model, state, layer});
    if (!state->sound.clips.empty()) BeginSound(layer);
}

void Animator::Leave(size_t layer) {
    if (_layers[layer].state && !_layers[layer].state->sound.clips.empty()) EndSound(layer);
    const Playing left = std::exchange(_layers[layer], {});
    if (!left.state) return;
    _news.push_back({News::Left, _model, left.state, layer});
    if (left.ends > 0) _news.push_back({News::Finished, _model, left.state, layer});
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

float Within(const Clip& clip, double seconds) {
    const auto length = static_cast<double>(clip.length);
    if (!clip.loops) return static_cast<float>(std::clamp(seconds, 0.0, length));
    const auto rounds = static_cast<int64_t>(seconds / length);
    return static_cast<float>(seconds - static_cast<double>(rounds) * length);
}

glm::vec3 TurnBetween(const glm::vec3& from, const glm::vec3& to, float share) {
    const glm::vec3 way = to - from; // the short way round
    return from + (way - glm::round(way / 360.0f) * 360.0f) * share;
}

} // namespace

double Animator::Time() const {
    return runsInPause ? Clock::The().Now() : Clock::The().Played();
}

/// Seconds of the clip, earlier loops included.
double Animator::Passed(const Playing& playing) const {
    return playing.from + (Time() - playing.since) * static_cast<double>(playing.speed);
}

void Animator::SetSpeed(size_t layer) {
    Playing& playing = _layers[layer];
    const Model::State& state = *playing.state;
    const float pace = state.pace.empty() ? 0 : Get(state.pace);
    float speed = pace > 0 ? pace / state.stride * state.clip->length : state.speed;
    if (state.slides && !Holds(state)) speed = -speed;
    if (speed == playing.speed) return;
    if (state.slides && _hasBegun) PlaySound(speed > 0 ? state.sound.clips : state.sound.back, state.sound.volume);
    playing.from = Passed(playing);
    if (state.slides) playing.from = static_cast<double>(Within(*state.clip, playing.from));
    playing.since = Time();
    playing.speed = speed;
}

std::string_view Animator::State(size_t layer) const {
    return layer < _layers.size() && _layers[layer].state ? std::string_view(_layers[layer].state->name) : "";
}

double Animator::LoopsPlayed(size_t layer) const {
    if (State(layer).empty()) return 0;
    const Playing& playing = _layers[layer];
    return (Passed(playing) - static_cast<double>(playing.first)) / static_cast<double>(playing.state->clip->length);
}

void Animator::SetModel(std::shared_ptr<const Model> model) {
    for (size_t i = 0; i < _layers.size(); ++i) Leave(i);
    _model = std::move(model);
    _layers.assign(_model->layers.size(), {});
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
        const float time = Within(clip, Passed(playing));
        for (const Model::Move& move : playing.state->moves)
            parts[move.part].*move.track->what = move.track->At(time, clip.even);
    }
    const double now = Time();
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
    static std::vector<PartPose> now; // only ever grows
    now.assign(_model->parts.size(), {});
    Pose(now.data());
    _fades.resize(now.size());
    for (const Model::State* state : {before, after}) {
        if (!state) continue;
        for (const Model::Move& move : state->moves)
            _fades[static_cast<size_t>(move.part)] = {now[static_cast<size_t>(move.part)], Time(), length};
    }
    _fadeEnd = std::max(_fadeEnd, Time() + length);
}

// Sounds. Only who is switched on and stands near the ears is heard, but all keep their time.

namespace {

/// A state that is to be heard again.
struct Planned {
    double at;
    Ref<Animator> animator;
    size_t layer;
    bool operator<(const Planned& other) const { return at > other.at; } // the next one is on top
};
std::priority_queue<Planned>& Plans() {
    static std::priority_queue<Planned> plans;
    return plans;
}

AudioSource& Speaker(SceneObject& thing) {
    if (auto* source = thing.Get<AudioSource>()) return *source;
    auto& source = thing.Add<AudioSource>();
    source.isSpatial = true;
    return source;
}

constexpr double nextLook = 0.25; // seconds until a loop that came near, or went away, is heard to do so

bool IsHeard(const Animator& animator) {
    return animator.IsActive() && Mixer::The().Nearness(animator.Host().WorldPosition()) > 0;
}

} // namespace

void Animator::BeginSound(size_t layer) {
    const Model::State::Sound& sound = _layers[layer].state->sound;
    if (sound.loops) return PlanSound(layer, 0);
    if (_hasBegun && !_layers[layer].state->slides) PlaySound(sound.clips, sound.volume);
    if (sound.every.y > 0) PlanSound(layer, Random::The().Float(_hasBegun ? sound.every.x : 0, sound.every.y));
}

void Animator::EndSound(size_t layer) {
    const Model::State& state = *_layers[layer].state;
    if (!state.slides) PlaySound(state.sound.back, state.sound.volume);
    if (!state.sound.loops) return;
    if (auto* source = Host().Get<AudioSource>()) source->SetLoop(*state.sound.clips[0], 0, false);
}

/// One of them.
void Animator::PlaySound(const std::vector<const AudioClip*>& clips, float volume) {
    if (clips.empty() || !IsHeard(*this)) return;
    Speaker(Host()).PlayOneShot(clips.size() == 1 ? *clips[0] : **Random::The().Any(clips), volume);
}

void Animator::PlanSound(size_t layer, double seconds) {
    const double at = Clock::The().Played() + seconds;
    _layers[layer].soundsAt = at;
    Plans().push({at, *this, layer});
}

void Animator::PlayPlanned(size_t layer, double at) {
    const bool isMeant = layer < _layers.size() && _layers[layer].state && _layers[layer].soundsAt == at;
    if (!isMeant) return; // the state was left meanwhile
    const Model::State::Sound& sound = _layers[layer].state->sound;
    if (!sound.loops) {
        PlaySound(sound.clips, sound.volume);
        return PlanSound(layer, Random::The().Float(sound.every.x, sound.every.y));
    }
    const bool isHeard = IsHeard(*this);
    if (isHeard || Host().Get<AudioSource>()) Speaker(Host()).SetLoop(*sound.clips[0], sound.volume, isHeard);
    PlanSound(layer, nextLook);
}

void Animator::PlayAllPlanned() {
    auto& plans = Plans();
    const double now = Clock::The().Played();
    while (!plans.empty() && plans.top().at <= now) {
        const Planned due = plans.top();
        plans.pop();
        if (due.animator) due.animator->PlayPlanned(due.layer, due.at);
    }
}

} // namespace engine
