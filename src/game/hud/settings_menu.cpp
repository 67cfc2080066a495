#include "game/hud/settings_menu.h"

#include "engine/application.h"
#include "engine/base/log.h"
#include "engine/preferences.h"
#include "engine/text/localization.h"
#include "framework/server/accounts/user_model.h"
#include "framework/server/calls/catalogue.h"
#include "framework/server/error_codes.h"
#include "framework/start/restart_manager.h"
#include "framework/text/words.h"
#include "framework/ui/menu/popups.h"
#include "framework/ui/sound/music_service.h"
#include "game/hud/quillan_main_menu.h"
#include "game/save/save_service.h"
#include "game/support/support.h"

namespace game {
namespace {

using engine::On;

const auto& menuType = engine::ComponentType::Of<SettingsMenu>("SettingsMenu");
const auto& audio = engine::ComponentType::Of<AudioSettingsContent>("AudioSettingsContent");
const auto& account = engine::ComponentType::Of<GameCenterWidget>("GameCenterWidget");

} // namespace

// AudioSettingsContent

void AudioSettingsContent::List(engine::Fields& f) {
    f("_musicCheckbox", _musicCheckbox)("_soundCheckbox", _soundCheckbox);
}

void AudioSettingsContent::InitializeInternal() {
    _musicCheckbox->SwitchTo(!_musicService->IsMuted(), true);
    _soundCheckbox->SwitchTo(!_soundService->IsMuted(), true);
}

void AudioSettingsContent::SubscribeToEventsInternal() {
    _musicCheckbox->OnValueChanged.Add(On<&AudioSettingsContent::OnMusicChanged>(*this));
    _soundCheckbox->OnValueChanged.Add(On<&AudioSettingsContent::OnSoundChanged>(*this));
}

void AudioSettingsContent::UnSubscribeToEventsInternal() {
    _musicCheckbox->OnValueChanged.Remove(On<&AudioSettingsContent::OnMusicChanged>(*this));
    _soundCheckbox->OnValueChanged.Remove(On<&AudioSettingsContent::OnSoundChanged>(*this));
}

void AudioSettingsContent::OnMusicChanged(bool isOn) {
    _musicService->SetMuted(!isOn);
}
void AudioSettingsContent::OnSoundChanged(bool isOn) {
    _soundService->SetMuted(!isOn);
}

// GameCenterWidget

void GameCenterWidget::InitializeInternal() {
    SetAuthentication(_authenticationSystem->IsAuthenticated());
}

void GameCenterWidget::SubscribeToEventsInternal() {
    _toogle->OnValueChanged.Add(On<&GameCenterWidget::OnToggled>(*this));
}

void GameCenterWidget::UnSubscribeToEventsInternal() {
    _toogle->OnValueChanged.Remove(On<&GameCenterWidget::OnToggled>(*this));
}

void GameCenterWidget::SetAuthentication(bool isAuthenticated) {
    _shown = isAuthenticated;
    _toogle->SwitchTo(isAuthenticated, false);
}

void GameCenterWidget::OnToggled(bool isOn) {
    if (std::exchange(_shown, isOn) != isOn) _listener->OnGameCenterToggleChangeValue(isOn);
}

// SettingsMenu

void SettingsMenu::List(engine::Fields& f) {
    SlidingMenu::List(f);
    f("_audioSettings", _audioSettings)("_gameCenterWidget", _gameCenterWidget)("_contactButton", _contactButton);
    f("_playerIdLabel", _playerIdLabel)("_gameVersionLabel", _gameVersionLabel);
}

void SettingsMenu::InitializeInternal() {
    _audioSettings->Initialize();
    Use(*_contactButton, On<&SettingsMenuController::OnContactButtonClick>(*_listener));
    _contactButton->SetInteractable(bool(_helpSystem));
    _gameVersionLabel->SetText(engine::application::Version());
}

void SettingsMenu::PrepareInternal() {
    const std::string& id = _userModel->id_user;
    _playerIdLabel->SetText(id.empty() ? "" : engine::FillText(engine::Text("UI_PLAYER_FORMAT"), ToReadableId(id)));
}

void SettingsMenu::PreShow() {
    PrepareInternal();
    _gameCenterWidget->Initialize();
}

// SettingsMenuController

void SettingsMenuController::OnContactButtonClick() {
    _helpSystem->ShowFAQS();
}

void SettingsMenuController::OnGameCenterToggleChangeValue(bool value) {
    if (value) {
        SignIn();
    } else {
        engine::log::Info("#SAVEPROGRESS# Loging off...");
        _authenticationSystem->SignOff();
        ShowAuthentication(false);
    }
}

void SettingsMenuController::SignIn() {
    engine::log::Info("#SAVEPROGRESS# Authenticating...");
    const engine::Ref self = this;
    _authenticationSystem->Authenticate(
        [self](const std::string&) {
            if (!self) return;
            self->CheckLink();
            self->ShowAuthentication(true);
        },
        [self](const std::string& error) {
            engine::log::Info("OnSocialConnectButtonClick Authenticate error: {}", error);
            if (!self) return;
            self->ShowAuthentication(false);
            self->Tell("UI_SETTINGS_FAIL_SIGN_IN_MESSAGE");
        });
}

void SettingsMenuController::ShowAuthentication(bool isAuthenticated) {
    _menu->SetAuthentication(isAuthenticated);
    _mainMenu->RefreshAndroidButton();
}

void SettingsMenuController::CheckLink() {
    const auto call = _callFactory->Create(CallCheckLink);
    call->Set("id", _authenticationSystem->GetUserId());
    call->Call(On<&SettingsMenuController::OnAlreadyLinked>(*this), On<&SettingsMenuController::OnNotLinked>(*this));
}

void SettingsMenuController::OnAlreadyLinked(CallBase&) {
    Tell("UI_SETTINGS_ALREADY_LINKED_MESSAGE");
}

void SettingsMenuController::OnNotLinked(CallBase& check) {
    engine::log::Info("CheckLink error: {}", check.errorCode);
    const bool isSignedIn = _authenticationSystem->IsAuthenticated(); // the player may have thought better of it
    if (check.errorCode != ErrorCodes::SocialNetworkLinkDoesNotExist || !isSignedIn) return;
    const auto link = _callFactory->Create(CallUpdateLink);
    link->Set("idUser", _userModel->id_user).Set("id", _authenticationSystem->GetUserId());
    link->Set("socialNetwork", _authenticationSystem->SocialNetworkName());
    link->Call(On<&SettingsMenuController::OnLinked>(*this), On<&SettingsMenuController::OnLinkFailed>(*this));
}

void SettingsMenuController::OnLinked(CallBase&) {
    Tell("UI_SETTINGS_SUCCESS_LINKED_MESSAGE", [this] {
        _saveService->Save();
        _restartManager->Restart();
    });
}

void SettingsMenuController::OnLinkFailed(CallBase&) {
    Tell("UI_SETTINGS_FAIL_LINKED_MESSAGE");
}

void SettingsMenuController::Tell(const char* messageKey, std::function<void()> onClosed) {
    _simplePopUpController
        ->ShowMenu(engine::Text("UI_LABEL_POPUP_TITLE"), engine::Text(messageKey), std::move(onClosed))
        .Detach();
}

} // namespace game
