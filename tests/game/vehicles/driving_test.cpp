#include "game/vehicles/driving.h"

#include <gtest/gtest.h>

#include "engine/base/clock.h"
#include "engine/frame.h"
#include "engine/scene/scenes.h"
#include "game/people/walking/unit_walk.h"
#include "game/streets/road_view.h"

namespace game {
namespace {

using engine::Collider;
using glm::vec3;

/// Drives a way again and again.
struct Car final : engine::Component, INavigationUnit, INavigationEventsListener {
    UnitWalkController Walk{*this, *this, UnitWalkController::Corners::Round};
    Driving* driving = nullptr;
    const std::vector<Car*>* all = nullptr;
    std::vector<vec3> way;
    Collider* body = nullptr;
    int rounds = 0;
    float stood = 0, longest = 0; // seconds

    void SetOut(const std::vector<vec3>& along) {
        way = along;
        Walk.listener = this;
        body = &Host().Add<Collider>();
        body->size = {1.15f, 1.2f, 2.5f};
        body->isSolid = true;
        driving = &Host().Add<Driving>();
        Go();
    }
    void Go() {
        std::vector<vec3> path = way;
        const auto isTaken = [&](const Car* other) {
            return other != this && glm::distance(other->Position(), path[0]) < 6;
        };
        while (std::ranges::any_of(*all, isTaken)) path[0] += glm::normalize(path[0] - path[1]) * 4.0f;
        Host().SetPosition(path[0]);
        Walk.MoveWithPath(path);
    }
    vec3 Position() const override { return Host().Position(); }
    float Speed() const override { return 6; }
    void OnWalk(float seconds) override {
        driving->Drive(Walk);
        const vec3 ahead = Walk.PointAhead(0.8f) - Walk.PointAhead(-0.8f);
        Host().SetRotation(glm::angleAxis(std::atan2(ahead.x, ahead.z), vec3(0, 1, 0)));
        Host().SetPosition(Walk.PointAhead(0));
        stood = driving->Speed() < 0.1f ? stood + seconds : 0;
        longest = std::max(longest, stood);
    }
    void OnNavigationCompleted() override {
        ++rounds;
        Go();
    }
    void OnNavigationError(const std::string&) override {}
};

struct Roads : testing::Test {
    engine::Container container;
    engine::SceneObject* scene = nullptr;
    std::vector<Car*> cars;

    Roads() {
        engine::Scenes::The().Clear();
        container.Bind<UnitWalkSystem>().To<UnitWalkSystem>();
        container.Bind<Crossroads>().To<Crossroads>();
        scene = &engine::Scenes::The().Make("Roads", container);
    }
    ~Roads() override { engine::Scenes::The().Clear(); }

    Car& Drive(const std::vector<vec3>& way) {
        auto& car = scene->AddChild("car").Add<Car>();
        cars.push_back(&car);
        car.all = &cars;
        car.SetOut(way);
        return car;
    }
    Collider& Person(const vec3& place) {
        auto& object = scene->AddChild("person");
        object.SetPosition(place);
        auto& body = object.Add<Collider>();
        body.shape = Collider::Shape::Ball;
        body.middle = {0, 0.6f, 0};
        body.size = vec3(0.7f);
        body.isSolid = true;
        return body;
    }
    template <class F>
    void Frames(int count, F&& each) {
        for (int i = 0; i < count; ++i) {
            engine::FrameLoop::The().Step(0.05);
            container.Get<UnitWalkSystem>().Tick(0.05f);
            each();
        }
    }
    /// Pairs that touch now.
    int Crashes() const {
        int count = 0;
        for (const Car* car : cars)
            for (const Car* other : cars)
                for (const float nose : {-1.1f, 0.0f, 1.1f}) {
                    const vec3 place = other->Position() + other->Host().Rotation() * vec3(0, 0, nose);
                    const vec3 seen = glm::inverse(car->Host().Rotation()) * (place - car->Position());
                    count += other != car && std::abs(seen.x) < 0.55f && std::abs(seen.z) < 1.2f;
                }
        return count;
    }
};

TEST_F(Roads, CarsStopForThoseWhoCrossAndNotForThoseWhoWait) {
    Car& car = Drive({{0, 0, 0}, {30, 0, 0}});
    Collider& waiting = Person({12, 0, 1.1f});
    Frames(200, [] {});
    EXPECT_EQ(car.rounds, 1) << "somebody waits at the kerb";
    waiting.Host().SetPosition({20, 0, 0.3f});
    float nearest = 100;
    Frames(300, [&] { nearest = std::min(nearest, glm::distance(car.Position(), waiting.Host().Position())); });
    EXPECT_LE(car.rounds, 2);
    EXPECT_GT(nearest, 1.25f + 0.3f);
    waiting.Host().SetPosition({20, 0, 3});
    Frames(200, [] {});
    EXPECT_GE(car.rounds, 2);
}

TEST_F(Roads, ACarGoesRoundItsCornerWithoutAJump) {
    Car& car = Drive({{0, 0, 0}, {20, 0, 0}, {20, 0, 20}});
    vec3 place = car.Position();
    glm::quat turn(1, 0, 0, 0);
    float fastest = 0, sharpest = 0;
    Frames(5, [&] { place = car.Position(), turn = car.Host().Rotation(); });
    Frames(120, [&] {
        fastest = std::max(fastest, glm::distance(place, car.Position()));
        sharpest = std::max(sharpest, 2 * std::acos(std::min(1.0f, std::abs(glm::dot(turn, car.Host().Rotation())))));
        place = car.Position(), turn = car.Host().Rotation();
    });
    EXPECT_LT(fastest, 6 * 0.05f * 1.1f) << "units in a frame";
    EXPECT_LT(glm::degrees(sharpest), 10);
}

/// Where nothing else says who waits.
TEST_F(Roads, WhoeverComesFromTheRightGoesFirst) {
    const Car& left = Drive({{-20, 0, 0}, {20, 0, 0}});
    const Car& right = Drive({{0, 0, 20}, {0, 0, -20}});
    int crashes = 0;
    Frames(20 * 6, [&] {
        crashes += Crashes();
        EXPECT_TRUE(left.Position().x < 0 || right.Position().z < 0) << "it didn't wait";
    });
    EXPECT_EQ(crashes, 0);
    EXPECT_LT(right.longest, 0.5f);
    Frames(20 * 6, [] {});
    EXPECT_GE(left.rounds, 1);
}

/// Four roads where each car may have to wait for the next, round in a circle.
TEST_F(Roads, CarsDontTouchAndNeverWaitForEachOtherForEver) {
    for (int i = 0; i < 4; ++i) {
        const float behind = static_cast<float>(i) * 7;
        Drive({{-20 - behind, 0, .8f}, {20, 0, .8f}});
        Drive({{.8f, 0, 20 + behind}, {.8f, 0, -20}});
        Drive({{20 + behind, 0, -.8f}, {-20, 0, -.8f}});
        Drive({{-.8f, 0, -20 - behind}, {-.8f, 0, 20}});
    }
    std::vector<RoadView> roads;
    for (size_t i = 0; i < 4; ++i) roads.emplace_back(cars[i]->way);
    container.Get<Crossroads>().Find(roads);
    int crashes = 0;
    Frames(20 * 300, [&] { crashes += Crashes(); });
    for (const Car* car : cars) {
        EXPECT_LT(car->longest, 40);
        EXPECT_GE(car->rounds, 8);
    }
    EXPECT_LT(crashes, 100) << "in 6000 frames";
}

} // namespace
} // namespace game
