#pragma once

#include "engine/canvas/scroll_view.h"
#include "framework/ui/menu/menu_controller.h"
#include "framework/ui/menu/sliding_menu.h"
#include "game/wanted/special_criminal_widgets.h"

namespace game {

class CitySystem;
class CriminalCasesSystem;
class GameplayEventsListener;
class MapMenu;
class MoneyService;
class QuillanUISystem;
class SimplePopupController;
class SpecialCriminalSystem;
class ZoneMenuController;
class ZonesSystem;
struct IArrestCinematicService;
struct ISelectService;
struct ITutorialService;
struct MoneyBusEvent;

/// The wanted criminals of the city, as far as the player knows of them.
class SpecialCriminalMenu final : public SlidingMenu {
public:
    void Refresh() override;
    /// When it appears the next time, somebody's card is in the middle.
    void FocusOnCriminal(engine::Ref<SpecialCriminalController> criminal);
    void ScrollTo(const SpecialCriminalController& criminal, float seconds = 0);

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void DisposeInternal() override { DespawnCards(); }
    void PrepareInternal() override;
    void PreShow() override;
    void PostHide() override { DespawnCards(); }

    /// Of a card: the one that goes with how much is known of somebody; none if nothing is.
    enum Form { NotRevealed, Revealed, Arrested };
    static std::optional<Form> FormFor(const SpecialCriminalController& criminal);
    SpecialCriminalBaseWidget& SpawnCard(Form form);
    void DespawnCards();
    void OnMoneyEvent(const MoneyBusEvent&) { Refresh(); }

    engine::Ref<engine::ScrollView> scrollView;
    engine::Ref<engine::SceneObject> criminalsContainer, nobody;
    engine::Ref<engine::SceneObject> calm; // who stands there while the page has no cards
    engine::TemplateName notRevealedPrefab, revealedPrefab, arrestedPrefab;

    std::vector<engine::Owned<InternalPool<SpecialCriminalBaseWidget>>> _pools; // one for each form
    struct Card {
        engine::Ref<SpecialCriminalController> criminal;
        Form form;
        engine::Ref<SpecialCriminalBaseWidget> widget;
    };
    std::vector<Card> _cards;
    engine::Ref<SpecialCriminalController> _focus;
    engine::Injected<SpecialCriminalSystem> _specialCriminalSystem;
    engine::Injected<CitySystem> _citySystem;
};

/// Does what the player asks for on the cards.
class SpecialCriminalMenuController final : public MenuController<SpecialCriminalMenu> {
public:
    /// With somebody's card in the middle.
    engine::Flow<> ShowMenuByCriminal(engine::Ref<SpecialCriminalController> criminal);
    /// From the tap on "arrest" until the film is over. What follows when the last menu is closed waits for that.
    bool IsArresting() const { return _film.IsRunning(); }
    /// The film alone. Nothing happens while one is shown already.
    void ShowFilm(const std::string& criminalId) {
        if (!IsArresting()) _film = PlayArrestCinematic(criminalId);
    }

    void OnRevealCriminalButtonClicked(SpecialCriminalController& criminal);
    void OnClaimQuestClicked(SpecialCriminalController& criminal, int questIndex);
    void OnArrestCriminalButtonClicked(SpecialCriminalController& criminal);
    /// To where the player makes progress with a goal, if there is such a place.
    void OnGoalClicked(std::string_view statistic);

private:
    void PostShow() override;
    engine::Flow<> Claim(engine::Ref<SpecialCriminalController> criminal, int questIndex);
    engine::Flow<> Arrest(engine::Ref<SpecialCriminalController> criminal);
    engine::Flow<> PlayArrestCinematic(std::string criminalId);
    void OnAnswered();

    engine::Flow<> _film;
    engine::Injected<MoneyService> _moneyService;
    engine::Injected<GameplayEventsListener> _gameplayEventsListener;
    engine::Injected<GameplayStatisticsService> _statistics;
    engine::Injected<CriminalCasesSystem> _criminalCasesSystem;
    engine::Injected<ZoneMenuController> _zoneMenuController;
    engine::Injected<ZonesSystem> _zonesSystem;
    engine::Injected<MapMenu> _mapMenu;
    engine::Injected<SimplePopupController> _simplePopupController;
    engine::Injected<QuillanUISystem> _uiSystem;
    engine::Injected<ISelectService> _selectService;
    engine::MaybeInjected<IArrestCinematicService> _arrestCinematicService;
    engine::MaybeInjected<ITutorialService> _tutorialService;
};

} // namespace game
