#pragma once

#include "framework/ui/menu/menu.h"

namespace game {

/// The rewarded videos of the device, as far as a main menu asks for them.
struct IVideoAds {
    virtual ~IVideoAds() = default;
    virtual void ShowVideo(std::string_view context) = 0;
};

/// What lies below all menus of a scene and is never on their stack: the HUD.
class MainMenu : public Menu {
public:
    void OnVideoAdsButtonClick();
    virtual void OnSalesButtonClicked() {}

private:
    engine::MaybeInjected<IVideoAds> _videoAdSystem;
};

/// The template's place for notices. This game shows its own on the HUD.
class UINotificationController final : public engine::Component {
public:
    void OnGameEvent(std::string_view /*gameEvent*/) {}
};

} // namespace game
