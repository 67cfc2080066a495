#include "framework/ui/covers/login_popups.h"

#include "engine/application.h"
#include "engine/base/memory.h"
#include "engine/input/input.h"
#include "engine/text/localization.h"
#include "framework/server/core_server_settings.h"
#include "framework/server/error_codes.h"
#include "framework/ui/menu/ui_animations.h"

namespace game {
namespace {

using engine::On;

const auto& loginError = engine::ComponentType::Of<LoginErrorPopup>("LoginErrorPopup");
const auto& newVersion = engine::ComponentType::Of<NewVersionPopup>("NewVersionPopup");
const auto& unloadStartScene = engine::ComponentType::Of<TaskUnloadStartScene>("TaskUnloadStartScene");
const auto& refreshSplash = engine::ComponentType::Of<TaskRefreshSplashScreen>("TaskRefreshSplashScreen");

} // namespace

// StartPopup

void StartPopup::List(engine::Fields& f) {
    Menu::List(f);
    f("contentArea", contentArea);
}

engine::Tween StartPopup::ShowInternal() {
    return UIAnimations::FadeIn(Group()).Join(UIAnimations::BouncyScaleIn(*contentArea));
}

engine::Tween StartPopup::HideInternal() {
    return UIAnimations::FadeOut(Group()).Join(UIAnimations::BouncyScaleOut(*contentArea));
}

// LoginErrorPopup

void LoginErrorPopup::List(engine::Fields& f) {
    StartPopup::List(f);
    f("errorCodeLabel", errorCodeLabel)("errorMessageLabel", errorMessageLabel);
}

void LoginErrorPopup::SetData(int errorCode) {
    const bool isProxy = errorCode == ErrorCodes::ProxyError;
    errorMessageLabel->SetText(engine::Text(isProxy ? "UI_PROXY_ERROR" : "UI_LOGIN_ERROR_MESSAGE"));
    errorCodeLabel->SetText(engine::FillText(engine::Text("UI_LOGIN_ERROR_FORMAT"), errorCode));
}

void LoginErrorPopup::OnUpdate() {
    if (IsVisible() && engine::Input::The().WentDown(engine::Key::Escape)) OnAndroidBackButtonClicked();
}

/// Whoever waits for an answer sees that it is tried again, and has nothing to tap once more.
void LoginErrorPopup::OnCloseButtonClicked() {
    HideInstantly();
    _restartManager->Restart();
}

// NewVersionPopup

void NewVersionPopup::List(engine::Fields& f) {
    StartPopup::List(f);
    f("downloadButton", downloadButton);
}

void NewVersionPopup::InitializeInternal() {
    Use(*downloadButton, On<&NewVersionPopup::OnDownloadButtonClicked>(*this));
}

void NewVersionPopup::OnDownloadButtonClicked() {
    engine::application::OpenAddress(_gameSettings->URL_GOOGLE_PLAY);
}

// TaskRefreshSplashScreen

void TaskRefreshSplashScreen::List(engine::Fields& f) {
    Task::List(f);
    f("splashScreen", splashScreen)("_newVersionPopup", _newVersionPopup)("_errorPopup", _errorPopup);
}

void TaskRefreshSplashScreen::OnMade() {
    for (const engine::Ref<Menu>& popup : {engine::Ref<Menu>(_newVersionPopup), engine::Ref<Menu>(_errorPopup)}) {
        popup->Initialize();
        popup->HideInstantly();
    }
    _messageBus->Subscribe(On<&TaskRefreshSplashScreen::OnLoginError>(*this));
}

void TaskRefreshSplashScreen::DoStart() {
    _errorPopup->HideInstantly(); // the scene stands since an earlier start, which may have failed
    _newVersionPopup->HideInstantly();
    const bool isWhole = engine::Guarded("splash screen", [this] {
        splashScreen->Initialize();
        splashScreen->HideInstantly();
        splashScreen->Show();
        splashScreen->GainFocus();
    });
    if (isWhole) {
        splashScreen->OnEnterButtonClick();
    } else {
        if (splashScreen) splashScreen->Host().Remove(*splashScreen); // its picture stays until the game is there
        _kernel->EnterScene(_settings->gameSceneId);
    }
    Complete();
}

void TaskRefreshSplashScreen::OnLoginError(const LoginErrorEvent& event) {
    if (event.errorCode == ErrorCodes::None) return;
    engine::Ref<Menu> popup = _newVersionPopup;
    if (event.errorCode != ErrorCodes::ClientVersionRequireUpdate) {
        _errorPopup->SetData(event.errorCode);
        popup = _errorPopup;
    }
    if (popup->IsVisible() || popup->IsShowing()) return; // more than one call may fail
    popup->Show();
    popup->GainFocus();
}

// TaskUnloadStartScene

void TaskUnloadStartScene::List(engine::Fields& f) {
    Task::List(f);
    f("sceneName", scene);
}

engine::Flow<> TaskUnloadStartScene::HideAndUnload() {
    constexpr double pollInterval = 0.1; // seconds
    auto& scenes = engine::Scenes::The();
    if (const engine::SceneObject* start = scenes.Find(scene.name)) {
        if (const engine::Ref<SplashScreen> splash = start->GetBelow<SplashScreen>()) {
            splash->Hide(); // unless the kernel did already
            while (splash && (splash->IsVisible() || splash->IsShowing())) co_await engine::Seconds(pollInterval);
        }
        // Whoever has lost the session meanwhile is told by a popup there, whose button starts the game again.
        co_await engine::Until([this] { return !_server->session.empty(); });
        scenes.Unload(scene.name);
        co_await engine::EndOfFrame();
        engine::ReleaseUnusedAssets();
    }
    Complete();
}

} // namespace game
