#include <gtest/gtest.h>

#include "engine/frame.h"
#include "engine/scene/scenes.h"
#include "engine/sound/voice.h"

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

TEST_F(Sound, UnknownRecordingsAreNone) {
    EXPECT_FALSE(AudioClip::Find("no such sound"));
    EXPECT_FALSE(AudioClip::Find(""));
    source.clip = nullptr;
    source.Play();
    EXPECT_FALSE(source.IsPlaying());
}

} // namespace
} // namespace engine
