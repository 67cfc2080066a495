#include "kit/demo/example_gameplay.h"

#include "engine/application.h"
#include "engine/base/clock.h"
#include "engine/input/input.h"
#include "framework/start/tasks.h"

namespace game::kit {
namespace {

const auto gameplay = engine::ComponentType::Of<ExampleGameplaySystem>("ExampleGameplaySystem");
const auto generator = engine::ComponentType::Of<TestNotificationGenerator>("TestNotificationGenerator");
const auto copy = engine::ComponentType::Of<CopyToClipboard>("CopyToClipboard");

class TaskStartExmapleGameplay final : public Task {
    void List(engine::Fields& f) override {
        Task::List(f);
        f("gameplaySystem", _gameplaySystem);
    }
    void DoStart() override {
        _gameplaySystem->Initialize();
        _gameplaySystem->Resume();
        Complete();
    }
    engine::Ref<ExampleGameplaySystem> _gameplaySystem;
};
const auto start = engine::ComponentType::Of<TaskStartExmapleGameplay>("TaskStartExmapleGameplay");

} // namespace

void ExampleGameplaySystem::Initialize() {
    _uiSystem->Initialize();
    _isInitialized = true;
}

void ExampleGameplaySystem::Tick(float deltaTime) {
    if (_isPlaying) _uiSystem->Tick(deltaTime);
}

void ExampleGameplaySystem::OnUpdate() {
    Tick(engine::Clock::The().Delta());
}

void TestNotificationGenerator::OnAwake() {
    _notifications->SubscribeNotificationGenerator(
        engine::On<&TestNotificationGenerator::GenerateNotifications>(*this));
}

void TestNotificationGenerator::GenerateNotifications(std::vector<PendingNotification>& notifications) {
    for (int i = 0; i < 2; ++i) {
        const std::string number = std::to_string(i);
        notifications.emplace_back("TITLE_" + number, "SUBTITLE_" + number, "DESCRIPTION_" + number, "TEST_" + number,
                                   LocalTimeIn((i + 1) * 5));
    }
}

void CopyToClipboard::OnAwake() {
    auto& button = Host().Need<ButtonBase>();
    button.Initialize();
    button.onClick.Add(engine::On<&CopyToClipboard::Copy>(*this));
}

void CopyToClipboard::Copy() {
    if (_label) engine::application::CopyText(_label->Text());
}

} // namespace game::kit
