#include "engine/flow/flow.h"

#include <gtest/gtest.h>

#include <string>

#include "engine/base/log.h"
#include "engine/frame.h"

namespace engine {
namespace {

void Frames(int count, double seconds = 0.1) {
    for (int i = 0; i < count; ++i) FrameLoop::The().Step(seconds);
}

Flow<> TellResult(Flow<std::string>& from, std::string& told) {
    try {
        told += co_await from;
    } catch (const std::runtime_error&) {
        told += "!";
    }
}

struct Worker : Object {
    std::string done;
    Flow<> own;

    Flow<> Work() {
        done += "a";
        co_await NextFrame();
        done += "b";
        co_await Seconds(0.25);
        done += "c";
    }
    Flow<int> Fetch(int value) {
        co_await NextFrame();
        if (value < 0) throw std::runtime_error("nothing there");
        co_return value;
    }
    Flow<std::string> Spell(std::string word) {
        co_await NextFrame();
        if (word.empty()) throw std::runtime_error("nothing there");
        co_return word;
    }
    Flow<> Sum() {
        int sum = co_await Fetch(1);
        sum += co_await Fetch(2);
        done += std::to_string(sum);
        try {
            co_await Fetch(-1);
        } catch (const std::runtime_error&) {
            done += "!";
        }
    }
    Flow<> StopsItself() {
        co_await NextFrame();
        own.Stop();
        done += "on"; // up to the next wait
        co_await Until([] { return true; });
        done += "too far";
    }
    Flow<> WaitsForOther(Flow<>& other) {
        co_await other;
        done += "too far";
    }
    Flow<> WaitsForFrameEnd() {
        co_await EndOfFrame();
        done += "e";
        co_await EndOfFrame();
        done += "f";
    }
};

TEST(Flow, RunsInsideTheCallThenInLaterFrames) {
    Worker worker;
    worker.Work().Detach();
    EXPECT_EQ(worker.done, "a");
    Frames(1);
    EXPECT_EQ(worker.done, "ab");
    Frames(2);
    EXPECT_EQ(worker.done, "ab");
    Frames(1);
    EXPECT_EQ(worker.done, "abc");
    EXPECT_EQ(Flows::The().Count(), 0u);
}

struct StartsInUpdate : Worker {
    void Update() {
        if (done.empty()) Work().Detach();
    }
};

TEST(Flow, WhatBeginsInAFrameGoesOnInTheNext) {
    StartsInUpdate worker;
    FrameLoop::The().Add(Phase::Update, On<&StartsInUpdate::Update>(worker)); // before the flows step of that frame
    Frames(1);
    EXPECT_EQ(worker.done, "a");
    Frames(1);
    EXPECT_EQ(worker.done, "ab");
}

struct Fails : Object {
    void Fail() { throw std::runtime_error("it broke"); }
};

TEST(Frame, AnErrorEndsOnlyItsCallback) {
    Fails fails;
    StartsInUpdate worker;
    FrameLoop::The().Add(Phase::Update, On<&Fails::Fail>(fails));
    FrameLoop::The().Add(Phase::Update, On<&StartsInUpdate::Update>(worker));
    EXPECT_NO_THROW(Frames(2));
    EXPECT_EQ(worker.done, "ab");
}

TEST(Flow, EndOfFrameMayComeInTheSameFrame) {
    Worker worker;
    Flow<> flow = worker.WaitsForFrameEnd();
    Frames(1);
    EXPECT_EQ(worker.done, "e");
    Frames(1);
    EXPECT_EQ(worker.done, "ef");
}

TEST(Flow, PassesResultsAndErrorsOn) {
    Worker worker;
    Flow<> flow = worker.Sum();
    Frames(5);
    EXPECT_EQ(worker.done, "3!");
    EXPECT_FALSE(flow.IsRunning());
}

TEST(Flow, AnErrorThatNobodyAwaitsIsLoggedOnceInItsFrame) {
    for (const bool isAwaited : {false, true}) {
        int errors = 0;
        const auto before =
            log::Listen([&errors](LogLevel level, std::string_view) { errors += level == LogLevel::Error; });
        Worker worker;
        std::string told;
        Flow<std::string> kept = worker.Spell("");
        if (isAwaited) TellResult(kept, told).Detach();
        Frames(1);
        EXPECT_EQ(errors, isAwaited ? 0 : 1);
        Frames(2);
        kept.Detach();
        Frames(1);
        EXPECT_EQ(errors, isAwaited ? 0 : 1);
        log::Listen(before);
    }
}

TEST(Flow, EndsWithItsOwner) {
    auto worker = MakeOwned<Worker>();
    Worker* raw = worker.get();
    raw->Work().Detach();
    worker.reset();
    Frames(1);
    EXPECT_EQ(Flows::The().Count(), 0u);
}

Flow<> Nested(int depth) {
    if (depth > 0)
        co_await Nested(depth - 1);
    else
        co_await NextFrame();
}

Flow<> TellAfter(Object&, Flow<>& other, std::string& told) {
    co_await other;
    told += "too late";
}

TEST(Flow, EndsWithItsOwnerAlsoInTheFrameInWhichItWouldGoOn) {
    std::string told;
    Flow<> other = Nested(0);
    auto owner = MakeOwned<Worker>();
    TellAfter(*owner, other, told).Detach();
    owner.reset();
    Frames(1);
    EXPECT_FALSE(other.IsRunning());
    EXPECT_EQ(told, "");
}

Flow<> StopNextFrame(Flow<>& other) {
    co_await NextFrame();
    other.Stop();
}
Flow<> TellNextFrame(std::string& told) {
    co_await NextFrame();
    told += "on";
}

TEST(Flow, StoppedByAnotherDoesNotGoOnInThatFrame) {
    std::string told;
    Flow<> stopped;
    StopNextFrame(stopped).Detach();
    stopped = TellNextFrame(told);
    Frames(2);
    EXPECT_EQ(told, "");
}

TEST(Flow, TellsAllWhoWaitForItHowItEnded) {
    for (const bool fails : {false, true}) {
        std::string told;
        Worker worker;
        Flow<std::string> flow = worker.Spell(fails ? "" : "long enough to be kept elsewhere ");
        Flow<> first = TellResult(flow, told), second = TellResult(flow, told);
        Frames(1);
        EXPECT_EQ(told, fails ? "!!" : "long enough to be kept elsewhere long enough to be kept elsewhere ");
    }
}

TEST(Flow, MayBeStoppedFromInside) {
    Worker worker;
    worker.own = worker.StopsItself();
    Flow<> waiting = worker.WaitsForOther(worker.own);
    Frames(3);
    EXPECT_EQ(worker.done, "on");
    EXPECT_FALSE(waiting.IsRunning()) << "who waits for a stopped flow is stopped too";
    worker.own.Detach();
    waiting.Detach();
    Frames(1);
    EXPECT_EQ(Flows::The().Count(), 0u);
}

TEST(Flow, StoppingStopsTheFlowThatItAwaits) {
    Worker worker;
    Flow<> sum = worker.Sum();
    EXPECT_EQ(Flows::The().Count(), 2u);
    sum.Stop();
    sum.Detach();
    Flows::The().Free(); // in the next frame that one would be over by itself
    EXPECT_EQ(Flows::The().Count(), 0u);
}

struct Lantern : Object {
    bool isLit = false;
    Flow<> work;
    Flow<> Shine() {
        struct Light {
            Lantern& lantern;
            ~Light() { lantern.isLit = false; }
        } light{*this};
        isLit = true;
        co_await Seconds(100);
    }
};
struct House : Object {
    Owned<Lantern> lantern = MakeOwned<Lantern>();
};

TEST(Flow, IsFreedBeforeItsOwnerAlsoWhereThatBelongsToAnother) {
    for (const bool isHeld : {false, true}) {
        auto house = MakeOwned<House>();
        Lantern& lantern = *house->lantern;
        lantern.work = lantern.Shine();
        if (!isHeld) lantern.work.Detach();
        house.reset();
        Frames(1);
        EXPECT_EQ(Flows::The().Count(), 0u);
    }
}

Flow<> StopsAnotherAtItsEnd() {
    struct Guard {
        Flow<> other = Nested(0);
        ~Guard() { other.Stop(); }
    } guard;
    co_await Seconds(100);
}

TEST(Flow, MayStopOthersWhileItIsFreed) {
    Flow<> flow = StopsAnotherAtItsEnd();
    flow.Stop();
    Flows::The().Free();
    EXPECT_EQ(Flows::The().Count(), 0u);
    Frames(1);
}

TEST(Flow, NestsDeeplyAndEndsInOneFrame) {
    Flow<> flow = Nested(1000);
    Frames(1);
    EXPECT_FALSE(flow.IsRunning());
}

} // namespace
} // namespace engine
