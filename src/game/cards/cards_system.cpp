#include "game/cards/cards_system.h"

#include "engine/base/log.h"
#include "engine/inject/installer.h"
#include "engine/reports.h"
#include "engine/text/localization.h"
#include "engine/text/numbers.h"
#include "framework/text/words.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/special_workers/special_workers_system.h"
#include "game/station/zone_cells.h"
#include "game/station/zones_system.h"

namespace game {

const engine::Installer installer("CardsModuleInstaller", [](engine::Container& container) {
    container.Bind<CardsSystem, ICardsSystem, GamePart<ICardsSystem>>().To<CardsSystem>();
});

CardRarity ToCardRarity(int tier) {
    const bool isKnown = tier >= 0 && tier <= static_cast<int>(CardRarity::Legendary);
    return isKnown ? static_cast<CardRarity>(tier) : CardRarity::Common;
}

// A card

const CardDynamicModel CardController::nothing;

const std::string& CardController::Name() const {
    return engine::Text(Id() + "_NAME", "CARDS");
}

const std::string& CardController::Description() const {
    return engine::Text(Id() + "_DESCRIPTION", "CARDS");
}

std::string CardController::PictureName() const {
    return "Quillan/UI/Icons/Cards/icon_" + ToLower(Id());
}

std::string CardController::BonusPictureName() const {
    return "Quillan/UI/Icons/" + staticModel.bonusIcon;
}

float CardController::GetBonus(int level) const {
    return GetValueFromArray(staticModel.bonus, level);
}

std::string CardController::GetFormattedBonus(int level) const {
    return engine::FillText(staticModel.format, GetBonus(level));
}

int CardController::GetRequiredFragmentsForLevel(int level) const {
    return GetValueFromArray(staticModel.fragmentsToLevelUp, level);
}

// All of them

void CardsSystem::OnMade() {
    engine::Reports::The().Add("cards", engine::On<&CardsSystem::Report>(*this));
}

void CardsSystem::Initialize() {
    for (const auto& [id, staticModel] : _gameStaticModel->cards) {
        const auto& card = _cards.Set(id, engine::MakeOwned<CardController>(staticModel));
        _cardsByType[staticModel.type].push_back(card.get());
    }
    FindOwned();
}

/// What the server doesn't know of has no record, and gets none here: if the answer to a pack is lost, these records
/// tell whether it was opened.
void CardsSystem::FindOwned() {
    for (const auto& [id, card] : _cards)
        if (const CardDynamicModel* owned = _gameDynamicModel->cards.Find(id)) card->_owned = owned;
}

const CardController* CardsSystem::Find(std::string_view id) const {
    const auto* found = _cards.Find(id);
    return found ? found->get() : nullptr;
}

float CardsSystem::SumBonuses(std::string_view cardType) const {
    float sum = 0;
    if (const auto* cards = _cardsByType.Find(cardType))
        for (const CardController* card : *cards)
            if (card->IsUnlocked()) sum += card->GetBonus();
    return sum;
}

float CardsSystem::Bonus(std::string_view cardId) const {
    const CardController* card = Find(cardId);
    return card && card->IsUnlocked() ? card->GetBonus() : 0;
}

void CardsSystem::Dispose() {
    _cardsByType.Clear();
    _cards.Clear();
}

void CardsSystem::Refresh() {
    FindOwned();
    _specialWorkersSystem->Refresh(); // and with them the balance
    for (ZoneCellController* cell : _zonesSystem->FindAll<ZoneCellController>()) cell->Refresh(); // shows its capacity
}

void CardsSystem::Report(engine::Json& cards) {
    cards = engine::Json::Object();
    for (const auto& [id, card] : _cards)
        cards[id] = engine::Json::Object{
            {"level", card->Level()}, {"fragments", card->Fragments()}, {"bonus", double{card->GetBonus()}}};
}

} // namespace game
