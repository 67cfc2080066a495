#include "game/wanted/film/arrest_cinematic_service.h"

#include "engine/base/log.h"
#include "engine/inject/installer.h"
#include "engine/scene/scenes.h"
#include "framework/ui/camera/camera_service.h"
#include "framework/ui/covers/cover_service.h"
#include "framework/ui/sound/music_service.h"
#include "framework/ui/world/select_service.h"
#include "game/hud/quillan_ui_system.h"
#include "game/wanted/film/arrest_cinematic_view.h"
#include "game/wanted/film/criminal_arrested_menu.h"

namespace game {
namespace {

constexpr float fade = 0.5f; // seconds

const engine::Installer installer("ArrestCinematicGameInstaller", [](engine::Container& container) {
    container.Bind<IArrestCinematicService>().To<ArrestCinematicService>();
    BindMenu<CriminalArrestedMenu, CriminalArrestedMenuController>(container);
});

} // namespace

engine::Flow<> ArrestCinematicService::PlayCinematic(std::string specialCriminalId) {
    co_await FadeOut();
    if (ArrestCinematicView* film = co_await LoadScene(specialCriminalId)) {
        OnArrestCinematicStarted();
        film->Play();
        co_await FadeIn();
        while (!film->HasFinished()) co_await engine::Seconds(1);
        co_await FadeOut();
        OnArrestCinematicFinished();
        film->Dispose();
    }
    engine::Scenes::The().Unload(SCENE);
    co_await FadeIn();
}

engine::Flow<> ArrestCinematicService::FadeOut() {
    _coverService->ShowBlackCover(fade);
    co_await engine::Seconds(fade);
}

engine::Flow<> ArrestCinematicService::FadeIn() {
    _coverService->HideCover(fade);
    co_await engine::Seconds(fade);
}

engine::Flow<ArrestCinematicView*> ArrestCinematicService::LoadScene(std::string specialCriminalId) {
    const auto loading = engine::Scenes::The().LoadAsync(SCENE, engine::Scenes::Mode::Add, *_container);
    while (!loading->isDone) co_await engine::Seconds(0.01);
    const engine::SceneObject* root = loading->scene ? loading->scene->FindByTag(CINEMATIC_VIEW_TAG) : nullptr;
    auto* film = root ? root->Get<ArrestCinematicView>() : nullptr;
    if (!film) engine::log::Error("Unable to find object with tag Cinematic to play arrest cinematic.");
    co_return film && film->Initialize(specialCriminalId) ? film : nullptr;
}

/// Nothing of the city is seen, heard or touched.
void ArrestCinematicService::OnArrestCinematicStarted() {
    _uiSystem->HideMainMenu().Detach();
    _musicService->StopMusic();
    _cameraService->Camera().Host().SetActive(false);
    _cameraService->Lock();
    _selectService->Dispose();
    _selectService->Unlock(); // the back key closes the reward, too
}

void ArrestCinematicService::OnArrestCinematicFinished() {
    _uiSystem->ShowMainMenu();
    _musicService->PlayMusic();
    _cameraService->Camera().Host().SetActive(true);
    _cameraService->Unlock();
    _selectService->Initialize();
}

} // namespace game
