#include "framework/ui/sound/sound_service.h"

#include <cmath>

#include "engine/base/log.h"
#include "engine/inject/installer.h"
#include "engine/preferences.h"
#include "engine/scene/scenes.h"
#include "framework/ui/sound/music_service.h"

namespace game {

const engine::Installer audioInstaller("AudioInstaller", [](engine::Container& container) {
    container.Bind<MusicSettings>().To<MusicSettings>();
    container.Bind<SoundSettings>().To<SoundSettings>();
    container.Bind<ISoundService>().To<SoundService>();
    container.Bind<IMusicService>().To<MusicService>();
});

float detail::SavedVolume(const char* attribute) {
    return engine::Preferences::The().GetFloat(attribute, 1);
}

void detail::SaveVolume(const char* attribute, float volume) {
    engine::Preferences::The().SetFloat(attribute, volume);
}

void detail::SetMixerVolume(const char* attribute, float volume) {
    const float share = std::lerp(0.001f, 1.0f, std::clamp(volume, 0.0f, 1.0f));
    engine::Mixer::The().SetDecibels(attribute, 20 * std::log(share)); // steeper than true decibels, and meant so
}

SoundService::~SoundService() {
    if (_speakers) _speakers->Destroy();
}

void SoundService::OnMade() {
    WithVolume::OnMade();
    _speakers = engine::Scenes::The().Persistent().AddChild("Sounds");
    for (int i = 0; i < _settings->players; ++i) _players.push_back(_speakers->Add<engine::AudioSource>());
}

void SoundService::PlaySound(std::string_view soundName) {
    const auto& sounds = _settings->clips;
    const auto sound = std::find_if(sounds.begin(), sounds.end(),
                                    [&](const auto& known) { return known.clip && known.clip->Name() == soundName; });
    if (sound == sounds.end()) {
        engine::log::Error("#Audio# No audio clip with name {} found in sound settings. Ignoring play operation.",
                           soundName);
        return;
    }
    const auto player =
        std::find_if(_players.begin(), _players.end(), [](const auto& source) { return !source->IsPlaying(); });
    if (player == _players.end()) {
        engine::log::Info("#Audio# Clip {} won't be player because there are no available sound players.", soundName);
        return;
    }
    (*player)->clip = sound->clip;
    (*player)->volume = std::pow(10.0f, sound->decibels / 20);
    (*player)->Play();
}

void SoundService::SetSoundsVolume(float volume) {
    detail::SetMixerVolume("EffectsVolume", volume);
}

} // namespace game
