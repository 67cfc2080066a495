#include "game/wanted/special_criminal_menu.h"

#include "engine/text/localization.h"
#include "framework/ui/menu/popups.h"
#include "framework/ui/world/select_service.h"
#include "game/cases/criminal_cases_system.h"
#include "game/city/city_system.h"
#include "game/city/map_menu.h"
#include "game/hud/quillan_ui_system.h"
#include "game/lessons/tutorial.h"
#include "game/money/money_service.h"
#include "game/quests/gameplay_events.h"
#include "game/quests/gameplay_statistics.h"
#include "game/station/menus/zone_menu.h"
#include "game/station/zone_cells.h"
#include "game/station/zones_system.h"
#include "game/wanted/special_criminals.h"

namespace game {
namespace {

using engine::On;
using engine::Text;

const auto& type = engine::ComponentType::Of<SpecialCriminalMenu>("SpecialCriminalMenu");

} // namespace

// The menu

void SpecialCriminalMenu::List(engine::Fields& f) {
    SlidingMenu::List(f);
    f("scrollView", scrollView)("criminalsContainer", criminalsContainer)("nobody", nobody)("calm", calm);
    f("notRevealedPrefab", notRevealedPrefab)("revealedPrefab", revealedPrefab)("arrestedPrefab", arrestedPrefab);
}

void SpecialCriminalMenu::InitializeInternal() {
    Subscribe(On<&SpecialCriminalMenu::OnMoneyEvent>(*this));
    if (!_pools.empty()) return; // what they hold is used again in the next city
    constexpr size_t usualAmount = 4;
    for (const auto& prefab : {notRevealedPrefab, revealedPrefab, arrestedPrefab}) {
        engine::SceneObject& spare = Host().AddChild(prefab.name);
        spare.SetActive(false);
        _pools.push_back(engine::MakeOwned<InternalPool<SpecialCriminalBaseWidget>>(prefab, spare, usualAmount));
    }
}

std::optional<SpecialCriminalMenu::Form> SpecialCriminalMenu::FormFor(const SpecialCriminalController& criminal) {
    if (criminal.IsArrested()) return Arrested;
    if (criminal.IsRevealed()) return Revealed;
    return criminal.IsDetected() ? std::optional(NotRevealed) : std::nullopt;
}

void SpecialCriminalMenu::Refresh() {
    std::vector<Card> known;
    for (SpecialCriminalController* criminal : _specialCriminalSystem->All())
        if (const auto form = FormFor(*criminal)) known.push_back({*criminal, *form, {}});
    const auto isSame = [](const Card& a, const Card& b) { return a.criminal == b.criminal && a.form == b.form; };
    if (!std::ranges::equal(known, _cards, isSame)) {
        DespawnCards();
        _cards = std::move(known);
        for (Card& card : _cards) card.widget = SpawnCard(card.form);
    }
    for (const Card& card : _cards) card.widget->SetData(*card.criminal);
    // It promises new faces, so there have to be some.
    const bool areMoreToCome = _cards.size() < _specialCriminalSystem->All().size();
    nobody->SetActive(areMoreToCome &&
                      std::ranges::all_of(_cards, [](const Card& card) { return card.form == Arrested; }));
    calm->SetActive(_cards.empty());
}

SpecialCriminalBaseWidget& SpecialCriminalMenu::SpawnCard(Form form) {
    SpecialCriminalBaseWidget& widget = _pools[form]->Spawn();
    widget.Host().SetParent(*criminalsContainer, engine::SceneObject::Keep::Local);
    widget.Initialize();
    nobody->SetSiblingIndex(criminalsContainer->Children().size() - 1);
    return widget;
}

void SpecialCriminalMenu::DespawnCards() {
    for (const Card& card : std::exchange(_cards, {})) {
        card.widget->Dispose();
        _pools[card.form]->Despawn(*card.widget);
    }
}

void SpecialCriminalMenu::FocusOnCriminal(engine::Ref<SpecialCriminalController> criminal) {
    _focus = std::move(criminal);
}

/// The event's city has a menu of its own for those who are wanted there.
void SpecialCriminalMenu::PrepareInternal() {
    if (!_citySystem->IsInEventCity()) Refresh();
}

void SpecialCriminalMenu::PreShow() {
    const auto isWaiting = [](const auto& criminal) { return criminal.IsWaiting(criminal.progress.QuestsCount()); };
    if (const auto focus = std::exchange(_focus, {}))
        ScrollTo(*focus);
    else if (const auto waiting = _specialCriminalSystem->FindAll(isWaiting); !waiting.empty())
        ScrollTo(*waiting.front());
}

void SpecialCriminalMenu::ScrollTo(const SpecialCriminalController& criminal, float seconds) {
    for (const Card& card : _cards)
        if (card.criminal == &criminal) scrollView->Center(*card.widget->Host().GetRect(), seconds);
}

// The controller

void SpecialCriminalMenuController::PostShow() {
    if (_tutorialService) _tutorialService->TryStartSpecialCriminalRelatedTutorial();
}

engine::Flow<> SpecialCriminalMenuController::ShowMenuByCriminal(engine::Ref<SpecialCriminalController> criminal) {
    _menu->FocusOnCriminal(std::move(criminal));
    co_await ShowMenu();
}

void SpecialCriminalMenuController::OnRevealCriminalButtonClicked(SpecialCriminalController& criminal) {
    if (criminal.IsRevealed() || _moneyService->Money() < criminal.StaticModel().revealMoneyCost) return;
    _moneyService->SpendMoney(criminal.StaticModel().revealMoneyCost, "REVEAL_CRIMINAL");
    criminal.Reveal();
    _menu->Refresh();
    _menu->ScrollTo(criminal, 0.5f); // whoever is known has a larger card
    _gameplayEventsListener->OnSpecialCriminalRevealed(criminal.Id());
    _uiSystem->quillanMainMenu->RefreshAlertIndicators();
}

void SpecialCriminalMenuController::OnClaimQuestClicked(SpecialCriminalController& criminal, int questIndex) {
    Claim(criminal, questIndex).Detach();
}

engine::Flow<> SpecialCriminalMenuController::Claim(engine::Ref<SpecialCriminalController> criminal, int questIndex) {
    const bool isRewarded = co_await criminal->ClaimQuestReward(questIndex);
    OnAnswered();
    const bool isWaiting = _menu->IsVisible(); // whoever does something else meanwhile isn't disturbed
    if (!isRewarded && isWaiting)
        _simplePopupController->ShowMenu(Text("UI_WARNING"), Text("UI_ERROR_MESSAGE")).Detach();
}

void SpecialCriminalMenuController::OnArrestCriminalButtonClicked(SpecialCriminalController& criminal) {
    if (criminal.IsArrested() || !criminal.progress.CanBeArrested() || IsArresting()) return;
    if (criminal.FindCellToArrest()) return Arrest(criminal).Detach();
    const auto showCells = [this] {
        const auto isSpecial = [](const ZoneCellController& cell) { return cell.IsSpecial(); };
        const ZoneCellController* cell = _zonesSystem->FindFirst<ZoneCellController>(isSpecial);
        const ZoneQuillanController* department = cell ? cell->hierarchy.ParentZone() : nullptr;
        if (department) OnGoalClicked(StatisticNames::GenerateZoneQuantity(department->ZoneType(), cell->ZoneType()));
    };
    _simplePopupController->ShowMenu(Text("UI_NO_SPECIAL_CELL_TITLE"), Text("UI_NO_SPECIAL_CELL_MESSAGE"), showCells)
        .Detach();
}

void SpecialCriminalMenuController::OnGoalClicked(std::string_view statistic) {
    const auto isCounted = [statistic](const CriminalCaseController& open) {
        return statistic == StatisticNames::GenerateCriminalCasesFinished(open.model.type);
    };
    const CityDistrictController* district = _statistics->FindDistrict(statistic);
    // Nobody can be caught before more of them are reported.
    if (!district && !_criminalCasesSystem->FindFirst(isCounted)) district = _statistics->FindOrigin(statistic);
    ZoneQuillanController* place = _statistics->FindPlace(statistic);
    if (_menu->IsHiding() || (!district && !place)) return;
    HideMenu().Detach();
    if (!district) return _zoneMenuController->ShowMenu(*place);
    _mapMenu->FocusOn(district->model.number);
    _uiSystem->Open("MapMenu");
}

/// Nothing can be pressed until the film begins.
engine::Flow<> SpecialCriminalMenuController::PlayArrestCinematic(std::string criminalId) {
    _selectService->Lock(ISelectService::nothing);
    co_await engine::NextFrame(); // so that whoever hears of the closed menu knows of the arrest
    while (const engine::Ref<Menu> top = _uiSystem->TopMostMenu()) { // the arrest was asked for on it
        co_await engine::Until([&top] { return !top->IsShowing(); });
        co_await _uiSystem->HideMenu(*top);
    }
    if (_arrestCinematicService) co_await _arrestCinematicService->PlayCinematic(criminalId);
    _selectService->Unlock();
}

engine::Flow<> SpecialCriminalMenuController::Arrest(engine::Ref<SpecialCriminalController> criminal) {
    ShowFilm(criminal->Id());
    co_await _film;
    criminal->Refresh(); // whoever was in the film isn't in a cell yet
    co_await criminal->Arrest();
    OnAnswered();
}

/// The player may have closed the menu meanwhile, or opened it again.
void SpecialCriminalMenuController::OnAnswered() {
    if (_menu->IsVisible()) _menu->Refresh();
    _uiSystem->quillanMainMenu->RefreshAlertIndicators();
}

} // namespace game
