#include <gmock/gmock.h>

#include "engine/input/input.h"
#include "framework/fsm.h"
#include "game/people/people_view.h"
#include "kit/demo/queue.h"
#include "kit/demo/walk_demo.h"
#include "support/kit_game.h"
#include "support/played_game.h"

namespace game::kit {
namespace {

using engine::Input;
using engine::Key;
using engine::SceneObject;
using glm::vec3;

SceneObject& Enter(KitGame& game, const char* scene) {
    auto& settings = game.app->Project().Get<KernelSettings>();
    game.app->Project().Get<Kernel>().EnterScene(settings.GetSceneByName(scene));
    KitGame::Advance(2);
    return *engine::Scenes::The().Find(scene);
}

void Press(Key key) {
    Input::The().Press(key);
    engine::FrameLoop::The().Step(0.02);
}

TEST(WalkDemoTest, BringsPeopleWhoWalkForEver) {
    KitGame game;
    SceneObject& scene = Enter(game, "Walk Demo");
    EXPECT_EQ(engine::ReportedContentErrors(), 0);
    const auto& people = scene.GetBelow<WalkDemoController>()->UnitsInScene();
    Press(Key::D);
    for (int i = 0; i < 12; ++i) Press(Key::A);
    ASSERT_EQ(people.size(), 12);
    WalkTestUnitController* last = people.back();
    Press(Key::D);
    EXPECT_FALSE(last->Host().IsActive());
    Press(Key::A);
    EXPECT_EQ(people.back(), last) << "it was kept for the next one";

    for (int minute = 0; minute < 2; ++minute) {
        std::vector<vec3> before;
        for (const auto* person : people) before.push_back(person->Host().WorldPosition());
        KitGame::Advance(60);
        for (size_t i = 0; i < people.size(); ++i) EXPECT_NE(people[i]->Host().WorldPosition(), before[i]);
    }
}

TEST(PeopleDefaultsTest, ViewsAreSharedByAllPeople) {
    KitGame game;
    engine::Container& home = Enter(game, "Walk Demo").Home();
    const auto pool = home.Make<PeopleViewsPoolDefaultService>(engine::TemplateName("kit/walk_unit"));
    const auto& views = engine::Scenes::The().Persistent().Find("PeopleDefaultViews")->Children();
    EXPECT_EQ(views.size(), 10);
    PeopleDefaultView& clerk = pool->Spawn("Clerk");
    struct Other final : INavigationUnit {
        vec3 Position() const override { return {}; }
        float Speed() const override { return 1; }
        void OnWalk(float) override {}
    };
    pool->Despawn(Other());
    EXPECT_NE(&pool->Spawn("Citizen"), &clerk);
    pool->Despawn(clerk);
    EXPECT_EQ(&pool->Spawn("Thief"), &clerk);
    for (int more = 0; more < 9; ++more) pool->Spawn("Thief");
    EXPECT_EQ(views.size(), 11);

    struct Listener final : engine::Object, INavigationEventsListener {
        void OnNavigationCompleted() override { ++arrivals; }
        void OnNavigationError(const std::string&) override {}
        int arrivals = 0;
    } listener;
    clerk.Initialize();
    clerk.ListenToNavigationEvents(listener);
    const auto walk = [&clerk] {
        clerk.Walk->MoveWithPath(std::array{vec3(0), vec3(1, 0, 0)});
        clerk.Walk->FinishInstantly(true);
    };
    walk();
    clerk.StopListeningToNavigationEvents();
    walk();
    EXPECT_EQ(listener.arrivals, 1);

    clerk.Walk->MoveWithPath(std::array{vec3(0), vec3(10, 0, 0)});
    clerk.SetMoving(true);
    pool->Despawn(clerk);
    ASSERT_EQ(&pool->Spawn("Thief"), &clerk);
    const vec3 place = clerk.Position();
    KitGame::Advance(1);
    EXPECT_EQ(clerk.Position(), place) << "the thief doesn't go where the clerk was going";
    EXPECT_FALSE(clerk.IsMoving());

    pool->Dispose();
    pool->Despawn(clerk); // as people do who go after the service
}

TEST(PeopleDefaultsTest, PlainPeopleStandInTheWorldLikeAllOthers) {
    const PlayedGame game;
    const auto models = game.Home().Make<PeopleModelDefaultFactory>();
    EXPECT_FALSE(models->CreateModel(1, "NOBODY"));
    const auto model = models->CreateModel(7, "C01_CITIZEN");
    ASSERT_TRUE(model);
    const auto person = game.Home().Make<PeopleControllerDefaultFactory>()->CreateController(*model);
    EXPECT_EQ(person->model.id, 7);
    person->SpawnInWorld();
    EXPECT_TRUE(person->View());
    person->Dispose();
}

TEST(MachineDemoTest, HandsTheCubeToItsChildAndBack) {
    KitGame game;
    SceneObject& scene = Enter(game, "FSM Demo");
    EXPECT_EQ(engine::ReportedContentErrors(), 0);
    const auto& machine = *scene.Find("FSMDemo")->Get<Fsm>();
    const auto state = [&] { return scene.Find("FSMDemo")->Get<engine::Machine>()->CurrentState()->name; };
    const SceneObject& cube = *scene.Find("Cube");
    const glm::quat before = cube.Rotation();
    engine::FrameLoop::The().Step(0.5);
    EXPECT_NEAR(glm::degrees(glm::angle(glm::inverse(before) * cube.Rotation())), 5, 0.01) << "whatever a frame takes";

    Input::The().Add({.kind = engine::InputEvent::Kind::Up});
    Press(Key::None);
    EXPECT_EQ(state(), "Tilt");
    Press(Key::RightButton);
    EXPECT_EQ(machine.FsmEnabled(), "Child");
    Press(Key::RightButton);
    Press(Key::None);
    EXPECT_EQ(machine.FsmEnabled(), "Main");
    EXPECT_EQ(state(), "Start");
}

class QueueTest : public testing::Test {
protected:
    struct Person final : engine::Object, IQueueEventsListener {
        void OnAssignQueuePosition(const vec3& worldPoint) override { told += fmt::format("{} ", worldPoint.z); }
        void OnFinishQueue() override { told += "served "; }
        void OnCloseQueue() override { told += "closed "; }
        void OnQueueWaitTimeOut() override { told += "late "; }
        std::string told;
    };
    ~QueueTest() override { engine::Scenes::The().Clear(); }

    engine::Container container;
    SceneObject& scene = engine::Scenes::The().Make("Queue", container);
    QueueView& view = *engine::Create("kit/queue", scene).Get<QueueView>();
};

TEST_F(QueueTest, ServesWhoeverCameFirst) {
    Person ada, bo, cleo, dag;
    QueueController queue(QueueModel(3, 2), view);
    queue.Initialize();
    EXPECT_FALSE(queue.Enqueue(ada)) << "it is closed";
    queue.Open();
    for (Person* person : {&ada, &bo, &cleo}) EXPECT_TRUE(queue.Enqueue(*person));
    EXPECT_FALSE(queue.Enqueue(dag)) << "it is full";
    for (int second = 0; second < 3; ++second) queue.Tick(1);
    EXPECT_EQ(queue.GetTimeWaitingInQueue(bo), 3);
    EXPECT_EQ(queue.GetTimeWaitingInQueue(dag), -1);
    EXPECT_EQ(queue.Dequeue(), &ada);
    EXPECT_EQ(queue.ElementAt(0), &bo);
    queue.AdvanceQueue();
    EXPECT_FALSE(queue.IsSlotEmpty(-1) || queue.IsSlotEmpty(0) || queue.IsSlotEmpty(2));
    queue.Close();
    EXPECT_EQ(queue.QueueCount(), 0);
    EXPECT_EQ(ada.told, "0 late served ");
    EXPECT_EQ(bo.told, "-1 late 0 closed ");
    EXPECT_EQ(cleo.told, "-1 late -1 closed ") << "there are only two points";
}

TEST_F(QueueTest, IsLaidOutByItsChildren) {
    const auto names = [this] {
        std::string all;
        for (const auto& child : view.Host().Children()) all += child->Name() + " ";
        return all;
    };
    view.Initialize();
    view.AddPoint();
    EXPECT_EQ(names(), "01 02 03 Entry ");
    EXPECT_EQ(view.GetEntryWorldPoint(), vec3(0, 0, -2)) << "half a step behind the one that was the entry";
    for (int i = 0; i < 3; ++i) view.RemovePoint();
    EXPECT_EQ(names(), "Entry ");
    EXPECT_EQ(view.GetQueueWorldPosition(0), QueueConstants::INVALID_QUEUE_POSITION);
    view.RemovePoint();
    view.RemovePoint();
    EXPECT_EQ(names(), "");
    EXPECT_EQ(view.GetEntryWorldPoint(), vec3(0)) << "people still have to come from somewhere";
}

} // namespace
} // namespace game::kit
