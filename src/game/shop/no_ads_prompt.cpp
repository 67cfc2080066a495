#include "engine/inject/installer.h"
#include "engine/preferences.h"
#include "game/adverts/video_button.h"
#include "game/game_system.h"
#include "game/lessons/tutorial_progress.h"
#include "game/shop/shop_availability.h"
#include "game/shop/shop_menu.h"

namespace game {

/// Whoever has seen many videos is told once in a while how to end them: each time that five more were watched.
class NoAdsPrompt final : public engine::Object, public AfterMenus<NoAdsPrompt> {
    static constexpr std::string_view lastShown = "LAST_NO_ADS_SHOWN_VIDEO_COUNT";
    static constexpr int videosBetween = 5;

    void OnLastMenuClosed() override {
        const int watched = _videoService->TotalVideosWatched();
        if (watched % videosBetween != 0 || watched == engine::Preferences::The().GetInt(lastShown)) return;
        if (!_availability->IsAvailable("quillan_no_ads")) return;
        if (_tutorialService->IsAnyTutorialRunning()) return;
        if (_shopMenu->IsVisible()) return; // the player has just closed that
        engine::Preferences::The().SetInt(lastShown, watched);
        _shopMenuController->ShowSection("NoAds").Detach();
    }

    engine::Injected<IVideoService> _videoService;
    engine::Injected<ShopAvailability> _availability;
    engine::Injected<ITutorialService> _tutorialService;
    engine::Injected<ShopMenu> _shopMenu;
    engine::Injected<ShopMenuController> _shopMenuController;
};

const engine::Installer installer("NoAdsPromptInstaller", [](engine::Container& container) {
    container.Bind<AfterMenus<NoAdsPrompt>>().To<NoAdsPrompt>();
});

} // namespace game
