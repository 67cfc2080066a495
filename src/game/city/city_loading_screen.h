#pragma once

#include "framework/assets/assets.h"
#include "framework/ui/covers/loading_screen.h"

namespace game {

class CitySystem;
struct IRotatingEventsService;

/// What a traveller sees: the city's name and picture.
class CityLoadingScreen final : public LoadingScreen {
public:
    /// A level without a city changes nothing.
    void SetData(int targetCityLevel);
    /// The level of the city that it shows.
    std::optional<int> TargetCity() const { return _targetCity; }

    void List(engine::Fields& f) override;

private:
    engine::Tween ShowInternal() override;
    engine::Tween HideInternal() override;
    void OnUpdate() override;

    engine::Ref<engine::Label> title, moneyHint;
    engine::Ref<engine::Image> cityIconImage;
    engine::Ref<engine::Rect> roadLines; // pass below the car
    engine::Injected<CitySystem> _citySystem;
    engine::Injected<IAssetProvider> _assetProvider;
    engine::Injected<IRotatingEventsService> _rotatingEvents;
    std::optional<int> _targetCity;
};

} // namespace game
