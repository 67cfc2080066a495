#include <gtest/gtest.h>

#include <fstream>

#include "engine/base/files.h"
#include "engine/frame.h"
#include "engine/scene/scenes.h"
#include "engine/sound/voice.h"
#include "support/folder.h"

namespace engine {
namespace {

class Sound : public testing::Test {
    Container _nothing;

protected:
    AudioSource& source = Scenes::The().Make("Sound", _nothing).Add<AudioSource>();

    void SetUp() override {
        source.clip = AudioClip::Find("arrest_stinger");
        ASSERT_TRUE(source.clip);
    }
    ~Sound() override { Scenes::The().Clear(); }

    static void Wait(double seconds) { FrameLoop::The().Step(seconds); }
};

TEST_F(Sound, PlaysForItsLengthWithoutADevice) {
    const double length = source.clip->Length();
    EXPECT_NEAR(length, 2.9, 0.1);
    EXPECT_FALSE(source.IsPlaying());
    source.Play();
    Wait(length - 0.1);
    EXPECT_TRUE(source.IsPlaying());
    source.Play(); // from the start
    Wait(0.2);
    EXPECT_TRUE(source.IsPlaying());
    Wait(length);
    EXPECT_FALSE(source.IsPlaying());

    source.loop = true;
    source.Play();
    Wait(1000);
    EXPECT_TRUE(source.IsPlaying());
    source.Host().SetActive(false);
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(Sound, NamesDoNotLeadOutOfTheData) {
    TestFolder outside;
    std::filesystem::copy_file(source.clip->File(), outside.path / "a.ogg");
    const auto way = std::filesystem::relative(outside.path / "a", DataFolder() / "sounds");
    EXPECT_FALSE(AudioClip::Find(way.string()));
}

TEST_F(Sound, EnginesFallSilentWhileTheGameStandsStill) {
    TestFolder folder;
    ASSERT_TRUE(Mixer::The().OpenFile((folder.path / "heard.wav").string()));
    source.SetLoop(*source.clip, 1, true);
    for (const bool isPlaying : {true, false, true}) {
        Clock::The().isPlaying = isPlaying;
        Wait(0.1);
        EXPECT_EQ(Mixer::The().Voices(), isPlaying ? 1u : 0u);
    }
    Mixer::The().CloseDevice();
}

TEST_F(Sound, PausesKeepTheirPlace) {
    source.Play();
    Wait(1);
    source.Pause();
    EXPECT_FALSE(source.IsPlaying());
    Wait(100);
    source.Resume();
    EXPECT_TRUE(source.IsPlaying());
    Wait(1);
    AppEvents::The().paused.Raise(true); // the game goes to the background
    Clock::The().Pass(100);
    AppEvents::The().paused.Raise(false);
    Wait(0.5);
    EXPECT_TRUE(source.IsPlaying());
    Wait(0.5);
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(Sound, ALoopGoesOnWhereverAReadEnds) {
    for (const double share : {1.0, 0.3}) {
        SampleReader reader(*source.clip, true);
        for (int i = 0; i < 5; ++i) EXPECT_TRUE(reader.Fill(0, share * source.clip->Length())) << i;
    }
    SampleReader once(*source.clip, false);
    EXPECT_TRUE(once.Fill(0, source.clip->Length()));
    EXPECT_FALSE(once.Fill(0, source.clip->Length()));
}

TEST_F(Sound, OfACrowdTheNearestAreHeardAndAllComeToAnEnd) {
    TestFolder folder;
    ASSERT_TRUE(Mixer::The().OpenFile((folder.path / "heard.wav").string()));
    source.Host().Add<AudioListener>();
    const AudioClip& stamp = *AudioClip::Find("stamp");
    const auto play = [&](float away) {
        SceneObject& thing = source.Host().AddChild("thing");
        thing.SetPosition({away, 0, 0});
        AudioSource& clerk = thing.Add<AudioSource>();
        clerk.isSpatial = true;
        clerk.PlayOneShot(stamp);
    };
    const auto voicesAfter = [](double seconds) {
        for (; seconds > 0; seconds -= 0.05) Wait(0.05);
        return Mixer::The().Voices();
    };
    for (int i = 0; i < 5; ++i) play(100);
    EXPECT_EQ(voicesAfter(0.05), 0u); // out of earshot
    for (int i = 0; i < 5; ++i) play(12);
    EXPECT_EQ(voicesAfter(0.05), 5u);
    for (int i = 0; i < 300; ++i) play(3);
    const size_t most = voicesAfter(0.05);
    EXPECT_GT(most, 20u);
    EXPECT_LT(most, 100u);
    voicesAfter(stamp.Length());
    EXPECT_EQ(voicesAfter(0.5), 0u);
    Mixer::The().CloseDevice();
}

TEST_F(Sound, WhoComesNearIsHeardFromWhereItIs) {
    TestFolder folder;
    source.Host().Add<AudioListener>();
    source.isSpatial = source.loop = true;
    source.Play();
    source.Host().AddChild("ears").Add<AudioListener>().Host().SetPosition({100, 0, 0});
    ASSERT_TRUE(Mixer::The().OpenFile((folder.path / "heard.wav").string()));
    Wait(1);
    EXPECT_EQ(Mixer::The().Voices(), 0u);
    EXPECT_TRUE(source.IsPlaying());
    source.Host().SetPosition({100, 0, 0}); // the ears go along
    source.Host().Find("ears")->SetPosition({0, 0, 0});
    Wait(0.1);
    EXPECT_EQ(Mixer::The().Voices(), 1u);
    Mixer::The().CloseDevice();
    EXPECT_TRUE(source.IsPlaying());
}

TEST_F(Sound, SongsThatAreSwitchedOnInTheirMiddleDoNotCrack) {
    TestFolder folder;
    source.clip = AudioClip::Find("song_arrest");
    const auto tape = folder.path / "heard.wav";
    ASSERT_TRUE(Mixer::The().OpenFile(tape.string()));
    source.loop = true;
    source.Play();
    for (int i = 0; i < 40; ++i) {
        Mixer::The().SetDecibels(source.group, i % 2 == 0 ? -150 : 0);
        for (const double seconds : {0.0, 0.04, 0.04, 0.04}) Wait(seconds); // devices don't mix in every frame
    }
    Mixer::The().CloseDevice();

    std::ifstream heard(tape, std::ios::binary);
    int silence = 0, beginnings = 0, loudest = 0; // samples; times; of 32768
    for (int16_t ears[2]; heard.read(reinterpret_cast<char*>(ears), sizeof ears);) {
        if (ears[0] != 0 && silence > 100) {
            ++beginnings;
            loudest = std::max(loudest, std::abs(ears[0]));
        }
        silence = ears[0] == 0 ? silence + 1 : 0;
    }
    EXPECT_GE(beginnings, 20);
    EXPECT_LT(loudest, 100);
}

TEST_F(Sound, UnknownRecordingsAreNone) {
    EXPECT_FALSE(AudioClip::Find("no such sound"));
    EXPECT_FALSE(AudioClip::Find(""));
    source.clip = nullptr;
    source.Play();
    EXPECT_FALSE(source.IsPlaying());
}

} // namespace
} // namespace engine
