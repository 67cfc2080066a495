#pragma once

#include <optional>

#include "engine/canvas/controls.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/scene/template.h"
#include "framework/ui/menu/popups.h"
#include "framework/ui/menu/sliding_menu.h"
#include "framework/ui/parts/widget.h"

/// All cards there are, and each one's own page.
namespace game {

class CardController;
class CardDetailMenuController;
class CardsSystem;
class ShopMenuController;
struct IAssetProvider;

/// A card as the collection shows it: grey until the player has it.
class CollectionCardWidget final : public BaseWidget {
public:
    void SetData(const CardController& card);
    void Refresh();

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void OnDetailButtonClicked();

    engine::Ref<engine::Label> nameLabel, levelLabel, fragmentsLabel, fragmentsRequiredLabel, bonusLabel;
    engine::Ref<engine::Image> icon, background, bonusIcon;
    engine::Ref<engine::Slider> slider;
    engine::Ref<engine::SceneObject> lock;      ///< in place of the level
    engine::Ref<ButtonBase> detailButton;       ///< may be none
    std::vector<engine::Sprite> cardTabSprites; ///< the frames, by tier
    engine::Colour lockedFrameColour, lockedIconColour;

    std::optional<engine::Colour> greenFontColor; // what is written so is white while the card is locked
    engine::Ref<const CardController> cardController;
    engine::Injected<IAssetProvider> _assetProvider;
    engine::Injected<CardDetailMenuController> _cardDetailMenuController;
};

class CollectionMenu final : public SlidingMenu {
public:
    void Refresh() override;
    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void DisposeInternal() override;

    engine::Ref<ButtonBase> getCardsButton;
    engine::TemplateName widgetPrefab;
    engine::Ref<engine::SceneObject> commonContainer, rareContainer, epicContainer, legendaryContainer;

    std::vector<engine::Ref<CollectionCardWidget>> allCardWidgets;
    engine::Injected<CardsSystem> _cardsSystem;
    engine::Injected<class CollectionMenuController> _controller;
};

class CollectionMenuController final : public MenuController<CollectionMenu> {
public:
    /// Leads to the packs.
    void GetCards() { GoToShop().Detach(); }

private:
    engine::Flow<> GoToShop();

    engine::Injected<ShopMenuController> _shopMenuController;
};

/// What a card's page stands on: a tap beside the page closes it, a finger that slides over it doesn't.
class CardDetailMenuBackground final : public engine::Component, public engine::PointerListener {
public:
    engine::Event<> onClick;
    void OnPointerClick(engine::Pointer& pointer) override;
};

class CardDetailMenu final : public Popup {
public:
    void SetData(const CardController& card);

    void List(engine::Fields& f) override;

private:
    void SubscribeToEventsInternal() override;
    void UnSubscribeToEventsInternal() override;
    void OnBackgroundClicked() {
        if (!HasJustOpened()) OnCloseButtonClicked();
    }

    engine::Ref<CardDetailMenuBackground> background;
    engine::Ref<CollectionCardWidget> card;
    engine::Ref<engine::Image> rays, descriptionBackground;
    engine::Ref<engine::Label> rarityLabel, infoLevelLabel;
    // By tier
    std::vector<engine::Colour> rarityLabelColors, raysColors;
    std::vector<engine::Sprite> backgroundByRarity;
};

class CardDetailMenuController final : public MenuController<CardDetailMenu> {
public:
    engine::Flow<> ShowMenu(engine::Ref<const CardController> card);
};

} // namespace game
