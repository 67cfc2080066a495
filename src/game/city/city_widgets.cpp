#include "game/city/city_widgets.h"

#include <algorithm>

#include "engine/text/localization.h"
#include "framework/ui/menu/ui_animations.h"
#include "game/city/city_controller.h"
#include "game/city/city_events.h"
#include "game/city/city_progress_widget.h"
#include "game/city/city_system.h"
#include "game/hud/quillan_ui_system.h"

namespace game {

using engine::On;

const auto& onlyInCity = engine::ComponentType::Of<OnlyInCity>("OnlyInCity");
const auto& currentCity = engine::ComponentType::Of<CurrentCityWidget>("CurrentCityWidget");

void OnlyInCity::InitializeInternal() {
    Subscribe(On<&OnlyInCity::OnCity>(*this));
}

void OnlyInCity::OnCity(const CityShownEvent& event) {
    Host().SetActive(event.city->IsEventCity() == isEventCity);
}

void CurrentCityWidget::InitializeInternal() {
    _progress = Host().Need<CityProgressWidget>();
    Subscribe(On<&CurrentCityWidget::OnCity>(*this));
    Subscribe(On<&CurrentCityWidget::OnProgress>(*this));
}

void CurrentCityWidget::OnCity(const CityShownEvent& event) {
    const CityController& city = *event.city;
    _change.Stop();
    _telling.Stop();
    _starNews->Host().SetActive(false);
    _starNews->SetAlpha(0); // the player may have left while it was there
    _stars = city.progress.NormalStepsUnlocked();
    _progress->SetData(city.progress.MaxNormalSteps());
    _progress->ShowProgress(city.progress.Progress(), false);
    cityIcon->SetSprite(
        _assetProvider->ProvideResourceByName(fmt::format("Quillan/UI/Icons/CityIcons/{:02}_round", city.Level())));
}

void CurrentCityWidget::OnProgress(const CityProgressEvent& event) {
    _reached = event.progress;
    if (!_change.IsRunning()) _change = ShowWhenInView();
}

engine::Flow<> CurrentCityWidget::ShowWhenInView() {
    co_await engine::Until([this] { return _uiSystem->IsStationInView(); });
    _progress->ShowProgress(_reached, true);
    const CityController* city = _citySystem->CurrentCity();
    const int stars = city ? city->progress.NormalStepsUnlocked() : 0;
    if (stars <= std::exchange(_stars, stars)) co_return;
    _telling.Stop();
    _telling = TellOfStar();
}

/// Stars alone don't open it.
std::string CurrentCityWidget::TellWhatIsLacking(const CityProgressSubController& next) const {
    const int needed = next.NormalStepsRequired(), badges = next.SpecialStepsRequired();
    const int earned = std::min(_progressService->NormalStepsUnlocked(), needed);
    const int finished = _progressService->SpecialStepsUnlocked();
    if (_progressService->IsCompletingDue()) return engine::Text("UI_COMPLETE_FOR_CITY");
    return earned == needed && finished < badges
               ? engine::FillText(engine::Text("UI_BADGES_FOR_CITY"), finished, badges)
               : engine::FillText(engine::Text("UI_STARS_FOR_CITY"), earned, needed);
}

engine::Flow<> CurrentCityWidget::TellOfStar() {
    constexpr double untilItHasLanded = 1.3, toRead = 4; // seconds
    co_await engine::Seconds(untilItHasLanded);
    const CityController* next = _progressService->NextCity();
    bool isShown = false;
    for (double left = toRead; left > 0 && next && !next->IsUnlocked(); co_await engine::NextFrame()) {
        // The news of a construction uses the same place.
        const bool hasRoom = _uiSystem->IsStationInView() && !_uiSystem->IsConstructionNoticeShown();
        if (hasRoom && !isShown) _starLabel->SetText(TellWhatIsLacking(next->progress));
        if (hasRoom != isShown) hasRoom ? UIAnimations::FadeIn(*_starNews) : UIAnimations::FadeOut(*_starNews);
        isShown = hasRoom;
        // Time with a menu open doesn't count: the player looks at that.
        if (hasRoom && !_uiSystem->IsAnyMenuVisible()) left -= engine::Clock::The().Delta();
    }
    UIAnimations::FadeOut(*_starNews); // it may still be there from the star before
}

} // namespace game
