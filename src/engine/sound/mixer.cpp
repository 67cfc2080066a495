#define AL_ALEXT_PROTOTYPES
#include <AL/alc.h>
#include <AL/alext.h>
#include <AL/efx.h>

#include <cmath>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/frame.h"
#include "engine/sound/voice.h"

namespace engine {
namespace {

/// Ears hang above what they listen to, in units, or whatever lies beside them would sound from one side alone.
constexpr float earHeight = 10;

} // namespace

struct Mixer::Device {
    /// A voice that was let go falls silent before it goes, or it would end with a crack.
    struct Fading {
        std::unique_ptr<Voice> voice;
        double since;
    };

    ALCdevice* device = nullptr;
    ALCcontext* context = nullptr;
    ALuint filter = AL_FILTER_NULL;
    std::map<const AudioClip*, ALuint> samples; // of short recordings that were heard
    std::vector<Fading> fading;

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
    if (device->device) device->context = alcCreateContext(device->device, nullptr);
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

void Mixer::CloseDevice() {
    if (!_device) return;
    FrameLoop::The().Remove(Phase::FrameEnd, On<&Mixer::Step>(*this));
    for (AudioSource* source : _sources) {
        source->_voice.reset();
        source->_shots.clear();
    }
    _device.reset();
}

HeldVoice Mixer::Begin(const AudioClip& clip, bool loop) {
    if (!_device) return nullptr;
    if (clip.Length() >= Voice::longFrom) return HeldVoice(new Voice(SampleReader(clip, loop)));
    const auto [samples, isNew] = _device->samples.emplace(&clip, 0);
    if (isNew) {
        alGenBuffers(1, &samples->second);
        SampleReader(clip, false).Fill(samples->second, clip.Length());
    }
    return HeldVoice(new Voice(samples->second, loop));
}

void Mixer::Step() {
    PlaceEars();
    for (AudioSource* source : _sources) source->UpdateVoices(_device->filter);
    std::erase_if(_device->fading, [now = Time()](const auto& one) { return now - one.since > 0.1; });
}

void Mixer::PlaceEars() {
    float highGain = 1;
    if (!_listeners.empty()) {
        const SceneObject& ears = _listeners.back()->Host();
        const glm::vec3 at = ears.WorldPosition() + glm::vec3(0, earHeight, 0);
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
