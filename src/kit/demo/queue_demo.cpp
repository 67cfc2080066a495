#include <fmt/format.h>

#include "engine/inject/installer.h"
#include "engine/scene/scenes.h"
#include "engine/tween/tween.h"
#include "engine/world/animator.h"
#include "kit/demo/queue.h"
#include "kit/services/service_section.h"

/// People who queue for the machine demo's cube, as the page "Services" tells them to.
namespace game::kit {
namespace {

/// Goes where it is told to, and grows impatient.
class QueueDemoPerson final : public engine::Component, public IQueueEventsListener {
    void OnAssignQueuePosition(const glm::vec3& worldPoint) override {
        if (worldPoint != QueueConstants::INVALID_QUEUE_POSITION) GoTo(worldPoint);
    }
    void OnFinishQueue() override { Leave({1.5f, 0, 0}); }
    void OnCloseQueue() override { Leave({-1.5f, 0, 0}); }
    void OnQueueWaitTimeOut() override { Host().Need<engine::Animator>().SetBool("angry", true); }

    engine::Tween GoTo(const glm::vec3& place) {
        constexpr float seconds = 0.6f;
        engine::Tweens::The().Kill(Host()); // they may still be on their way to the place before
        auto& animator = Host().Need<engine::Animator>();
        animator.SetBool("isMoving", true);
        animator.SetFloat("walk_speed", 2);
        return engine::Animate(Host(), &engine::SceneObject::WorldPosition, &engine::SceneObject::SetWorldPosition,
                               place, seconds)
            .OnComplete([&animator] { animator.SetBool("isMoving", false); });
    }
    void Leave(const glm::vec3& way) {
        GoTo(Host().WorldPosition() + way).OnComplete([this] { Host().Destroy(); });
    }
};

class QueueDemo final : public engine::Component {
public:
    QueueView& View() const { return Host().Need<QueueView>(); }
    QueueController& Queue() { return *_queue; }
    void Enqueue() {
        engine::SceneObject& person = engine::Create("kit/Hero", *Host().Parent());
        person.SetWorldPosition(Queue().GetEntryPosition());
        if (!Queue().Enqueue(person.Add<QueueDemoPerson>())) person.Destroy();
    }

private:
    void OnAwake() override {
        constexpr int capacity = 4;
        constexpr float patience = 10;
        _queue = engine::MakeOwned<QueueController>(QueueModel(capacity, patience), View());
        _queue->Initialize();
        _queue->Open();
    }
    void OnUpdate() override { _queue->Tick(engine::Clock::The().Delta()); }

    engine::Owned<QueueController> _queue;
};
const auto type = engine::ComponentType::Of<QueueDemo>("QueueDemo");

using namespace GameEditorUI;

class QueueSection final : public ServiceSection {
public:
    using ServiceSection::ServiceSection;
    void Draw() override {
        QueueController& queue = _demo->Queue();
        answer = fmt::format("{} of {} places, {}", queue.QueueCount(), queue.Capacity(),
                             queue.IsOpen() ? "open" : "closed");
        StartRow();
        if (Button("Enqueue") && queue.QueueCount() < queue.Capacity()) _demo->Enqueue();
        if (Button("Serve") && queue.QueueCount() > 0 && queue.Dequeue()) queue.AdvanceQueue();
        if (Button(queue.IsOpen() ? "Close" : "Open")) queue.IsOpen() ? queue.Close() : queue.Open();
        EndRow();
        StartRow();
        if (Button("Add point")) _demo->View().AddPoint();
        if (Button("Remove point")) _demo->View().RemovePoint();
        EndRow();
    }

private:
    engine::Injected<QueueDemo> _demo;
};

const engine::Installer installer("QueueDemoInstaller", [](engine::Container& container) {
    container.Bind<QueueDemo>().From(&engine::InScene<QueueDemo>);
    container.Bind<engine::Each<ServiceSection>>().To<QueueSection>("Queue");
});

} // namespace
} // namespace game::kit
