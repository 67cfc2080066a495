#pragma once

#include "engine/flow/flow.h"
#include "engine/inject/container.h"

namespace game {

class CardPacksOpenerService;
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
    /// The player watches an advert for a reward, pays for something, or looks through a pack of cards.
    bool IsHeldUp() const;

private:
    engine::Flow<> OnTravelStarted();
    engine::Flow<> TravelToCityScene(int cityLevel);
    void GoOnPlaying();

    bool _isTraveling = false;
    engine::Injected<CitySystem> _citySystem;
    engine::Injected<GameSystem> _gameSystem;
    engine::Injected<ISaveService> _saveService;
    engine::Injected<QuillanUISystem> _uiSystem;
    engine::Injected<CityLoadingScreen> _cityLoadingScreen;
    engine::Injected<GameplayEventsListener> _gameplayEventsListener;
    engine::Injected<Kernel> _kernel;
    engine::Injected<KernelSettings> _kernelSettings;
    engine::Injected<IVideoService> _videoService;
    engine::Injected<IShopService> _shopService;
    engine::Injected<CardPacksOpenerService> _cardPacksOpener;
};

} // namespace game
