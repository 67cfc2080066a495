#include <fmt/format.h>
#include <sndfile.h>

#include <algorithm>
#include <cmath>

#include "engine/base/files.h"
#include "engine/sound/voice.h"

namespace engine {
namespace {

const auto source = ComponentType::Of<AudioSource>("AudioSource");
const auto listener = ComponentType::Of<AudioListener>("AudioListener");
const auto lowPass = ComponentType::Of<LowPassFilter>("LowPassFilter");

} // namespace

std::string AudioClip::File() const {
    return (DataFolder() / "sounds" / (_name + ".ogg")).string();
}

const AudioClip* AudioClip::Find(std::string_view name) {
    static std::map<std::string, AudioClip, std::less<>> clips;
    if (const auto known = clips.find(name); known != clips.end()) return &known->second;

    if (!HasDataFile(fmt::format("sounds/{}.ogg", name))) return nullptr;
    AudioClip clip;
    clip._name = name;
    SF_INFO info{};
    SNDFILE* file = sf_open(clip.File().c_str(), SFM_READ, &info);
    if (!file) return nullptr;
    sf_close(file);
    clip._length = static_cast<double>(info.frames) / info.samplerate;
    return &clips.emplace(name, std::move(clip)).first->second;
}

void AudioSource::List(Fields& f) {
    f("clip", clip)("loop", loop)("volume", volume)("isSpatial", isSpatial)("playsAtOnce", playsAtOnce)("group", group);
}

double AudioSource::Playback::Left() const {
    if (loops) return HUGE_VAL;
    return startedAt + clip->Length() - pausedAt.value_or(Mixer::The().Time());
}

void AudioSource::Play() {
    Stop();
    if (clip && IsActive()) _main = {clip, loop, 1, Mixer::The().Time(), {}, nullptr};
}

void AudioSource::Pause() {
    if (!IsPlaying()) return;
    _main.pausedAt = Mixer::The().Time();
    if (_main.voice) _main.voice->SetPaused(true);
}

void AudioSource::Resume() {
    if (!_main.pausedAt) return;
    _main.startedAt += Mixer::The().Time() - *_main.pausedAt;
    _main.pausedAt.reset();
    if (_main.voice) _main.voice->SetPaused(false);
}

void AudioSource::Stop() {
    _main = {};
}

bool AudioSource::IsPlaying() const {
    return !_main.IsOver() && !_main.pausedAt;
}

void AudioSource::PlayOneShot(const AudioClip& shot, float shotVolume) {
    if (!IsActive()) return;
    std::erase_if(_others, [](const Playback& other) { return other.IsOver() && !other.voice; });
    _others.push_back({&shot, false, shotVolume, Mixer::The().Time(), {}, nullptr});
}

void AudioSource::SetLoop(const AudioClip& sound, float loopVolume, bool isOn) {
    const auto running =
        std::ranges::find_if(_others, [&sound](const Playback& other) { return other.loops && other.clip == &sound; });
    if (isOn && running != _others.end()) running->volume = loopVolume;
    if (isOn == (running != _others.end())) return;
    if (!isOn)
        _others.erase(running);
    else if (IsActive())
        _others.push_back({&sound, true, loopVolume, Mixer::The().Time(), {}, nullptr});
}

void AudioSource::OnEnable() {
    Mixer::The()._sources.push_back(this);
    if (playsAtOnce) Play();
}

void AudioSource::OnDisable() {
    Stop();
    _others.clear();
    std::erase(Mixer::The()._sources, this);
}

void AudioListener::OnEnable() {
    Mixer::The()._listeners.push_back(this);
}
void AudioListener::OnDisable() {
    std::erase(Mixer::The()._listeners, this);
}

} // namespace engine
