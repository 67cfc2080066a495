#include "game/city/city_widgets.h"

#include "game/city/city_controller.h"
#include "game/city/city_events.h"
#include "game/city/city_progress_widget.h"
#include "game/hud/quillan_ui_system.h"

namespace game {

using engine::On;

const auto& onlyInCity = engine::ComponentType::Of<OnlyInCity>("OnlyInCity");
const auto& currentCity = engine::ComponentType::Of<CurrentCityWidget>("CurrentCityWidget");

void OnlyInCity::InitializeInternal() {
    Hear(On<&OnlyInCity::OnCity>(*this));
}

void OnlyInCity::OnCity(const CityShownEvent& event) {
    Host().SetActive(event.city->IsEventCity() == isEventCity);
}

void CurrentCityWidget::InitializeInternal() {
    _progress = Host().Need<CityProgressWidget>();
    Hear(On<&CurrentCityWidget::OnCity>(*this));
    Hear(On<&CurrentCityWidget::OnProgress>(*this));
}

void CurrentCityWidget::OnCity(const CityShownEvent& event) {
    const CityController& city = *event.city;
    _change.Stop();
    _progress->SetData(city.progress.MaxNormalSteps());
    _progress->ShowProgress(city.progress.Progress(), false);
    cityIcon->SetSprite(
        assetProvider->ProvideResourceByName(fmt::format("Quillan/UI/Icons/CityIcons/{:02}_round", city.Level())));
}

void CurrentCityWidget::OnProgress(const CityProgressEvent& event) {
    _reached = event.progress;
    if (!_change.IsRunning()) _change = ShowOnceInView();
}

engine::Flow<> CurrentCityWidget::ShowOnceInView() {
    co_await engine::Until([this] { return _uiSystem->IsStationInView(); });
    _progress->ShowProgress(_reached, true);
}

} // namespace game
