#pragma once

#include "engine/flow/flow.h"
#include "engine/inject/container.h"

namespace game {

class CityLoadingScreen;
class CitySystem;
class GameplayEventsListener;
class GameSystem;
class Kernel;
class QuillanUISystem;
struct ISaveService;
struct IShopService;
struct IVideoService;
struct KernelSettings;

/// Takes the player to another city. Behind that city's loading screen the game's scene is entered anew: its tasks
/// leave the one city and open the other.
class TravelService final : public engine::Object {
public:
    /// From the call until the player is there.
    bool IsTraveling() const { return _isTraveling; }
    /// One journey at a time: another one meanwhile is refused. Whoever can't leave goes on playing where they are, and
    /// whoever is held up leaves later.
    engine::Flow<> TravelToCity(int cityLevel);
    /// The player watches an advert for a reward, or pays for something.
    bool IsHeldUp() const;

private:
    engine::Flow<> OnTravelStarted();
    engine::Flow<> TravelToCityScene(int cityLevel);
    void GoOnPlaying();

    bool _isTraveling = false;
    engine::Injected<CitySystem> citySystem;
    engine::Injected<GameSystem> gameSystem;
    engine::Injected<ISaveService> saveService;
    engine::Injected<QuillanUISystem> uiSystem;
    engine::Injected<CityLoadingScreen> cityLoadingScreen;
    engine::Injected<GameplayEventsListener> gameplayEventsListener;
    engine::Injected<Kernel> kernel;
    engine::Injected<KernelSettings> kernelSettings;
    engine::MaybeInjected<IVideoService> videoService;
    engine::MaybeInjected<IShopService> shopService;
};

} // namespace game
