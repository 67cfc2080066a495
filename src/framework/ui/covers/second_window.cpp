#include "framework/ui/covers/second_window.h"

#include "engine/canvas/canvas.h"
#include "engine/frame.h"
#include "engine/inject/installer.h"
#include "engine/scene/scenes.h"
#include "engine/scene/template.h"
#include "engine/text/localization.h"
#include "framework/text/language_util.h"
#include "framework/ui/parts/button.h"

namespace game {

SecondWindow::SecondWindow() {
    engine::Localization::The().SwitchLanguage(GetDeviceLanguage().code);
    engine::Installer::Run("AudioInstaller", *_container); // its button clicks
    engine::SceneObject& scene = engine::Scenes::The().Make("Second window", *_container);
    engine::SceneObject& popup = engine::Create("ui/second_window_popup", scene);
    popup.SetActive(true);
    auto& button = *popup.GetBelow<ButtonBase>();
    button.Initialize();
    button.onClick.Add(engine::On<&SecondWindow::Close>(*this));
}

SecondWindow::~SecondWindow() {
    engine::Scenes::The().Clear();
}

void SecondWindow::Close() {
    engine::AppEvents::The().quitting.Raise();
}

} // namespace game
