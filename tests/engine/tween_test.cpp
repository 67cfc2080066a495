#include "engine/tween/tween.h"

#include <gtest/gtest.h>

#include "engine/frame.h"

namespace engine {
namespace {

struct Panel : Object {
    float x = 0;
    float X() const { return x; }
    void SetX(float value) { x = value; }
    Tween Move(float to, float seconds) {
        return Animate(*this, &Panel::X, &Panel::SetX, to, seconds).SetEase(Ease::Linear);
    }
    std::string told;
    std::function<void()> Tell(const char* what) {
        return [this, what] { told += what; };
    }
    Flow<> WaitFor(Tween tween) {
        co_await tween;
        told += "waited";
    }
};

void Frame(double seconds) {
    FrameLoop::The().Step(seconds);
}

TEST(Tween, MovesFromTheNextFrameOnAndReadsItsStartThen) {
    Panel panel;
    Frame(0.1);
    panel.Move(10, 1);
    panel.x = 5;
    EXPECT_EQ(panel.x, 5);
    Frame(0.5);
    EXPECT_FLOAT_EQ(panel.x, 7.5);
    Frame(5);
    EXPECT_EQ(panel.x, 10);
    EXPECT_EQ(Tweens::The().Count(), 0u);
}

TEST(Tween, CompleteRunsWhatRemainsAndKillRunsNothing) {
    for (bool complete : {true, false}) {
        Panel panel;
        Sequence sequence;
        sequence.AppendCallback(panel.Tell("a")).Append(panel.Move(10, 1)).AppendCallback(panel.Tell("b"));
        sequence.OnComplete(panel.Tell("c")).OnComplete(panel.Tell("d"));
        Frame(0.5);
        EXPECT_EQ(panel.told, "a");
        complete ? sequence.Complete() : sequence.Kill();
        Frame(1);
        EXPECT_EQ(panel.told, complete ? "abcd" : "a");
        EXPECT_FLOAT_EQ(panel.x, complete ? 10 : 5);
    }
}

TEST(Tween, ALongFrameRunsAllInTheOrderOfPuttingIn) {
    Panel panel;
    Sequence inner;
    inner.AppendInterval(0.2f).AppendCallback(panel.Tell("2"));
    Sequence outer;
    outer.AppendCallback(panel.Tell("1")).Append(inner).Join(panel.Move(4, 0.1f)).AppendCallback(panel.Tell("3"));
    panel.WaitFor(outer).Detach();
    Frame(10);
    EXPECT_EQ(panel.told, "123");
    EXPECT_EQ(panel.x, 4);
    Frame(0.1);
    EXPECT_EQ(panel.told, "123waited");
    Sequence empty;
    empty.OnComplete(panel.Tell("!"));
    Frame(0);
    EXPECT_EQ(panel.told, "123waited!");
}

TEST(Tween, ASequenceInAnotherOneReachesItsEnd) {
    for (int before = 1; before <= 20; ++before) {
        for (int length = 1; length <= 40; ++length) {
            Panel panel;
            Sequence inner, outer;
            inner.AppendInterval(static_cast<float>(length) / 20).AppendCallback(panel.Tell("!"));
            outer.AppendInterval(static_cast<float>(before) / 20).Append(inner);
            Frame(5);
            EXPECT_EQ(panel.told, "!") << before << "/20 s and " << length << "/20 s";
        }
    }
}

TEST(Tween, ASequenceEndsWithAllThatItPlays) {
    for (int tenths = 1; tenths <= 20; ++tenths) {
        Panel panel;
        Sequence sequence;
        sequence.Insert(tenths / 10.0, panel.Move(1, 0.2f).OnComplete(panel.Tell("!")));
        Frame(5);
        EXPECT_EQ(panel.told, "!") << "put in at " << tenths << "/10 s";
    }
}

TEST(Tween, DiesQuietlyWithItsTarget) {
    auto panel = MakeOwned<Panel>();
    Tween tween = panel->Move(1, 1);
    panel.reset();
    EXPECT_FALSE(tween.IsActive());
    Frame(0.1);
    EXPECT_EQ(Tweens::The().Count(), 0u);
}

TEST(Tween, PlaysWithoutEndHoweverShortItsRounds) {
    Panel panel;
    panel.Move(1, 1).SetEndless();
    for (int i = 0; i < 3; ++i) {
        Frame(1.25);
        EXPECT_FLOAT_EQ(panel.x, 0.25f * static_cast<float>(i + 1));
    }
    Tweens::The().Kill(panel);
    for (const float length : {0.0f, 1e-30f, 1e-6f}) {
        panel.Move(1, length).SetEndless();
        Frame(3600);
        Tweens::The().Complete(panel);
        EXPECT_EQ(panel.x, 1);
    }
}

TEST(Tween, EachRoundOfASequenceIsLikeTheFirst) {
    Panel panel;
    Sequence sequence;
    sequence.Append(panel.Move(1, 1).OnComplete(panel.Tell("x"))).SetEndless();
    Frame(1.25);
    EXPECT_FLOAT_EQ(panel.x, 0.25);
    Frame(1);
    EXPECT_EQ(panel.told, "xx");
    sequence.Complete();
    EXPECT_EQ(panel.told, "xxx");
}

TEST(Tween, ASequenceMayHoldWhatHasNoEnd) {
    for (const bool isEndless : {true, false}) {
        Panel panel, next;
        Sequence sequence;
        sequence.Append(panel.Move(1, 1).SetEndless()).Append(next.Move(2, 1)).AppendCallback(next.Tell("!"));
        if (isEndless) sequence.SetEndless();
        Frame(1.25);
        EXPECT_FLOAT_EQ(panel.x, 0.25);
        EXPECT_EQ(next.told, "");
        sequence.Complete();
        EXPECT_EQ(panel.x, 1);
        EXPECT_EQ(next.x, 2);
        EXPECT_EQ(next.told, "!");
    }
}

TEST(Tween, WhatASequencePlaysEndsOnlyWithIt) {
    Panel panel;
    Sequence sequence;
    sequence.Append(panel.Move(1, 1));
    Tweens::The().Kill(panel);
    Frame(0.5);
    Tweens::The().Kill(panel);
    Frame(0.5);
    EXPECT_EQ(panel.x, 1);
}

TEST(Tween, WhatTurnsKeepsItsShape) {
    Panel panel;
    glm::quat turn(1, 0, 0, 0);
    const auto quarter = glm::angleAxis(glm::radians(90.0f), glm::vec3(0, 1, 0));
    Animate(
        panel, [&] { return turn; }, [&](const glm::quat& now) { turn = now; }, quarter, 1)
        .SetEase(Ease::Linear);
    Frame(0.5);
    EXPECT_FLOAT_EQ(glm::length(turn), 1);
    EXPECT_FLOAT_EQ(glm::degrees(glm::angle(turn)), 45);
}

TEST(Ease, BeginsAt0AndEndsAt1) {
    for (int i = 0; i < static_cast<int>(Ease::Flash); ++i) {
        EXPECT_NEAR(Eased(static_cast<Ease>(i), 0), 0, 1e-3) << i;
        EXPECT_NEAR(Eased(static_cast<Ease>(i), 1), 1, 1e-6) << i;
    }
    EXPECT_GT(Eased(Ease::OutBack, 0.7f), 1);
}

} // namespace
} // namespace engine
