#include "game/city/cities_menu.h"

#include "engine/inject/installer.h"
#include "engine/scene/scenes.h"
#include "engine/text/localization.h"
#include "engine/text/numbers.h"
#include "framework/text/amounts.h"
#include "framework/text/durations.h"
#include "framework/ui/menu/popups.h"
#include "framework/ui/sound/sound_service.h"
#include "game/away/away_service.h"
#include "game/city/city_progress_widget.h"
#include "game/city/city_system.h"
#include "game/city/map_menu.h"
#include "game/city/travel.h"
#include "game/events/rotating_event.h"
#include "game/events/rotating_events.h"
#include "game/money/money_service.h"
#include "game/money/money_utils.h"
#include "game/quests/gameplay_events.h"
#include "game/save/game_save_model.h"
#include "game/save/save_service.h"

namespace game {
namespace {

using engine::ComponentType;
using engine::On;
using engine::Text;

const ComponentType* const types[] = {
    &ComponentType::Of<CitiesMenu>("CitiesMenu"),
    &ComponentType::Of<CityInfoWidget>("CityInfoWidget"),
    &ComponentType::Of<CityOfflineWidget>("CityOfflineWidget"),
    &ComponentType::Of<EventCityWidget>("EventCityWidget"),
};

const engine::Installer installer("CityMenusInstaller", [](engine::Container& container) {
    BindMenu<CitiesMenu, CitiesMenuController>(container);
    BindMenu<MapMenu, MapMenuController>(container);
});

constexpr const char* HELP_TITLE = "UI_CITIES_HELP_TITLE_POPUP";
constexpr const char* HELP_DESCRIPTION = "UI_CITIES_HELP_DESCRIPTION_POPUP";

std::string CityText(int level, const char* what) {
    return Text(fmt::format("C{:02}_{}", level, what), "DISTRICTS");
}

void ShowFirst(const std::vector<engine::Ref<engine::SceneObject>>& objects, int count) {
    for (const auto& object : objects) object->SetActive(count-- > 0);
}

} // namespace

// How much longer a city earns

void CityOfflineWidget::List(engine::Fields& f) {
    f("openContainer", openContainer)("closedContainer", closedContainer)("remainingTimeLabel", remainingTimeLabel);
}

void CityOfflineWidget::SetData(const CityController& city) {
    const bool isShown = city.IsVisited() && _citySystem->CurrentCity() != &city && !_citySystem->IsLeftForGood(city);
    Host().SetActive(isShown);
    if (!isShown) return;
    const int64_t left = std::max<int64_t>(_awayService->CalculateTimeLeft(city), 0);
    openContainer->SetActive(left > 0);
    closedContainer->SetActive(left == 0);
    constexpr int parts = 2;
    remainingTimeLabel->SetText(ToShortReadableTime(left, parts));
}

// A city

void CityInfoWidget::List(engine::Fields& f) {
    f("nameLabel", nameLabel)("descriptionLabel", descriptionLabel)("icon", icon);
    f("progressWidget", progressWidget)("offlineWidget", offlineWidget)("lockedCard", lockedCard)("footer", footer);
    f("currentIndicator", currentIndicator)("departmentsArea", departmentsArea)("completeArea", completeArea);
    f("unlockButton", unlockButton)("travelButton", travelButton)("completeButton", completeButton);
    f("normalStepsContainer", normalStepsContainer)("specialStepsContainer", specialStepsContainer);
    f("normalStepsValue", normalStepsValue)("specialStepsValue", specialStepsValue);
    f("buttonShields", buttonShields)("completedShields", completedShields);
}

void CityInfoWidget::InitializeInternal() {
    progressWidget->Initialize();
    offlineWidget->Initialize();
    Use(*travelButton, On<&CityInfoWidget::OnTravelButtonClicked>(*this));
    Use(*unlockButton, On<&CityInfoWidget::OnUnlockButtonClicked>(*this));
    Use(*completeButton, On<&CityInfoWidget::OnCompleteButtonClicked>(*this));
}

void CityInfoWidget::DisposeInternal() {
    progressWidget->Dispose();
    offlineWidget->Dispose();
}

void CityInfoWidget::SetData(CityController& city) {
    City = city;
    Refresh();
}

void CityInfoWidget::OnTravelButtonClicked() {
    _listener->OnTravelToCityClicked(*City);
}
void CityInfoWidget::OnUnlockButtonClicked() {
    _listener->OnUnlockCityClicked(*City);
    Refresh();
}
void CityInfoWidget::OnCompleteButtonClicked() {
    _listener->OnCompleteButtonClicked(*City);
}

void CityInfoWidget::Refresh() {
    const CityProgressSubController& progress = City->progress;
    const bool isCurrent = _citySystem->CurrentCity() == City.Get();
    const bool isUnlocked = progress.IsUnlocked(), isCompleted = progress.IsCompleted();
    const bool isOpen = isUnlocked && !isCompleted;
    const bool canBeCompleted = isOpen && progress.IsVisited() && progress.CanBeCompleted();
    RefreshInfo();
    RefreshSteps();
    offlineWidget->SetData(*City);
    lockedCard->SetActive(!isUnlocked);
    currentIndicator->SetActive(isCurrent);
    departmentsArea->SetActive(isOpen);
    completeArea->SetActive(isCompleted);
    travelButton->Host().SetActive(isOpen && !isCurrent && !canBeCompleted);
    unlockButton->Host().SetActive(!isUnlocked);
    unlockButton->SetInteractable(_progressService->CanBeUnlocked(City->Level()));
    footer->SetActive(travelButton->Host().IsActiveSelf() || unlockButton->Host().IsActiveSelf());
    completeButton->Host().SetActive(canBeCompleted);
}

void CityInfoWidget::RefreshInfo() {
    const bool isKnown = City->IsUnlocked();
    nameLabel->SetText(isKnown ? CityText(City->Level(), "NAME") : Text("UNKNOWN_NAME", "DISTRICTS"));
    descriptionLabel->SetText(isKnown ? CityText(City->Level(), "DESCRIPTION")
                                      : Text("UNKNOWN_DESCRIPTION", "DISTRICTS"));
    const std::string picture = isKnown ? fmt::format("{:02}", City->Level()) : "unknown";
    icon->SetSprite(_assetProvider->ProvideResourceByName("Quillan/UI/Icons/CityIcons/" + picture));
}

void CityInfoWidget::RefreshSteps() {
    const CityProgressSubController& progress = City->progress;
    progressWidget->SetData(progress.MaxNormalSteps());
    progressWidget->ShowProgress(progress.Progress(), false);
    ShowFirst(buttonShields, progress.MaxSpecialSteps());
    ShowFirst(completedShields, progress.SpecialStepsUnlocked());
    const int normal = progress.NormalStepsRequired(), special = progress.SpecialStepsRequired();
    normalStepsContainer->SetActive(normal > 0);
    specialStepsContainer->SetActive(special > 0);
    normalStepsValue->SetText(ToDotSeparated(normal, "N0"));
    specialStepsValue->SetText(ToDotSeparated(special, "N0"));
}

// The live event's city

void EventCityWidget::List(engine::Fields& f) {
    f("travelButton", travelButton)("currentIndicator", currentIndicator);
    f("nameLabel", nameLabel)("descriptionLabel", descriptionLabel);
    f("timeLeftLabel", timeLeftLabel)("quillanLineLabel1", quillanLineLabel1)("quillanLineLabel2", quillanLineLabel2);
}

void EventCityWidget::InitializeInternal() {
    Use(*travelButton, On<&EventCityWidget::OnTravelButtonClicked>(*this));
}

void EventCityWidget::OnTravelButtonClicked() {
    if (city) _citiesMenuEventsListener->OnTravelToCityClicked(*city);
}

void EventCityWidget::SetData(CityController& eventCity) {
    city = eventCity;
    nameLabel->SetText(CityText(city->Level(), "NAME"));
    descriptionLabel->SetText(CityText(city->Level(), "DESCRIPTION"));
    const std::string line = Text("UI_QUILLAN_LINE") + "     ";
    for (const auto& tape : {quillanLineLabel1, quillanLineLabel2}) tape->SetText(line + line + line + line);
    Refresh();
}

void EventCityWidget::Refresh() {
    const bool isActive = city && _rotatingEventService && _rotatingEventService->IsEventActive();
    Host().SetActive(isActive);
    if (!isActive) return;
    constexpr int parts = 2;
    timeLeftLabel->SetText(ToShortReadableTime(_rotatingEventService->CurrentEvent()->TimeToFinish(), parts));
    const bool isHere = _citySystem->CurrentCity() == city.Get();
    travelButton->Host().SetActive(!isHere);
    currentIndicator->SetActive(isHere);
}

// The menu

void CitiesMenu::List(engine::Fields& f) {
    SlidingMenu::List(f);
    f("normalStepsUnlockedLabel", normalStepsUnlockedLabel);
    f("specialStepsUnlockedLabel", specialStepsUnlockedLabel)("unknownCity", unknownCity);
    f("eventCityWidget", eventCityWidget)("helpButton", helpButton)("widgetPrefab", widgetPrefab);
    f("widgetsContainer", widgetsContainer)("widgetsScrollRect", widgetsScrollRect)("stars", stars);
}

void CitiesMenu::InitializeInternal() {
    constexpr size_t usualAmount = 4;
    pool.emplace(widgetPrefab, *widgetsContainer, usualAmount);
    eventCityWidget->Initialize();
    Use(*helpButton, On<&CitiesMenuController::OnHelpButtonClicked>(*_listener));
}

void CitiesMenu::DisposeInternal() {
    DisposePreviousCells();
    pool.reset();
    eventCityWidget->Dispose();
}

void CitiesMenu::DisposePreviousCells() {
    for (const auto& card : std::exchange(widgetsInScene, {})) {
        card->Dispose();
        pool->Despawn(*card);
    }
}

CityInfoWidget& CitiesMenu::AddCard() {
    CityInfoWidget& card = pool->Spawn();
    for (engine::SceneObject* last : {&card.Host(), &*unknownCity})
        last->SetSiblingIndex(widgetsContainer->Children().size() - 1);
    card.Initialize();
    return *widgetsInScene.emplace_back(card);
}

void CitiesMenu::Refresh() {
    normalStepsUnlockedLabel->SetText(ToDotSeparated(_progressService->NormalStepsUnlocked(), "N0"));
    specialStepsUnlockedLabel->SetText(ToDotSeparated(_progressService->SpecialStepsUnlocked(), "N0"));
    _newest = nullptr;
    size_t shown = 0;
    for (const auto& city : _citySystem->Cities()) {
        if (city->IsEventCity()) {
            eventCityWidget->SetData(*city);
            continue;
        }
        CityInfoWidget& card = shown < widgetsInScene.size() ? *widgetsInScene[shown] : AddCard();
        card.SetData(*city);
        ++shown;
        if (!_newest || city->IsUnlocked() || _progressService->CanBeUnlocked(city->Level())) _newest = card;
    }
}

void CitiesMenu::ShowNewest() {
    widgetsScrollRect->SetNormalizedPosition(1); // the live event's card is the first
    if (_newest) widgetsScrollRect->Reveal(*_newest->Host().GetRect());
}

void CitiesMenu::Celebrate(const CityController& city) const {
    const auto card = std::ranges::find_if(widgetsInScene, [&](const auto& shown) { return shown->Shows(city); });
    if (card == widgetsInScene.end()) return;
    stars->Host().GetRect()->SetScreenPosition((*card)->Host().GetRect()->ScreenPosition());
    stars->Play();
    _soundService->PlaySound(Sounds::EvolutionStinger);
}

// The controller

void CitiesMenuController::OnTravelToCityClicked(CityController& city) {
    constexpr double doubleClick = 0.5; // seconds; its second tap would leave before anybody sees what has opened
    if (engine::Clock::The().Now() < _unlockTime + doubleClick) return;
    _travelService->TravelToCity(city.Level()).Detach(); // this menu ends on the way
    HideMenu().Detach();
}

void CitiesMenuController::OnUnlockCityClicked(CityController& city) {
    if (!_progressService->CanBeUnlocked(city.Level())) return;
    city.progress.Unlock();
    _unlockTime = engine::Clock::The().Now();
    _gameplayEventsListener->OnCityUnlocked();
    _menu->Celebrate(city);
}

void CitiesMenuController::OnCompleteButtonClicked(CityController& city) {
    if (city.IsCompleted()) return;
    const std::string question = engine::FillText(Text("UI_COMPLETE_CITY_MESSAGE"), CityText(city.Level(), "NAME"),
                                                  MoneyUtils::ToReadableFunds(MoneyOf(city)));
    _binaryChoicePopupController->ShowMenu(Text("UI_WARNING"), question, [this, &city] { Complete(city); });
}

void CitiesMenuController::Complete(CityController& city) {
    if (_binaryChoicePopup->HasJustOpened()) return; // a second tap on the button that asks is no answer
    _binaryChoicePopupController->HideMenu().Detach();
    if (city.IsCompleted()) return;
    city.progress.Complete();
    _menu->Refresh();
    _menu->ShowNewest();
    _menu->Celebrate(city);
}

double CitiesMenuController::MoneyOf(const CityController& city) const {
    if (&city == _citySystem->CurrentCity()) return _moneyService->Money();
    const CitySaveModel* left = _saveService->SaveModel().GetCitySaveModel(city.Level());
    return left ? left->money.currentMoney : 0;
}

void CitiesMenuController::OnHelpButtonClicked() {
    _simplePopupController->ShowMenu(Text(HELP_TITLE), Text(HELP_DESCRIPTION)).Detach();
}

} // namespace game
