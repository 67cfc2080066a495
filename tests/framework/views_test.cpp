#include <gtest/gtest.h>

#include "engine/base/files.h"
#include "engine/frame.h"
#include "engine/scene/scenes.h"
#include "framework/views/controllers.h"
#include "framework/views/prefab_collection_loader.h"
#include "support/folder.h"

namespace game {
namespace {

struct Lamp final : engine::Component {};
const auto lamp = engine::ComponentType::Of<Lamp>("TestLamp");

struct Person final : IModel {
    std::string Id() const override { return "p"; }
    void SetId(const std::string&) override {}
};
struct Stranger final : IModel {
    std::string Id() const override { return "s"; }
    void SetId(const std::string&) override {}
};
struct PersonView final : View<Person> {
    int shown = 0;
    void Show(Person*) override { ++shown; }
};
const auto personView = engine::ComponentType::Of<PersonView>("TestPersonView");

/// A scene, and templates of a lamp and of a view.
class ViewsTest : public testing::Test {
protected:
    ViewsTest() {
        engine::WriteFile(engine::DataFolder() / "templates/lamp.txt",
                          "object Lamp at 1 2 3 size 2 2 2\n    TestLamp\n");
        engine::WriteFile(engine::DataFolder() / "templates/view.txt",
                          "object View at 1 2 3 turn 90 size 2 2 2\n    TestPersonView\n");
        engine::Template::ForgetAll();
    }
    ~ViewsTest() override {
        engine::Scenes::The().Clear();
        engine::Template::ForgetAll();
    }
    template <class C>
    C& Add(const char* name) {
        return scene.AddChild(name).Add<C>();
    }

    engine::Container container;
    engine::SceneObject& scene = engine::Scenes::The().Make("Test", container);

private:
    const TestData _data;
};

TEST_F(ViewsTest, InternalPoolAdoptsThenGrows) {
    engine::SceneObject& shelf = scene.AddChild("Shelf");
    engine::SceneObject& first = shelf.AddChild("First");
    first.SetActive(false);
    first.AddChild("Inside").Add<Lamp>();
    shelf.AddChild("Second").Add<Lamp>();
    InternalPool<Lamp> pool({"lamp"}, shelf, 3);
    EXPECT_EQ(pool.Size(), 3u);

    Lamp& a = pool.Spawn();
    EXPECT_EQ(a.Host().Name(), "Inside");
    EXPECT_FALSE(a.Host().IsActive()) << "its parent is switched off, which the pool leaves alone";
    Lamp& b = pool.Spawn();
    EXPECT_TRUE(b.Host().IsActive());
    Lamp& c = pool.Spawn();
    pool.Spawn();
    EXPECT_EQ(pool.Size(), 4u);

    c.Host().SetParent(scene);
    const glm::vec3 place = c.Host().WorldPosition();
    pool.Despawn(c);
    pool.Despawn(c);
    EXPECT_EQ(c.Host().Parent(), &shelf);
    EXPECT_EQ(c.Host().WorldPosition(), place);
    EXPECT_FALSE(c.Host().IsActive());
    EXPECT_EQ(&pool.Spawn(), &c);

    pool.Despawn(a);
    pool.Despawn(b);
    a.Host().Destroy();
    Lamp& made = pool.Spawn();
    EXPECT_EQ(pool.Size(), 5u) << "a new one for the one that was destroyed";
    EXPECT_NE(&made, &b);
    EXPECT_EQ(&pool.Spawn(), &b) << "the others are still found";

    Lamp& foreign = Add<Lamp>("Foreign");
    pool.Despawn(foreign);
    EXPECT_TRUE(foreign.Host().IsActive());
    pool.Dispose();
    EXPECT_FALSE(b.IsAlive());
}

/// Takes another one from its pool, or gives itself back, at some moment of its life.
struct Chain final : engine::Component {
    InternalPool<Chain>* pool = nullptr;
    ObjectPool* objects = nullptr;
    int wakes = 0; // others
    bool isReplaced = false;
    engine::SceneObject* replacement = nullptr;
    void OnEnable() override {
        if (wakes-- > 0) pool->Spawn();
    }
    void OnDisable() override {
        if (isReplaced) replacement = pool ? &pool->Spawn().Host() : &objects->Provide();
    }
    void OnDestroy() override {
        if (pool) pool->Despawn(*this);
        if (objects) objects->Free(Host());
    }
};
const auto chain = engine::ComponentType::Of<Chain>("TestChain");

TEST_F(ViewsTest, PoolsMayBeAskedWhileTheirObjectsComeAndGo) {
    engine::WriteFile(engine::DataFolder() / "templates/chain.txt", "object Chain\n    TestChain\n");
    engine::SceneObject& shelf = scene.AddChild("Shelf");
    InternalPool<Chain> pool({"chain"}, shelf, 1);
    Chain& first = pool.Spawn();
    pool.Despawn(first);
    first.pool = &pool;
    first.wakes = 1;
    EXPECT_EQ(&pool.Spawn(), &first) << "though the pool grew meanwhile";
    EXPECT_EQ(pool.Size(), 2u);
    first.isReplaced = true;
    pool.Despawn(first);
    EXPECT_NE(first.replacement, &first.Host()) << "it isn't free before it is gone";
    first.isReplaced = false;

    auto& objects = Add<ObjectPool>("Pool");
    objects.prefab = {"chain"};
    objects.pooledParent = objects.Host();
    engine::SceneObject& object = objects.Provide();
    auto& one = object.Need<Chain>();
    one.objects = &objects;
    one.isReplaced = true;
    objects.Free(object);
    EXPECT_NE(one.replacement, &object);
}

TEST_F(ViewsTest, WhatIsDestroyedCanNotBeGivenBack) {
    engine::WriteFile(engine::DataFolder() / "templates/chain.txt", "object Chain\n    TestChain\n");
    auto& objects = Add<ObjectPool>("Pool");
    objects.prefab = {"chain"};
    objects.pooledParent = objects.Host();
    engine::SceneObject& room = scene.AddChild("Room");
    engine::SceneObject& other = room.AddChild("Other");
    const engine::Ref<engine::SceneObject> object = objects.Provide();
    object->Need<Chain>().objects = &objects;
    object->SetParent(room);
    object->Destroy();
    EXPECT_FALSE(object);
    EXPECT_TRUE(other.IsAlive());
    EXPECT_TRUE(objects.Host().Children().empty());
    EXPECT_TRUE(objects.Provide().IsActive());
}

TEST_F(ViewsTest, ATemplateWithoutTheComponentLeavesNothingBehind) {
    InternalPool<PersonView> pool({"lamp"}, scene, 0);
    EXPECT_ANY_THROW(pool.Spawn());
    EXPECT_TRUE(scene.Children().empty());
    auto& views = Add<Pool<PersonView>>("Pool");
    views.prefab = {"lamp"};
    views.pooledParent = views.Host();
    for (int tries = 0; tries < 3; ++tries) EXPECT_ANY_THROW(views.Provide());
    EXPECT_EQ(views.pooledElements.size(), 1u) << "it stays free";
}

TEST_F(ViewsTest, ObjectPoolParksWhatIsFree) {
    auto& pool = Add<ObjectPool>("Pool");
    pool.prefab = {"lamp"};
    pool.pooledParent = pool.Host();
    pool.pooledPosition = {0, -50, 0};
    pool.initialElements = 2;
    pool.pooledElements.push_back({scene.AddChild("Destroyed"), false});
    scene.Find("Destroyed")->Destroy();
    pool.pooledElements.push_back({scene.AddChild("Listed"), true});
    pool.Initialize();
    pool.Initialize();
    EXPECT_EQ(pool.pooledElements.size(), 2u);
    engine::SceneObject& object = pool.Provide();
    EXPECT_EQ(object.Name(), "Listed");
    EXPECT_TRUE(object.IsActive());
    object.SetParent(scene);
    object.SetWorldPosition({5, 0, 0});
    pool.reparentOnFree = false;
    EXPECT_TRUE(pool.Free(object));
    EXPECT_EQ(object.WorldPosition(), glm::vec3(5, 0, 0));
    pool.reparentOnFree = true;
    EXPECT_TRUE(pool.Free(object));
    EXPECT_EQ(object.WorldPosition(), glm::vec3(0, -50, 0));
    EXPECT_EQ(object.Parent(), &pool.Host());
    EXPECT_FALSE(pool.Free(scene));
    EXPECT_TRUE(pool.Unregister(object));
    EXPECT_FALSE(object.IsAlive());
    EXPECT_FALSE(pool.Unregister(object));
}

TEST_F(ViewsTest, MonoControllerKeepsItsView) {
    auto& controller = Add<MonoController<PersonView, Person>>("Controller");
    controller.ViewPrefab = {"view"};
    controller.ViewParent = scene;
    controller.Initialize();
    EXPECT_EQ(controller.View(), nullptr);
    EXPECT_TRUE(controller.FreeView()) << "there is nothing to free";
    Person a, b;
    Stranger stranger;
    PersonView* view = controller.Show(&a);
    EXPECT_THROW(controller.Show(&stranger), std::bad_cast);
    EXPECT_EQ(view->Model(), &a);
    EXPECT_EQ(controller.Show(&b, scene.AddChild("Stage")), view);
    EXPECT_EQ(view->Host().Position(), glm::vec3(0));
    EXPECT_EQ(view->Host().Scale(), glm::vec3(1));
    EXPECT_EQ(view->shown, 2);
    EXPECT_FALSE(controller.FreeView(&a));
    EXPECT_TRUE(controller.FreeView(&b));
    EXPECT_FALSE(view->Host().IsActive());
    scene.Find("Stage")->Destroy();
    EXPECT_EQ(controller.Show(&a), view);
    controller.Dispose();
    EXPECT_EQ(controller.View(), nullptr);
}

TEST_F(ViewsTest, PooledControllerKeepsItsPool) {
    struct People final : PooledController<PersonView, Person> {
        void Watch(PersonView& view) { RegisterView(view); }
    };
    auto& pool = Add<ObjectPool>("Controller");
    pool.prefab = {"view"};
    pool.pooledParent = scene;
    auto& controller = pool.Host().Add<People>();
    Person a, b;
    controller.FreeAll(); // nothing was shown yet
    EXPECT_FALSE(controller.FreeView(&a));
    PersonView* view = controller.Show(&a);
    controller.Show(&b);
    Stranger stranger;
    EXPECT_THROW(controller.Show(&stranger), std::bad_cast);
    EXPECT_EQ(pool.pooledElements.size(), 2u);
    EXPECT_EQ(controller.Find([&](const Person& person) { return &person == &a; }), view);
    EXPECT_TRUE(controller.FreeView(&a));
    EXPECT_FALSE(controller.FreeView(&a));
    controller.Dispose();
    EXPECT_EQ(controller.Show(&a), view);
    controller.Watch(*view);
    view->Host().Destroy();
    EXPECT_EQ(pool.pooledElements.size(), 1u) << "a destroyed view leaves its pool";
}

TEST_F(ViewsTest, PooledByTypeControllerFindsThePool) {
    const auto makePool = [this](const char* name) -> GenericPooledController& {
        auto& pool = Add<ObjectPool>(name);
        pool.prefab = {"view"};
        pool.pooledParent = scene;
        return pool.Host().Add<GenericPooledController>();
    };
    auto& controller = Add<PooledByTypeController>("Controller");
    controller.Pools = {{"A", makePool("A")}, {"B", makePool("B")}};
    controller.Initialize();
    Person person;
    EXPECT_EQ(controller.Show("C", &person), nullptr);
    IUpdatableView* view = controller.Show("B", &person);
    ASSERT_TRUE(view);
    EXPECT_TRUE(controller.FreeView(&person));
    EXPECT_EQ(view->BaseModel(), nullptr);
    EXPECT_FALSE(view->ViewObject().IsActive());
    EXPECT_FALSE(controller.FreeView(&person));
    EXPECT_EQ(controller.Show("B", &person), view);
    EXPECT_FALSE(controller.FreeView("A", view));
    EXPECT_TRUE(controller.FreeView("B", view));
    controller.Show("A", &person);
    controller.FreeAll();
    EXPECT_FALSE(controller.FreeView(&person));
}

TEST_F(ViewsTest, PrefabCollectionLoaderSwapsOneOfAFamily) {
    for (const char* name : {"Zone_01", "Zone_Locked"})
        engine::WriteFile(engine::DataFolder() / "templates/Rooms" / (std::string(name) + ".txt"),
                          "object Anything at 1 2 3 turn 90\n");
    engine::SceneObject& container = scene.AddChild("Container");
    container.AddChild("Lamp");
    engine::SceneObject& placed = container.AddChild("Zone_Locked");
    PrefabCollectionLoader loader("Rooms", "Zone", container);
    EXPECT_EQ(loader.Load("Locked"), &placed) << "what stands there is taken over";
    engine::SceneObject* shown = loader.Load("01");
    ASSERT_TRUE(shown);
    EXPECT_FALSE(placed.IsAlive());
    EXPECT_EQ(shown->Position(), glm::vec3(0));
    EXPECT_EQ(loader.Load("01"), shown);
    EXPECT_EQ(loader.Load("02"), nullptr);
    EXPECT_EQ(loader.InstanceInScene(), nullptr);

    auto first = loader.LoadAsync("01");
    auto second = loader.LoadAsync("Locked");
    EXPECT_EQ(loader.InstanceInScene(), nullptr);
    engine::FrameLoop::The().Step(0.1);
    ASSERT_TRUE(loader.InstanceInScene());
    EXPECT_EQ(loader.InstanceInScene()->Name(), "Zone_Locked");
    EXPECT_EQ(container.Children().size(), 2u) << "only the latest request makes anything";
    loader.LoadAsync("01").Detach();
    loader.Unload();
    engine::FrameLoop::The().Step(0.1);
    EXPECT_EQ(loader.InstanceInScene(), nullptr) << "it was taken back";
    auto last = loader.LoadAsync("01");
    container.Destroy();
    engine::FrameLoop::The().Step(0.1);
    EXPECT_FALSE(last.IsRunning());
}

} // namespace
} // namespace game
