#include <numeric>

#include "engine/base/random.h"
#include "engine/machine/action.h"
#include "framework/ui/sound/music_service.h"
#include "framework/ui/sound/sound_service.h"

/// Machines name recordings by their files, and list numbers in quotes.
namespace engine::detail {

template <>
struct ToThing<const AudioClip*> {
    static const AudioClip* From(const Value& value, const Action&) {
        const auto* name = std::any_cast<std::string>(&std::get<std::any>(value));
        return name ? AudioClip::Find(*name) : nullptr;
    }
};
template <>
struct ToThing<std::vector<const AudioClip*>> {
    static std::vector<const AudioClip*> From(const Value& value, const Action&) {
        std::vector<const AudioClip*> clips;
        for (const std::string& name : std::get<std::vector<std::string>>(value))
            clips.push_back(AudioClip::Find(name));
        return clips;
    }
};
template <>
struct ToThing<std::vector<float>> {
    static std::vector<float> From(const Value& value, const Action&) {
        std::vector<float> numbers;
        for (const std::string& text : std::get<std::vector<std::string>>(value))
            numbers.push_back(std::strtof(text.c_str(), nullptr));
        return numbers;
    }
};

} // namespace engine::detail

namespace game {
namespace {

using namespace engine;

struct PlayAudioSource final : Action {
    In<Ref<AudioSource>> audioSource;
    void List(Parameters& p) override { p("audioSource", audioSource); }
    void OnEnter() override {
        if (const Ref<AudioSource> source = audioSource) source->Play();
    }
};

struct PlayMusicPlaylist final : Action {
    Injected<IMusicService> musicService;
    void OnEnter() override {
        musicService->StopMusic();
        musicService->PlayMusic();
    }
};

struct PlaySong final : Action {
    In<const AudioClip*> song;
    In<bool> loop;
    Injected<IMusicService> musicService;
    void List(Parameters& p) override { p("song", song)("loop", loop); }
    void OnEnter() override {
        const AudioClip* clip = song;
        if (!clip) return;
        if (loop)
            musicService->PlayMusicLoop(*clip);
        else
            musicService->PlayMusicOneShot(*clip);
    }
};

struct PlaySoundThroughSource final : Action {
    In<Ref<AudioSource>> target;
    In<const AudioClip*> sound;
    In<bool> loop, waitForEndOfSound;
    Ref<AudioSource> playing;

    void List(Parameters& p) override {
        p("target", target)("sound", sound)("loop", loop)("waitForEndOfSound", waitForEndOfSound);
    }
    void OnEnter() override {
        playing = target;
        if (playing) {
            playing->clip = sound;
            playing->loop = loop;
            playing->Play();
        }
        if (loop || !waitForEndOfSound) Finish();
    }
    void OnUpdate() override {
        if (!playing || !playing->IsPlaying()) Finish();
    }
};

struct PlayRandomWorldSound final : Action {
    In<Ref<SceneObject>> gameObject;
    In<glm::vec3> position;
    In<std::vector<const AudioClip*>> audioClips;
    In<std::vector<float>> weights;
    In<float> volume;
    In<bool> noRepeat;
    static constexpr size_t none = SIZE_MAX;
    size_t last = none;

    void List(Parameters& p) override {
        p("gameObject", gameObject)("position", position)("audioClips", audioClips)("weights", weights)(
            "volume", volume)("noRepeat", noRepeat);
    }
    void OnEnter() override {
        const Ref<SceneObject> object = gameObject;
        AudioSource* source = object ? object->Get<AudioSource>() : nullptr;
        const std::vector<const AudioClip*> clips = audioClips;
        if (!source || clips.empty()) return;
        last = Draw(clips.size());
        if (last == none || !clips[last]) return;
        if (const glm::vec3 place = position; place != glm::vec3(0)) object->SetWorldPosition(place);
        source->isSpatial = true;
        source->PlayOneShot(*clips[last], volume);
    }
    size_t Draw(size_t count) const {
        std::vector<float> chances = weights;
        chances.resize(count); // a clip without a weight is never drawn
        const auto drawable = std::ranges::count_if(chances, [](float chance) { return chance > 0; });
        if (noRepeat && drawable > 1 && last < count) chances[last] = 0;
        float left = Random::The().Float(0, std::accumulate(chances.begin(), chances.end(), 0.0f));
        for (size_t i = 0; i < count; ++i) {
            if (left < chances[i]) return i;
            left -= chances[i];
        }
        return none;
    }
};

struct PlaySoundFromSoundSystem final : Action {
    In<std::string> soundName;
    Injected<ISoundService> soundService;
    void List(Parameters& p) override { p("soundName", soundName); }
    void OnEnter() override { soundService->PlaySound(soundName.Get()); }
};

const ActionType* const types[] = {
    &ActionType::Of<PlayAudioSource>("PlayAudioSource"),
    &ActionType::Of<PlayMusicPlaylist>("PlayMusicPlaylist"),
    &ActionType::Of<PlaySong>("PlaySong"),
    &ActionType::Of<PlaySoundThroughSource>("PlaySoundThroughSource"),
    &ActionType::Of<PlayRandomWorldSound>("PlayRandomWorldSound"),
    &ActionType::Of<PlaySoundFromSoundSystem>("PlaySoundFromSoundSystem"),
};

} // namespace
} // namespace game
