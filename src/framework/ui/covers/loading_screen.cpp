#include "framework/ui/covers/loading_screen.h"

#include "engine/application.h"
#include "engine/base/random.h"
#include "engine/text/localization.h"
#include "framework/server/accounts/user_model.h"
#include "framework/text/words.h"
#include "framework/ui/menu/ui_animations.h"

namespace game {
namespace {

using namespace UIAnimations;

constexpr float versionSlide = 50; // how far the version comes in from the right

const auto& splashScreen = engine::ComponentType::Of<SplashScreen>("SplashScreen");
const auto& loadingScreen = engine::ComponentType::Of<LoadingScreen>("DefaultLoadingScreen");

} // namespace

// LoadingScreen

void LoadingScreen::List(engine::Fields& f) {
    Menu::List(f);
    f("_progressBar", _progressBar);
}

engine::Flow<> LoadingScreen::HideWhenReady() {
    while (IsShowing() || _progressBar->IsMoving()) co_await engine::NextFrame();
    if (!IsHiding()) Menu::Hide();
}

float LoadingScreen::Progress() const {
    return _progressBar->Value();
}

void LoadingScreen::SetProgress(float progress) {
    _progressBar->SetValue(progress);
}

// SplashScreen

void SplashScreen::List(engine::Fields& f) {
    LoadingScreen::List(f);
    f("progressBarArea", progressBarArea)("tipArea", tipArea)("versionArea", versionArea);
    f("downloadingText", downloadingText)("versionLabel", versionLabel)("userIdLabel", userIdLabel);
    f("tipLabel", tipLabel)("tipsCount", tipsCount)("secondsBetweenTips", secondsBetweenTips);
}

void SplashScreen::InitializeInternal() {
    _sceneModel = _kernelSettings->GetSceneById(_kernelSettings->gameSceneId);
    _versionAreaReferencePosition = versionArea->Host().Need<engine::Rect>().Position();
    const std::string id = _userModel ? ToReadableId(_userModel->id_user) : "";
    userIdLabel->SetText(id.empty() ? "" : engine::FillText(engine::Text("UI_PLAYER_FORMAT"), id));
    versionLabel->SetText(engine::application::Version());
    _progressBar->moved.Add(engine::On<&SplashScreen::ShowPercentage>(*this));
    ShowRandomTip();
}

engine::Tween SplashScreen::ShowInternal() {
    const float x = _versionAreaReferencePosition.x;
    return BouncyScaleOut(*progressBarArea, usualBounciness, 0)
        .Join(BouncyScaleOut(*tipArea, usualBounciness, 0))
        .Append(FadeIn(Group()))
        .Append(BouncyScaleIn(*progressBarArea))
        .Append(BouncyScaleIn(*tipArea))
        .Join(AppearHorizontal(*versionArea, x + versionSlide, x));
}

engine::Tween SplashScreen::HideInternal() {
    return BouncyScaleOut(*progressBarArea)
        .Join(BouncyScaleOut(*tipArea))
        .AppendInterval(usualDuration)
        .Append(FadeOut(Group()));
}

/// The picture stays, since the owner shows the screen again at once: only what moves goes away.
void SplashScreen::HideInstantlyInternal() {
    FadeIn(Group(), 0).Complete();
    BouncyScaleOut(*progressBarArea, usualBounciness, 0).Complete();
    BouncyScaleOut(*tipArea, usualBounciness, 0).Complete();
    const float x = _versionAreaReferencePosition.x;
    DisappearHorizontal(*versionArea, x, x + versionSlide);
}

void SplashScreen::OnEnterButtonClick() {
    _kernel->EnterScene(_sceneModel, this);
}

void SplashScreen::OnUpdate() {
    // A change that is over forgets how far it got.
    if (_sceneModel) SetProgress(std::max(Progress(), _sceneModel->loadProgress));
    _secondsSinceLastTip += engine::Clock::The().Delta();
    if (_secondsSinceLastTip < secondsBetweenTips) return;
    _secondsSinceLastTip = 0;
    ChangeTip();
}

void SplashScreen::ShowPercentage(float progress) {
    downloadingText->SetText(engine::FillText("{0:P0}", progress));
}

void SplashScreen::ShowRandomTip() {
    const int tip = engine::Random::The().Int(1, tipsCount + 1);
    tipLabel->SetText(engine::Text("UI_TIP_" + std::to_string(tip)));
}

void SplashScreen::ChangeTip() {
    BouncyScaleOut(*tipArea).AppendCallback([this] { ShowRandomTip(); }).Append(BouncyScaleIn(*tipArea));
}

} // namespace game
