#pragma once

#include "crime/wanted/special_criminal_widgets.h"
#include "engine/canvas/scroll_view.h"
#include "kernel/message_bus.h"
#include "ui/menu/menu_controller.h"

namespace game {

class GameplayEventsListener;
class MoneyService;
class QuillanUISystem;
class SimplePopupController;
class SpecialCriminalSystem;
struct IArrestCinematicService;
struct ITutorialService;
struct MoneyBusEvent;

/// The wanted criminals of the city, as far as the player knows of them.
class SpecialCriminalMenu final : public Menu {
public:
    /// Makes the cards anew.
    void Refresh();
    /// The next time it appears, this one's card is in the middle.
    void FocusOnCriminal(const SpecialCriminalController& criminal);

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void DisposeInternal() override;
    void SubscribeToEventsInternal() override;
    void UnSubscribeToEventsInternal() override;
    engine::Tween ShowInternal() override;
    engine::Tween HideInternal() override;
    void PreShow() override;
    void PostHide() override { DespawnCards(); }
    void DespawnCards();
    void OnMoneyEvent(const MoneyBusEvent&);

    /// Of a card: the one that goes with how much is known.
    enum Form { NotRevealed, Revealed, Arrested };

    engine::Ref<engine::CanvasGroup> container;
    engine::Ref<engine::ScrollView> scrollView;
    engine::Ref<engine::SceneObject> criminalsContainer, nobody;
    engine::TemplateName notRevealedPrefab, revealedPrefab, arrestedPrefab;
    std::vector<engine::Owned<InternalPool<SpecialCriminalBaseWidget>>> _pools; // one for each form
    struct Card {
        Form form;
        engine::Ref<SpecialCriminalBaseWidget> widget;
    };
    std::vector<Card> _cards;
    engine::Ref<const SpecialCriminalController> _focus;

    engine::Injected<SpecialCriminalSystem> specialCriminalSystem;
    engine::Injected<IMessageBus> _messageBus;
};

/// Does what the player asks for on the cards.
class SpecialCriminalMenuController final : public MenuController<SpecialCriminalMenu> {
public:
    engine::Flow<> ShowMenuByCriminal(engine::Ref<SpecialCriminalController> criminal);

    void OnRevealCriminalButtonClicked(SpecialCriminalController& criminal);
    void OnClaimQuestClicked(SpecialCriminalController& criminal, int questIndex);
    void OnArrestCriminalButtonClicked(SpecialCriminalController& criminal);

private:
    void PostShow() override;
    engine::Flow<> Claim(engine::Ref<SpecialCriminalController> criminal, int questIndex);
    engine::Flow<> Arrest(engine::Ref<SpecialCriminalController> criminal);
    void RefreshAfterChange();

    engine::Injected<MoneyService> _moneyService;
    engine::Injected<GameplayEventsListener> _gameplayEventsListener;
    engine::Injected<SimplePopupController> _simplePopupController;
    engine::Injected<QuillanUISystem> _uiSystem;
    engine::MaybeInjected<IArrestCinematicService> _arrestCinematicService;
    engine::MaybeInjected<ITutorialService> _tutorialService;
};

} // namespace game
