#include <gtest/gtest.h>

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/canvas/image.h"
#include "engine/frame.h"
#include "engine/machine/call.h"
#include "engine/machine/machine.h"
#include "engine/scene/scenes.h"
#include "engine/scene/template.h"
#include "engine/world/animator.h"
#include "support/folder.h"

namespace engine {

/// Known by the kennel and the number there.
struct Dog {
    std::string kennel;
    int number;
};
struct Dogs : Object {
    std::vector<Dog> all{{"A", 1}, {"B", 2}};
};
template <>
struct ById<Dog> {
    Dog* Find(const std::string& kennel, int number) const {
        const auto isMeant = [&](const Dog& dog) { return dog.kennel == kennel && dog.number == number; };
        const auto found = std::ranges::find_if(dogs->all, isMeant);
        return found == dogs->all.end() ? nullptr : &*found;
    }
    static std::tuple<const std::string&, int> IdOf(const Dog& dog) { return {dog.kennel, dog.number}; }
    static constexpr char missing[] = "There is no dog {}{} for {}";
    Injected<Dogs> dogs;
};

namespace {

/// What the machine under test did, in order: its trace and what its actions tell.
std::string told;

void Tell(std::string_view text) {
    told += told.empty() ? "" : " ";
    told += text;
}

/// Tells when it is entered (+), updated (.) and left (-), and sends an event each time.
struct Stay final : Action {
    In<std::string> text;
    MachineEvent entered, updated, left;
    void List(Parameters& p) override { p("text", text)("entered", entered)("updated", updated)("left", left); }
    void OnEnter() override {
        Send(entered);
        Tell("+" + text.Get());
    }
    void OnUpdate() override {
        Send(updated);
        Tell("." + text.Get());
    }
    void OnExit() override {
        Send(left);
        Tell("-" + text.Get());
    }
};
const auto stay = ActionType::Of<Stay>("Stay");

/// Leaves its visits to the test.
std::vector<Visit> visits;
struct Later final : Action {
    void OnEnter() override { visits.push_back(ThisVisit()); }
};
const auto later = ActionType::Of<Later>("Later");

struct Fail final : Action {
    In<bool> atOnce;
    void List(Parameters& p) override { p("atOnce", atOnce); }
    void OnEnter() override {
        if (atOnce) throw std::runtime_error("no reason");
    }
    void OnUpdate() override { throw std::runtime_error("no reason"); }
};
const auto fail = ActionType::Of<Fail>("Fail");

/// Lets the test do something in the middle of the machine's run.
std::function<void(Machine&)> inTheMiddle;
struct Meddle final : Action {
    In<std::string> text;
    MachineEvent after;
    void List(Parameters& p) override { p("text", text)("after", after); }
    void OnEnter() override {
        const auto meddle = std::exchange(inTheMiddle, nullptr);
        if (meddle) meddle(Owner());
        if (!text.Get().empty()) Tell(text.Get());
        Send(after);
        Finish();
    }
};
const auto meddle = ActionType::Of<Meddle>("Meddle");

/// Sleeps until the test answers it, then a while longer.
struct Doze final : Action {
    static inline Doze* last = nullptr;
    In<int> seconds;
    bool isAnswered = false;
    void List(Parameters& p) override { p("seconds", seconds); }
    void OnEnter() override {
        last = this;
        isAnswered = false;
    }
    void OnUpdate() override {
        if (isAnswered) return Finish();
        Action::OnUpdate();
    }
    void Answer() {
        isAnswered = true;
        SleepUntil(Owner().Time() + seconds);
    }
};
const auto doze = ActionType::Of<Doze>("Doze");

enum class Shade { Dark, Light };

struct Show final : Action {
    In<int> id, whole;
    In<float> number;
    In<bool> flag;
    In<std::string> text;
    In<glm::vec3> point;
    In<glm::quat> rotation;
    In<Shade> shade;
    In<Range> range;
    In<std::vector<std::string>> texts;
    Out<int> storeSum;
    Out<std::string> storeText;
    void List(Parameters& p) override {
        p("id", id)("whole", whole)("number", number)("flag", flag)("text", text)("point", point)("rotation", rotation);
        p("shade", shade)("range", range)("texts", texts)("storeSum", storeSum)("storeText", storeText);
    }
    void OnEnter() override {
        const glm::vec3 front = rotation.Get() * glm::vec3(0, 0, 1);
        const float drawn = range.Get().Draw();
        Tell(fmt::format("{} {} {} {} {} ({} {} {}) {:.0f} {} {} {}", id.Get(), whole.Get(), number.Get(), flag.Get(),
                         text.Get(), point.Get().x, point.Get().y, point.Get().z, front.x, EnumName(shade.Get()),
                         drawn >= 2 && drawn <= 4, texts.Get().size()));
        storeSum = whole + id;
        storeText = text.Get() + "!";
    }
};
const auto show = ActionType::Of<Show>("Show");

struct Greeter : Object {
    explicit Greeter(std::string text) : greeting(std::move(text)) {}
    std::string greeting;
};
struct Greet final : Action {
    Injected<Greeter> greeter;
    void OnEnter() override { Tell(greeter->greeting); }
};
const auto greet = ActionType::Of<Greet>("Greet");

struct Misdeclared final : Action {
    In<int> number;
    void List(Parameters& p) override { p("number", number); }
};
const auto misdeclared = ActionType::Of<Misdeclared>("Misdeclared");

struct Walker {
    int walks = 0;
    void Walk(const Dog& dog, const std::function<void()>& back) {
        Tell(fmt::format("walk {} with {}{}", ++walks, dog.kennel, dog.number));
        back();
    }
};
const auto walk = ActionType::Of<Call<&Walker::Walk>>("Walk");

const Dog* FindNext(const Dog* dog, const Dogs& dogs) {
    return dog == &dogs.all.back() ? nullptr : dog + 1;
}
const auto findNext = ActionType::Of<Call<FindNext>>("FindNext");

Flow<> Rest(bool isDisturbed) {
    co_await NextFrame();
    if (isDisturbed) throw std::runtime_error("a cat");
}
const auto rest = ActionType::Of<Call<Rest>>("Rest");

Tween Grow(const Ref<SceneObject>& thing) {
    return Animate(*thing, &SceneObject::Scale, &SceneObject::SetScale, glm::vec3(2), 9.0f);
}
const auto grow = ActionType::Of<Call<Grow>>("Grow");

void Bark() {
    Tell("woof");
}
const auto bark = ActionType::Of<Call<Bark>>("Bark");

const char* const vocabulary = R"(enum Shade Dark Light
sent GO BACK STOP OPEN/* TAP
own -
NextFrame    later
Wait         later in range seconds, event over
IntCompare   now   in int a, in int b, event equal, event less, event greater
SendEvent    now   in string eventName
SetActive    now   in object target, in bool active
ShowOnly     now   in object target, in int child
SetImage     now   in object target, in object sprite
AnimatorSetBool now in object animator, in string parameter, in bool value
AnimatorSetTrigger now in object animator, in string parameter
Stay         never in string text, event entered, event updated, event left
Later        later
Fail         later in bool atOnce
Meddle       later in string text = "", event after
Doze         later in int seconds
Linger       later
Greet        now
Move         walks in int speed = 1, event arrived
Tell         now   in string eventName
own in int id = Id
Show         now   in int whole = 7, in float number = 1.5, in bool flag = false, in string text = "", in point point = 0, in rotation rotation = 0, in Shade shade = Light, in range range = 2..4, in strings texts = [], out int storeSum, out string storeText
)";

class MachineTest : public testing::Test {
protected:
    MachineTest() {
        Scenes::The().Clear();
        Write("actions", vocabulary);
        MachineFile::ForgetAll();
        Template::ForgetAll();
        told.clear();
        visits.clear();
        log::SetStreamLevel(LogLevel::Error);
        log::Trace("test", true);
        log::Trace("steps", true);
        listener = log::Listen([](LogLevel level, std::string_view line) {
            if (level == LogLevel::Error) return Tell(fmt::format("[{}]", line));
            line.remove_prefix(32); // time and name
            Tell(line.ends_with(' ') ? line.substr(0, line.size() - 1) : line);
        });
    }
    ~MachineTest() override {
        log::Listen(listener);
        log::Trace("test", false);
        log::Trace("steps", false);
        log::SetStreamLevel(LogLevel::Info);
        Scenes::The().Clear();
        MachineFile::ForgetAll();
        Template::ForgetAll();
    }
    void Write(const std::string& machine, std::string_view text) {
        WriteFile(folder / ("machines/" + machine + ".txt"), text);
    }

    /// A machine with this text, switched on, that is only updated by hand.
    Machine& Run(std::string_view text) {
        SceneObject& body = Scenes::The().Make("Scene", *container).AddChild("Body");
        auto& machine = body.Add<Machine>(MachineFile::Read("test", text));
        machine.SetManual(true);
        return machine;
    }
    /// What happened since the last question.
    std::string Told() { return std::exchange(told, {}); }

    const TestData data;
    const std::filesystem::path& folder = data.path;
    log::Listener listener;
    Owned<Container> container = MakeOwned<Container>();
};

TEST_F(MachineTest, StartsAtTheFirstUpdateOrEventWhichIsMatchedAgainstStart) {
    const char* const text = R"(
string Name
Start: Stay(Name) | GO -> Next
Next: Stay("next") | end
)";
    Machine& machine = Run(text);
    EXPECT_EQ(machine.CurrentState(), nullptr);
    *machine.Variable<std::string>("Name") = "late"; // after it was switched on
    machine.Update();
    EXPECT_EQ(Told(), "-> Start +late");

    machine.Disable();
    EXPECT_EQ(Told(), "-late");
    machine.SendEvent("GO");
    EXPECT_EQ(Told(), "") << "off";
    machine.Enable();
    machine.SendEvent("GO");
    EXPECT_EQ(Told(), "-> Start GO -> Next +next") << "without entering what Start does";

    machine.Disable();
    machine.Enable();
    machine.SendEvent("TAP");
    EXPECT_EQ(Told(), "-next -> Start TAP (dropped) +late");
}

TEST_F(MachineTest, EventsWaitForTheActionThatSendsThem) {
    Machine& machine = Run(R"(
Start: Stay("a"; IN); Stay("b") | IN -> Second
Second: Stay("c"; -, NOW); Stay("d") | NOW -> Third
Third: Stay("e"; -, -, OUT); Stay("f") | GO -> Fourth
Fourth: Stay("g") | OUT -> Fifth
Fifth: | end
)");
    machine.Update();
    EXPECT_EQ(Told(), "-> Start +a IN -a -> Second +c +d") << "b comes after the way out";
    machine.Update();
    EXPECT_EQ(Told(), ".c NOW -c -d -> Third +e +f") << "d isn't updated any more";
    machine.SendEvent("GO");
    EXPECT_EQ(Told(), "GO -e -f -> Fourth OUT -> Fifth") << "sent while Third was left, so it meets Fourth";
}

TEST_F(MachineTest, OwnWaysComeFirstThenThoseOfEveryStateAndAWayToItselfEntersAgain) {
    Machine& machine = Run(R"(
*: | GO -> Everywhere; BACK -> Start
Start: Stay("a") | GO -> Own
Own: Stay("b") | end
Everywhere: | end
)");
    machine.SendEvent("GO");
    machine.SendEvent("BACK");
    machine.SendEvent("BACK");
    EXPECT_EQ(Told(), "-> Start GO -> Own +b BACK -b -> Start +a BACK -a -> Start +a");
    machine.SendEvent("GO");
    machine.SendEvent("GO");
    EXPECT_EQ(Told(), "GO -a -> Own +b GO -b -> Everywhere");
}

TEST_F(MachineTest, FinishedOnlyCountsIfTheEventLedNowhere) {
    Machine& machine = Run(R"(
int N
Start: IntCompare(N, 0; ZERO, -, MORE) | ZERO -> Zero; F -> Other
Zero: N = 1 | F -> Again
Again: IntCompare(N, 0; ZERO, -, MORE) | ZERO -> Zero; F -> Other
Other: Later; Stay("x") | F -> Never
Never: | end
)");
    machine.Update();
    EXPECT_EQ(Told(), "-> Start ZERO -> Zero -> Again MORE (dropped) -> Other +x");
    visits[0].Finish();
    machine.Update();
    EXPECT_EQ(Told(), ".x") << "not all have finished";
}

TEST_F(MachineTest, AnActionThatThrowsHasFinished) {
    Machine& machine = Run("Start: Fail(true) | F -> Next\nNext: Fail(false) | F -> End\nEnd: | end\n");
    machine.Update();
    EXPECT_EQ(Told(), "-> Start [test:1: Fail: no reason] -> Next");
    machine.Update();
    EXPECT_EQ(Told(), "[test:2: Fail: no reason] -> End");
}

TEST_F(MachineTest, LateCallbacksKnowTheirVisitAndLife) {
    Machine& machine = Run(R"(
Start: Later | F -> Done; BACK -> Start; DONE -> Done
Done: | BACK -> Start
)");
    machine.SendEvent("BACK");
    machine.SendEvent("BACK");
    Told();
    ASSERT_EQ(visits.size(), 2u);
    visits[0].Finish();
    EXPECT_EQ(Told(), "") << "that visit is over";
    visits[0].Send(MachineEvent("DONE"));
    EXPECT_EQ(Told(), "DONE -> Done") << "but its event still counts";
    visits[1].Finish();
    machine.SendEvent("BACK");
    EXPECT_EQ(Told(), "BACK -> Start");
    visits[2].Finish();
    EXPECT_EQ(Told(), "-> Done") << "at once, without an update";

    machine.Disable();
    visits[2].Send(MachineEvent("DONE"));
    machine.Enable();
    for (const Visit& visit : visits) {
        visit.Send(MachineEvent("DONE"));
        visit.Finish();
    }
    machine.Update();
    EXPECT_EQ(Told(), "-> Start") << "nothing to the next owner";
    machine.Host().Destroy();
    for (const Visit& visit : visits) visit.Send(MachineEvent("DONE"));
    FreeDestroyed();
    for (const Visit& visit : visits) visit.Finish();
    EXPECT_EQ(Told(), "");
}

TEST_F(MachineTest, SwitchedOffInItsOwnRunItEntersTheRestAndTakesNoWay) {
    Machine& machine = Run("Start: Stay(\"a\"); Meddle(; GO); Stay(\"b\"; GO) | GO -> Next; F -> Next\nNext: | end\n");
    inTheMiddle = [](Machine& running) {
        running.Host().SetActive(false);
        running.SendEvent("GO");
        Tell("off");
    };
    machine.Update();
    EXPECT_EQ(Told(), "-> Start +a off +b -a -b");
    machine.Update();
    EXPECT_EQ(Told(), "");
    machine.Host().SetActive(true);
    machine.Update();
    EXPECT_EQ(Told(), "-> Start +a GO -a -> Next") << "shown again it starts anew";
}

TEST_F(MachineTest, GivenToAnotherOwnerInItsOwnRunTheOldRunStops) {
    Machine& machine = Run(R"(
int Owner = 1
Start: Meddle(; OLD); Stay("rest") | GO -> Busy; OLD -> Wrong
Busy: Stay("busy"); Later | OLD -> Wrong; F -> Wrong
Wrong: | end
)");
    const auto giveAway = [](Machine& running) {
        running.Disable();
        running.ResetVariables();
        *running.Variable<int>("Owner") = 2;
        running.Enable();
        running.SendEvent("GO");
    };
    inTheMiddle = giveAway;
    machine.Update();
    EXPECT_EQ(Told(), "-> Start -> Start GO -> Busy +busy");
    EXPECT_EQ(machine.CurrentState()->name, "Busy");
    EXPECT_EQ(*machine.Variable<int>("Owner"), 2);
    machine.SendEvent("TAP");
    machine.Update();
    EXPECT_EQ(Told(), "TAP (dropped) .busy") << "it runs on for the new owner";

    // The next owner enters the very action that is still at work for the old one.
    machine.Disable();
    machine.Enable();
    inTheMiddle = [](Machine& running) {
        running.Disable();
        running.Enable();
        running.Update();
        Tell("given");
    };
    Told();
    machine.Update();
    EXPECT_EQ(Told(), "-> Start -> Start OLD -> Wrong given");
    EXPECT_EQ(machine.CurrentState()->name, "Wrong") << "by the new owner's own doing, once";
}

TEST_F(MachineTest, GivenAnotherTextInItsOwnRunItBeginsAnew) {
    Machine& machine = Run(R"(
string Word = "a word too long to stand in the text's own bytes"
Start: Stay("a"; -, -, GO); Meddle(Word; GO); Stay("b") | GO -> Start
)");
    const auto other = MachineFile::Read("test", "int N = 4\nStart: Stay(\"new\"; -, -, GO) | GO -> Start\n");
    inTheMiddle = [&other](Machine& running) {
        running.SetFile(other);
        *running.Variable<int>("N") += 1;
    };
    machine.Update();
    EXPECT_EQ(Told(), "-> Start +a -a a word too long to stand in the text's own bytes");
    FreeDestroyed();
    machine.Update();
    EXPECT_EQ(Told(), "-> Start +new");
    EXPECT_EQ(*machine.Variable<int>("N"), 5);
}

/// Comes to an end only when it is left.
struct Linger final : Action {
    void OnExit() override {
        Owner().ResetVariables();
        Finish();
        Tell("gone");
        if (inTheMiddle) std::exchange(inTheMiddle, nullptr)(Owner());
    }
};
const auto linger = ActionType::Of<Linger>("Linger");

TEST_F(MachineTest, CanBeGivenAnotherTextWhateverIsDoneAtTheEndOfTheOldOne) {
    Machine& machine = Run("int N = 1\nStart: Linger | end\n");
    machine.Update();
    const auto next = MachineFile::Read("test", "int N = 2\nStart: Linger | end\n");
    const auto last = MachineFile::Read("test", "int N = 3\nStart: Stay(\"last\") | end\n");
    machine.SetFile(next);
    machine.Update();
    EXPECT_EQ(Told(), "-> Start gone -> Start");
    inTheMiddle = [&last](Machine& leaving) { leaving.SetFile(last); };
    machine.SetFile(next);
    machine.ResetVariables();
    machine.Update();
    EXPECT_EQ(Told(), "gone -> Start +last") << "the last one that it was given";
    EXPECT_EQ(*machine.Variable<int>("N"), 3);
}

TEST_F(MachineTest, GoesToAStateInItsOwnRunWhenThatHasReturned) {
    Machine& machine = Run(R"(
Start: Meddle; Stay("rest") | GO -> Start
Next: Stay("next") | GO -> Start
)");
    inTheMiddle = [](Machine& running) {
        running.GoTo(running.File()->States()[1]);
        Tell("told");
    };
    machine.Update();
    EXPECT_EQ(Told(), "-> Start told -> Next +next");
}

TEST_F(MachineTest, EndlessChainsGoOnAtTheNextUpdate) {
    Machine& machine = Run(R"(
int Round
*: | STOP -> Off
Start: Round += 1 | F -> Other
Other: IntCompare(Round, 150; ENOUGH) | F -> Start; ENOUGH -> Off
Off: | end
)");
    log::Trace("test", false);
    machine.Update();
    EXPECT_EQ(Told(), "[test (Body) runs in circles at Start]");
    EXPECT_EQ(*machine.Variable<int>("Round"), 100);
    machine.Update();
    EXPECT_EQ(machine.CurrentState()->name, "Off");
    EXPECT_EQ(*machine.Variable<int>("Round"), 150) << "no transition and no action was lost";
}

TEST_F(MachineTest, EventsMoveItAtOnceWithoutUpdates) {
    Machine& machine = Run(R"(
string Cell
Start: | GO -> Led; BACK -> Jailed
Led: | BACK -> Jailed
Jailed: SendEvent("SERVE") | SERVE -> Serving
Serving: Stay("serving") | end
)");
    machine.SendEvent("GO");
    machine.SendEvent("BACK");
    EXPECT_EQ(machine.CurrentState()->name, "Serving");
    EXPECT_EQ(Told(), "-> Start GO -> Led BACK -> Jailed SERVE -> Serving +serving");
}

TEST_F(MachineTest, InitializeKeepsVariablesAndBringsTheContainersServices) {
    Greeter hello("hello"), welcome("welcome");
    container->Bind<Greeter>().To(hello);
    auto inner = MakeOwned<Container>(container.get());
    inner->Bind<Greeter>().To(welcome);
    Machine& machine = Run("int N = 5\nStart: Greet | GO -> Start\n");
    *machine.Variable<int>("N") = 6;
    machine.SendEvent("GO");
    machine.Initialize(*inner);
    machine.SendEvent("GO");
    EXPECT_EQ(Told(), "-> Start GO -> Start hello GO -> Start welcome");
    EXPECT_EQ(*machine.Variable<int>("N"), 6);
    machine.ResetVariables();
    EXPECT_EQ(*machine.Variable<int>("N"), 5);
    EXPECT_EQ(machine.Variable<int>("M"), nullptr);
    EXPECT_EQ(machine.Variable<float>("N"), nullptr) << "of another type";
}

TEST_F(MachineTest, CallsFunctionsWithWhatTheirTypesAskFor) {
    Write("actions", std::string(vocabulary) + R"(own -
Walk     now   in string kennel, in int number, event back
FindNext now   in string kennel, in int number, out string nextKennel, out int nextNumber, event found
Rest     later in bool isDisturbed
Bark     now
)");
    MachineFile::ForgetAll();
    Dogs dogs;
    container->Bind<Dogs>().To(dogs);
    Machine& machine = Run(R"(string Kennel = "A"
int Number = 1
Start: Walk(Kennel, Number; BACK) | BACK -> Next
Next:  FindNext(Kennel, Number > Kennel, Number; FOUND) | FOUND -> Start; F -> Rest
Rest:  Number = 9; Walk(Kennel, Number; BACK); Rest(true) | F -> Done; BACK -> Start
Done:  Bark | end
)");
    machine.Update();
    EXPECT_EQ(Told(),
              "-> Start walk 1 with A1 BACK -> Next FOUND -> Start walk 2 with B2 BACK -> Next -> Rest "
              "[There is no dog B9 for test:5: Walk]");
    FrameLoop::The().Step(0.1);
    machine.Update();
    EXPECT_EQ(Told(), "[test:5: Rest: a cat] -> Done woof");
}

TEST_F(MachineTest, NobodyWaitsForATweenWhoseTargetIsGone) {
    Write("actions", std::string(vocabulary) + "own -\nGrow later in object thing\n");
    MachineFile::ForgetAll();
    Machine& machine = Run("Start: Grow(\"Bush\") | F -> Next\nNext: | end\n");
    SceneObject& bush = machine.Host().AddChild("Bush");
    machine.Update();
    bush.Destroy();
    for (int frame = 0; frame < 3; ++frame) FrameLoop::The().Step(0.1);
    EXPECT_EQ(Told(), "-> Start -> Next");
}

TEST_F(MachineTest, InitializedInItsOwnRunItLeavesTheStateAsItEnteredIt) {
    auto inner = MakeOwned<Container>(container.get());
    Machine& machine = Run("Start: Stay(\"a\"); Meddle; Later | GO -> Start; F -> Start\n");
    inTheMiddle = [&inner](Machine& running) { running.Initialize(*inner); };
    machine.Update();
    EXPECT_EQ(Told(), "-> Start +a");
    machine.SendEvent("GO");
    EXPECT_EQ(Told(), "GO -a -> Start +a");
}

TEST_F(MachineTest, AnActionAnsweredInItsSleepMaySleepOn) {
    Machine& machine = Run("Start: Doze(2) | F -> Next\nNext: | end\n");
    const auto pass = [&machine](double seconds) {
        Clock::The().Step(seconds);
        machine.Update();
    };
    machine.Update();
    pass(10);
    Doze::last->Answer();
    pass(1);
    EXPECT_EQ(machine.CurrentState()->name, "Start");
    pass(1.5);
    EXPECT_EQ(machine.CurrentState()->name, "Next");
    Doze::last->Answer();
    machine.Disable();
    Doze::last->Answer();
    Told();
    pass(10);
    EXPECT_EQ(Told(), "") << "it is off";
}

TEST_F(MachineTest, WaitsGoByItsClockAndNotByTheNumberOfUpdates) {
    const std::string text = "Start: NextFrame | F -> Wait\nWait: Wait(1; OVER) | OVER -> Done\nDone: | end\n";
    const auto run = [&](const std::string& head) {
        Machine& machine = Run(head + text);
        std::string states;
        for (int frame = 0; frame < 6; ++frame) {
            Clock::The().isPlaying = frame < 2 || frame > 3; // paused for two frames
            Clock::The().Step(0.6);
            for (int update = 0; update < 2; ++update) {
                machine.Update();
                states += machine.CurrentState()->name[0];
            }
        }
        return states;
    };
    EXPECT_EQ(run("clock frame\n"), "SSWWWWDDDDDD");
    EXPECT_EQ(run(""), "SSWWWWWWWWDD");
}

TEST_F(MachineTest, GivesActionsWhatTheTextSays) {
    Machine& machine = Run(R"(
int Id = 3, Sum, Other = 40
string Word = "a, b"
point P = [1, 2, -3.5]
piece TWICE(x, t) = Show(x, text = t > Sum); Show(Sum, text = t)       # with a comment
Start: Show(Id, 2, true, Word, P, 90, Dark, 3, ["x", "y; z"] > Sum, Word); Show(id = Other, text = "(#") | F -> Next
Next:  TWICE(Other, "Other > x"); Id += Sum
       ; Show | end
)");
    machine.Update();
    EXPECT_EQ(Told(),
              "-> Start 3 3 2 true a, b (1 2 -3.5) 1 Dark true 2 40 7 1.5 false (# (0 0 0) 0 Light true 0 "
              "-> Next 3 40 1.5 false Other > x (0 0 0) 0 Light true 0 3 43 1.5 false Other > x (0 0 0) 0 Light true 0 "
              "46 7 1.5 false  (0 0 0) 0 Light true 0");
    EXPECT_EQ(*machine.Variable<std::string>("Word"), "a, b!");
}

TEST_F(MachineTest, FindsObjectsBelowItselfFirstThenEverywhere) {
    Machine& machine = Run(R"(
object Far
Start: SetActive("Card/Bar", false); SetActive(Far, false); SetActive("Lamp", true); ShowOnly("Card", 1); SetActive("Nothing", true) | F -> Off
Off:   SetActive(self, false) | end
)");
    SceneObject& scene = *machine.Host().Parent();
    SceneObject &otherCard = scene.AddChild("Card"), &far = scene.AddChild("Far"), &lamp = scene.AddChild("Lamp");
    SceneObject& card = machine.Host().AddChild("Card");
    SceneObject &otherBar = otherCard.AddChild("Bar"), &bar = card.AddChild("Bar"), &second = card.AddChild("Second");
    second.SetActive(false);
    lamp.SetActive(false);
    *machine.Variable<std::any>("Far") = Ref<SceneObject>(far);
    machine.Update();
    EXPECT_EQ(Told(), "-> Start [test:3: there is no object \"Nothing\"] -> Off");
    EXPECT_TRUE(otherBar.IsActive());
    EXPECT_FALSE(bar.IsActiveSelf());
    EXPECT_TRUE(second.IsActiveSelf());
    EXPECT_FALSE(far.IsActive());
    EXPECT_TRUE(lamp.IsActive());
    EXPECT_FALSE(machine.Host().IsActive());
}

TEST_F(MachineTest, ShowsPicturesAndMoves) {
    Machine& machine = Run(R"(
object Stored
Start: SetImage("Icon", Stored); AnimatorSetBool(self, "engine", true); AnimatorSetTrigger("Pack", "open") | end
)");
    auto& image = machine.Host().AddChild("Icon").Add<Image>();
    auto& engine = machine.Host().Add<Animator>();
    auto& pack = machine.Host().AddChild("Pack").Add<Animator>();
    WriteFile(folder / "sprites/machine_test_badge.svg",
              "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"8\" height=\"8\"/>");
    *machine.Variable<std::any>("Stored") = Sprite("machine_test_badge");
    machine.Update();
    ASSERT_TRUE(image.Sprite());
    EXPECT_EQ(image.Sprite().Name(), "machine_test_badge");
    EXPECT_TRUE(engine.GetBool("engine"));
    EXPECT_TRUE(pack.GetBool("open"));
}

TEST_F(MachineTest, RunsByItselfInAScene) {
    Write("test", "int N = 1\nobject Lamp\npoint P\nStart: SetActive(Lamp, false); Stay(\"x\") | GO -> Start\n");
    WriteFile(folder / "scenes/room.txt", R"(object Room
    Machine file test
        set
            - name N value 5
            - name Lamp value Lamp
            - name P value 1 2 3
    object Lamp
use owned
    Machine
        set
            - name N value 2
)");
    WriteFile(folder / "templates/owned.txt", "object Owned\n    Machine file test manual true\n");
    SceneObject& scene = Scenes::The().Load("room", Scenes::Mode::Replace, *container);
    FrameLoop::The().Step(0.1);
    FrameLoop::The().Step(0.1);
    EXPECT_EQ(Told(), "-> Start +x .x");
    EXPECT_FALSE(scene.Find("Room/Lamp", Include::Inactive)->IsActive());
    auto* machine = scene.Find("Room")->Get<Machine>();
    *machine->Variable<int>("N") = 6;
    machine->ResetVariables();
    EXPECT_EQ(*machine->Variable<int>("N"), 5);
    EXPECT_EQ(*machine->Variable<glm::vec3>("P"), glm::vec3(1, 2, 3));
}

TEST_F(MachineTest, GoesStraightToAStateAndShowsItsActions) {
    Machine& machine = Run("Start: Stay(\"a\") | GO -> Next\nNext: Stay(\"b\"); Greet | end\n");
    const State& next = machine.File()->States()[1];
    ASSERT_EQ(machine.Actions(next).size(), 2u);
    EXPECT_NE(dynamic_cast<Greet*>(machine.Actions(next)[1]), nullptr);
    Greeter hello("hello");
    container->Bind<Greeter>().To(hello);
    machine.GoTo(next);
    EXPECT_EQ(Told(), "-> Next +b hello");
}

TEST_F(MachineTest, TracesTimeOwnerStatesAndEvents) {
    std::vector<std::string> lines;
    log::Listen([&lines](LogLevel, std::string_view line) { lines.emplace_back(line); });
    Machine& machine = Run("Start: | GO -> Start\n");
    machine.label = "Criminal_Theft 43";
    Clock::The().Step(93.25);
    machine.SendEvent("GO");
    machine.SendEvent("TAP");
    log::Trace("test", false);
    log::Trace("Theft 4", true);
    machine.SendEvent("BACK");
    log::Trace("Theft 4", false);
    machine.SendEvent("BACK");
    EXPECT_EQ(lines, (std::vector<std::string>{
                         "    93.2 Criminal_Theft 43      -> Start", "    93.2 Criminal_Theft 43      GO ",
                         "    93.2 Criminal_Theft 43      -> Start", "    93.2 Criminal_Theft 43      TAP (dropped)",
                         "    93.2 Criminal_Theft 43      BACK (dropped)"}));
}

TEST_F(MachineTest, ReportsWhatIsWrongWithFileLineAndReason) {
    const std::string longName(300, 'x');
    const std::string usesIt = "use " + longName;
    const std::string missesIt = fmt::format("x.txt:1: there is no file machines/{}.txt", longName);
    struct {
        const char* text;
        const char* error;
    } cases[] = {
        // what can't be read
        {"Start: Jump | end", "x.txt:1: there is no action \"Jump\""},
        {"# a\n\nStart: Wait(1) | F -> Start\nintt N", "x.txt:4: \"intt N\" is neither a state nor a statement"},
        {"Start: Wait | end", "x.txt:1: Wait: seconds is missing"},
        {"Start: Wait(1, 2) | end", "x.txt:1: Wait: 2 is one too many, or in the wrong place"},
        {"Start: Wait(1; A, B) | end", "x.txt:1: Wait: B is one too many, or in the wrong place"},
        {"Start: Wait(1 > A) | end", "x.txt:1: Wait: A is one too many, or in the wrong place"},
        {"Start: Wait(1, over = A) | end", "x.txt:1: Wait: over = A is one too many, or in the wrong place"},
        {"Start: Wait(1; A; B) | end", "x.txt:1: Wait: (read > written; events) is wanted"},
        {"Start: Wait(\"1\") | end", "x.txt:1: \"1\" is no range"},
        {"string S\nStart: Wait(S) | end", "x.txt:2: S is string, but seconds wants range"},
        {"Start: Wait(S) | end", "x.txt:1: there is no variable S"},
        {"Start: Wait(1 | end", "x.txt:1: a closing bracket is missing"},
        {"Start: Wait(1) 2 | end", "x.txt:1: \"Wait(1) 2\" is not understood"},
        {"Start: Show | end", "x.txt:1: Show: give id, there is no variable Id"},
        {"int Id\nStart: Show(shade = Red) | end", "x.txt:2: Red is no Shade"},
        {"int Id\nStart: Show(> 5) | end", "x.txt:2: Show: 5 is no variable to write to"},
        {"int Id\nfloat S\nStart: Show(> S) | end", "x.txt:3: S is float, but storeSum wants int"},
        {"int Id\nStart: Show(point = [1, 2]) | end", "x.txt:2: [1, 2] is no point"},
        {"int N = 1.5", "x.txt:1: 1.5 is no int"},
        {"int N\nfloat N", "x.txt:2: N has two types"},
        {"string S\nStart: S += 1 | end", "x.txt:2: S is string: nothing can be added"},
        {"Start: N = 1 | end", "x.txt:1: there is no variable N"},
        {"int N\nStart: N = \"a\" | end", "x.txt:2: \"a\" is no int"},
        {"piece P(a, b) = Wait(a; b)\nStart: P(1) | end", "x.txt:2: P needs (a, b)"},
        {"piece P = P\nStart: P | end", "x.txt:2: a piece holds itself"},
        {"piece P(a) = P(a a a a a a a a)\nStart: P(x) | end", "x.txt:2: a piece holds itself"},
        {"use shared/none", "x.txt:1: there is no file machines/shared/none.txt"},
        {"use x", "x.txt:1: a file uses itself"},
        {usesIt.c_str(), missesIt.c_str()},
        {"use shared/bad\nStart: | end", "shared/bad.txt:2: there is no action \"Nonsense\""},
        {"clock slow", "x.txt:1: a clock is frame or playing"},
        {"Start: | GO Start", "x.txt:1: \"GO Start\" leads nowhere: EVENT -> State is wanted"},
        {"Start: | end\n*: | F -> Start", "x.txt:2: * can't wait for F"},
        {"Start: | end\n*: Wait(1) | GO -> Start", "x.txt:2: * has transitions, but no actions"},
        {"Begin: | end", "x.txt: there is no state Start"},
        // what makes no sense
        {"Start: | GO -> Nowhere", "x.txt:1: Start leads to Nowhere, which doesn't exist"},
        {"Start: | end\n*: | GO -> Nowhere", "x.txt: * leads to Nowhere, which doesn't exist"},
        {"Start: | JUMP -> Start", "x.txt:1: Start: nobody sends JUMP"},
        {"Start: | end\n*: | JUMP -> Start", "x.txt: *: nobody sends JUMP"},
        {"Start: Wait(1; OVER) | GO -> Start", "x.txt:1: Start sends OVER, which leads nowhere"},
        {"Start: Wait(1)", "x.txt:1: no way out of Start; write | end if that is meant"},
        {"Start: | end; GO -> Start", "x.txt:1: Start is an end and has ways out"},
        {"Start: | GO -> Start\n\nLost: | end", "x.txt:3: Lost is never reached"},
        {"Start: Move | GO -> Start", "x.txt:1: Start walks without a time-out"},
        {"Start: Move; Wait(1) | F -> Start", nullptr},
        {"Start: Move; Stay(\"\") | F -> Start; GO -> Start", "x.txt:1: Start is left before the walk has begun"},
        {"Start: | OPEN/DOOR -> Next; TOLD, F -> Start\nNext: Move(; LATE); Wait(1; GO) | GO, LATE -> Start", nullptr},
    };
    Write("shared/bad", "int N\nStart: Nonsense | end\n");
    Write("other", "Start: Tell(\"TOLD\") | end\n");
    for (const auto& c : cases) {
        Write("x", c.text);
        MachineFile::ForgetAll();
        ForgetContentErrors();
        Told();
        MachineFile::Get("other");
        const std::string errors = Told();
        if (!c.error)
            EXPECT_EQ(errors, "") << c.text;
        else
            EXPECT_TRUE(errors.starts_with(fmt::format("[machines/{}]", c.error))) << c.text << "\n" << errors;
    }
}

TEST_F(MachineTest, ALineOfActionsThatCantBeReadCostsOnlyItself) {
    const std::string broken = std::string(vocabulary) + "Jump sometimes\nLater later\nHop now int height\n";
    Write("actions", broken);
    Write("x", "Start: Later | end");
    MachineFile::CheckAll();
    EXPECT_EQ(ReportedContentErrors(), 3) << Told();
    EXPECT_TRUE(MachineFile::Get("x"));

    std::filesystem::remove(folder / "machines/actions.txt");
    MachineFile::ForgetAll();
    EXPECT_NO_THROW(MachineFile::CheckAll());
    ForgetContentErrors();
}

TEST_F(MachineTest, ReportsActionsThatTheCodeLacksOrKnowsDifferently) {
    Write("x", "int Id\nStart: Move; Move; Wait(1) | GO -> Start\n");
    EXPECT_EQ(Told(), "");
    auto& machine = Scenes::The().Make("Scene", *container).AddChild("Body").Add<Machine>(MachineFile::Get("x"));
    machine.Update();
    EXPECT_EQ(Told(), "[machines/actions.txt:20: there is no code for Move]") << "once, and the rest goes on";

    std::string otherShades = vocabulary;
    otherShades.replace(otherShades.find("Light"), 5, "Light Pale");
    const std::pair<std::string, const char*> cases[] = {
        {"Misdeclared now in float number", "1: Misdeclared: \"in float number\" is \"in int number\" in the code"},
        {"Misdeclared now in int count", "1: Misdeclared: \"in int count\" is \"in int number\" in the code"},
        {"Misdeclared now event number", "1: Misdeclared: \"event number\" is \"in int number\" in the code"},
        {"Misdeclared now", "1: Misdeclared has 0 parameters here and 1 in the code"},
        {otherShades, "23: Shade has no Pale in the code"},
    };
    for (const auto& [text, error] : cases) {
        Write("actions", text);
        std::filesystem::remove(folder / "machines/x.txt");
        MachineFile::ForgetAll();
        ForgetContentErrors();
        MachineFile::CheckAll();
        EXPECT_NE(Told().find(fmt::format("[machines/actions.txt:{}]", error)), std::string::npos) << error;
    }
}

} // namespace
} // namespace engine
