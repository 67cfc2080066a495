#pragma once

#include "engine/canvas/controls.h"
#include "engine/canvas/label.h"
#include "framework/start/kernel.h"
#include "framework/ui/menu/ui_system.h"

/// What covers a change of scenes. None of these is ever on the menu stack.
namespace game {

class UserModel;

class LoadingScreen : public Menu, public ILoadingScreen, public ICover {
public:
    bool IsVisible() const final { return Menu::IsVisible(); }
    void Show() final {
        if (!IsShowing()) Menu::Show();
    }
    /// Disappears once it has fully appeared and its bar has caught up with the progress.
    void Hide() final { HideWhenReady().Detach(); }
    void SetProgress(float progress) final;
    float Progress() const;
    void AddProgress(float progressDelta) { SetProgress(Progress() + progressDelta); }

    void List(engine::Fields& f) override;

protected:
    void PreShow() override { SetProgress(0); }
    void PostShow() override { _kernel->MarksLoadingScreenAsShown(); }
    void ShowInstantlyInternal() override { Group().SetAlpha(1); }
    void HideInstantlyInternal() override { Group().SetAlpha(0); }

    engine::Injected<Kernel> _kernel;
    engine::Ref<engine::Slider> _progressBar;

private:
    engine::Flow<> HideWhenReady();
};

/// The start scene's: the game's name, a tip, and how far the first scene is loaded.
class SplashScreen final : public LoadingScreen {
public:
    /// Enters the game's scene behind this screen.
    void OnEnterButtonClick();

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void PreShow() override {}
    engine::Tween ShowInternal() override;
    engine::Tween HideInternal() override;
    void HideInstantlyInternal() override;
    void OnUpdate() override;
    void ShowPercentage(float progress);
    void ShowRandomTip();
    void ChangeTip();

    engine::Ref<engine::CanvasGroup> progressBarArea, tipArea, versionArea;
    engine::Ref<engine::Label> downloadingText, versionLabel, userIdLabel, tipLabel;
    int tipsCount = 17;
    float secondsBetweenTips = 5;

    engine::Injected<KernelSettings> _kernelSettings;
    engine::MaybeInjected<UserModel> _userModel;
    SceneModel* _sceneModel = nullptr;
    float _secondsSinceLastTip = 0;
    glm::vec2 _versionAreaReferencePosition{0};
};

} // namespace game
