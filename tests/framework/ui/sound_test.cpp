#include <gtest/gtest.h>

#include "engine/frame.h"
#include "engine/inject/installer.h"
#include "engine/machine/machine.h"
#include "engine/scene/scenes.h"
#include "engine/text/content.h"
#include "framework/ui/sound/music_service.h"
#include "framework/ui/sound/sound_service.h"

namespace game {
namespace {

using engine::AudioClip;
using engine::Mixer;

class SoundAndMusic : public testing::Test {
protected:
    SoundAndMusic() { engine::Installer::Run("AudioInstaller", *container); }
    ~SoundAndMusic() override {
        container.reset();
        engine::Scenes::The().Clear();
    }

    static const engine::AudioSource& Player() {
        return *engine::Scenes::The().Persistent().GetBelow<engine::AudioSource>();
    }
    /// What is heard now.
    static std::string Song() { return Player().IsPlaying() ? Player().clip->Name() : ""; }
    void Pass(double seconds) {
        for (; seconds > 0; seconds -= 0.05) {
            engine::FrameLoop::The().Step(0.05);
            Music().Tick(0.05f);
        }
    }
    IMusicService& Music() { return container->Get<IMusicService>(); }

    engine::Owned<engine::Container> container = engine::MakeOwned<engine::Container>();
};

TEST_F(SoundAndMusic, MutingOutlivesTheProgram) {
    auto& sound = container->Get<ISoundService>();
    EXPECT_FLOAT_EQ(Mixer::The().Decibels("EffectsVolume"), 0);
    sound.SetVolume(0.5f);
    EXPECT_NEAR(Mixer::The().Decibels("EffectsVolume"), -13.84f, 0.01f);
    sound.SetMuted(true);
    sound.SetVolume(1);
    EXPECT_NEAR(Mixer::The().Decibels("EffectsVolume"), -138.16f, 0.01f);

    auto restarted = engine::MakeOwned<engine::Container>();
    engine::Installer::Run("AudioInstaller", *restarted);
    EXPECT_TRUE(restarted->Get<ISoundService>().IsMuted());
    EXPECT_FALSE(restarted->Get<IMusicService>().IsMuted());
    restarted->Get<ISoundService>().SetMuted(false);
    EXPECT_FLOAT_EQ(Mixer::The().Decibels("EffectsVolume"), 0);
}

TEST_F(SoundAndMusic, NothingIsHeardUnderAnAdvert) {
    Music().PlayMusic();
    const std::string song = Song();
    auto& sound = container->Get<ISoundService>();
    sound.SetVolume(0);
    Music().SetVolume(0);
    sound.PlaySound(Sounds::OpenMenu); // of the advert's own page
    Pass(130);
    EXPECT_NE(Song(), song);
    for (const char* group : {"EffectsVolume", "MusicVolume"}) EXPECT_LT(Mixer::The().Decibels(group), -100) << group;
    sound.PlaySound("no such sound");
}

TEST_F(SoundAndMusic, ThePlaylistGoesOnByItself) {
    Music().PlayMusic();
    const std::string first = Song();
    EXPECT_FALSE(first.empty());
    Pass(130);
    EXPECT_FALSE(Song().empty());
    EXPECT_NE(Song(), first);

    Music().PauseMusic();
    Pass(5);
    EXPECT_EQ(Song(), "");
    Music().ResumeMusic();
    EXPECT_NE(Song(), first);

    Music().PlayMusicLoop(*AudioClip::Find("song_arrest"));
    Pass(0.5);
    Music().PauseMusic(); // before the one song has made way for the other
    Pass(5);
    EXPECT_EQ(Song(), "");
}

TEST_F(SoundAndMusic, ASongFadesOutBeforeTheNextOneFadesIn) {
    const auto* arrest = AudioClip::Find("song_arrest");
    Music().PlayMusic();
    const std::string before = Song();
    Music().PlayMusicLoop(*arrest);
    Pass(0.9);
    EXPECT_EQ(Song(), before);
    EXPECT_LT(Player().volume, 0.2f);
    Pass(0.3);
    EXPECT_EQ(Song(), "song_arrest");
    EXPECT_LT(Player().volume, 0.5f);
    Pass(300); // round and round
    EXPECT_EQ(Song(), "song_arrest");
    EXPECT_FLOAT_EQ(Player().volume, 1);

    Music().StopMusic();
    Music().PlayMusicOneShot(*arrest); // nobody wanted the playlist
    Pass(100);
    EXPECT_EQ(Song(), "");
}

TEST_F(SoundAndMusic, APlacesOwnSongIsHeardOnceThoughTheLastOneEndsMeanwhile) {
    Music().PlayMusic();
    Pass(Player().clip->Length() - 0.5);
    auto& own = engine::Scenes::The().Make("Fair", *container).AddChild("Music").Add<PlayMusic>();
    own.useCustomSong = true;
    own.song = AudioClip::Find("song_event");
    Pass(3);
    EXPECT_EQ(Song(), "song_event");
    Pass(own.song->Length());
    EXPECT_TRUE(Song().starts_with("song_city")) << Song();
}

TEST_F(SoundAndMusic, MachinesPlayByName) {
    auto& scene = engine::Scenes::The().Make("Scene", *container);
    auto& radio = scene.AddChild("Radio").Add<engine::AudioSource>();
    auto& machine = scene.AddChild("Machine").Add<engine::Machine>(engine::MachineFile::Read("test", R"(
Start: PlaySoundFromSoundSystem("tap_1"); PlaySoundThroughSource("Radio", "stamp", false, true) | F -> Again
Again: PlayRandomWorldSound("Radio", -, ["tap_1", "stamp"], ["0", "1"], 1, true) | F -> Over
Over:  PlaySong("song_arrest", true) | end)"));
    machine.Enable();
    Pass(0.1);
    EXPECT_EQ(Song(), "tap_1");
    EXPECT_TRUE(radio.IsPlaying());
    Pass(radio.clip->Length());
    EXPECT_EQ(machine.CurrentState()->name, "Over");
    EXPECT_EQ(engine::ReportedContentErrors(), 0);
}

} // namespace
} // namespace game
