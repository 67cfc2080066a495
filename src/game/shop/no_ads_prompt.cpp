#include "engine/inject/installer.h"
#include "engine/preferences.h"
#include "game/adverts/video_button.h"
#include "game/game_system.h"
#include "game/hud/quillan_ui_system.h"
#include "game/shop/shop_availability.h"
#include "game/shop/shop_menu.h"

namespace game {

/// Whoever has seen many videos is told once in a while how to end them: each time that five more were watched, and as
/// soon as the menu that offered the last one closes. Later nobody would know why.
class NoAdsPrompt final : public engine::Object, public AfterMenus<NoAdsPrompt> {
    static constexpr std::string_view lastShown = "LAST_NO_ADS_SHOWN_VIDEO_COUNT";
    static constexpr int videosBetween = 5;

    void OnLastMenuClosed() override {
        const bool hasJustSeenIt = _shopMenu->IsVisible();
        if (hasJustSeenIt || !IsDue() || !_uiSystem->IsPlayerFree()) return;
        engine::Preferences::The().SetInt(lastShown, _videoService->TotalVideosWatched());
        _shopMenuController->ShowSection("NoAds").Detach();
    }

    bool IsDue() const {
        const int watched = _videoService->TotalVideosWatched();
        return watched % videosBetween == 0 && watched != engine::Preferences::The().GetInt(lastShown) &&
               _availability->IsAvailable("quillan_no_ads");
    }

    engine::Injected<IVideoService> _videoService;
    engine::Injected<ShopAvailability> _availability;
    engine::Injected<QuillanUISystem> _uiSystem;
    engine::Injected<ShopMenu> _shopMenu;
    engine::Injected<ShopMenuController> _shopMenuController;
};

const engine::Installer installer("NoAdsPromptInstaller", [](engine::Container& container) {
    container.Bind<AfterMenus<NoAdsPrompt>>().To<NoAdsPrompt>();
});

} // namespace game
