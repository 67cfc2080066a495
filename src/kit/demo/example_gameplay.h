#pragma once

#include "framework/ui/menu/ui_system.h"
#include "game/reminders/local_push_notifications.h"

/// The rest of the template's example.
namespace game::kit {

/// A game that consists of its menus.
class ExampleGameplaySystem final : public engine::Component {
public:
    void Initialize();
    void Pause() { _isPlaying = false; }
    void Resume() { _isPlaying = true; }
    void Tick(float deltaTime);

    bool IsInitialized() const { return _isInitialized; }
    bool IsPlaying() const { return _isPlaying; }

    void List(engine::Fields& f) override { f("uiSystem", _uiSystem); }

private:
    void OnUpdate() override;

    engine::Ref<UISystem> _uiSystem;
    bool _isInitialized = false;
    bool _isPlaying = false;
};

/// Has two reminders sent when the player leaves, five and ten seconds later.
class TestNotificationGenerator final : public engine::Component {
public:
    void GenerateNotifications(std::vector<PendingNotification>& notifications);

private:
    void OnAwake() override;
    engine::Injected<LocalPushNotificationApi> _notifications;
};

/// For a button that copies what stands beside it.
class CopyToClipboard final : public engine::Component {
public:
    void Copy();
    void List(engine::Fields& f) override { f("label", _label); }

private:
    void OnAwake() override;
    engine::Ref<engine::Label> _label;
};

} // namespace game::kit
