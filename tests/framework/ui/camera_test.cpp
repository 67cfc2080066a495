#include <fmt/format.h>
#include <gtest/gtest.h>

#include <map>

#include "engine/base/files.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/draw/window.h"
#include "engine/frame.h"
#include "engine/inject/installer.h"
#include "engine/input/input.h"
#include "engine/scene/collider.h"
#include "engine/scene/scenes.h"
#include "engine/text/content.h"
#include "engine/world/model_view.h"
#include "framework/ui/camera/camera_service.h"
#include "game/station/zone_view.h"
#include "support/folder.h"

namespace game {
namespace {

using engine::InputEvent;

/// The camera over a city, with the game's own values.
class CameraTest : public testing::Test {
protected:
    CameraTest() {
        engine::Installer::Run("CameraGameInstaller", *container);
        engine::Scenes::The().Make("City", *container);
        engine::SceneObject& object = engine::Create("world_camera", *engine::Scenes::The().Find("City"));
        eye = object.Get<engine::Camera>();
        pan = object.Get<CameraBounds3d>();
        zoom = object.Get<CameraBounds3dZoom>();
        service = &container->Get<ICameraService>();
        service->Initialize();
        Enter("cities/city_01");
    }
    ~CameraTest() override {
        service->Dispose();
        engine::Scenes::The().Clear();
        engine::Window::The().SetSize({720, 1280});
    }

    void Enter(const std::string& city) {
        const auto model = engine::Model::Get(city);
        engine::SceneObject& limits = engine::Scenes::The().Find("City")->AddChild("Limits");
        const auto limit = [&](const char* name) -> engine::SceneObject& {
            engine::SceneObject& object = limits.AddChild(name);
            object.SetWorldPosition(model->FindPoint(name)->place);
            return object;
        };
        service->SetLimits(limit("Camera_min"), limit("Camera_max"));
    }
    void Frame() {
        engine::FrameLoop::The().Step(1 / 60.0);
        service->Tick(1 / 60.0f);
    }
    void Frames(int count) {
        while (count--) Frame();
    }
    void Drag(const glm::vec2& from, const glm::vec2& to, int steps = 10) {
        engine::Input::The().Add({InputEvent::Kind::Down, from});
        for (int i = 1; i <= steps; ++i) {
            const float share = static_cast<float>(i) / static_cast<float>(steps);
            engine::Input::The().Add({InputEvent::Kind::Move, glm::mix(from, to, share)});
            Frame();
        }
    }
    void Release(const glm::vec2& at) {
        engine::Input::The().Add({InputEvent::Kind::Up, at});
        Frame();
    }
    glm::vec3 GroundUnder(const glm::vec2& pixels) const {
        return service->ViewportToWorldPoint(pixels / glm::vec2(720, 1280));
    }
    glm::vec3 Middle() const { return service->ViewportToWorldPoint({0.5f, 0.5f}); }

    engine::Owned<engine::Container> container = engine::MakeOwned<engine::Container>();
    engine::Camera* eye;
    CameraBounds3d* pan;
    CameraBounds3dZoom* zoom;
    ICameraService* service;
};

/// Where cars, trams and boats begin and end their ways.
std::vector<glm::vec3> EndsOfRoads(const std::string& city) {
    std::map<std::string, std::vector<glm::vec3>> roads;
    for (const auto& point : engine::Model::Get(city)->points)
        if (point.name.starts_with("Deco_road") || point.name.starts_with("Boat_road") || point.name == "Tram_road")
            roads[point.name].push_back(point.place);
    std::vector<glm::vec3> ends;
    for (const auto& [name, road] : roads) ends.insert(ends.end(), {road.front(), road.back()});
    return ends;
}

struct Area {
    glm::vec2 low, high;
};
std::vector<Area> Ground(const std::string& city) {
    std::vector<Area> ground;
    for (engine::Line line : engine::ReadDataLines("models/" + city + ".txt")) {
        if (!line.Take("box")) continue;
        line.Word("a colour");
        float numbers[6];
        for (float& number : numbers) number = line.Number("a length");
        const auto [x, y, z, width, height, depth] = numbers;
        if (width * depth > 900) ground.push_back({{x - width / 2, z - depth / 2}, {x + width / 2, z + depth / 2}});
    }
    return ground;
}

TEST_F(CameraTest, NeverSeesTheEdgeOfACityOrOfItsRoads) {
    for (const char* city :
         {"cities/city_01", "cities/city_02", "cities/city_03", "cities/city_04", "cities/city_9999"}) {
        const auto ground = Ground(city);
        const auto ends = EndsOfRoads(city);
        Enter(city);
        for (const glm::ivec2 size : {glm::ivec2(360, 1280), glm::ivec2(540, 1260), glm::ivec2(720, 1280),
                                      glm::ivec2(960, 1280), glm::ivec2(1280, 720)}) {
            engine::Window::The().SetSize(size);
            for (const float factor : {0.0f, 0.25f, 0.5f, 0.75f, 1.0f}) {
                for (int i = 0; i < 16; ++i) {
                    const float angle = static_cast<float>(i) * 0.3927f;
                    pan->MoveCamera({60 * std::sin(angle), 0, 60 * std::cos(angle) - 8}, 0);
                    zoom->ApplyZoom(factor);
                    Frame();
                    SCOPED_TRACE(fmt::format("{} {}x{} zoom {} turn {}", city, size.x, size.y, factor, angle));
                    for (const glm::vec2 corner :
                         {glm::vec2(0, 0), glm::vec2(1, 0), glm::vec2(0, 1), glm::vec2(1, 1)}) {
                        const glm::vec3 seen = service->ViewportToWorldPoint(corner);
                        const bool isGround = std::ranges::any_of(ground, [&](const Area& area) {
                            return seen.x > area.low.x && seen.x < area.high.x && seen.z > area.low.y &&
                                   seen.z < area.high.y;
                        });
                        EXPECT_TRUE(isGround) << seen.x << " " << seen.z;
                        const glm::vec3 inside = glm::mix(seen, Middle(), 0.01f);
                        EXPECT_TRUE(service->CanShow(inside)) << inside.x << " " << inside.z;
                    }
                    for (const glm::vec3& end : ends) {
                        const auto seen = eye->ScreenPoint(end);
                        EXPECT_FALSE(seen && *seen == glm::clamp(*seen, {0, 0}, glm::vec2(size)))
                            << "somebody appears out of nothing at " << end.x << " " << end.z;
                    }
                }
            }
        }
    }
}

TEST_F(CameraTest, TheGroundFollowsTheFingerAndGlidesOn) {
    const glm::vec3 touched = GroundUnder({360, 400});
    Drag({360, 400}, {500, 900});
    Frames(60);
    EXPECT_LT(glm::distance(GroundUnder({500, 900}), touched), 0.01f);
    Drag({500, 900}, {360, 600});
    Release({360, 600});
    const glm::vec3 released = Middle();
    Frames(20);
    const float glided = glm::distance(Middle(), released);
    EXPECT_GT(glided, 1);
    Frames(600);
    const glm::vec3 rest = Middle();
    Frames(10);
    EXPECT_EQ(Middle(), rest);
}

TEST_F(CameraTest, ASlowFrameBeforeTheFingerLiftsThrowsNothing) {
    float glided[2];
    for (const bool isSlow : {false, true}) {
        pan->MoveCamera({0, 0, 0}, 0);
        Drag({360, 900}, {360, 700});
        const double seconds = isSlow ? 0.1 : 1 / 60.0;
        const float way = 1200 * static_cast<float>(seconds); // as fast as before
        engine::Input::The().Add({InputEvent::Kind::Move, {360, 700 - way}});
        engine::FrameLoop::The().Step(seconds);
        service->Tick(static_cast<float>(seconds));
        Release({360, 700 - way});
        const glm::vec3 released = Middle();
        Frames(300);
        glided[isSlow] = glm::distance(Middle(), released);
    }
    EXPECT_GT(glided[0], 1);
    EXPECT_LT(glided[1], glided[0] * 1.5f);
}

TEST_F(CameraTest, ASwipeWithinOneSlowFrameMovesTheGround) {
    const glm::vec3 start = Middle();
    engine::Input::The().Add({InputEvent::Kind::Down, {360, 500}});
    engine::Input::The().Add({InputEvent::Kind::Move, {360, 600}});
    engine::Input::The().Add({InputEvent::Kind::Up, {360, 600}});
    engine::FrameLoop::The().Step(0.125);
    service->Tick(0.125f);
    EXPECT_GT(glm::distance(Middle(), start), 1);
}

TEST_F(CameraTest, ComesBackAtOnceFromBeyondItsLimit) {
    pan->MoveCamera({-100, 0, 0}, 0);
    Drag({100, 600}, {700, 600}); // pulls against the limit
    Frames(30);
    const glm::vec3 held = GroundUnder({700, 600});
    engine::Input::The().Add({InputEvent::Kind::Move, {600, 600}});
    Frames(60);
    EXPECT_LT(glm::distance(GroundUnder({600, 600}), held), 0.05f);
    Release({600, 600});
}

TEST_F(CameraTest, KeepsItsLimitsInAWindowThatGrows) {
    pan->MoveCamera({-100, 0, 0}, 0);
    Frame();
    const glm::vec3 before = Middle();
    engine::Window::The().SetSize({960, 1280});
    Frame();
    EXPECT_GT(Middle().x, before.x + 0.2f);
}

TEST_F(CameraTest, SwipesComeBackAfterMovesAndPinchesUnlessItIsLocked) {
    const auto swipeMoves = [this] {
        const glm::vec3 before = Middle();
        Drag({360, 700}, {360, 400});
        Release({360, 400});
        const bool moved = glm::distance(Middle(), before) > 1;
        pan->MoveCamera({0, 0, 0}, 0);
        return moved;
    };
    const auto pinch = [this] {
        engine::Input::The().Add({.kind = InputEvent::Kind::Wheel, .position = {360, 640}, .wheel = 1});
        Frame();
    };
    int finished = 0;
    pan->MoveCamera({-5, 0, 5}, 1, [&] { ++finished; });
    pan->MoveCamera({5, 0, 5}, 0.5f);
    EXPECT_EQ(finished, 1); // another took its place
    Drag({360, 700}, {360, 400});
    Release({360, 400});
    Frames(60);
    EXPECT_LT(glm::distance(Middle(), {5, 0, 5}), 0.01f);
    EXPECT_TRUE(swipeMoves());
    pinch();
    EXPECT_TRUE(swipeMoves());

    pan->MoveCamera({5, 0, 5}, 0.5f, [&] { ++finished; });
    service->Lock(); // a dialog begins meanwhile
    Frames(60);
    EXPECT_EQ(finished, 2);
    pinch();
    EXPECT_FALSE(swipeMoves());
    service->Unlock();
    EXPECT_TRUE(swipeMoves());
}

TEST_F(CameraTest, AMoveMayReplaceAnotherOrBeginAtItsEnd) {
    std::string ended;
    const auto end = [&ended](const char* name) { return [&ended, name] { ended += name; }; };
    pan->MoveCamera({5, 0, 5}, 0.5f, end("a "));
    pan->MoveTween({5, 0, 0}, 0.5f, false, end("b "));
    EXPECT_EQ(ended, "a ");
    Frames(60);
    EXPECT_EQ(ended, "a b ");
    EXPECT_TRUE(pan->ListeningEvents());

    pan->MoveCamera({5, 0, 5}, 0.5f, [&] { pan->MoveCamera({-5, 0, 5}, 0.5f, end("d ")); });
    pan->MoveCamera({5, 0, 0}, 0.5f, end("c "));
    Frames(60);
    EXPECT_EQ(ended, "a b c d ");
    EXPECT_LT(glm::distance(Middle(), {-5, 0, 5}), 0.01f);
    EXPECT_TRUE(pan->ListeningEvents());
}

TEST_F(CameraTest, ADragGoesOnAfterSomethingElseMovedOrHeldTheCamera) {
    pan->MoveCamera({5, 0, 5}, 0.5f);
    Drag({360, 900}, {360, 500}, 60);
    Frames(60);
    const glm::vec3 touched = GroundUnder({360, 500});
    Drag({360, 500}, {360, 300});
    Frames(60);
    EXPECT_LT(glm::distance(GroundUnder({360, 300}), touched), 0.01f);
    service->Lock();
    Drag({360, 300}, {360, 700});
    service->Unlock();
    const glm::vec3 held = GroundUnder({360, 700});
    Drag({360, 700}, {360, 701}, 1);
    Frames(60);
    EXPECT_LT(glm::distance(GroundUnder({360, 701}), held), 0.1f);
    Release({360, 701});
}

TEST_F(CameraTest, ZoomsTowardsTheFingers) {
    const auto roll = [this](float notches) {
        engine::Input::The().Add({.kind = InputEvent::Kind::Wheel, .position = {200, 900}, .wheel = notches});
        Frames(90);
    };
    pan->MoveCamera({0, 0, 0}, 0);
    const glm::vec3 pointed = GroundUnder({200, 900});
    roll(4);
    EXPECT_LT(zoom->ZoomFactor(), 0.4f);
    EXPECT_LT(glm::distance(GroundUnder({200, 900}), pointed), 0.01f);
    service->ZoomTo(1, 0.5f).Detach();
    Frames(3);
    roll(4);
    EXPECT_LT(zoom->ZoomFactor(), 0.4f) << "also while it zooms by itself";
    service->Lock(); // then it keeps to what it looks at
    const glm::vec3 middle = Middle();
    roll(-2);
    EXPECT_LT(glm::distance(Middle(), middle), 0.01f);
}

TEST_F(CameraTest, FingersOnAMenuOrBeforeTheCityIsThereDontZoomIt) {
    const auto pinch = [this] {
        const float before = zoom->CurrentZoom();
        for (const int finger : {0, 1})
            engine::Input::The().Add({InputEvent::Kind::Down, {300 + 100 * finger, 640}, finger});
        Frame();
        engine::Input::The().Add({InputEvent::Kind::Move, {600, 640}, 1});
        Frame();
        for (const int finger : {0, 1})
            engine::Input::The().Add({InputEvent::Kind::Up, {300 + 300 * finger, 640}, finger});
        Frame();
        return zoom->CurrentZoom() != before;
    };
    EXPECT_TRUE(pinch());
    zoom->ApplyZoom(1);
    engine::SceneObject& menu = engine::Scenes::The().Find("City")->AddChild("Menu");
    menu.Add<engine::Canvas>();
    menu.Add<engine::Image>();
    EXPECT_FALSE(pinch());
    const float before = zoom->CurrentZoom();
    engine::Input::The().Add({.kind = InputEvent::Kind::Wheel, .position = {300, 640}, .wheel = 5});
    Frame();
    EXPECT_EQ(zoom->CurrentZoom(), before);
    menu.Destroy();
    service->Dispose();
    EXPECT_FALSE(pinch());
    service->Initialize();
    EXPECT_TRUE(pan->ListeningEvents());
    EXPECT_TRUE(pinch());

    zoom->minimumZoom = zoom->maximumZoom;
    EXPECT_EQ(zoom->ZoomFactor(), 0);
}

TEST_F(CameraTest, OneFingerGoesOnWhereAPinchEnded) {
    const auto send = [this](InputEvent::Kind kind, int finger, const glm::vec2& at) {
        engine::Input::The().Add({.kind = kind, .position = at, .finger = finger});
        Frame();
    };
    pan->MoveCamera({0, 0, 0}, 0);
    send(InputEvent::Kind::Down, 0, {360, 640});
    send(InputEvent::Kind::Move, 0, {330, 640});
    send(InputEvent::Kind::Down, 1, {430, 640});
    for (float spread = 0; spread <= 150; spread += 10) {
        send(InputEvent::Kind::Move, 0, {330 - spread, 640});
        send(InputEvent::Kind::Move, 1, {430 + spread, 640});
    }
    send(InputEvent::Kind::Up, 1, {580, 640});
    Frames(60);
    const glm::vec3 held = GroundUnder({180, 640});
    send(InputEvent::Kind::Move, 0, {181, 640});
    Frames(60);
    EXPECT_LT(glm::distance(GroundUnder({181, 640}), held), 0.1f);
    send(InputEvent::Kind::Up, 0, {181, 640});
}

TEST_F(CameraTest, BringsAPointToItsPlaceOnTheScreen) {
    zoom->ApplyZoom(1);
    const glm::vec3 before = Middle();
    auto centring = service->CenterOnPoint({4, 0, -6}, 0.25f, 0.45f, 0.5f);
    EXPECT_EQ(Middle(), before); // asking moves nothing
    Frames(20);
    EXPECT_TRUE(centring.IsRunning());
    Frames(20);
    EXPECT_FALSE(centring.IsRunning());
    EXPECT_FLOAT_EQ(zoom->ZoomFactor(), 0.25f);
    // Half the view is measured on the ground, so on the screen it is a little less.
    const glm::vec3 wanted = glm::mix(Middle(), service->ViewportToWorldPoint({0.5f, 1}), 0.45f);
    EXPECT_LT(glm::distance(wanted, glm::vec3(4, 0, -6)), 0.01f);
}

TEST_F(CameraTest, ComesEverNearerToWhatItCentres) {
    const glm::vec3 room(-5, 0, -6);
    zoom->ApplyZoom(1);
    pan->MoveCamera({0, 0, 0}, 0);
    service->CenterOnPoint(room, 0.25f, 0, 0.5f).Detach();
    const auto away = [&] { return glm::distance(*eye->ScreenPoint(room), glm::vec2(360, 640)); };
    std::vector<float> steps;
    for (float last = away(), now; last > 1 && steps.size() < 60; last = now) {
        Frame();
        now = away();
        steps.push_back(last - now);
    }
    steps.erase(steps.begin()); // it begins in the next frame
    for (size_t i = 1; i < steps.size(); ++i)
        EXPECT_LT(steps[i], steps[i - 1] * 1.2f + 1) << "pushed again in frame " << i;
    EXPECT_GT(*std::ranges::min_element(steps), 0);
    EXPECT_LT(steps.back(), 5) << "it stops dead";
}

/// From where departments are looked at, as the city's scene has it.
std::vector<ZoneSetup> Setups(const std::string& scene) {
    std::vector<ZoneSetup> setups;
    for (engine::Line line : engine::ReadDataLines("scenes/" + scene + ".txt")) {
        if (!line.Take("-") || !line.Take("name")) continue;
        ZoneSetup& setup = setups.emplace_back(std::string(line.Word("a name")));
        if (line.Take("zoom")) setup.zoom = line.Number("a zoom");
    }
    return setups;
}

TEST_F(CameraTest, ACentredDepartmentIsSeenWhole) {
    auto& city = engine::Scenes::The().Find("City")->AddChild("Model").Add<engine::ModelView>();
    for (const auto& [scene, model] : {std::pair("City_01", "cities/city_01"),
                                       {"City_02", "cities/city_02"},
                                       {"City_03", "cities/city_03"},
                                       {"City_04", "cities/city_04"},
                                       {"City_Event", "cities/city_9999"}}) {
        city.Show(model);
        Enter(model);
        std::vector<ZoneView*> departments = AddZoneViews(city, Setups(scene));
        std::erase_if(departments, [](const ZoneView* zone) { return zone->ParentZoneView() != nullptr; });
        EXPECT_GE(departments.size(), 7u);
        for (const glm::ivec2 screen : {glm::ivec2(540, 1260), glm::ivec2(720, 1280), glm::ivec2(960, 1280)}) {
            engine::Window::The().SetSize(screen);
            for (const ZoneView* department : departments) {
                const glm::mat4& floor = department->Host().World();
                const glm::vec3 size = department->Host().Need<engine::Collider>().size;
                service->CenterOn(department->ZoomPoint(), 0, 0);
                Frames(2);
                for (const glm::vec2 corner :
                     {glm::vec2(-1, -1), glm::vec2(1, -1), glm::vec2(-1, 1), glm::vec2(1, 1)}) {
                    const glm::vec2 half = glm::vec2(size.x, size.z) * corner * 0.5f;
                    const glm::vec4 place = floor * glm::vec4(half.x, 0, half.y, 1);
                    const glm::vec2 seen = *eye->ScreenPoint(place) / glm::vec2(screen);
                    EXPECT_TRUE(seen == glm::clamp(seen, 0.0f, 1.0f))
                        << department->id << " " << seen.x << " " << seen.y;
                }
            }
        }
    }
}

TEST_F(CameraTest, FollowsSomethingWithinTheLimits) {
    engine::SceneObject& car = engine::Scenes::The().Find("City")->AddChild("Car");
    service->LockOnElement(car);
    for (int i = 0; i < 300; ++i) {
        car.SetWorldPosition(car.WorldPosition() + glm::vec3(0.03f, 0, 0));
        Frame();
    }
    Frames(120);
    EXPECT_LT(glm::distance(Middle(), car.WorldPosition()), 0.05f);
    EXPECT_NEAR(glm::distance(eye->Host().WorldPosition(), Middle()), 48, 0.01);
    car.SetWorldPosition({500, 0, 0});
    Frames(300);
    EXPECT_LT(Middle().x, 50);
    EXPECT_FALSE(pan->ListeningEvents());
    car.Destroy();
    Frame();
    EXPECT_TRUE(pan->ListeningEvents()) << "nobody else would give it back";
}

TEST_F(CameraTest, WhatIsBorrowedNobodyElseMoves) {
    service->Borrow();
    service->LockOnElement(engine::Scenes::The().Find("City")->AddChild("Car"));
    service->Unlock();
    const glm::vec3 before = Middle();
    Drag({360, 900}, {360, 600});
    Release({360, 600});
    EXPECT_EQ(Middle(), before);
    service->GiveBack();
    EXPECT_TRUE(pan->ListeningEvents());
}

TEST_F(CameraTest, KeepsItsLimitsWhereItLooksStraightDown) {
    eye->Host().SetRotation(glm::quat(glm::radians(glm::vec3(90, 195, 0))));
    pan->RefreshCameraAxis();
    pan->MoveCamera({0, 0, 100}, 0);
    EXPECT_LT(glm::length(Middle()), 99);
}

TEST_F(CameraTest, NoGlideOutlivesWhatCameAfterIt) {
    engine::SceneObject& car = engine::Scenes::The().Find("City")->AddChild("Car");
    const std::function<void()> between[] = {
        [&] {
            service->LockOnElement(car);
            Frames(120);
            service->Unlock();
        },
        [&] {
            service->Dispose();
            service->Initialize();
        },
    };
    for (const auto& happen : between) {
        Drag({360, 900}, {360, 600});
        Release({360, 600});
        happen();
        const glm::vec3 before = Middle();
        Frames(20);
        EXPECT_LT(glm::distance(Middle(), before), 0.001f);
    }
}

TEST(CameraInsideVolume, ComesBackBetweenItsWalls) {
    const TestData data;
    engine::WriteFile(data.path / "templates/hall.txt", R"(object Hall
    object Left at 5 0 0
    object Right at -5 0 0
    object Down at 0 0 -12
    object Up at 0 0 3
    object Camera
        Camera
        CameraInsideVolume3d walls Left Right Down Up
)");
    const auto nothing = engine::MakeOwned<engine::Container>();
    engine::SceneObject& scene = engine::Scenes::The().Make("Scene", *nothing);
    EXPECT_EQ(scene.AddChild("Free").Add<CameraInsideVolume3d>().RefreshBounds(), None);
    engine::SceneObject& object = *engine::Create("hall", scene).Find("Camera");
    object.Need<engine::Camera>().LookAt({0, 0, 0}, 7, 180); // its front is that of the walls, and +x is left
    auto& camera = object.Need<CameraInsideVolume3d>();
    camera.Initialize();
    const auto moveTo = [&](const glm::vec3& ground) {
        camera.MoveCamera(ground, 0);
        return object.WorldPosition();
    };
    EXPECT_NEAR(moveTo({20, 0, 0}).x, 5, 0.01);
    EXPECT_NEAR(moveTo({-20, 0, 0}).x, -5, 0.01);
    EXPECT_NEAR(moveTo({0, 0, -30}).z, -12, 0.01);
    EXPECT_NEAR(moveTo({0, 0, 30}).z, 3, 0.01);
    camera.Dispose();
    engine::Scenes::The().Clear();
}

} // namespace
} // namespace game
