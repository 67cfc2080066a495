#include "framework/fsm.h"

#include <gmock/gmock.h>

#include "engine/base/log.h"
#include "engine/scene/scenes.h"

namespace game {
namespace {

using engine::Machine;
using engine::SceneObject;
using engine::Scenes;
using testing::ElementsAre;

/// A machine that counts its updates and the events that reach it.
const char* const text = R"(
int Rounds, Events
string Own
Start: NextFrame | F -> Count; CALL -> Called
Count: Rounds += 1; NextFrame | F -> Count; CALL -> Called
Called: Events += 1; NextFrame | F -> Count; CALL -> Called
)";

/// Root has A with A1 below it, and then B.
class FsmTest : public testing::Test {
protected:
    FsmTest() {
        Scenes::The().Clear();
        engine::log::Listen([this](engine::LogLevel, std::string_view line) { log.emplace_back(line); });
        SceneObject& scene = Scenes::The().Make("Scene", *container);
        root = &Add(scene, "Root");
        a = &Add(root->Host(), "A");
        a1 = &Add(a->Host(), "A1");
        b = &Add(root->Host(), "B");
        root->Initialize();
    }
    ~FsmTest() override {
        engine::log::Listen({});
        Scenes::The().Clear();
    }
    static Fsm& Add(SceneObject& parent, const char* name) {
        SceneObject& object = parent.AddChild(name);
        object.Add<Machine>(engine::MachineFile::Read("test", text));
        return object.Add<Fsm>();
    }
    void Enable(std::initializer_list<Fsm*> some) {
        for (Fsm* fsm : some) fsm->Enable();
    }
    /// Of Root, A, A1 and B.
    std::vector<int> All(const char* variable) const {
        return {root->GetInt(variable), a->GetInt(variable), a1->GetInt(variable), b->GetInt(variable)};
    }

    std::vector<std::string> log;
    engine::Owned<engine::Container> container = engine::MakeOwned<engine::Container>();
    Fsm *root, *a, *a1, *b;
};

TEST_F(FsmTest, TicksTheFirstEnabledOneOnEachLevel) {
    EXPECT_FALSE(root->IsEnabled() || a->IsEnabled() || a1->IsEnabled() || b->IsEnabled());
    const auto tick = [this] {
        for (int i = 0; i < 3; ++i) {
            engine::Clock::The().Step(0.1);
            root->Tick();
        }
    };
    Enable({a1, b});
    tick();
    EXPECT_THAT(All("Rounds"), ElementsAre(0, 0, 0, 0)) << "nothing runs below one that is off";
    root->Enable();
    tick();
    EXPECT_THAT(All("Rounds"), ElementsAre(2, 0, 2, 0)) << "A is off, but what is below it counts as Root's";
    EXPECT_EQ(root->FsmEnabled(), "A1");
    EXPECT_EQ(a1->Parent(), a);
    root->Disable();
    EXPECT_FALSE(a1->IsEnabled());
    EXPECT_EQ(root->FsmEnabled(), "Main");
}

TEST_F(FsmTest, SendsEventsToTheInnermostOne) {
    Enable({a, a1, b});
    root->SendEvent("CALL");
    root->SendEvent("CALL");
    EXPECT_THAT(All("Events"), ElementsAre(0, 0, 2, 0)) << "even while the root is off";
    a1->Disable();
    a->Disable();
    root->SendEvent("CALL");
    EXPECT_THAT(All("Events"), ElementsAre(0, 0, 2, 1));
}

TEST_F(FsmTest, FindsWhatIsBelowOneThatKnowsItsMachineAlready) {
    Fsm& tree = Add(root->Host(), "Tree");
    Fsm& early = Add(tree.Host(), "Early");
    early.Initialize();
    Fsm& late = Add(early.Host(), "Late");
    tree.Initialize();
    Enable({&early, &late});
    EXPECT_EQ(early.FsmEnabled(), "Late");
}

TEST_F(FsmTest, ReportsVariablesThatAreMissing) {
    root->SetGlobalString("Own", "x");
    EXPECT_EQ(b->GetString("Own"), "x");
    root->SetInt("Nothing", 3);
    EXPECT_EQ(root->GetString("Nothing"), "");
    root->SetVector3("Nothing", {});
    EXPECT_THAT(log, ElementsAre("Fsm Root has no variable named Nothing", "Fsm Root has no variable named Nothing"));
    log.clear();
    a->SetGlobalFloat("Nothing", 3);
    EXPECT_EQ(log.size(), 2u) << "one for each machine";
}

} // namespace
} // namespace game
