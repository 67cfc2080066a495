#pragma once

#include "engine/record/settings.h"
#include "engine/sound/sound.h"
#include "engine/tween/tween.h"
#include "framework/ui/sound/volume.h"

namespace game {

/// Background music: songs one after the other, or one that was asked for. A song that begins while another plays fades
/// in after that has faded out.
struct IMusicService : IVolume {
    /// The playlist, from its next song on.
    virtual void PlayMusic() = 0;
    /// One song; then the playlist goes on, if it was playing.
    virtual void PlayMusicOneShot(const engine::AudioClip& song) = 0;
    /// One song over and over.
    virtual void PlayMusicLoop(const engine::AudioClip& song) = 0;
    virtual void PauseMusic() = 0;
    /// If nothing was paused, the playlist begins, or the song of a PlayMusicLoop that was stopped.
    virtual void ResumeMusic() = 0;
    virtual void StopMusic() = 0;
    /// Every frame, also while the game is paused.
    virtual void Tick(float deltaTime) = 0;
};

struct MusicSettings : engine::Settings<MusicSettings> {
    std::vector<const engine::AudioClip*> songs; ///< the playlist
    void List(engine::Fields& f) { f("songs", songs); }
};

class MusicService final : public WithVolume<IMusicService> {
public:
    MusicService() : WithVolume("MusicVolume") {}
    ~MusicService() override;

    void PlayMusic() override;
    void PlayMusicOneShot(const engine::AudioClip& song) override;
    void PlayMusicLoop(const engine::AudioClip& song) override;
    void PauseMusic() override;
    void ResumeMusic() override;
    void StopMusic() override;
    void Tick(float deltaTime) override;

private:
    void OnMade() override;
    void PlayNext();
    void CrossFadeTo(const engine::AudioClip& song);
    void PlaySong(const engine::AudioClip& song);
    /// Of the song alone: how loud all music is stays with whoever has set it, such as an advert.
    engine::Tween Fade(float to);

    engine::Injected<MusicSettings> _settings;
    engine::Ref<engine::AudioSource> _player;
    int _songIndex = 0;
    bool _shouldBePlaying = false;
    const engine::AudioClip* _forcedSong = nullptr;
    engine::Tween _fade;
};

/// Starts the music of its scene. After a song of its own the playlist goes on.
struct PlayMusic final : engine::Component {
    bool useCustomSong = false;
    const engine::AudioClip* song = nullptr;
    engine::Injected<IMusicService> _musicService;

    void List(engine::Fields& f) override { f("useCustomSong", useCustomSong)("song", song); }
    void OnStart() override;
};

} // namespace game
