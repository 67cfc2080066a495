#include "game/city/city_loading_screen.h"

#include "engine/text/localization.h"
#include "framework/ui/menu/ui_animations.h"
#include "game/city/city_system.h"
#include "game/events/rotating_events.h"

namespace game {

const auto& cityLoadingScreen = engine::ComponentType::Of<CityLoadingScreen>("CityLoadingScreen");

constexpr float rise = 500; // how far it comes up and goes down

void CityLoadingScreen::List(engine::Fields& f) {
    LoadingScreen::List(f);
    f("title", title)("moneyHint", moneyHint)("cityIconImage", cityIconImage)("roadLines", roadLines);
}

void CityLoadingScreen::SetData(int targetCityLevel) {
    if (!_citySystem->FindCity(targetCityLevel)) return engine::log::Error("No city found.");
    title->SetText(engine::Text(fmt::format("C{:02}_NAME", targetCityLevel), "DISTRICTS"));
    const std::string icon = fmt::format("Quillan/UI/Icons/CityIcons/{:02}_round", targetCityLevel);
    cityIconImage->SetSprite(_assetProvider->ProvideResourceByName(icon));
    const CityController* left = _citySystem->CurrentCity();
    const bool isFull = left && left->progress.CanBeCompleted(); // only the way home from a live event leads back there
    const bool isForGood = left && (left->IsCompleted() || (isFull && targetCityLevel != EVENT_CITY_LEVEL) ||
                                    (left->IsEventCity() && !_rotatingEvents->IsEventActive()));
    moneyHint->SetText(engine::Text(isForGood ? "UI_HINT_CITY_COMPLETED" : "UI_HINT_CITY_MONEY"));
    _targetCity = targetCityLevel;
}

engine::Tween CityLoadingScreen::ShowInternal() {
    return UIAnimations::AppearVertical(Group(), -rise, 0);
}

engine::Tween CityLoadingScreen::HideInternal() {
    return UIAnimations::DisappearVertical(Group(), 0, -rise);
}

void CityLoadingScreen::OnUpdate() {
    constexpr double speed = 420, fromLineToLine = 140;
    const double passed = std::fmod(engine::Clock::The().Now() * speed, fromLineToLine);
    roadLines->SetPosition({-passed, roadLines->Position().y});
}

} // namespace game
