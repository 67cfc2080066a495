#define AL_ALEXT_PROTOTYPES
#include <AL/alc.h>
#include <AL/alext.h>
#include <AL/efx.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <future>
#include <thread>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/frame.h"
#include "engine/reports.h"
#include "engine/sound/voice.h"

namespace engine {
namespace {

/// Ears hang above what they listen to, or whatever lies beside them would sound from one side alone. This is how
/// high, as a share of how far they reach; what is no farther from them than that is as loud as it can be.
constexpr float earHeight = 0.42f;

/// More at once would be noise, and a device has no more than some 250.
constexpr size_t maxVoices = 48;
constexpr float silence = 0.001f;

/// What goes round and round on top is the sound of engines and machines, which stop while the game stands still.
bool StandsStill(const auto& onTop) {
    return onTop.loops && !Clock::The().isPlaying;
}

} // namespace

struct Mixer::Device {
    /// A voice that was let go falls silent before it goes, or it would end with a crack.
    struct Fading {
        std::unique_ptr<Voice> voice;
        double since;
    };
    struct Sounding {
        Playback* playback;
        const AudioSource* source;
        float gain;
    };

    /// What a device of our own hands over instead of sounding.
    struct Tape {
        SampleWriter file;
        std::vector<float> samples;
        double begin;
        int64_t written = 0;
    };

    ALCdevice* device = nullptr;
    ALCcontext* context = nullptr;
    ALuint filter = AL_FILTER_NULL;
    std::map<const AudioClip*, ALuint> samples; // of short recordings that were heard
    std::vector<Fading> fading;
    std::vector<Sounding> sounding; // in this frame
    std::optional<Tape> tape;
    std::future<ALCdevice*> next; // while it is looked for
    double lookedForNextAt = -HUGE_VAL;

    /// False once its headphones were unplugged or the desktop's sound was started anew: it stays silent for good.
    bool IsThere() const {
        ALCint isThere = 0;
        alcGetIntegerv(device, ALC_CONNECTED, 1, &isThere);
        return isThere;
    }

    ~Device() {
        fading.clear();
        for (const auto& [clip, buffer] : samples) alDeleteBuffers(1, &buffer);
        if (filter != AL_FILTER_NULL) alDeleteFilters(1, &filter);
        alcMakeContextCurrent(nullptr);
        if (context) alcDestroyContext(context);
        if (device) alcCloseDevice(device);
    }
};

void LetFade::operator()(Voice* voice) const {
    voice->SetGain(0);
    Mixer::The()._device->fading.push_back({std::unique_ptr<Voice>(voice), Mixer::The().Time()});
}

Mixer& Mixer::The() {
    static Mixer& mixer = *new Mixer; // outlives every scene
    return mixer;
}

Mixer::Mixer() {
    AppEvents::The().paused.Add(On<&Mixer::OnPaused>(*this));
    Reports::The().Add("sounds", On<&Mixer::Report>(*this));
}

float Mixer::Decibels(std::string_view group) const {
    const auto level = _levels.find(group);
    return level == _levels.end() ? 0 : level->second;
}

void Mixer::SetDecibels(std::string_view group, float decibels) {
    _levels.insert_or_assign(std::string(group), decibels);
}

double Mixer::Time() const {
    return (_pausedAt >= 0 ? _pausedAt : Clock::The().RealNow()) - _timeAway;
}

void Mixer::OnPaused(bool isPaused) {
    if (isPaused == (_pausedAt >= 0)) return;
    const double now = Clock::The().RealNow();
    if (!isPaused) _timeAway += now - _pausedAt;
    _pausedAt = isPaused ? now : -1;
    if (!_device) return;
    if (isPaused)
        alcDevicePauseSOFT(_device->device);
    else
        alcDeviceResumeSOFT(_device->device);
}

bool Mixer::OpenDevice() {
    if (_device) return true;
    auto device = std::make_unique<Device>();
    device->device = alcOpenDevice(nullptr);
    return Open(std::move(device));
}

bool Mixer::OpenFile(const std::string& file) {
    CloseDevice();
    auto device = std::make_unique<Device>();
    device->tape = {SampleWriter(file), {}, Time()};
    if (device->tape->file.IsOpen()) device->device = alcLoopbackOpenDeviceSOFT(nullptr);
    return Open(std::move(device));
}

bool Mixer::Open(std::unique_ptr<Device> device) {
    // However many sounds come together, the limiter keeps them from clipping.
    std::vector<ALCint> wishes{ALC_OUTPUT_LIMITER_SOFT, ALC_TRUE};
    if (device->tape)
        wishes.insert(wishes.end(), {ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT,
                                     ALC_FREQUENCY, SampleWriter::rate});
    wishes.push_back(0);
    if (device->device) device->context = alcCreateContext(device->device, wishes.data());
    if (device->context) CloseDevice(); // not before: frames only look for a device while there is an old one
    if (!device->context || !alcMakeContextCurrent(device->context)) {
        log::Info("no sound device: playing in silence");
        return false;
    }
    if (alcIsExtensionPresent(device->device, "ALC_EXT_EFX")) {
        alGenFilters(1, &device->filter);
        alFilteri(device->filter, AL_FILTER_TYPE, AL_FILTER_LOWPASS);
    }
    _device = std::move(device);
    FrameLoop::The().Add(Phase::FrameEnd, On<&Mixer::Step>(*this));
    return true;
}

/// What plays goes on at the next device, which may take some seconds to come.
void Mixer::ChangeDevice() {
    auto& next = _device->next;
    if (!next.valid()) {
        if (Time() - _device->lookedForNextAt < 2) return;
        _device->lookedForNextAt = Time();
        // Not in the frame: while a desktop's sound is only starting, it may take half a minute.
        std::packaged_task<ALCdevice*()> look([] { return alcOpenDevice(nullptr); });
        next = look.get_future();
        std::thread(std::move(look)).detach(); // nor does the game's end wait for it
    }
    if (next.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
    auto device = std::make_unique<Device>();
    device->device = next.get();
    device->lookedForNextAt = Time(); // it may be gone at once
    if (device->device) Open(std::move(device));
}

void Mixer::CloseDevice() {
    if (!_device) return;
    FrameLoop::The().Remove(Phase::FrameEnd, On<&Mixer::Step>(*this));
    for (AudioSource* source : _sources) {
        source->_main.voice.reset();
        for (Playback& other : source->_others) other.voice.reset();
    }
    _device.reset();
}

std::unique_ptr<Voice> Mixer::Begin(const Playback& playback) {
    const AudioClip& clip = *playback.clip;
    const double from = std::fmod(Time() - playback.startedAt, clip.Length());
    if (clip.Length() >= Voice::longFrom)
        return std::make_unique<Voice>(SampleReader(clip, playback.loops, from), from > 0.05);
    const auto [samples, isNew] = _device->samples.emplace(&clip, 0);
    if (isNew) {
        alGenBuffers(1, &samples->second);
        SampleReader(clip, false).Fill(samples->second, clip.Length());
    }
    return std::make_unique<Voice>(samples->second, playback.loops, from);
}

void Mixer::Step() {
    if (!_device->IsThere()) return ChangeDevice();
    PlaceEars();
    auto& sounding = _device->sounding;
    sounding.clear();
    for (AudioSource* source : _sources) {
        const float nearness = source->isSpatial ? Nearness(source->Host().WorldPosition()) : 1;
        const float level = source->volume * nearness * std::pow(10.0f, Decibels(source->group) / 20);
        const auto add = [&](Playback& one) {
            // The device may be a little late, and then its end is still to come.
            const bool isUnderWay = one.clip && (one.voice ? one.Left() > -1 : one.Left() > 0.02 && !one.pausedAt);
            if (isUnderWay && level * one.volume > silence)
                sounding.push_back({&one, source, level * one.volume});
            else
                one.voice.reset();
        };
        std::erase_if(source->_others, [](const Playback& one) { return one.IsOver() && !one.voice; });
        add(source->_main);
        for (Playback& other : source->_others) StandsStill(other) ? other.voice.reset() : add(other);
    }
    const size_t heard = std::min(sounding.size(), maxVoices);
    // Of two that are about as loud, the one that is heard already goes on.
    std::ranges::partial_sort(sounding, sounding.begin() + static_cast<std::ptrdiff_t>(heard), std::greater(),
                              [](const auto& one) { return one.playback->voice ? one.gain * 1.5f : one.gain; });
    for (size_t i = 0; i < sounding.size(); ++i) {
        const auto& [playback, source, gain] = sounding[i];
        if (i < heard)
            Sound(*playback, *source, gain);
        else
            playback->voice.reset();
    }
    sounding.resize(heard);
    std::erase_if(_device->fading, [now = Time()](const auto& one) { return now - one.since > 0.1; });
    if (_device->tape) FillTape();
}

/// All that was heard since the last frame.
void Mixer::FillTape() {
    auto& [file, samples, begin, written] = *_device->tape;
    const int64_t wanted = std::llround((Time() - begin) * SampleWriter::rate) - written;
    samples.resize(static_cast<size_t>(wanted) * SampleWriter::channels);
    alcRenderSamplesSOFT(_device->device, samples.data(), static_cast<ALCsizei>(wanted));
    file.Write(samples);
    written += wanted;
}

void Mixer::Sound(Playback& playback, const AudioSource& source, float gain) {
    if (!playback.voice) playback.voice.reset(Begin(playback).release());
    // A song doesn't end in silence: it is faded, or its last sample would crack.
    const bool isEnding = playback.clip->Length() > Voice::longFrom && playback.Left() < 0.05;
    const glm::vec3 place = source.Host().WorldPosition();
    playback.voice->SetGain(isEnding ? 0 : gain);
    playback.voice->SetPlace(source.isSpatial ? &place : nullptr);
    playback.voice->SetFilter(_device->filter);
    if (!playback.voice->Continue()) playback.voice.reset();
}

size_t Mixer::Voices() const {
    return _device ? _device->sounding.size() : 0;
}

void Mixer::Report(Json& sounds) {
    std::map<std::string, int> playing;
    for (const AudioSource* source : _sources) {
        if (source->isSpatial && Nearness(source->Host().WorldPosition()) <= 0) continue;
        if (source->IsPlaying()) ++playing[source->_main.clip->Name()];
        for (const Playback& other : source->_others)
            if (!other.IsOver() && !StandsStill(other)) ++playing[other.clip->Name()];
    }
    sounds = Json::Object();
    for (const auto& [name, count] : playing) sounds[name] = count;
}

glm::vec3 Mixer::Ears() const {
    const AudioListener& ears = *_listeners.back();
    return ears.Host().WorldPosition() + glm::vec3(0, ears.reach * earHeight, 0);
}

float Mixer::Nearness(const glm::vec3& place) const {
    if (_listeners.empty()) return 1;
    const float share = glm::distance(Ears(), place) / _listeners.back()->reach;
    return std::clamp((1 - share) / (1 - earHeight), 0.0f, 1.0f);
}

void Mixer::PlaceEars() {
    float highGain = 1;
    if (!_listeners.empty()) {
        const SceneObject& ears = _listeners.back()->Host();
        const glm::vec3 at = Ears();
        const glm::vec3 front = ears.WorldRotation() * glm::vec3(0, 0, 1);
        const glm::vec3 up = ears.WorldRotation() * glm::vec3(0, 1, 0);
        const float pose[] = {front.x, front.y, front.z, up.x, up.y, up.z};
        alListener3f(AL_POSITION, at.x, at.y, at.z);
        alListenerfv(AL_ORIENTATION, pose);
        if (const auto* lowPass = ears.Get<LowPassFilter>(); lowPass && lowPass->IsActive()) {
            // The device's filter has a fixed place, 5000 Hz: it gets what a filter at the cut-off would leave there.
            const float octaves = 5000 / std::max(lowPass->cutOff, 1.0f);
            highGain = 1 / std::sqrt(1 + std::pow(octaves, 4.0f));
        }
    }
    if (_device->filter != AL_FILTER_NULL) alFilterf(_device->filter, AL_LOWPASS_GAINHF, highGain);
}

} // namespace engine
