// What 2,500 people cost in a frame: their machines, half of which do something every few seconds while the others wait
// for an event, against walking along straight lines. The machines should cost at most three times as much.

#include <fmt/core.h>

#include "engine/machine/machine.h"
#include "engine/scene/scenes.h"
#include "timing.h"

namespace {

using namespace engine;

struct Walker {
    SceneObject* body;
    glm::vec3 from;
    glm::vec3 direction;
    float speed;
    float way = 0;
};

const char* const text = R"(
int Id, Slot
string Spot
Start:  NextFrame | F -> Walk
Walk:   Slot = 2; IntCompare(Slot, 3; SAME); StringEmpty(Spot; -, FULL); Wait(2..6; LATE) | GO -> Stand; SAME, FULL, LATE -> Start
Stand:  BoolTest(true; -, NO); SendEvent("SEEN") | GO, NO -> Start
)";

/// The median of many frames, in microseconds: each has its share of waits that end, and others use this computer, too.
template <class Frame>
double Measured(Frame&& frame) {
    std::vector<double> times;
    for (int i = 0; i < 2000; ++i) {
        Clock::The().Step(1 / 60.0);
        times.push_back(1e3 * Milliseconds(frame));
    }
    return Middle(std::move(times));
}

} // namespace

int main() {
    Container container;
    SceneObject& scene = Scenes::The().Make("Scene", container);
    const auto file = MachineFile::Read("bench", text);
    std::vector<Walker> walkers;
    std::vector<Machine*> machines;
    double making = 0;
    for (int i = 0; i < 2500; ++i) {
        SceneObject& person = scene.AddChild("Person");
        const float angle = static_cast<float>(i);
        walkers.push_back({&person, {angle, 0, 0}, {std::cos(angle), 0, std::sin(angle)}, 2 + 0.001f * angle});
        const auto make = [&] {
            machines.push_back(&person.Add<Machine>(file));
            machines.back()->SetManual(true);
            machines.back()->Update();
        };
        making += 1e3 * Milliseconds(make);
    }
    Clock::The().Step(0.1);
    for (size_t i = 0; i < machines.size(); ++i) {
        machines[i]->Update();
        if (i % 2 == 0) machines[i]->SendEvent("GO"); // half of them wait for an event, half for time to pass
    }

    const double walking = Measured([&walkers] {
        const float delta = Clock::The().Delta();
        for (Walker& walker : walkers) {
            walker.way += walker.speed * delta;
            walker.body->SetPosition(walker.from + walker.direction * walker.way);
        }
    });
    const double waiting = Measured([&machines] {
        for (Machine* machine : machines) machine->Update();
    });
    fmt::print("2500 people walk: {:.1f} us; their machines wait: {:.1f} us; ratio {:.2f} (at most 3)\n", walking,
               waiting, waiting / walking);
    fmt::print("a machine is made and started in {:.1f} us\n", making / 2500);
    Scenes::The().Clear();
    return waiting <= 3 * walking ? 0 : 1;
}
