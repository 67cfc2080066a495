#include "game/cards/card_packs.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/inject/installer.h"
#include "engine/text/localization.h"
#include "framework/server/accounts/user_controller.h"
#include "framework/server/calls/call_factory.h"
#include "framework/server/calls/catalogue.h"
#include "framework/server/calls/payments.h"
#include "framework/server/error_codes.h"
#include "framework/server/server_time.h"
#include "framework/ui/menu/popups.h"
#include "game/analytics/once.h"
#include "game/cards/cards_system.h"
#include "game/cards/collection_menu.h"
#include "game/cards/pack_opening_menu.h"
#include "game/events/rotating_event.h"
#include "game/events/rotating_events.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/hud/quillan_ui_system.h"
#include "game/money/gems.h"
#include "game/save/save_service.h"

namespace game {

using engine::Flow;
using engine::Text;

const engine::Installer installer("CardsGameInstaller", [](engine::Container& container) {
    container.Bind<GachaSpinSystem>().To<GachaSpinSystem>();
    container.Bind<CardPacksOpenerService>().To<CardPacksOpenerService>().AtOnce();
    BindMenu<CardsPackOpeningMenu, CardsPackOpeningMenuController>(container);
    BindMenu<CollectionMenu, CollectionMenuController>(container);
    BindMenu<CardDetailMenu, CardDetailMenuController>(container);
});

void CardPackOpeningResult::AddFragments(const CardController& card, int fragments) {
    const auto known = std::ranges::find_if(cards, [&card](const Card& one) { return one.card == &card; });
    if (known == cards.end())
        cards.push_back({card, fragments});
    else
        known->fragments += fragments;
}

// The draw

namespace {

/// The pack that was asked for; null if it was something else.
const std::string* FindSpin(const SentCall& sent) {
    const engine::Json* spin = sent.command == CallSpinLaunch.command ? sent.parameters.Find("spin") : nullptr;
    return spin ? spin->As<std::string>() : nullptr;
}

} // namespace

int GachaSpinSystem::FindError(const std::string& spinId) const {
    const GachaSpinStaticModel* spin = _gameData->spins.Find(spinId);
    const engine::DateTime now = _serverTime->GetServerTime();
    if (!spin) return ErrorCodes::SpinNotFound;
    if (!spin->active) return ErrorCodes::SpinNotActive;
    if (now < spin->start_date || now >= spin->end_date) return ErrorCodes::SpinInvalidDate;
    const bool isAffordable = _userController->GetResourceAmount(spin->resource) >= spin->amount;
    return isAffordable ? 0 : ErrorCodes::SpinNotEnoughResources;
}

std::vector<std::string> GachaSpinSystem::Unsettled() const {
    std::vector<std::string> spins;
    for (const SentCall& sent : _payments->Sent())
        if (const std::string* id = FindSpin(sent)) spins.push_back(*id);
    return spins;
}

bool GachaSpinSystem::IsUnsettled(std::string_view spinId) const {
    return std::ranges::count(Unsettled(), spinId) > 0;
}

int GachaSpinSystem::GemsDue(bool isOlderThanRecord) const {
    int gems = 0;
    for (const SentCall& sent : _payments->Sent()) {
        const std::string* id = sent.isOlderThanRecord == isOlderThanRecord ? FindSpin(sent) : nullptr;
        if (const GachaSpinStaticModel* spin = id ? _gameData->spins.Find(*id) : nullptr) gems += spin->amount;
    }
    return gems;
}

std::string GachaSpinSystem::FindId(const std::string& gacha) const {
    for (const auto& [id, spin] : _gameData->spins)
        if (spin.gacha == gacha) return id;
    return gacha;
}

Flow<GachaSpinSystem::Answer> GachaSpinSystem::LaunchSpin(std::string spinId) {
    const int error = IsUnsettled(spinId) ? 0 : FindError(spinId); // that one may be paid already
    if (error) co_return Answer{error, {}};
    const auto call = _callFactory->Create(CallSpinLaunch);
    call->Set("spin", spinId);
    if (!co_await _callFactory->Ask(call)) co_return Answer{ErrorCodes::ResultCallError, {}};
    co_return Answer{0, call->prizes};
}

// The opening

Flow<> CardPacksOpenerService::OpenCardsPack(std::string packId) {
    auto turn = _next.Begin();
    const bool mustWait = _work.IsUnderWay();
    co_await engine::Until([this] { return !_work.IsUnderWay(); });
    turn.reset();
    if (mustWait && _late == packId) co_return; // it came meanwhile, and isn't paid twice
    const auto work = _work.Begin();
    _late.clear();
    const auto watched = _watched.Begin();
    // A second key is of no use. But after a lost answer, the key in the record may come from this very pack.
    const bool hasKey = HasMasterKey() && !_gachaSpinSystem->IsUnsettled(packId);
    engine::log::Info("#Cards# Launching spin {}", packId);
    co_await _loadingPopupController->ShowMenu(Text("UI_CONNECTING_HEADER"), Text("UI_CONNECTING_MESSAGE"));
    GachaSpinSystem::Answer answer = co_await _gachaSpinSystem->LaunchSpin(packId);
    _cardsSystem->Refresh();
    co_await _loadingPopupController->HideMenu();
    _gemsService->AddGems(0); // what is left
    if (answer.errorCode) {
        engine::log::Warning("Cards pack opening failed with error {}", answer.errorCode);
        co_await TellWhyNot(packId);
        co_return;
    }
    if (hasKey && std::erase_if(answer.prizes, [](const GachaPrizesModel& prize) {
            return prize.json == CardsSystem::EVENT_MASTER_KEY_ID;
        }))
        engine::log::Warning("(CardPackOpenerService) Excluding card with ID: {}", CardsSystem::EVENT_MASTER_KEY_ID);
    co_await ShowCards(packId, answer.prizes);
}

Flow<> CardPacksOpenerService::ShowCards(std::string pack, std::vector<GachaPrizesModel> prizes) {
    const auto watched = _watched.Begin();
    CardPackOpeningResult result{_gachaSpinSystem->FindId(pack), {}};
    for (const GachaPrizesModel& prize : prizes) {
        const CardController* card = _cardsSystem->Find(prize.json);
        if (card) result.AddFragments(*card, prize.value);
        if (card && card->Id() == CardsSystem::EVENT_MASTER_KEY_ID) TellAnalyticsOfMasterKey();
    }
    co_await _packOpeningMenuController->ShowMenu(std::move(result));
    _saveService->SaveSoon(); // else a kill shows the same cards again
}

Flow<> CardPacksOpenerService::TellWhyNot(const std::string& packId) {
    const std::string what = _gachaSpinSystem->IsUnsettled(packId) ? "UI_PURCHASE_PENDING" : "UI_PURCHASE_ERROR";
    return _simplePopupController->ShowModalMenu(Text(what + "_TITLE"), Text(what + "_DESCRIPTION"));
}

Flow<> CardPacksOpenerService::DeliverUnsettled() {
    constexpr double interval = 10; // seconds between two tries
    while (true) {
        co_await engine::Seconds(interval);
        const std::vector<std::string> packs = _gachaSpinSystem->Unsettled();
        if (!packs.empty() && !_work.IsUnderWay() && _uiSystem->IsPlayerFree()) Deliver(packs.front()).Detach();
    }
}

Flow<> CardPacksOpenerService::Deliver(std::string packId) {
    const auto work = _work.Begin();
    const GachaSpinSystem::Answer answer = co_await _gachaSpinSystem->LaunchSpin(packId);
    _late = answer.errorCode ? "" : packId;
    if (answer.errorCode && _gachaSpinSystem->IsUnsettled(packId)) co_return;
    co_await engine::Until([this] { return _uiSystem->IsPlayerIdle() || _next.IsUnderWay(); });
    _gemsService->AddGems(0);
    if (answer.errorCode) { // the player has read that it would come
        co_await TellWhyNot(packId);
        co_return;
    }
    _cardsSystem->Refresh();
    co_await ShowCards(packId, answer.prizes);
}

// The master key

bool CardPacksOpenerService::HasMasterKey() const {
    return _rotatingEvents->HasEventMasterKey();
}

void CardPacksOpenerService::TellAnalyticsOfMasterKey() {
    const RotatingEventController* event = _rotatingEvents->CurrentEvent();
    if (event)
        SendOnce(*_analyticsProvider, "Obtained_" + event->UniqueId(),
                 DesignEvent("Obtained", {}, {"RotatingEvent", "Progress", "GoldItem"}));
}

} // namespace game
