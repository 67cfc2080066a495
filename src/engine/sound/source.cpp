#include <sndfile.h>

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

void AudioSource::Play() {
    Stop();
    if (!clip || !IsActive()) return;
    _playing = clip;
    _isLooping = loop;
    _startedAt = Mixer::The().Time();
    _voice = Mixer::The().Begin(*clip, loop);
}

void AudioSource::Pause() {
    if (!IsPlaying()) return;
    _pausedAt = Mixer::The().Time();
    if (_voice) _voice->SetPaused(true);
}

void AudioSource::Resume() {
    if (!_pausedAt) return;
    _startedAt += Mixer::The().Time() - *_pausedAt;
    _pausedAt.reset();
    if (_voice) _voice->SetPaused(false);
}

void AudioSource::Stop() {
    _playing = nullptr;
    _pausedAt.reset();
    _voice.reset();
}

double AudioSource::Left() const {
    return _startedAt + _playing->Length() - Mixer::The().Time();
}

bool AudioSource::IsPlaying() const {
    return _playing && !_pausedAt && (_isLooping || Left() > 0);
}

void AudioSource::PlayOneShot(const AudioClip& shot, float shotVolume) {
    if (!IsActive()) return;
    if (HeldVoice voice = Mixer::The().Begin(shot, false)) _shots.push_back({std::move(voice), shotVolume});
}

void AudioSource::UpdateVoices(unsigned filter) {
    const glm::vec3 place = isSpatial ? Host().WorldPosition() : glm::vec3(0);
    const float level = volume * std::pow(10.0f, Mixer::The().Decibels(group) / 20);
    const auto isOver = [&](Voice& voice, float gain) {
        voice.SetGain(gain);
        voice.SetPlace(isSpatial ? &place : nullptr);
        voice.SetFilter(filter);
        return !voice.Continue();
    };
    if (_voice) {
        // A song doesn't end in silence: it is faded, or its last sample would crack.
        const bool isEnding = !_isLooping && _playing->Length() > Voice::longFrom && Left() < 0.05;
        if (isOver(*_voice, isEnding ? 0 : level)) _voice.reset();
    }
    std::erase_if(_shots, [&](const Shot& shot) { return isOver(*shot.voice, level * shot.volume); });
}

void AudioSource::OnEnable() {
    Mixer::The()._sources.push_back(this);
    if (playsAtOnce) Play();
}

void AudioSource::OnDisable() {
    Stop();
    _shots.clear();
    std::erase(Mixer::The()._sources, this);
}

void AudioListener::OnEnable() {
    Mixer::The()._listeners.push_back(this);
}
void AudioListener::OnDisable() {
    std::erase(Mixer::The()._listeners, this);
}

} // namespace engine
