#include <gtest/gtest.h>

#include <algorithm>

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/canvas/rect.h"
#include "engine/frame.h"
#include "engine/inject/installer.h"
#include "engine/record/settings.h"
#include "engine/scene/collider.h"
#include "engine/scene/placement.h"
#include "engine/scene/scenes.h"
#include "engine/scene/template.h"
#include "support/folder.h"

namespace engine {

struct RoomSettings : Settings<RoomSettings> {
    float height = 3;
    int width = 4;
    int64_t built = 0;
    std::vector<glm::vec2> doors;
    void List(Fields& f) { f("height", height)("width", width)("built", built)("doors", doors); }
};

namespace {

std::string told;

struct Teller : Component {
    int number = 0;
    std::vector<std::string> words;
    Ref<SceneObject> other;
    Ref<Teller> friendly;
    bool destroys = false;
    void List(Fields& f) override {
        f("number", number)("words", words)("other", other)("friend", friendly)("destroys", destroys);
    }
    void Tell(const char* what) { told += what + Host().Name() + " "; }
    void OnAwake() override { Tell("awake:"); }
    void OnEnable() override { Tell("on:"); }
    void OnStart() override { Tell("start:"); }
    void OnUpdate() override {
        Tell("");
        if (destroys) Host().Destroy();
    }
    void OnDisable() override { Tell("off:"); }
    void OnDestroy() override { Tell("gone:"); }
};
const auto teller = ComponentType::Of<Teller>("Teller");

class SceneTest : public testing::Test {
protected:
    SceneTest() {
        Scenes::The().Clear();
        told.clear();
        Template::ForgetAll();
    }
    ~SceneTest() override {
        Scenes::The().Clear();
        Template::ForgetAll();
    }
    void Write(const std::string& name, std::string_view text) { WriteFile(folder / name, text); }
    std::string Frame() {
        told.clear();
        FrameLoop::The().Step(0.1);
        return told;
    }

    const TestData data;
    const std::filesystem::path& folder = data.path;
    Owned<Container> container = MakeOwned<Container>();
};

TEST_F(SceneTest, UpdatesInHierarchyOrderAndNotWhatIsOff) {
    SceneObject& scene = Scenes::The().Make("Scene", *container);
    SceneObject& a = scene.AddChild("a");
    SceneObject& b = scene.AddChild("b");
    b.Add<Teller>();
    a.AddChild("a1").Add<Teller>();
    a.Add<Teller>();
    EXPECT_EQ(Frame(), "start:a a start:a1 a1 start:b b ");
    b.SetSiblingIndex(0);
    EXPECT_EQ(Frame(), "b a a1 ");
    told.clear();
    a.SetActive(false);
    EXPECT_EQ(told, "off:a off:a1 ");
    EXPECT_EQ(Frame(), "b ");
    EXPECT_EQ(scene.Find("a1"), nullptr);
    EXPECT_NE(scene.Find("a/a1", Include::Inactive), nullptr);
}

TEST_F(SceneTest, DestroyingMarksTheWholeSubtreeInTheCall) {
    SceneObject& scene = Scenes::The().Make("Scene", *container);
    SceneObject& a = scene.AddChild("a");
    const Ref<Teller> parent = a.Add<Teller>(), child = a.AddChild("a1").Add<Teller>();
    SceneObject& b = scene.AddChild("b");
    b.Add<Teller>();
    parent->destroys = true; // in the middle of its own update
    EXPECT_EQ(Frame(), "start:a a off:a off:a1 gone:a1 gone:a start:b b ");
    EXPECT_FALSE(parent);
    EXPECT_FALSE(child);
    EXPECT_EQ(Frame(), "b ");
}

/// Destroys something when it is switched off.
struct Fuse : Component {
    Ref<SceneObject> burns;
    void OnDisable() override {
        if (burns) burns->Destroy();
    }
};

TEST_F(SceneTest, AllHearThatItIsOverThoughOneEndsItMeanwhile) {
    for (const bool endsParent : {false, true}) {
        SceneObject& parent = Scenes::The().Make("Scene", *container).AddChild("parent");
        SceneObject& child = parent.AddChild("child");
        child.Add<Fuse>().burns = endsParent ? parent : child;
        child.Add<Collider>();
        child.Add<Teller>();
        parent.Add<Teller>();
        told.clear();
        parent.SetActive(false);
        EXPECT_EQ(told,
                  endsParent ? "off:parent off:child gone:child gone:parent " : "off:parent off:child gone:child ");
        EXPECT_TRUE(Collider::Touching({0, 0, 0}, 9).empty());
        Frame();
        Scenes::The().UnloadAll();
    }
}

/// Switches on whatever it finds beside it when it is switched off.
struct Stubborn : Component {
    void OnDisable() override {
        for (const auto& beside : Host().Components()) beside->SetEnabled(true);
    }
    void OnDestroy() override {
        SetEnabled(false);
        SetEnabled(true);
        Host().Remove(*this);
    }
};

TEST_F(SceneTest, WhatIsRemovedStaysOff) {
    SceneObject& scene = Scenes::The().Make("Scene", *container);
    Stubborn& stubborn = scene.Add<Stubborn>();
    scene.Remove(stubborn);
    EXPECT_FALSE(stubborn.IsActive());
    EXPECT_TRUE(scene.Components().empty());

    SceneObject& asleep = scene.AddChild("asleep");
    asleep.SetActive(false);
    asleep.Remove(asleep.Add<Rect>());
    EXPECT_FALSE(asleep.GetRect());
}

/// Takes somebody along into the grave.
struct Jealous : Component {
    Ref<SceneObject> other;
    void OnDestroy() override { other->SetParent(Host()); }
};

TEST_F(SceneTest, WhoeverIsPutBelowWhatIsDestroyedHearsOfItsEnd) {
    SceneObject& scene = Scenes::The().Make("Scene", *container);
    SceneObject &a = scene.AddChild("a"), &b = scene.AddChild("b");
    a.Add<Jealous>().other = b;
    b.Add<Teller>();
    told.clear();
    a.Destroy();
    EXPECT_EQ(told, "off:b gone:b ");
}

TEST_F(SceneTest, WhatIsDestroyedNeitherMovesNorTakesAnybodyIn) {
    SceneObject& scene = Scenes::The().Make("Scene", *container);
    SceneObject &gone = scene.AddChild("gone"), &other = scene.AddChild("other");
    gone.Destroy();
    gone.SetSiblingIndex(0);
    other.SetParent(gone);
    EXPECT_EQ(Frame(), "");
    ASSERT_EQ(scene.Children().size(), 1u);
    EXPECT_EQ(scene.Children()[0].get(), &other);
}

/// Moves another one to the front when it is seen.
struct Polite : Component {
    Ref<SceneObject> guest;
    void OnEnable() override { guest->SetSiblingIndex(0); }
};

TEST_F(SceneTest, WakesWhoeverIsPutBeforeThoseThatAreAwake) {
    SceneObject& scene = Scenes::The().Make("Scene", *container);
    scene.SetActive(false);
    scene.AddChild("a").Add<Teller>();
    auto& polite = scene.AddChild("b").Add<Polite>();
    polite.guest = scene.AddChild("c");
    polite.guest->Add<Teller>();
    scene.SetActive(true);
    EXPECT_TRUE(polite.guest->Get<Teller>()->IsActive());
}

TEST_F(SceneTest, UpdatesStayInOrderWhateverHappensToTheTree) {
    SceneObject& scene = Scenes::The().Make("Scene", *container);
    Random random;
    std::vector<Ref<SceneObject>> all{scene};
    const auto any = [&]() -> SceneObject& {
        return *all[static_cast<size_t>(random.Int(0, static_cast<int>(all.size())))];
    };
    for (int i = 0; i < 400; ++i) {
        std::erase(all, nullptr);
        SceneObject &one = any(), &other = any();
        const int what = all.size() < 12 ? 0 : random.Int(0, 6);
        if (what == 0) {
            all.emplace_back(one.AddChild(std::to_string(i)));
            all.back()->Add<Teller>();
        } else if (what == 1 && &one != &scene) {
            one.Destroy();
        } else if (what == 2 && &one != &scene && &one != &other && !other.IsBelow(one)) {
            one.SetParent(other);
        } else if (what == 3 && &one != &scene) {
            one.SetSiblingIndex(static_cast<size_t>(random.Int(0, 3)));
        } else if (&one != &scene) {
            one.SetActive(!one.IsActiveSelf());
        }
        Frame(); // they start
        std::string expected;
        for (const Teller* teller : scene.AllBelow<Teller>()) expected += teller->Host().Name() + " ";
        ASSERT_EQ(Frame(), expected) << "after step " << i << ", " << what;
    }
}

/// Comes to the front or goes as soon as it is seen.
struct Restless : Component {
    bool goes = false;
    void OnEnable() override { goes ? Host().Destroy() : Host().SetSiblingIndex(100); }
};

TEST_F(SceneTest, WakesAllWhateverTheFirstOnesDoThen) {
    SceneObject& scene = Scenes::The().Make("Scene", *container);
    scene.SetActive(false);
    scene.AddChild("a").Add<Restless>().goes = true;
    scene.AddChild("b").Add<Restless>();
    scene.AddChild("c").Add<Teller>();
    scene.SetActive(true);
    EXPECT_EQ(told, "awake:c on:c ");
    EXPECT_EQ(scene.Children().size(), 2u);
    EXPECT_EQ(scene.Children().back()->Name(), "b");
}

TEST_F(SceneTest, KeepsTheWorldPlaceUnderANewParent) {
    SceneObject& scene = Scenes::The().Make("Scene", *container);
    SceneObject &a = scene.AddChild("a"), &b = scene.AddChild("b"), &c = a.AddChild("c");
    a.SetPosition({1, 0, 0});
    a.SetRotation(TurnedBy(90));
    b.SetScale(glm::vec3(2));
    c.SetPosition({0, 0, 3}); // +z turned by 90 degrees is +x
    EXPECT_NEAR(c.WorldPosition().x, 4, 1e-5);
    c.SetParent(b);
    EXPECT_NEAR(c.WorldPosition().x, 4, 1e-5);
    EXPECT_NEAR(c.Position().x, 2, 1e-5);
    a.SetPosition({9, 9, 9});
    EXPECT_NEAR(c.WorldPosition().x, 4, 1e-5);
}

TEST_F(SceneTest, AMirrorImageStaysOneUnderANewParent) {
    SceneObject& scene = Scenes::The().Make("Scene", *container);
    SceneObject &hand = scene.AddChild("hand"), &glove = scene.AddChild("glove");
    glove.SetRotation(TurnedBy(30));
    glove.SetScale({1, -2, 1});
    const glm::mat4 before = glove.World();
    glove.SetParent(hand);
    for (int i = 0; i < 4; ++i) EXPECT_NEAR(glm::distance(glove.World()[i], before[i]), 0, 1e-5) << "axis " << i;
}

TEST_F(SceneTest, WhatIsStillToGrowStaysTurnedUnderANewParent) {
    SceneObject& scene = Scenes::The().Make("Scene", *container);
    SceneObject &pot = scene.AddChild("pot"), &tree = scene.AddChild("tree");
    pot.SetRotation(TurnedBy(30));
    tree.SetRotation(TurnedBy(90));
    const glm::mat4 grown = tree.World();
    tree.SetScale(glm::vec3(0));
    tree.SetParent(pot);
    tree.SetScale(glm::vec3(1));
    for (int i = 0; i < 4; ++i) EXPECT_NEAR(glm::distance(tree.World()[i], grown[i]), 0, 1e-5) << "axis " << i;
}

TEST_F(SceneTest, AParentOfNoSizeDoesNotSpoilWhatIsPutBelowIt) {
    SceneObject& scene = Scenes::The().Make("Scene", *container);
    SceneObject &flat = scene.AddChild("flat"), &thing = scene.AddChild("thing");
    flat.SetScale({1, 0, 1});
    thing.SetPosition({1, 2, 3});
    thing.SetParent(flat);
    thing.SetWorldPosition({4, 5, 6});
    flat.SetScale(glm::vec3(1));
    EXPECT_EQ(thing.WorldPosition(), glm::vec3(1, 2, 3));
}

TEST_F(SceneTest, PuttingSomethingWhereItIsChangesNothing) {
    SceneObject& scene = Scenes::The().Make("Scene", *container);
    SceneObject& first = scene.AddChild("first");
    scene.AddChild("second");
    first.SetParent(scene);
    EXPECT_EQ(first.SiblingIndex(), 0u);
}

TEST_F(SceneTest, NamesWhatAnObjectLacks) {
    const SceneObject& desk = Scenes::The().Make("Scene", *container).AddChild("Room").AddChild("Desk");
    try {
        desk.Need<Teller>();
        FAIL();
    } catch (const std::logic_error& error) {
        EXPECT_STREQ(error.what(), "Scene/Room/Desk has no Teller");
    }
}

TEST_F(SceneTest, BuildsTemplatesWithReferencesAndChanges) {
    Write("templates/lamp.txt", "object Lamp\n    Teller number 1 words bright\n    object Bulb off\n        Teller\n");
    Write("scenes/room.txt", R"(# a room
object Room tag Rooms
    Teller
        number 7
        words "two words" 3
        other Lamp/Bulb
        friend Desk
    use lamp at 1 2 3 turn 90
        Teller number 2
        in Bulb
            Teller number 5
    object Desk
        Teller off friend Room
)");
    SceneObject& scene = Scenes::The().Load("room", Scenes::Mode::Replace, *container);
    EXPECT_EQ(told, "awake:Room on:Room awake:Lamp on:Lamp ");
    auto* room = scene.FindByTag("Rooms")->Get<Teller>();
    EXPECT_EQ(room->Host().FindByTag("Rooms"), nullptr) << "itself";
    EXPECT_EQ(room->number, 7);
    EXPECT_EQ(room->words, (std::vector<std::string>{"two words", "3"}));
    EXPECT_EQ(room->friendly->Host().Name(), "Desk");
    EXPECT_EQ(room->other->Get<Teller>()->number, 5);
    const Teller* lamp = scene.Find("Lamp")->Get<Teller>();
    EXPECT_EQ(lamp->number, 2);
    EXPECT_EQ(lamp->words, std::vector<std::string>{"bright"});
    EXPECT_EQ(lamp->Host().Position(), glm::vec3(1, 2, 3));
    EXPECT_EQ(ReportedContentErrors(), 0);
}

/// Prepares itself before anything is awake.
struct Cupboard : Component {
    void OnMade() override {
        Host().Find("Door", Include::Inactive)->SetActive(false);
        CreateInactive("lamp", Host());
    }
};
const auto cupboard = ComponentType::Of<Cupboard>("Cupboard");

TEST_F(SceneTest, WhatIsSwitchedOffWhileATemplateIsMadeStaysOff) {
    Write("templates/lamp.txt", "object Lamp\n    object Bulb off\n");
    Write("templates/cupboard.txt", "object Cupboard\n    Cupboard\n    object Door\n    object Shelf\n");
    SceneObject& made = Create("cupboard", Scenes::The().Make("Scene", *container));
    EXPECT_TRUE(made.Find("Shelf"));
    for (const char* off : {"Door", "Lamp", "Lamp/Bulb"})
        EXPECT_FALSE(made.Find(off, Include::Inactive)->IsActiveSelf()) << off;
}

TEST_F(SceneTest, ReportsBrokenFilesWithLineAndReasonAndGoesOn) {
    struct {
        const char* text;
        const char* error;
    } cases[] = {
        {"object A\n    Teler number 1\n", "scenes/x.txt:2: there is no component Teler"},
        {"object A\n    Teller number many\n", "scenes/x.txt:2: Teller: number: a whole number expected, not \"many\""},
        {"object A\n    Teller number nan\n", "scenes/x.txt:2: nan is not a number"},
        {"object A\n    Teller nummer 1\n", "scenes/x.txt:2: Teller: \"nummer\" is not known here"},
        {"object A\n    Teller other B\n", "scenes/x.txt:2: Teller: other: there is no object \"B\""},
        {"object A at 1 2\n", "scenes/x.txt:1: z is missing"},
        {"object A\n  use B\n", "templates/B.txt: can't be read"},
        {"Teller\n", "scenes/x.txt:1: a component without an object above it"},
        {"object \"A\n", "scenes/x.txt:1: the closing quotation mark is missing"},
        {"# nothing\n", "scenes/x.txt: there is nothing in it"},
    };
    for (auto& c : cases) {
        Write("scenes/x.txt", c.text);
        Template::ForgetAll();
        ForgetContentErrors();
        std::string first;
        auto before = log::Listen([&first](LogLevel, std::string_view text) {
            if (first.empty()) first = text;
        });
        Scenes::The().Load("x", Scenes::Mode::Replace, *container);
        log::Listen(before);
        EXPECT_EQ(first, c.error);
        EXPECT_GE(ReportedContentErrors(), 1);
    }
}

TEST_F(SceneTest, ATemplateThatHoldsItselfIsReportedOnceALine) {
    Write("templates/doll.txt", "object Doll\n    use doll\n    use doll\n");
    Write("scenes/x.txt", "use doll\n");
    ForgetContentErrors();
    SceneObject& scene = Scenes::The().Load("x", Scenes::Mode::Replace, *container);
    int dolls = 0;
    scene.Visit(Include::Inactive, [&dolls](SceneObject&) { return ++dolls > 10; });
    EXPECT_LE(dolls, 10);
    EXPECT_EQ(ReportedContentErrors(), 2) << "a line each";
}

struct Grumbler : Component {
    int when = 0;
    void List(Fields& f) override {
        f("when", when);
        if (f.IsReading()) throw std::runtime_error("no reason");
    }
};
const auto grumbler = ComponentType::Of<Grumbler>("Grumbler");
/// Can't even say what it has.
struct Sulker : Component {
    void List(Fields&) override { throw std::runtime_error("no reason"); }
};
const auto sulker = ComponentType::Of<Sulker>("Sulker");

TEST_F(SceneTest, AComponentThatThrowsKeepsNoSceneFromLoading) {
    Write("scenes/x.txt", "object A\n    Grumbler when 1\n    Teller\n");
    ForgetContentErrors();
    const auto loading = Scenes::The().LoadAsync("x", Scenes::Mode::Replace, *container);
    for (int i = 0; i < 5; ++i) FrameLoop::The().Step(0.1);
    EXPECT_TRUE(loading->isDone);
    ASSERT_TRUE(loading->scene);
    EXPECT_TRUE(loading->scene->Find("A")->IsActive());
    EXPECT_EQ(ReportedContentErrors(), 1);

    Write("scenes/y.txt", "object A\n    Sulker what 1\n");
    const auto next = Scenes::The().LoadAsync("y", Scenes::Mode::Replace, *container);
    for (int i = 0; i < 5; ++i) FrameLoop::The().Step(0.1);
    EXPECT_TRUE(next->isDone);
}

struct Bell : Object, Initializable, Disposable {
    void Initialize() override { told += "bell "; }
    void Dispose() override { told += "silence "; }
};
const Installer bell("BellInstaller", [](Container& container) { container.Bind<Bell>().To<Bell>(); });

TEST_F(SceneTest, WithInstallersHasAContainerOfItsOwn) {
    Write("scenes/room.txt", "install BellInstaller\nobject Door\n    Teller\n");
    SceneObject& scene = Scenes::The().Load("room", Scenes::Mode::Replace, *container);
    EXPECT_EQ(told, "awake:Door on:Door bell ") << "services start when the scene stands";
    Container& own = scene.Find("Door")->Home();
    EXPECT_EQ(own.Find<Bell>(), scene.Home().Find<Bell>());
    EXPECT_EQ(&own.Get<Container>(), &own);
    EXPECT_EQ(container->Find<Bell>(), nullptr);
    told.clear();
    Scenes::The().Unload("room");
    EXPECT_EQ(told, "silence off:Door gone:Door ") << "and end before its objects do";
}

struct Landlord : Component {
    void OnDestroy() override { Scenes::The().Unload("Cellar"); }
};

TEST_F(SceneTest, AScenesEndMayEndAnother) {
    for (const char* name : {"Cellar", "House"}) Scenes::The().Make(name, *container);
    Scenes::The().Find("House")->Add<Landlord>();
    Scenes::The().UnloadAll();
    EXPECT_EQ(Scenes::The().Root().Children().size(), 1u);
}

TEST_F(SceneTest, ServicesCanBePartsOfTheScene) {
    container->Bind<Teller>().From(&InScene<Teller>);
    EXPECT_THROW(container->Get<Teller>(), std::logic_error);
    SceneObject& scene = Scenes::The().Make("Scene", *container);
    scene.SetActive(false);
    EXPECT_EQ(&scene.Add<Teller>(), &container->Get<Teller>());
}

struct Guest : Component {
    Injected<Teller> teller;
    MaybeInjected<Teller> other;
    Injected<Bell> bell;
};

TEST_F(SceneTest, AServiceThatWentWithItsSceneIsLookedForAgain) {
    container->Bind<Teller>().From(&InScene<Teller>);
    const auto& guest = Scenes::The().Persistent().Add<Guest>();
    Scenes::The().Persistent().SetHome(*container);
    const auto& asks = Scenes::The().Persistent().AddChild("Guest").Add<Guest>();
    EXPECT_FALSE(asks.other) << "there is no scene yet";
    for (const char* city : {"First", "Second"}) {
        const Teller& teller = Scenes::The().Make(city, *container).Add<Teller>();
        EXPECT_EQ(&*asks.teller, &teller);
        EXPECT_EQ(asks.other.Get(), &teller);
        Scenes::The().Unload(city);
        Frame();
    }
    EXPECT_THROW(*asks.teller, std::logic_error);
    EXPECT_FALSE(asks.other);
    EXPECT_THROW(*guest.teller, std::logic_error) << "it was made where nothing answers";
}

TEST_F(SceneTest, ACityMayOutliveTheGameThatItsServicesBelongTo) {
    Write("scenes/game.txt", "install BellInstaller\nobject Door\n");
    SceneObject& game = Scenes::The().Load("game", Scenes::Mode::Replace, *container);
    SceneObject& city = Scenes::The().Make("City", game.Home());
    const auto &rang = city.AddChild("a").Add<Guest>(), &neverRang = city.AddChild("b").Add<Guest>();
    EXPECT_NO_THROW(*rang.bell);
    Scenes::The().Unload("game");
    Frame();
    EXPECT_THROW(*rang.bell, MissingObject);
    EXPECT_THROW(*neverRang.bell, std::logic_error);
    EXPECT_FALSE(neverRang.other);
    EXPECT_THROW(city.AddChild("late").Add<Guest>(), MissingObject);
}

TEST_F(SceneTest, SettingsOverrideTheDefaultsLineByLine) {
    Write("settings/RoomSettings.txt", "height tall\ndoors\n    - 1 2\n    - 3 4\nwidth 5\nbuilt 1767225601\n");
    container->Bind<RoomSettings>().To<RoomSettings>();
    const auto& settings = container->Get<RoomSettings>();
    EXPECT_EQ(settings.height, 3);
    EXPECT_EQ(settings.width, 5);
    EXPECT_EQ(settings.built, 1767225601);
    EXPECT_EQ(settings.doors, (std::vector<glm::vec2>{{1, 2}, {3, 4}}));
    EXPECT_EQ(ReportedContentErrors(), 1);
    EXPECT_EQ(detail::SettingsPath("Pond"), "settings/Pond.txt") << "outside a namespace";
}

struct Gate : Object {
    std::string seen;
    void Enter(Collider& other) { seen += "+" + other.Host().Name(); }
    void Leave(Collider& other) { seen += "-" + other.Host().Name(); }
};

TEST_F(SceneTest, CollidersTellWhoEntersAndLeavesAlsoByBeingDestroyed) {
    SceneObject& scene = Scenes::The().Make("Scene", *container);
    auto& door = scene.AddChild("door").Add<Collider>();
    Gate gate;
    door.entered.Add(On<&Gate::Enter>(gate));
    door.left.Add(On<&Gate::Leave>(gate));
    SceneObject &a = scene.AddChild("a"), &b = scene.AddChild("b"), &c = scene.AddChild("c");
    for (SceneObject* object : {&a, &b, &c}) {
        object->Add<Collider>().shape = Collider::Shape::Ball;
        object->SetPosition({5, 0, 0});
    }
    Frame();
    EXPECT_EQ(gate.seen, "");
    for (SceneObject* object : {&a, &b, &c}) object->SetPosition({0.9f, 0, 0});
    Frame();
    EXPECT_EQ(gate.seen, "+a+b+c");
    a.SetPosition({5, 0, 0});
    b.SetActive(false);
    c.Destroy();
    Frame();
    EXPECT_EQ(gate.seen, "+a+b+c-b-c-a");
}

TEST_F(SceneTest, WhoeverListensLaterHearsOfCollidersThatNeverMove) {
    SceneObject& scene = Scenes::The().Make("Scene", *container);
    auto& door = scene.AddChild("door").Add<Collider>();
    scene.AddChild("mat").Add<Collider>();
    Frame();
    Frame();
    Gate gate;
    door.entered.Add(On<&Gate::Enter>(gate));
    door.left.Add(On<&Gate::Leave>(gate));
    Frame();
    Frame();
    EXPECT_EQ(gate.seen, "+mat");
    door.Host().SetPosition({5, 0, 0});
    Frame();
    EXPECT_EQ(gate.seen, "+mat-mat");
}

struct Alarm : Object {
    void Ring(Collider&) { throw std::runtime_error("it rings"); }
};

TEST_F(SceneTest, AnErrorOfWhoeverHearsOfItDoesNotEndTheFrame) {
    SceneObject& scene = Scenes::The().Make("Scene", *container);
    Alarm alarm;
    scene.AddChild("door").Add<Collider>().entered.Add(On<&Alarm::Ring>(alarm));
    scene.AddChild("guest").Add<Collider>();
    EXPECT_NO_THROW(Frame());
}

struct Trapdoor : Object {
    SceneObject* closes = nullptr;
    int left = 0;
    void Leave(Collider&) {
        ++left;
        if (closes) closes->SetActive(false);
    }
};

TEST_F(SceneTest, EveryColliderHearsWhoLeftWhateverTheOthersDoThen) {
    SceneObject& scene = Scenes::The().Make("Scene", *container);
    Trapdoor first, second;
    for (Trapdoor* door : {&first, &second}) {
        SceneObject& object = scene.AddChild("door");
        object.Add<Collider>().left.Add(On<&Trapdoor::Leave>(*door));
        if (door == &first) first.closes = &object;
    }
    SceneObject& guest = scene.AddChild("guest");
    guest.Add<Collider>();
    Frame();
    guest.Destroy();
    EXPECT_EQ(second.left, 1 + 1) << "the guest, and the first door";
}

TEST_F(SceneTest, RaysFindTheNearestOnTheirLayer) {
    SceneObject& scene = Scenes::The().Make("Scene", *container);
    for (float x : {3.0f, 6.0f, 9.0f}) {
        SceneObject& object = scene.AddChild(std::to_string(static_cast<int>(x)));
        object.SetPosition({x, 0, 0});
        object.SetRotation(TurnedBy(45));
        object.Add<Collider>();
        if (x > 3) object.layer = "Gameplay";
    }
    const Ray ray{{0, 0, 0}, {1, 0, 0}};
    const auto hit = Collider::Cast(ray, "Gameplay");
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->collider->Host().Name(), "6");
    EXPECT_NEAR(hit->distance, 6 - std::sqrt(0.5f), 1e-4);
    EXPECT_EQ(Collider::Cast(ray)->collider->Host().Name(), "3");
    EXPECT_FALSE(Collider::Cast({{0, 2, 0}, {1, 0, 0}}));
    for (const auto shape : {Collider::Shape::Box, Collider::Shape::Ball}) { // both about to pop up
        SceneObject& object = scene.AddChild("nothing yet");
        object.Add<Collider>().shape = shape;
        object.SetPosition({1, 1, 0});
        object.SetScale(glm::vec3(0));
    }
    EXPECT_EQ(Collider::Cast(ray)->collider->Host().Name(), "3");
    EXPECT_EQ(Collider::Touching({7.2f, 0, 0}, 0.6f).size(), 1u);
}

TEST_F(SceneTest, WhoIsNearIsFoundAsIfEverybodyWereAsked) {
    SceneObject& scene = Scenes::The().Make("Scene", *container);
    std::vector<Collider*> all;
    for (int i = 0; i < 400; ++i) {
        SceneObject& object = scene.AddChild("body");
        const float spread = i % 10 == 0 ? 300.0f : 12.0f; // some beyond the edge of the grid
        object.SetPosition({Random::The().Float(-spread, spread), 0, Random::The().Float(-spread, spread)});
        object.SetRotation(TurnedBy(static_cast<float>(i)));
        auto& body = object.Add<Collider>();
        body.shape = i % 3 == 0 ? Collider::Shape::Box : Collider::Shape::Ball;
        body.size = glm::vec3(Random::The().Float(0.2f, i % 20 == 0 ? 40.0f : 2.0f));
        all.push_back(&body);
        if (i == 300) Frame(); // the others aren't sorted yet
    }
    all[7]->SetEnabled(false);
    for (int i = 0; i < 200; ++i) {
        const glm::vec3 place(Random::The().Float(-15, 15), 0, Random::The().Float(-15, 15));
        std::vector<Collider*> near = Collider::Touching(place, 1.5f), expected;
        for (Collider* body : all)
            if (body->IsActive() && body->DistanceTo(place) <= 1.5f) expected.push_back(body);
        std::ranges::sort(near);
        std::ranges::sort(expected);
        ASSERT_EQ(near, expected);
    }
}

TEST_F(SceneTest, WhoIsAddedByAVisitorIsNotVisited) {
    SceneObject& scene = Scenes::The().Make("Scene", *container);
    scene.AddChild("hen").Add<Collider>();
    int eggs = 0;
    Collider::Near(glm::vec3(0), 1, [&](Collider&) {
        if (++eggs < 9) scene.AddChild("egg").Add<Collider>();
    });
    EXPECT_EQ(eggs, 1);
}

TEST_F(SceneTest, CollidersKnowHowFastTheyGoAndNotHowFastTheyWerePutElsewhere) {
    SceneObject& object = Scenes::The().Make("Scene", *container).AddChild("car");
    const auto& body = object.Add<Collider>();
    FrameLoop::The().Step(0.1);
    object.SetPosition({0.5f, 0, 0});
    FrameLoop::The().Step(0.1);
    EXPECT_NEAR(body.Velocity().x, 5, 1e-3);
    object.SetPosition({50, 0, 0});
    FrameLoop::The().Step(0.1);
    EXPECT_EQ(body.Velocity().x, 0);
}

} // namespace
} // namespace engine
