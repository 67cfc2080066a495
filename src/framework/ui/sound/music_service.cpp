#include "framework/ui/sound/music_service.h"

#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/scene/scenes.h"
#include "engine/tween/tween.h"

namespace game {

const auto playMusic = engine::ComponentType::Of<PlayMusic>("PlayMusic");

void PlayMusic::OnStart() {
    if (!useCustomSong)
        _musicService->PlayMusic();
    else if (song)
        _musicService->PlayMusicOneShot(*song);
}

MusicService::~MusicService() {
    if (_player) _player->Host().Destroy();
}

void MusicService::OnMade() {
    WithVolume::OnMade();
    _player = engine::Scenes::The().Persistent().AddChild("Music").Add<engine::AudioSource>();
    _player->group = "MusicVolume";
    _songIndex = engine::Random::The().Int(0, static_cast<int>(_settings->songs.size()));
}

void MusicService::PlayMusic() {
    _shouldBePlaying = true;
    _forcedSong = nullptr;
    PlayNext();
}

void MusicService::PlayMusicOneShot(const engine::AudioClip& song) {
    _forcedSong = nullptr;
    CrossFadeTo(song);
}

void MusicService::PlayMusicLoop(const engine::AudioClip& song) {
    _forcedSong = &song;
    CrossFadeTo(song);
}

void MusicService::PauseMusic() {
    _shouldBePlaying = false;
    _fade.Complete(); // else the next song would begin in the pause
    _player->Pause();
}

void MusicService::ResumeMusic() {
    _shouldBePlaying = true;
    _player->Resume();
}

void MusicService::StopMusic() {
    _shouldBePlaying = false;
    _fade.Kill(); // or the next song would begin all the same
    _player->Stop();
}

void MusicService::Tick(float) {
    if (!_shouldBePlaying || _player->IsPlaying()) return;
    // A song that ends as it fades out makes way for the one that was asked for.
    _fade.IsActive() ? _fade.Complete() : PlayNext();
}

void MusicService::PlayNext() {
    const auto& songs = _settings->songs;
    if (!_forcedSong && songs.empty()) return;
    if (!_forcedSong) _songIndex = (_songIndex + 1) % static_cast<int>(songs.size());
    const engine::AudioClip& song = _forcedSong ? *_forcedSong : *songs[static_cast<size_t>(_songIndex)];
    if (_player->IsPlaying())
        engine::log::Info("#Audio# Music is already playing. Crossfading to play {}", song.Name());
    CrossFadeTo(song);
}

void MusicService::CrossFadeTo(const engine::AudioClip& song) {
    _fade.Kill();
    if (!_player->IsPlaying()) {
        _player->volume = 1;
        PlaySong(song);
        return;
    }
    engine::Sequence fade(*this);
    fade.Append(Fade(0)).AppendCallback([this, &song] { PlaySong(song); }).Append(Fade(1));
    _fade = fade;
}

void MusicService::PlaySong(const engine::AudioClip& song) {
    engine::log::Info("#Audio# Playing {}", song.Name());
    _player->clip = &song;
    _player->loop = &song == _forcedSong; // without a gap between its rounds
    _player->Play();
}

engine::Tween MusicService::Fade(float to) {
    return engine::Animate(
        *this, [this] { return _player->volume; }, [this](float volume) { _player->volume = volume; }, to, 1);
}

} // namespace game
