#include "game/city/travel.h"

#include "engine/inject/installer.h"
#include "engine/scene/scenes.h"
#include "game/adverts/video_button.h"
#include "game/cards/card_packs.h"
#include "game/city/city_loading_screen.h"
#include "game/city/city_system.h"
#include "game/game_system.h"
#include "game/hud/quillan_ui_system.h"
#include "game/quests/gameplay_events.h"
#include "game/save/save_service.h"
#include "game/shop/shop_service.h"

namespace game {

const engine::Installer installer("TravelModuleInstaller", [](engine::Container& container) {
    container.Bind<TravelService>().To<TravelService>();
    container.Bind<CityLoadingScreen>().From(&engine::InScene<CityLoadingScreen>);
});

engine::Flow<> TravelService::TravelToCity(int cityLevel) {
    if (std::exchange(_isTraveling, true)) co_return;
    try {
        co_await OnTravelStarted();
        co_await TravelToCityScene(cityLevel);
    } catch (const std::exception& error) {
        engine::log::Error("Travelling to city {} failed: {}", cityLevel, error.what());
        GoOnPlaying();
    }
    _isTraveling = false;
}

bool TravelService::IsHeldUp() const {
    return _videoService->IsWatching() || _shopService->IsBuying() || _cardPacksOpener->IsWatched();
}

engine::Flow<> TravelService::OnTravelStarted() {
    co_await engine::Until([this] { return !IsHeldUp(); });
    _saveService->Save(); // a paused game isn't saved when the player looks away
    _gameSystem->Pause();
    _gameplayEventsListener->OnTravelToCityStart();
    co_await _uiSystem->HideMainMenu();
}

engine::Flow<> TravelService::TravelToCityScene(int cityLevel) {
    _citySystem->SetCityToLoad(cityLevel);
    _cityLoadingScreen->Initialize();
    co_await engine::Until([this] { return !_cityLoadingScreen->IsVisible(); }); // it may still leave from last time
    _cityLoadingScreen->SetData(cityLevel);
    if (!_kernel->EnterMainSceneLocked()) // else the game is starting anew
        _kernel->EnterScene(_kernelSettings->GetSceneByName("Quillan - Game"), &*_cityLoadingScreen);
    while (_kernel->ChangingMainScene()) co_await engine::EndOfFrame();
}

void TravelService::GoOnPlaying() {
    const CityController* city = _citySystem->CurrentCity();
    if (!city) return;
    _citySystem->SetCityToLoad(city->Level());
    _gameSystem->Resume();
    _uiSystem->ShowMainMenu();
}

} // namespace game
