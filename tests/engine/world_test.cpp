#include <gmock/gmock.h>

#include "allocations.h"
#include "engine/base/clock.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/memory.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/draw/window.h"
#include "engine/frame.h"
#include "engine/reports.h"
#include "engine/scene/scenes.h"
#include "engine/sound/sound.h"
#include "engine/text/content.h"
#include "engine/world/camera.h"
#include "engine/world/light.h"
#include "engine/world/palette.h"
#include "engine/world/particles.h"
#include "engine/world/scenery.h"
#include "support/folder.h"

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

glm::vec3 Rounded(const glm::vec3& point) {
    return glm::round(point * 1000.0f) / 1000.0f + 0.0f; // no -0
}

struct Listener {
    void Hear() { ++times; }
    int times = 0;
};

/// Models of a test's own, in the game's colours.
class World : public testing::Test {
protected:
    World() {
        Material::Get("plain"); // read from the game's data
        Light::At(0);
        Palette::The();
        for (const char* sound : {"door_open", "door_close", "engine", "stamp", "keyboard"}) AudioClip::Find(sound);
        _ownData.emplace();
        Model::ForgetAll();
        _listener = engine::log::Listen([this](LogLevel, std::string_view line) { logged.emplace_back(line); });
    }
    ~World() override {
        Scenes::The().Clear();
        FreeDestroyed();
        ReleaseUnusedAssets();
        EXPECT_TRUE(Scenery::The().Batches().empty()) << "models that nobody shows any more";
        engine::log::Listen(_listener);
        _ownData.reset();
        Model::ForgetAll();
    }

    void Write(const std::string& name, const std::string& text) {
        WriteFile(DataFolder() / ("models/" + name + ".txt"), text);
    }
    ModelView& Show(const std::string& model, const glm::vec3& at = glm::vec3(0)) {
        SceneObject& object = scene.AddChild("thing");
        object.SetPosition(at);
        ModelView& view = object.Add<ModelView>();
        view.Show(model);
        return view;
    }
    static void Pass(double seconds) { FrameLoop::The().Step(seconds); }

    Container nothing;
    SceneObject& scene = Scenes::The().Make("scene", nothing);
    std::vector<std::string> logged;

private:
    std::optional<TestData> _ownData;
    engine::log::Listener _listener;
};

} // namespace

TEST_F(World, WhatIsWrongInAModelIsNamedAndMarked) {
    const struct {
        const char *line, *reason;
    } cases[] = {
        {"box red 0 0 0 1 1", "a.txt:2: z is missing"},
        {"box rde 0 0 0 1 1 1", "there is no colour rde"},
        {"box red 0 0 0 1 1 1 egde .1", "\"egde\" is not understood here"},
        {"box red 0 0 0 1 1 inf", "z has to be a number, not \"inf\""},
        {"cyl red 0 0 0 1 1 1 sides 1000000000", "a round shape has 3 to 99 sides"},
        {"tiles red 0 0 0 1 0 1 step 0", "step has to be above 0"},
        {"ball red 0 0 0 0 0 0\nblob red 0 0 0 1 1 1", "there is no statement \"blob\""},
        {"use b", "there is no model b"},
        {"use a", "it uses itself"},
        {"place a 0 0 0", "it stands on itself"},
        {"part leaf", "there is no part leaf"},
        {"point Use 0 0 0 plays dance", "there is no clip dance"},
        {"paint top red", "nothing uses the paint top"},
        {"state open", "a state needs a layer above it"},
        {"layer legs\nstate walk pace speed 0", "a loop has to cover more than 0 units"},
    };
    for (const auto& [line, reason] : cases) {
        SCOPED_TRACE(line);
        Write("a", std::string("box red 0 0 0 1 1 1\n") + line + "\n");
        Model::ForgetAll();
        ForgetContentErrors();
        logged.clear();
        const auto model = Model::Get("a");
        EXPECT_THAT(logged, testing::Contains(HasSubstr(reason)));
        EXPECT_GT(model->Triangles().Triangles(), 0u); // the rest is still there
    }
    EXPECT_GT(Model::Get("missing")->Triangles().Triangles(), 0u);
    EXPECT_THAT(logged.back(), HasSubstr("missing.txt"));
}

TEST_F(World, AUsersPaintWins) {
    Write("chair", "paint seat steel\npaint back seat\nbox back 0 0 0 1 1 1\n");
    Write("room", "paint seat red\nuse chair\n");
    EXPECT_EQ(Model::Get("chair")->Triangles().vertices[0].colour, Palette::The().Find("steel"));
    EXPECT_EQ(Model::Get("room")->Triangles().vertices[0].colour, Palette::The().Find("red"));
}

TEST_F(World, NamelessThingsMeltAndWallsStretch) {
    Write("wall", "box red .5 0 0  1 2 .2\n"); // from x 0 to 1
    Write("house", "place wall 2 0 0 turn -90 long 5\nplace wall 0 0 0 as Gate\n");
    ModelView& house = Show("house");
    float farthest = 0;
    for (const Vertex& vertex : house.Shape().Triangles().vertices) farthest = std::max(farthest, vertex.place.z);
    EXPECT_NEAR(farthest, 5, 0.001);
    ASSERT_EQ(house.Host().Children().size(), 1u);
    EXPECT_EQ(house.Host().Find("Gate")->Get<ModelView>()->ModelName(), "wall");
}

TEST_F(World, RowsGoAlongTheirOwnAxisWhateverTheSize) {
    Write("tree", "box leaf 0 0 0  1 1 1\n");
    Write("alley", "place tree 0 0 0 turn -90 size 2 row 3 10\n");
    const Mesh& trees = Show("alley").Shape().Triangles();
    float nearest = 0, farthest = 0;
    for (const Vertex& vertex : trees.vertices) {
        nearest = std::min(nearest, vertex.place.z);
        farthest = std::max(farthest, vertex.place.z);
    }
    EXPECT_NEAR(nearest, -1, 0.001);
    EXPECT_NEAR(farthest, 21, 0.001);
}

TEST_F(World, PointsFollowTheirParts) {
    Write("clips/lift", "length 1\nturn arm 0 0 0 0  1 -90 0 0\n");
    Write("arm", "part arm 0 1 0\npoint Hand 0 -1 0\nlayer arm\nstate lift when up slides\n");
    Write("robot", "use arm 1 0 0 turn 90\n");
    ModelView& robot = Show("robot", {10, 0, 0});
    SceneObject* hand = robot.At("Hand");
    ASSERT_TRUE(hand);
    hand->AddChild("file");
    Pass(0.1);
    EXPECT_EQ(Rounded(hand->WorldPosition()), glm::vec3(11, 0, 0));

    robot.Host().Get<Animator>()->SetBool("up", true);
    for (int i = 0; i < 12; ++i) Pass(0.1);
    EXPECT_EQ(Rounded(hand->WorldPosition()), glm::vec3(12, 1, 0)); // the model's front looks to +x
    EXPECT_EQ(Rounded(glm::vec3(robot.PointWorld(*robot.Shape().FindPoint("Hand"))[3])), glm::vec3(12, 1, 0));
    EXPECT_EQ(robot.At("Nose"), nullptr);

    robot.Show("");
    EXPECT_TRUE(robot.Host().Children().empty());
}

namespace {

/// Somebody with two parts, who walks, waves and carries.
class Animation : public World {
protected:
    Animation() {
        Write("clips/walk", "length 1\nloop\nturn legs 0 10 0 0  1 10 0 0\nturn arms 0 20 0 0\n");
        Write("clips/idle", "length 1\nloop\nturn legs 0 0 0 0\nturn arms 0 0 0 0\n");
        Write("clips/wave", "length 2\nturn arms 0 0 0 0  2 40 0 0\n");
        Write("clips/carry", "length 1\nloop\nturn arms 0 -30 0 0\n");
        Write("someone",
              "part legs 0 0 0\npart arms 0 0 0\npart base\nbox red 0 0 0 1 1 1\n"
              "layer body\nstate walk when isMoving pace speed 2\nstate wave\nstate idle always\n"
              "layer arms\nstate carry when hasCrimeCase\n");
        animator = Show("someone").Host().Get<Animator>();
        animator->finished.Add(On<&Animation::Hear>(*this));
        Pass(0.1);
    }
    void Hear(std::string_view state) { heard.emplace_back(state); }
    std::vector<float> Turns() {
        std::vector<PartPose> parts(3);
        animator->Pose(parts.data());
        return {std::round(parts[1].turn.x), std::round(parts[2].turn.x)};
    }

    Animator* animator;
    std::vector<std::string> heard;
};

} // namespace

TEST_F(Animation, ALaterLayerWinsOnThePartsItMoves) {
    animator->SetBool("isMoving", true);
    animator->SetBool("hasCrimeCase", true);
    Pass(0.1);
    Pass(0.2);
    EXPECT_THAT(Turns(), ElementsAre(10, -30));
    animator->SetBool("hasCrimeCase", false);
    Pass(0.1);
    Pass(0.2);
    EXPECT_THAT(Turns(), ElementsAre(10, 20));
    EXPECT_EQ(animator->State(), "walk");
}

TEST_F(Animation, ChangesFadeWhereSomebodyLooks) {
    Turns();
    animator->SetBool("isMoving", true);
    Pass(0.01);
    EXPECT_THAT(Turns(), ElementsAre(0, 0));
    Pass(0.075);
    EXPECT_THAT(Turns(), ElementsAre(5, 10));
    Pass(0.1);
    EXPECT_THAT(Turns(), ElementsAre(10, 20));
}

TEST_F(Animation, OneShotsTellTheirEndAlsoWhileInactive) {
    animator->Host().SetActive(false);
    animator->SetTrigger("wave");
    Pass(0.1);
    EXPECT_EQ(animator->State(), "wave");
    Pass(1.5);
    EXPECT_THAT(heard, ElementsAre());
    Pass(0.6);
    EXPECT_THAT(heard, ElementsAre("wave"));
    EXPECT_EQ(animator->State(), "idle");

    animator->SetTrigger("wave"); // walking interrupts it
    Pass(0.1);
    animator->SetBool("isMoving", true);
    Pass(0.1);
    EXPECT_THAT(heard, ElementsAre("wave", "wave"));
    EXPECT_EQ(animator->State(), "walk");
}

TEST_F(Animation, WalkingKeepsPaceWithTheGround) {
    animator->SetBool("isMoving", true);
    animator->SetFloat("speed", 3);
    Pass(0.1);
    for (int i = 0; i < 100; ++i) Pass(0.1);
    EXPECT_NEAR(animator->LoopsPlayed(), 15, 0.01); // 10 s, 3 units a second, 2 units a loop
    EXPECT_EQ(animator->GetFloat("speed"), 3);
    EXPECT_FALSE(animator->GetBool("unheardOf"));
}

TEST_F(Animation, PlayedStatesStayUntilSomethingChanges) {
    animator->Play("walk");
    Pass(5);
    EXPECT_EQ(animator->State(), "walk");
    animator->SetBool("anything", true);
    Pass(0.1);
    EXPECT_EQ(animator->State(), "idle");
    animator->Play("wave", 1.5f);
    Pass(0.4);
    EXPECT_THAT(heard, ElementsAre("walk"));
    Pass(0.2);
    EXPECT_THAT(heard, ElementsAre("walk", "wave"));
    animator->Play("wave", 3600);
    Pass(0.1);
    EXPECT_THAT(heard, ElementsAre("walk", "wave", "wave")) << "over before the clock began";
}

TEST_F(World, ACameraAndItsScreenAgree) {
    Camera& camera = scene.AddChild("camera").Add<Camera>();
    EXPECT_EQ(Camera::Main(), &camera);
    camera.LookAt({3, 0, -2}, 50);
    const glm::vec2 size = Window::The().Size();
    EXPECT_LT(glm::distance(*camera.ScreenPoint({3, 0, -2}), size * 0.5f), 0.01f);
    EXPECT_GT(camera.ScreenPoint(glm::vec3(3, 0, -2) + camera.Right())->x, size.x * 0.5f + 1);
    EXPECT_FALSE(camera.ScreenPoint(camera.Host().WorldPosition() - camera.Forward()));

    const Ray ray = camera.RayThrough({100, 900});
    const glm::vec3 ground = ray.from - ray.direction * (ray.from.y / ray.direction.y);
    EXPECT_LT(glm::distance(*camera.ScreenPoint(ground), glm::vec2(100, 900)), 0.1f);
    const auto isInside = [&camera](const glm::vec3& point) {
        return std::ranges::all_of(
            camera.Planes(), [&point](const glm::vec4& plane) { return glm::dot(plane, glm::vec4(point, 1)) >= 0; });
    };
    EXPECT_TRUE(isInside(ground));
    EXPECT_FALSE(isInside(ground - camera.Right() * 10.0f));
}

TEST_F(World, ThePictureShowsModelsInTheLightOfTheHour) {
    Write("cube", "box white 0 0 0  4 .1 4\nbox red 0 0 0  1 1 1\n");
    Show("cube");
    Camera& camera = scene.AddChild("camera").Add<Camera>();
    camera.LookAt({0, 0.5f, 0}, 10);
    Window::The().SetSize({60, 60});
    const auto shoot = [](float day) {
        GlobalValues::The().Set("_CyclePosition", day);
        const Picture picture = Window::The().Shot();
        const uint8_t* middle = picture.At(30, 26);
        return glm::ivec3(middle[0], middle[1], middle[2]);
    };
    const glm::ivec3 noon = shoot(0.5f), midnight = shoot(0);
    GlobalValues::The().Set("_CyclePosition", 0.5f);
    Window::The().SetSize({720, 1280});
    EXPECT_GT(noon.r, 200);
    EXPECT_LT(noon.g, 120);
    EXPECT_LT(midnight.r, noon.r / 2);
}

TEST(WorldData, PeopleAndFurnitureStaySmall) {
    for (const auto& [folder, most] : {std::pair("models/people", 450u), {"models/furniture", 600u}})
        for (const std::string& path : DataFiles(folder, ".txt")) {
            const auto model = Model::Get(path.substr(7, path.size() - 11));
            EXPECT_LE(model->Triangles().Triangles(), most) << path;
        }
}

TEST_F(World, EffectsEndOnTheClock) {
    WriteFile(DataFolder() / "effects/dust.txt", "emitters\n    - model puff amount 5 seconds 1 life .5 1\n");
    Write("puff", "ball red 0 0 0 1 1 1\n");
    Particles& dust = scene.AddChild("dust").Add<Particles>();
    dust.effect = "dust";
    Listener heard;
    dust.ended.Add(On<&Listener::Hear>(heard));
    const auto count = [&dust] {
        int flying = 0;
        dust.ForEach([&flying](auto&) { ++flying; });
        return flying;
    };
    dust.Play();
    Pass(0.01);
    EXPECT_EQ(count(), 1);
    Pass(0.45);
    EXPECT_EQ(count(), 3);
    dust.Host().SetActive(false);
    Pass(1.5);
    EXPECT_EQ(heard.times, 0);
    Pass(0.1);
    EXPECT_EQ(heard.times, 1);
    EXPECT_FALSE(dust.IsPlaying());

    dust.Play();
    Pass(0.3);
    dust.Stop();
    Pass(1.1);
    EXPECT_EQ(heard.times, 2);
}

TEST_F(Animation, ASteadyFrameAllocatesNothing) {
    Camera& camera = scene.AddChild("camera").Add<Camera>();
    camera.LookAt({0, 0, 0}, 20);
    animator->SetBool("isMoving", true);
    SceneObject* hand = animator->Host().Get<ModelView>()->At("arms");
    hand->AddChild("file");
    size_t before = 0;
    for (int i = 0; i < 20; ++i) {
        if (i == 10) before = Allocations();
        animator->Host().SetPosition({0, 0, static_cast<float>(i) * 0.05f});
        Pass(1.0 / 60);
        Scenery::The().Collect(camera.Planes());
    }
    EXPECT_EQ(Allocations(), before);
}

TEST_F(World, WhileTheGameStandsStillItsPictureIsKeptUntilSomethingChanges) {
    Write("cube", "box white 0 0 0  4 .1 4\nbox red 0 0 0  1 1 1\n");
    Write("ball", "ball red 0 0 0  1 1 1\n");
    ModelView& cube = Show("cube");
    ModelView& ball = Show("ball", {-1, 0, 1});
    Show("ball", {1, 0, 1});
    Camera& camera = scene.AddChild("camera").Add<Camera>();
    camera.LookAt({0, 0.5f, 0}, 10);
    Window::The().SetSize({60, 60});
    const auto shoot = [] { return Window::The().Shot().pixels; };
    const auto moving = shoot();
    Clock::The().isPlaying = false;
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"nothing", [] {}},
        {"one of two balls becomes a cube", [&] { ball.Show("cube"); }},
        {"a thing moves", [&] { cube.Host().SetPosition({1, 0, 0}); }},
        {"it looks different", [&] { cube.Show("ball"); }},
        {"the camera moves", [&] { camera.LookAt({1, 0.5f, 0}, 11); }},
        {"evening", [] { GlobalValues::The().Set("_CyclePosition", 0.8f); }},
    };
    auto before = moving;
    for (const auto& [name, change] : changes) {
        change();
        const auto after = shoot();
        EXPECT_EQ(after != before, std::string_view(name) != "nothing") << name;
        for (int i = 0; i < 3; ++i) EXPECT_EQ(shoot(), after) << name;
        before = after;
    }
    GlobalValues::The().Set("_CyclePosition", 0.5f);
    Window::The().SetSize({720, 1280});
    Clock::The().isPlaying = true;
}

TEST_F(World, WhatTheChipForgotWhileTheDeviceSleptIsSentAnew) {
    Write("cube", "box red 0 0 0  1 1 1\n");
    Show("cube");
    scene.AddChild("camera").Add<Camera>().LookAt({0, 0.5f, 0}, 10);
    SceneObject& canvas = scene.AddChild("canvas");
    canvas.Add<Canvas>();
    SceneObject& image = canvas.AddChild("image");
    image.Add<Rect>().SetBox(Tie::TopLeft, {0, 0, 200, 200});
    image.Add<Image>();
    const auto shoot = [] { return Window::The().Shot().pixels; };
    const auto spoil = [](GLuint texture) {
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
        if (glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE) glClear(GL_COLOR_BUFFER_BIT);
    };
    const auto empty = [](GLuint buffer) {
        GLint size = 0;
        glBindBuffer(GL_ARRAY_BUFFER, buffer);
        glGetBufferParameteriv(GL_ARRAY_BUFFER, GL_BUFFER_SIZE, &size);
        glBufferSubData(GL_ARRAY_BUFFER, 0, size, std::vector<char>(static_cast<size_t>(size)).data());
    };
    Clock::The().isPlaying = false; // the world's picture is kept, too
    shoot();
    const auto before = shoot();
    GLuint frame = 0;
    glGenFramebuffers(1, &frame);
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    glClearColor(0, 1, 1, 0);
    for (GLuint id = 1; id < 1000; ++id) {
        if (glIsTexture(id)) spoil(id);
        if (glIsBuffer(id)) empty(id);
    }
    glDeleteFramebuffers(1, &frame);
    EXPECT_NE(shoot(), before);
    Window::The().graphicsLost.Raise();
    EXPECT_EQ(shoot(), before);
    Clock::The().isPlaying = true;
}

TEST_F(World, AWallDoesNotShadeItself) {
    Write("wall", "box white 0 0 0  12 6 1\n");
    Show("wall");
    scene.AddChild("camera").Add<Camera>().LookAt({0, 3, 0.5f}, 10);
    Window::The().SetSize({400, 400});
    const Picture seen = Window::The().Shot();
    Window::The().SetSize({720, 1280});
    int darkest = 255, brightest = 0;
    for (int y = 150; y < 250; ++y) {
        for (int x = 100; x < 300; ++x) {
            darkest = std::min<int>(darkest, seen.At(x, y)[0]);
            brightest = std::max<int>(brightest, seen.At(x, y)[0]);
        }
    }
    EXPECT_LE(brightest - darkest, 1);
}

TEST_F(World, APortraitHasAPictureOfItsOwn) {
    Write("cube", "box red 0 0 0  1 1 1\n");
    Show("cube", {0, -100, 0});
    Camera& camera = scene.AddChild("camera").Add<Camera>();
    camera.pictureSize = {40, 20};
    camera.LookAt({0, -99.5f, 0}, 10);
    EXPECT_EQ(Camera::Main(), nullptr);
    EXPECT_EQ(camera.Picture(), nullptr);
    Window::The().Shot();
    ASSERT_TRUE(camera.Picture());
    EXPECT_EQ(camera.Picture()->Size(), glm::ivec2(40, 20));
}

namespace {

struct CountRounds : StateBehaviour {
    void List(Fields& f) override { f("parameter", parameter); }
    void OnEnter(Animator&) override { ++entered; }
    void OnUpdate(Animator& animator) override {
        animator.SetInt(parameter, static_cast<int>(animator.LoopsPlayed(layer)));
    }
    void OnExit(Animator&) override { ++left; }

    std::string parameter;
    static inline int entered = 0, left = 0;
};
const auto countRounds = RecordType::Of<CountRounds>("CountRounds");

/// Takes the model away as soon as it has finished something.
struct Stagehand {
    void Clear(std::string_view) { view.Show(""); }
    ModelView& view;
};

} // namespace

TEST_F(Animation, ANewLookTellsWhatItCutShort) {
    animator->SetTrigger("wave");
    Pass(0.1);
    animator->Host().Get<ModelView>()->Show("");
    Pass(0.1);
    EXPECT_THAT(heard, ElementsAre("wave"));
}

TEST_F(Animation, StandsStillWithTheGameUnlessItRunsInPauses) {
    animator->SetTrigger("wave");
    Pass(0.1);
    Clock::The().isPlaying = false;
    Pass(5);
    EXPECT_THAT(heard, ElementsAre());
    EXPECT_EQ(animator->State(), "wave");
    Animator& menu = scene.AddChild("menu").Add<Animator>();
    menu.runsInPause = true;
    menu.Host().Add<ModelView>().Show("someone");
    menu.Play("wave");
    Pass(2.1);
    EXPECT_EQ(menu.State(), "idle");
    EXPECT_EQ(animator->State(), "wave");
    Clock::The().isPlaying = true;
    Pass(2);
    EXPECT_THAT(heard, ElementsAre("wave"));
}

TEST_F(Animation, RunsSmoothlyAfterDays) {
    Write("clips/spin", "length 1\nloop\neven\nturn wheel 0 0 0 0  1 100 0 0\n");
    Write("cart", "part wheel 0 0 0\nlayer wheels\nstate spin always speed 7\n");
    Animator* cart = Show("cart").Host().Get<Animator>();
    const auto turned = [&](double seconds) {
        Pass(seconds);
        std::vector<PartPose> parts(2);
        cart->Pose(parts.data());
        return parts[1].turn.x;
    };
    turned(0.1);
    float before = turned(5 * 86400);
    for (int i = 0; i < 20; ++i) {
        const float now = turned(0.01);
        EXPECT_NEAR(std::fmod(now - before + 100, 100), 7, 0.01) << i;
        before = now;
    }
}

namespace {

/// What is heard now, by name.
std::string Sounds() {
    return Reports::The().Ask("sounds").Write();
}

} // namespace

TEST_F(World, StatesAreHeardWhereTheirModelStands) {
    for (const char* name : {"open", "turn", "type"})
        Write(std::string("clips/") + name, "length 1\nturn leaf 0 0 0 0\n");
    Write("clips/still", "length 1\nloop\n");
    const std::string leaf = "part leaf 0 0 0\nlayer work\nstate ";
    Write("door", leaf + "open when isOpen slides sound door_open back door_close\n");
    Write("fan", leaf + "still when isOn sound engine loops\n");
    Write("clerk", leaf + "still when isOn sound stamp or keyboard every 3 4\n");
    scene.AddChild("ears").Add<AudioListener>();
    const auto set = [](ModelView& view, const char* name, bool on) { view.Host().Get<Animator>()->SetBool(name, on); };

    ModelView &door = Show("door"), &farDoor = Show("door", {40, 0, 0});
    Pass(0.1);
    EXPECT_EQ(Sounds(), "{}"); // at the start everything has already happened
    set(farDoor, "isOpen", true);
    Pass(0.1);
    EXPECT_EQ(Sounds(), "{}");
    set(door, "isOpen", true);
    Pass(0.1);
    EXPECT_EQ(Sounds(), R"({"door_open":1})");
    Pass(2);
    set(door, "isOpen", false);
    Pass(0.1);
    EXPECT_EQ(Sounds(), R"({"door_close":1})");
    Pass(2);

    ModelView& fan = Show("fan", {40, 0, 0});
    set(fan, "isOn", true);
    Pass(1);
    EXPECT_EQ(Sounds(), "{}");
    fan.Host().SetPosition({1, 0, 0});
    Pass(0.3);
    EXPECT_EQ(Sounds(), R"({"engine":1})");
    Pass(60);
    EXPECT_EQ(Sounds(), R"({"engine":1})");
    for (const bool isOn : {false, true}) { // out of sight
        fan.Host().Get<Animator>()->SetEnabled(isOn);
        Pass(0.3);
        EXPECT_EQ(Sounds(), isOn ? R"({"engine":1})" : "{}");
    }
    set(fan, "isOn", false);
    Pass(0.1);
    EXPECT_EQ(Sounds(), "{}");

    ModelView& clerk = Show("clerk");
    Pass(0.1);
    set(clerk, "isOn", true);
    int heard = 0;
    for (int i = 0; i < 400; ++i) {
        const bool wasSilent = Sounds() == "{}";
        Pass(0.05);
        heard += wasSilent && Sounds() != "{}";
    }
    EXPECT_GE(heard, 5); // in 20 seconds
    EXPECT_LE(heard, 7);
    set(clerk, "isOn", false);
    Pass(2);
    Pass(5);
    EXPECT_EQ(Sounds(), "{}");
}

TEST_F(World, ALoopThatIsLeftBeforeTheFirstFrameIsNeverHeard) {
    Write("clips/still", "length 1\nloop\n");
    Write("fan", "part leaf 0 0 0\nlayer work\nstate still when isOn sound engine loops\n");
    scene.AddChild("ears").Add<AudioListener>();
    Animator& fan = *Show("fan").Host().Get<Animator>();
    fan.Play("still");
    fan.Rebind();
    Pass(0);
    EXPECT_EQ(Sounds(), "{}");
    scene.AddChild("ghost").Add<Animator>().Rebind(); // there is nothing to forget
}

TEST_F(World, LongWallsAreSeenToTheirEnds) {
    Write("wall", "box red .5 0 0  1 2 .2\n");
    ModelView& wall = Show("wall");
    wall.length = 30;
    Camera& camera = scene.AddChild("camera").Add<Camera>();
    const auto isDrawn = [&](float x) {
        camera.LookAt({x, 0, 0}, 10);
        Scenery::The().Collect(camera.Planes());
        const auto& batches = Scenery::The().Batches();
        return std::ranges::any_of(batches,
                                   [](auto& batch) { return batch->model->name == "wall" && batch->count == 1; });
    };
    EXPECT_TRUE(isDrawn(29));
    EXPECT_TRUE(isDrawn(1));
    EXPECT_FALSE(isDrawn(80));
}

TEST_F(World, EmptyHandsAreNotFollowed) {
    Write("clips/lift", "length 1\nturn arm 0 0 0 0  1 -90 0 0\n");
    Write("arm", "part arm 0 1 0\npoint Hand 0 -1 0\nlayer arm\nstate lift when up slides\n");
    ModelView& arm = Show("arm");
    SceneObject* hand = arm.At("Hand");
    hand->SetActive(false);
    Pass(0.1);
    arm.Host().Get<Animator>()->SetBool("up", true);
    for (int i = 0; i < 12; ++i) Pass(0.1);
    EXPECT_EQ(Rounded(hand->WorldPosition()), glm::vec3(0, 0, 0));
    hand->SetActive(true);
    Pass(0.1);
    EXPECT_EQ(Rounded(hand->WorldPosition()), glm::vec3(0, 1, 1));
}

TEST_F(World, AnObjectMayPlayOneEffectAfterAnother) {
    WriteFile(DataFolder() / "effects/one.txt", "emitters\n    - model puff amount 1 life 1 1\n");
    WriteFile(DataFolder() / "effects/two.txt",
              "emitters\n    - model puff amount 3 life 1 1\n    - model puff amount 4 life 1 1\nloops false\n");
    Write("puff", "ball red 0 0 0 1 1 1\n");
    Particles& above = scene.AddChild("above").Add<Particles>();
    Particles& below = above.Host().AddChild("below").Add<Particles>();
    above.effect = below.effect = "one";
    const auto count = [](const Particles& particles) {
        int flying = 0;
        particles.ForEach([&flying](auto&) { ++flying; });
        return flying;
    };
    above.Play();
    Pass(0.1);
    above.effect = "two"; // from the next time on
    Pass(0.1);
    EXPECT_EQ(count(above), 1);
    above.Play();
    Pass(0.1);
    EXPECT_EQ(count(above), 7);
    EXPECT_EQ(count(below), 1);

    Clock::The().isPlaying = false;
    Pass(5);
    Clock::The().isPlaying = true;
    EXPECT_EQ(count(above), 7);
    above.Stop();
    EXPECT_TRUE(below.IsPlaying());
    Pass(1);
    EXPECT_FALSE(above.IsPlaying() || below.IsPlaying());
}

TEST_F(World, AStopReachesTheEffectsBelow) {
    WriteFile(DataFolder() / "effects/fountain.txt",
              "emitters\n    - model puff amount 5 seconds 1 life 1 1\nloops true\n");
    Write("puff", "ball red 0 0 0 1 1 1\n");
    Particles& above = scene.AddChild("above").Add<Particles>();
    Particles& below = above.Host().AddChild("below").Add<Particles>();
    above.effect = below.effect = "fountain";
    above.Play();
    Pass(10);
    above.Stop();
    Pass(1.5);
    EXPECT_FALSE(below.IsPlaying());
}

TEST_F(Animation, StatesHaveBehaviours) {
    CountRounds::entered = CountRounds::left = 0;
    Write("moves", "layer body\nstate wave\n    CountRounds parameter rounds\nstate idle always\n");
    Write("dancer", "part arms 0 0 0\nuse moves\nuse moves\n");
    Animator* dancer = Show("dancer").Host().Get<Animator>();
    dancer->SetBool("wave", true);
    for (int i = 0; i < 50; ++i) Pass(0.1);
    EXPECT_EQ(dancer->GetInt("rounds"), 2); // of 2 seconds each
    dancer->SetBool("wave", false);
    Pass(0.1);
    EXPECT_EQ(CountRounds::entered, 1);
    EXPECT_EQ(CountRounds::left, 1);
}

TEST_F(Animation, WhoHearsOfAnEndMayChangeTheModel) {
    Stagehand stagehand{*animator->Host().Get<ModelView>()};
    animator->finished.Add(On<&Stagehand::Clear>(stagehand));
    animator->SetTrigger("wave");
    Pass(0.1);
    Pass(3);
    EXPECT_EQ(animator->State(), "");
    Pass(0.1);
}
