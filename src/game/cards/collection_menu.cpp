#include "game/cards/collection_menu.h"

#include <glm/geometric.hpp>

#include "engine/text/localization.h"
#include "framework/assets/assets.h"
#include "framework/text/words.h"
#include "game/cards/cards_system.h"
#include "game/shop/shop_menu.h"

namespace game {
namespace {

using engine::ComponentType;
using engine::On;
using engine::Text;

const ComponentType* const types[] = {
    &ComponentType::Of<CollectionCardWidget>("CollectionCardWidget"),
    &ComponentType::Of<CollectionMenu>("CollectionMenu"),
    &ComponentType::Of<CardDetailMenuBackground>("CardDetailMenuBackground"),
    &ComponentType::Of<CardDetailMenu>("CardDetailMenu"),
};

} // namespace

// A card

void CollectionCardWidget::List(engine::Fields& f) {
    f("nameLabel", nameLabel)("levelLabel", levelLabel)("fragmentsLabel", fragmentsLabel);
    f("fragmentsRequiredLabel", fragmentsRequiredLabel)("bonusLabel", bonusLabel);
    f("icon", icon)("background", background)("bonusIcon", bonusIcon)("slider", slider)("lock", lock);
    f("detailButton", detailButton)("cardTabSprites", cardTabSprites);
    f("lockedFrameColour", lockedFrameColour)("lockedIconColour", lockedIconColour);
}

void CollectionCardWidget::InitializeInternal() {
    if (detailButton) Use(*detailButton, On<&CollectionCardWidget::OnDetailButtonClicked>(*this));
}

void CollectionCardWidget::SetData(const CardController& card) {
    cardController = card;
    Refresh();
}

void CollectionCardWidget::Refresh() {
    const CardController& card = *cardController;
    const bool isOwned = card.IsUnlocked();
    const int required = card.IsAtMaxLevel() ? 0 : card.FragmentsRequiredForNextLevel();
    if (!greenFontColor) greenFontColor = fragmentsLabel->Colour();
    nameLabel->SetText(card.Name());
    levelLabel->SetText(std::to_string(card.Level()));
    fragmentsLabel->SetText(required > 0 ? std::to_string(card.Fragments()) : Text("UI_BUTTON_MAX"));
    fragmentsRequiredLabel->SetText(required > 0 ? fmt::format("/{}", required) : "");
    bonusLabel->SetText(card.GetFormattedBonus(std::max(card.Level(), 1)));
    slider->SetValue(required > 0 ? static_cast<float>(card.Fragments()) / static_cast<float>(required) : 1);
    icon->SetSprite(_assetProvider->ProvideResourceByName(card.PictureName()));
    bonusIcon->SetSprite(_assetProvider->ProvideResourceByName(card.BonusPictureName()));
    background->SetSprite(cardTabSprites[isOwned ? static_cast<size_t>(card.Tier()) : 0]);
    background->SetColour(isOwned ? engine::Colour() : lockedFrameColour);
    icon->SetColour(isOwned ? engine::Colour() : lockedIconColour);
    for (const auto& label : {levelLabel, fragmentsLabel, bonusLabel})
        label->SetColour(isOwned ? *greenFontColor : engine::Colour());
    lock->SetActive(!isOwned);
}

void CollectionCardWidget::OnDetailButtonClicked() {
    _cardDetailMenuController->ShowMenu(cardController).Detach();
}

// All cards

void CollectionMenu::List(engine::Fields& f) {
    SlidingMenu::List(f);
    f("getCardsButton", getCardsButton)("widgetPrefab", widgetPrefab);
    f("commonContainer", commonContainer)("rareContainer", rareContainer);
    f("epicContainer", epicContainer)("legendaryContainer", legendaryContainer);
}

void CollectionMenu::InitializeInternal() {
    const engine::Ref<engine::SceneObject> containers[] = {commonContainer, rareContainer, epicContainer,
                                                           legendaryContainer};
    for (const auto& [id, card] : _cardsSystem->Cards()) {
        if (id == CardsSystem::EVENT_MASTER_KEY_ID) continue;
        auto& object = widgetPrefab.Create(*containers[card->Tier()]);
        auto& widget = *allCardWidgets.emplace_back(object.Need<CollectionCardWidget>());
        widget.Initialize();
        widget.SetData(*card);
    }
    Use(*getCardsButton, On<&CollectionMenuController::GetCards>(*_controller));
}

void CollectionMenu::DisposeInternal() {
    for (const auto& widget : std::exchange(allCardWidgets, {})) {
        widget->Dispose();
        widget->Host().Destroy();
    }
}

void CollectionMenu::Refresh() {
    for (const auto& widget : allCardWidgets) widget->Refresh();
}

engine::Flow<> CollectionMenuController::GoToShop() {
    co_await HideMenu();
    co_await _shopMenuController->ShowCardsShop();
}

// One card

void CardDetailMenuBackground::OnPointerClick(engine::Pointer& pointer) {
    constexpr float farthest = 25; // pixels
    if (glm::distance(pointer.position, pointer.pressPosition) < farthest) onClick.Raise();
}

void CardDetailMenu::List(engine::Fields& f) {
    Popup::List(f);
    f("background", background)("card", card)("rays", rays)("descriptionBackground", descriptionBackground);
    f("rarityLabel", rarityLabel)("infoLevelLabel", infoLevelLabel);
    f("rarityLabelColors", rarityLabelColors)("raysColors", raysColors)("backgroundByRarity", backgroundByRarity);
}

void CardDetailMenu::SubscribeToEventsInternal() {
    background->onClick.Add(On<&CardDetailMenu::OnBackgroundClicked>(*this));
}

void CardDetailMenu::UnSubscribeToEventsInternal() {
    background->onClick.Remove(On<&CardDetailMenu::OnBackgroundClicked>(*this));
}

void CardDetailMenu::SetData(const CardController& shown) {
    constexpr const char* rarities[] = {"UI_COMMON", "UI_RARE", "UI_EPIC", "UI_LEGENDARY"};
    const auto tier = static_cast<size_t>(shown.Tier());
    const bool isOwned = shown.IsUnlocked();
    Popup::SetData(shown.Name(), shown.Description());
    card->SetData(shown);
    rarityLabel->SetText(ToUpper(Text(rarities[tier])));
    rarityLabel->SetColour(isOwned ? rarityLabelColors[tier] : engine::Colour());
    rays->SetColour(raysColors[isOwned ? tier : 0]);
    descriptionBackground->SetSprite(backgroundByRarity[isOwned ? tier : 0]);
    infoLevelLabel->SetText(fmt::format("{} {}", ToUpper(Text("UI_LEVEL")), std::max(shown.Level(), 1)));
}

engine::Flow<> CardDetailMenuController::ShowMenu(engine::Ref<const CardController> card) {
    co_await WaitUntilSettled();
    _menu->SetData(*card);
    co_await MenuController::ShowMenu();
}

} // namespace game
