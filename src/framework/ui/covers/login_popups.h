#pragma once

#include "framework/game_settings.h"
#include "framework/server/accounts/account_events.h"
#include "framework/start/restart_manager.h"
#include "framework/start/tasks.h"
#include "framework/ui/covers/loading_screen.h"
#include "framework/ui/menu/ui_system.h"

/// What stands between a player and the game at the start. Both popups stay until the game is started again.
namespace game {

struct CoreServerSettings;

/// They fade in over the splash screen while their content bounces in.
class StartPopup : public Menu, public ICover {
public:
    void List(engine::Fields& f) override;

private:
    engine::Tween ShowInternal() override;
    engine::Tween HideInternal() override;
    void ShowInstantlyInternal() override { Group().SetAlpha(1); }
    void HideInstantlyInternal() override { Group().SetAlpha(0); }

    engine::Ref<engine::CanvasGroup> contentArea;
};

/// Its button starts the game again, as does the back key.
class LoginErrorPopup final : public StartPopup {
public:
    void SetData(int errorCode);
    void List(engine::Fields& f) override;

private:
    void OnUpdate() override;
    void OnCloseButtonClicked() override;

    engine::Injected<RestartManager> _restartManager;
    engine::Ref<engine::Label> errorCodeLabel, errorMessageLabel;
};

/// The server wants a newer game: the way to the store.
class NewVersionPopup final : public StartPopup {
public:
    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void Refresh() override { downloadButton->Host().SetActive(!_gameSettings->URL_GOOGLE_PLAY.empty()); }
    void OnDownloadButtonClicked();

    engine::Ref<ButtonBase> downloadButton;
    engine::Injected<GameSettings> _gameSettings;
};

/// Shows the splash screen and has it enter the game; a broken one keeps nobody out. Before that, and after, it answers
/// failed logins by a popup.
class TaskRefreshSplashScreen final : public Task {
public:
    void List(engine::Fields& f) override;

private:
    void OnMade() override;
    void DoStart() override;
    void OnLoginError(const LoginErrorEvent& event);

    engine::Ref<SplashScreen> splashScreen;
    engine::Ref<NewVersionPopup> _newVersionPopup;
    engine::Ref<LoginErrorPopup> _errorPopup;
    engine::Injected<IMessageBusGlobalSubscriber> _messageBus;
    engine::Injected<Kernel> _kernel;
    engine::Injected<KernelSettings> _settings;
};

/// Lets the splash screen fade from the game, then unloads the scene that it stands in.
class TaskUnloadStartScene final : public Task {
public:
    void List(engine::Fields& f) override;

private:
    void DoStart() override { HideAndUnload().Detach(); }
    engine::Flow<> HideAndUnload();

    engine::SceneName scene{"Start"};
    engine::Injected<CoreServerSettings> _server;
};

} // namespace game
