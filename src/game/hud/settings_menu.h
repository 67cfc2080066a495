#pragma once

#include "framework/server/accounts/authentication.h"
#include "framework/ui/menu/menu_controller.h"
#include "framework/ui/menu/sliding_menu.h"
#include "framework/ui/parts/toggles.h"
#include "framework/ui/parts/widget.h"

/// Music, sounds, the player's account at the games service, and help.
namespace game {

struct IHelpSystem;
struct IMusicService;
struct ISaveService;
class QuillanMainMenu;
class RestartManager;
class SettingsMenuController;
class SimplePopupController;

class AudioSettingsContent final : public BaseWidget {
public:
    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void SubscribeToEventsInternal() override;
    void UnSubscribeToEventsInternal() override;
    void OnMusicChanged(bool isOn);
    void OnSoundChanged(bool isOn);

    engine::Ref<ToggleButton> _musicCheckbox, _soundCheckbox;
    engine::Injected<IMusicService> _musicService;
    engine::Injected<ISoundService> _soundService;
};

/// The sign-in at the games service. It lives while the menu is seen, so it reads the state at each opening.
class GameCenterWidget final : public BaseWidget {
public:
    /// Only shows it; nobody is signed in or out.
    void SetAuthentication(bool isAuthenticated);

    void List(engine::Fields& f) override { f("_toogle", _toogle); }

private:
    void InitializeInternal() override;
    void SubscribeToEventsInternal() override;
    void UnSubscribeToEventsInternal() override;
    void OnToggled(bool isOn);

    engine::Ref<ToggleButton> _toogle;
    engine::Injected<SettingsMenuController> _listener;
    engine::Injected<IAuthenticationSystem> _authenticationSystem;
    bool _shown = false; // what it was last set to: the switch reports that like a tap
};

class SettingsMenu final : public SlidingMenu {
public:
    void SetAuthentication(bool isAuthenticated) { _gameCenterWidget->SetAuthentication(isAuthenticated); }

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void DisposeInternal() override { _audioSettings->Dispose(); }
    void PrepareInternal() override;
    void PreShow() override;
    void PostHide() override { _gameCenterWidget->Dispose(); }

    engine::Ref<AudioSettingsContent> _audioSettings;
    engine::Ref<GameCenterWidget> _gameCenterWidget;
    engine::Ref<ButtonBase> _contactButton;
    engine::Ref<engine::Label> _playerIdLabel, _gameVersionLabel;
    engine::Injected<UserModel> _userModel;
    engine::Injected<SettingsMenuController> _listener;
    engine::MaybeInjected<IHelpSystem> _helpSystem;
};

class SettingsMenuController final : public MenuController<SettingsMenu> {
public:
    void OnContactButtonClick();
    /// Signs the player in or out. The menu shows how that went.
    void OnGameCenterToggleChangeValue(bool value);

private:
    void SignIn();
    void ShowAuthentication(bool isAuthenticated);
    /// Gives the account to the player, if nobody has it.
    void CheckLink();
    void OnAlreadyLinked(CallBase& check);
    void OnNotLinked(CallBase& check);
    void OnLinked(CallBase& link);
    void OnLinkFailed(CallBase& link);
    void Tell(const char* messageKey, std::function<void()> onClosed = {});

    engine::Injected<UserModel> _userModel;
    engine::MaybeInjected<IHelpSystem> _helpSystem;
    engine::Injected<IAuthenticationSystem> _authenticationSystem;
    engine::Injected<QuillanMainMenu> _mainMenu;
    engine::Injected<CallFactory> _callFactory;
    engine::Injected<SimplePopupController> _simplePopUpController;
    engine::Injected<RestartManager> _restartManager;
    engine::Injected<ISaveService> _saveService;
};

} // namespace game
