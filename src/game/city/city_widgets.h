#pragma once

#include "engine/canvas/image.h"
#include "engine/flow/flow.h"
#include "framework/assets/assets.h"
#include "framework/ui/parts/widget.h"

/// What the HUD shows of the city that is played.
namespace game {

class CityProgressWidget;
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
    void List(engine::Fields& f) override { f("cityIcon", cityIcon); }

private:
    void InitializeInternal() override;
    void OnCity(const CityShownEvent& event);
    void OnProgress(const CityProgressEvent& event);
    /// Else a star that is earned on the map would never be seen to come.
    engine::Flow<> ShowOnceInView();

    engine::Ref<engine::Image> cityIcon;
    engine::Ref<CityProgressWidget> _progress;
    float _reached = 0;
    engine::Flow<> _change;
    engine::Injected<IAssetProvider> assetProvider;
    engine::Injected<QuillanUISystem> _uiSystem;
};

} // namespace game
