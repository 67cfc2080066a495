#include "engine/navigation/navigation.h"
#include "engine/scene/scenes.h"
#include "kernel/start/tasks.h"

namespace game {
namespace {

using engine::Scenes;

/// Loads a city beside the scene that is there, and finds its ways on foot. One that was entered before is loaded anew:
/// a restart during the start enters the same game again.
class TaskLoadCity final : public Task {
    void List(engine::Fields& f) override {
        Task::List(f);
        f("sceneName", _scene);
    }
    void DoStart() override { Load().Detach(); }
    engine::Flow<> Load() {
        Scenes::The().Unload(_scene.name);
        const auto loading = Scenes::The().LoadLater(_scene.name, Scenes::Mode::Add, Host().Home());
        const auto isDone = [loading] { return loading->isDone && !engine::Navigation::The().IsBuilding(); };
        co_await engine::Until(isDone);
        Complete();
    }
    engine::SceneName _scene;
};
const auto load = engine::ComponentType::Of<TaskLoadCity>("TaskLoadCity");

} // namespace
} // namespace game
