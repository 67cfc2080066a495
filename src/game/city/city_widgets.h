#pragma once

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/flow/flow.h"
#include "framework/assets/assets.h"
#include "framework/ui/parts/widget.h"

/// What the HUD shows of the city that is played.
namespace game {

class CityProgressSubController;
class CityProgressWidget;
class CitySystem;
class ProgressService;
class QuillanUISystem;
struct CityProgressEvent;
struct CityShownEvent;

/// Its object is only there in the live event's city, or only in all others.
class OnlyInCity final : public BaseWidget {
public:
    void List(engine::Fields& f) override { f("isEventCity", isEventCity); }

private:
    void InitializeInternal() override;
    void OnCity(const CityShownEvent& event);

    bool isEventCity = false;
};

/// Shows in the progress widget beside it how far the city has got.
class CurrentCityWidget final : public BaseWidget {
public:
    void List(engine::Fields& f) override { f("cityIcon", cityIcon)("_starNews", _starNews)("_starLabel", _starLabel); }

private:
    void InitializeInternal() override;
    void OnCity(const CityShownEvent& event);
    void OnProgress(const CityProgressEvent& event);
    /// Waits for the player to see the station: else a star that is earned on the map would come unseen.
    engine::Flow<> ShowWhenInView();
    /// What a new star is good for.
    engine::Flow<> TellOfStar();
    std::string TellWhatIsLacking(const CityProgressSubController& next) const;

    engine::Ref<engine::Image> cityIcon;
    engine::Ref<engine::CanvasGroup> _starNews;
    engine::Ref<engine::Label> _starLabel;
    engine::Ref<CityProgressWidget> _progress;
    float _reached = 0;
    int _stars = 0;
    engine::Flow<> _change, _telling;
    engine::Injected<IAssetProvider> _assetProvider;
    engine::Injected<QuillanUISystem> _uiSystem;
    engine::Injected<CitySystem> _citySystem;
    engine::Injected<ProgressService> _progressService;
};

} // namespace game
