#include <gmock/gmock.h>

#include <tuple>

#include "engine/base/clock.h"
#include "engine/frame.h"
#include "game/people/walking/unit_walk.h"

namespace game {
namespace {

using engine::Clock;
using glm::vec3;
using testing::ElementsAre;

constexpr float frame = 0.125f; // exact in binary

struct Walker final : engine::Object, INavigationUnit, INavigationEventsListener {
    explicit Walker(UnitWalkController::Corners corners) : Walk(*this, *this, corners) { Walk.listener = this; }

    UnitWalkController Walk;
    vec3 place{0};
    float speed = 2;
    std::string heard;
    std::function<void()> onLeg = [] {};

    vec3 Position() const override { return place; }
    float Speed() const override { return speed; }
    void OnWalk(float) override { place = Walk.Place(); }
    void OnNavigationCompleted() override { heard += "there "; }
    void OnNavigationSegmentCompleted(const vec3&) override {
        heard += "leg ";
        std::exchange(onLeg, [] {})();
    }
    void OnNavigationError(const std::string&) override { heard += "error "; }
};

struct Walking : testing::Test {
    engine::Container container;
    UnitWalkSystem& system = [this]() -> UnitWalkSystem& {
        Clock::The().Reset();
        container.Bind<UnitWalkSystem>().To<UnitWalkSystem>();
        return container.Get<UnitWalkSystem>();
    }();
    engine::Owned<Walker> walker = Make();

    engine::Owned<Walker> Make(UnitWalkController::Corners corners = UnitWalkController::Corners::Sharp) {
        return container.Make<Walker>(corners);
    }
    void Go(std::vector<vec3> way) { walker->Walk.MoveWithPath(way); }
    void Frames(int count, float seconds = frame) {
        for (int i = 0; i < count; ++i) {
            Clock::The().Step(double{seconds});
            if (Clock::The().isPlaying) system.Tick(seconds);
        }
    }
    ~Walking() override { Clock::The().isPlaying = true; }
};

TEST_F(Walking, PlacesFollowFromTheTimePlayed) {
    Go({{1, 0, 0}, {5, 0, 0}, {5, 0, 2}}); // two seconds, then one
    Frames(4);
    EXPECT_EQ(walker->place, vec3(2, 0, 0));
    Clock::The().isPlaying = false;
    Frames(100);
    EXPECT_EQ(walker->place, vec3(2, 0, 0)) << "in a pause";
    Clock::The().isPlaying = true;
    Frames(1, 1); // a slow frame
    EXPECT_EQ(walker->place, vec3(4, 0, 0));
    walker->speed = 100; // that is for the next way
    Frames(8);
    EXPECT_EQ(walker->place, vec3(5, 0, 1));
    EXPECT_EQ(walker->heard, "leg leg ");
    Frames(5);
    EXPECT_EQ(walker->place, vec3(5, 0, 2));
    EXPECT_EQ(walker->heard, "leg leg there ");
    EXPECT_FALSE(walker->Walk.IsWalking());
}

TEST_F(Walking, LegsAreToldOneAFrame) {
    Go({{0, 0, 0}, {0.01f, 0, 0}, {0.02f, 0, 0}, {0.03f, 0, 0}});
    Frames(2);
    EXPECT_EQ(walker->heard, "leg leg leg ");
    Frames(1);
    EXPECT_EQ(walker->heard, "leg leg leg there ");
    Go({{7, 0, 0}}); // leads nowhere, and ends like all others
    Frames(1);
    EXPECT_EQ(walker->heard, "leg leg leg there leg there ");
}

TEST_F(Walking, WhoHasToWaitComesLater) {
    Go({{0, 0, 0}, {4, 0, 0}});
    Frames(8);
    walker->Walk.Hold(0.5f);
    Frames(8);
    EXPECT_EQ(walker->place, vec3(3, 0, 0));
}

TEST_F(Walking, AListenerMaySendItSomewhereElse) {
    Go({{0, 0, 0}, {1, 0, 0}, {2, 0, 0}});
    walker->onLeg = [this] { Go({{0, 0, 5}, {0, 0, 9}}); };
    Frames(9);
    EXPECT_EQ(walker->place, vec3(0, 0, 5 + 0.5f * 2));
    walker->onLeg = [this] { walker->Walk.ForceStopWalk(); };
    Go({{0, 0, 0}, {1, 0, 0}});
    Frames(9);
    EXPECT_FALSE(walker->Walk.IsWalking());
    EXPECT_THAT(walker->heard, testing::Not(testing::HasSubstr("there")));
}

TEST_F(Walking, ItMayBeThereAtOnce) {
    for (const bool isTold : {false, true}) {
        Go({{0, 0, 0}, {4, 0, 0}, {4, 0, 4}});
        Frames(1);
        walker->heard.clear();
        walker->Walk.FinishInstantly(isTold);
        EXPECT_EQ(walker->place, vec3(4, 0, 4));
        EXPECT_EQ(walker->heard, isTold ? "leg there " : "leg ");
        EXPECT_FALSE(walker->Walk.IsWalking());
    }
}

TEST_F(Walking, AWayWithNamesIsFoundOnceAndCanBeKept) {
    system.cache.AddToCache("GATE", "HALL", {{1, 0, 0}, {3, 0, 0}});
    system.cache.AddToCache("GATE", "HALL", {{9, 9, 9}});
    system.cache.Save();
    system.cache = {};
    EXPECT_FALSE(system.cache.GetFromCache("GATE", "HALL"));
    system.cache.Load();
    walker->Walk.MoveWithPathfinding(vec3(0), vec3(3, 0, 0), "GATE", "HALL");
    Frames(4);
    EXPECT_EQ(walker->place, vec3(2, 0, 0));
}

TEST_F(Walking, RoundCornersAreSmoothHoweverShortTheLegs) {
    for (const auto& [degrees, length, isCurve] : {std::tuple(4.9f, 10.0f, false),
                                                   {5.1f, 10.0f, true},
                                                   {90.0f, 10.0f, true},
                                                   {90.0f, 1.2f, true},
                                                   {170.0f, 0.5f, true}}) {
        SCOPED_TRACE(testing::Message() << degrees << " degrees, legs of " << length);
        walker = Make(UnitWalkController::Corners::Round);
        const vec3 turned(std::cos(glm::radians(degrees)), 0, std::sin(glm::radians(degrees)));
        const vec3 corner(length, 0, 0);
        Go({vec3(0), corner, corner + turned * length, corner + turned * length * 2.0f});
        float nearest = length, longest = 0;
        vec3 ahead(1, 0, 0);
        for (int i = 0; i < 2000 && walker->Walk.IsWalking(); ++i) {
            const vec3 before = walker->place;
            Frames(1, 1 / 64.0f);
            const vec3 step = walker->place - before;
            longest = std::max(longest, glm::length(step));
            if (length > 1 && glm::length(step) > 0.001f) {
                const vec3 last = std::exchange(ahead, glm::normalize(step));
                EXPECT_GT(glm::dot(last, ahead), 0.9f) << "it turns at once";
            }
            nearest = std::min(nearest, glm::distance(corner, walker->place));
        }
        EXPECT_EQ(walker->place, corner + turned * length * 2.0f);
        EXPECT_EQ(nearest > 0.05f, isCurve);
        EXPECT_LT(longest, 0.1f) << "it jumps";
    }
}

TEST_F(Walking, NoMoreThanSoManyGoAtATime) {
    std::vector<engine::Owned<Walker>> crowd;
    const vec3 way[] = {vec3(0), vec3(4, 0, 0)};
    while (system.CanCreateMoreUnits()) {
        crowd.push_back(Make());
        crowd.back()->Walk.MoveWithPath(way);
    }
    EXPECT_EQ(crowd.size(), 2500);
    Go({vec3(0), vec3(4, 0, 0)});
    Frames(8);
    EXPECT_EQ(walker->place, vec3(0));
    EXPECT_EQ(walker->heard, "error ");
    EXPECT_EQ(crowd.back()->place, vec3(2, 0, 0));
    crowd.pop_back();
    engine::FreeDestroyed();
    Go({vec3(0), vec3(4, 0, 0)});
    Frames(8);
    EXPECT_EQ(walker->place, vec3(2, 0, 0)) << "somebody has left";
}

} // namespace
} // namespace game
