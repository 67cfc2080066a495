#pragma once

#include <optional>

#include "engine/canvas/scroll_view.h"
#include "engine/world/particles.h"
#include "framework/assets/assets.h"
#include "framework/ui/menu/menu_controller.h"
#include "framework/ui/menu/sliding_menu.h"
#include "framework/ui/parts/button.h"
#include "framework/ui/parts/widget.h"
#include "framework/views/pools.h"

namespace game {

class AwayService;
class BinaryChoicePopup;
class BinaryChoicePopupController;
class CitiesMenuController;
class CityController;
class CityProgressWidget;
class CitySystem;
class GameplayEventsListener;
class MoneyService;
class ProgressService;
class SimplePopupController;
class TravelService;
struct IRotatingEventsService;
struct ISaveService;
struct ISoundService;

/// How much longer a city earns that the player has left.
class CityOfflineWidget final : public BaseWidget {
public:
    void SetData(const CityController& city);

    void List(engine::Fields& f) override;

private:
    engine::Ref<engine::SceneObject> openContainer, closedContainer;
    engine::Ref<engine::Label> remainingTimeLabel;
    engine::Injected<AwayService> _awayService;
    engine::Injected<CitySystem> _citySystem;
};

/// The card of a city: how far the player has got there, and the way to go there, to open or to complete it.
class CityInfoWidget final : public BaseWidget {
public:
    void SetData(CityController& city);
    bool Shows(const CityController& city) const { return City.Get() == &city; }

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void DisposeInternal() override;
    void Refresh();
    void RefreshInfo();
    void RefreshSteps();
    void OnTravelButtonClicked();
    void OnUnlockButtonClicked();
    void OnCompleteButtonClicked();

    using Objects = std::vector<engine::Ref<engine::SceneObject>>;

    engine::Ref<engine::Label> nameLabel, descriptionLabel;
    engine::Ref<engine::Image> icon;
    engine::Ref<CityProgressWidget> progressWidget;
    engine::Ref<CityOfflineWidget> offlineWidget;
    engine::Ref<engine::SceneObject> lockedCard, footer, currentIndicator, departmentsArea, completeArea;
    engine::Ref<ButtonBase> unlockButton, travelButton, completeButton;
    engine::Ref<engine::SceneObject> normalStepsContainer, specialStepsContainer; // what unlocking takes
    engine::Ref<engine::Label> normalStepsValue, specialStepsValue;
    Objects buttonShields, completedShields; // what completing brings, and has brought

    engine::Injected<CitiesMenuController> _listener;
    engine::Injected<CitySystem> _citySystem;
    engine::Injected<IAssetProvider> _assetProvider;
    engine::Injected<ProgressService> _progressService;
    engine::Ref<CityController> City;
};

/// The card of the live event's city.
class EventCityWidget final : public BaseWidget {
public:
    void SetData(CityController& city);
    /// Only there while the event is.
    void Refresh();

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void OnTravelButtonClicked();

    engine::Ref<ButtonBase> travelButton;
    engine::Ref<engine::SceneObject> currentIndicator; ///< in its place while the player is there
    engine::Ref<engine::Label> nameLabel, descriptionLabel, timeLeftLabel, quillanLineLabel1, quillanLineLabel2;
    engine::MaybeInjected<IRotatingEventsService> _rotatingEventService;
    engine::Injected<CitySystem> _citySystem;
    engine::Injected<CitiesMenuController> _citiesMenuEventsListener;
    engine::Ref<CityController> city;
};

/// All cities, and what the steps earned in them open.
class CitiesMenu final : public SlidingMenu {
public:
    void Refresh() override;
    /// Scrolls down until the last city can be seen that the player may enter or open.
    void ShowNewest();
    /// This city was finished or opened just now.
    void Celebrate(const CityController& city) const;

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void DisposeInternal() override;
    void PreShow() override { ShowNewest(); }
    void PostHide() override { DisposePreviousCells(); }

    void DisposePreviousCells();
    CityInfoWidget& AddCard();

    engine::Ref<engine::Label> normalStepsUnlockedLabel, specialStepsUnlockedLabel;
    engine::Ref<engine::SceneObject> unknownCity; // of the cities to come
    engine::Ref<EventCityWidget> eventCityWidget;
    engine::Ref<ButtonBase> helpButton;
    engine::TemplateName widgetPrefab;
    engine::Ref<engine::SceneObject> widgetsContainer;
    engine::Ref<engine::ScrollView> widgetsScrollRect;
    engine::Ref<engine::Particles> stars; // above all cards

    engine::Injected<CitiesMenuController> _listener;
    engine::Injected<CitySystem> _citySystem;
    engine::Injected<ProgressService> _progressService;
    engine::Injected<ISoundService> _soundService;
    std::optional<InternalPool<CityInfoWidget>> pool;
    std::vector<engine::Ref<CityInfoWidget>> widgetsInScene;
    engine::Ref<CityInfoWidget> _newest;
};

/// Does what the player asks for on the cards.
class CitiesMenuController final : public MenuController<CitiesMenu> {
public:
    void OnTravelToCityClicked(CityController& city);
    void OnUnlockCityClicked(CityController& city);
    /// Asks first: what is there stays behind.
    void OnCompleteButtonClicked(CityController& city);
    void OnHelpButtonClicked();

private:
    void Complete(CityController& city);
    double MoneyOf(const CityController& city) const;

    double _unlockTime = -1; // when the player last opened a city
    engine::Injected<GameplayEventsListener> _gameplayEventsListener;
    engine::Injected<ProgressService> _progressService;
    engine::Injected<TravelService> _travelService;
    engine::Injected<SimplePopupController> _simplePopupController;
    engine::Injected<BinaryChoicePopupController> _binaryChoicePopupController;
    engine::Injected<BinaryChoicePopup> _binaryChoicePopup;
    engine::Injected<CitySystem> _citySystem;
    engine::Injected<MoneyService> _moneyService;
    engine::Injected<ISaveService> _saveService;
};

} // namespace game
