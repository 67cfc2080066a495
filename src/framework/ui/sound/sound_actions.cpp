#include <numeric>

#include "engine/base/random.h"
#include "engine/machine/call.h"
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

void PlayAudioSource(const Ref<AudioSource>& source) {
    if (source) source->Play();
}

void PlayMusicPlaylist(IMusicService& music) {
    music.StopMusic();
    music.PlayMusic();
}

void PlaySong(IMusicService& music, const AudioClip* song, bool loop) {
    if (song) loop ? music.PlayMusicLoop(*song) : music.PlayMusicOneShot(*song);
}

Flow<> PlaySoundThroughSource(Ref<AudioSource> target, const AudioClip* sound, bool loop, bool waitForEnd) {
    if (!target) co_return;
    target->clip = sound;
    target->loop = loop;
    target->Play();
    if (waitForEnd && !loop) co_await Until([&target] { return !target || !target->IsPlaying(); });
}

/// One of several at a place, drawn by their weights.
struct RandomSounds {
    static constexpr size_t none = SIZE_MAX;
    size_t last = none;

    void Play(const Ref<SceneObject>& object, const glm::vec3& position, const std::vector<const AudioClip*>& clips,
              const std::vector<float>& weights, float volume, bool noRepeat) {
        AudioSource* source = object ? object->Get<AudioSource>() : nullptr;
        if (!source || clips.empty()) return;
        last = Draw(clips.size(), weights, noRepeat);
        if (last == none || !clips[last]) return;
        if (position != glm::vec3(0)) object->SetWorldPosition(position);
        source->isSpatial = true;
        source->PlayOneShot(*clips[last], volume);
    }
    size_t Draw(size_t count, std::vector<float> chances, bool noRepeat) const {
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

const ActionType* const types[] = {
    &ActionType::Of<Call<PlayAudioSource>>("PlayAudioSource"),
    &ActionType::Of<Call<PlayMusicPlaylist>>("PlayMusicPlaylist"),
    &ActionType::Of<Call<PlaySong>>("PlaySong"),
    &ActionType::Of<Call<PlaySoundThroughSource>>("PlaySoundThroughSource"),
    &ActionType::Of<Call<&RandomSounds::Play>>("PlayRandomWorldSound"),
    &ActionType::Of<Call<&ISoundService::PlaySound>>("PlaySoundFromSoundSystem"),
};

} // namespace
} // namespace game
