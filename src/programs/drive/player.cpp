#include "programs/drive/player.h"

#include <fmt/ranges.h>

#include <algorithm>
#include <cstdio>

#include "engine/base/clock.h"
#include "engine/input/input.h"
#include "engine/record/enum_names.h"
#include "engine/reports.h"
#include "framework/ui/camera/camera_service.h"
#include "game/cards/cards_system.h"
#include "game/city/cities_menu.h"
#include "game/city/city_system.h"
#include "game/city/map_menu.h"
#include "game/city/travel.h"
#include "game/events/event_entry.h"
#include "game/events/rotating_events_rewards.h"
#include "game/events/rotating_events_service.h"
#include "game/hud/quillan_ui_system.h"
#include "game/money/money_service.h"
#include "game/people/criminal.h"
#include "game/station/menus/management_menu.h"
#include "game/station/menus/zone_menu.h"
#include "game/station/zone_cells.h"
#include "game/station/zone_kinds.h"
#include "game/station/zones_system.h"
#include "game/wanted/special_criminal_menu.h"
#include "game/wanted/special_criminals.h"

namespace {

using game::SpecialCriminalController;
using WantedMenu = game::SpecialCriminalMenuController;
using game::ZoneQuillanController;

} // namespace

std::string Ask(const char* report, const char* member) {
    engine::Json all = engine::Reports::The().Ask(report);
    const auto* text = all[member].As<std::string>();
    return text ? *text : "";
}

std::string AnswerButton(std::string_view kind) {
    engine::Json confession = engine::Reports::The().Ask("confession");
    const auto* answers = confession["answers"].As<engine::Json::Array>();
    if (!answers) return "";
    const auto place = std::ranges::find(*answers, engine::Json(kind)) - answers->begin();
    return place < std::ssize(*answers) ? fmt::format("Answer_{}", place + 1) : "";
}

double Player::Now() {
    return engine::Clock::The().RealNow();
}

bool Player::Tap(std::string_view name) {
    const bool isTapped = _hands.tap(name);
    _hasAsked |= isTapped;
    return isTapped;
}

bool Player::IsMenuOpen() const {
    return The<game::QuillanUISystem>().IsAnyMenuVisible();
}

void Player::Wait(double seconds) {
    _hands.wait(seconds);
    std::set<std::string> open;
    engine::Json menus = engine::Reports::The().Ask("menus");
    if (const auto* names = menus["open"].As<engine::Json::Array>())
        for (const engine::Json& name : *names) open.insert(*name.As<std::string>());
    const std::string all = open.size() > 1 ? fmt::format(", among {}", fmt::join(open, " ")) : "";
    for (const std::string& name : open)
        if (!_hasAsked && !_openMenus.contains(name)) Tell(fmt::format("{} opens by itself{}", name, all));
    _openMenus = std::move(open);
    _hasAsked = false;
}

void Player::Begin(engine::Container& game, Habit habit) {
    _game = game;
    _habit = habit;
    _purchases = _news = {.last = Now(), .longest = 0};
    _secondsWithoutIncome = 0;
}

void Player::Play(engine::Container& game, Habit habit, double minutes) {
    constexpr double patience = 900; // seconds
    Begin(game, habit);
    if (!PlayUntil(Now() + minutes * 60, patience))
        throw std::runtime_error("there is nothing that the player can buy");
    TellAll();
}

bool Player::PlayUntil(double end, double patience) {
    constexpr bool (Player::* deeds[])() = {
        &Player::FollowLesson, &Player::AnswerPrisoner, &Player::FollowWhim, &Player::CloseMenu, &Player::VisitRoom,
        &Player::CatchWanted,  &Player::WinEvent,       &Player::Travel,     &Player::Hire,      &Player::Buy};
    double busy = Now();
    while (Now() < end) {
        if (The<game::TravelService>().IsTraveling()) {
            Wait(glance);
            busy = Now();
            continue;
        }
        const double before = Now();
        const int bought = _purchases.count;
        Look();
        if (_purchases.count > bought) busy = Now();
        if (std::ranges::none_of(deeds, [this](auto deed) { return (this->*deed)(); })) Wait(glance);
        if (The<game::MoneyService>().Balance() <= 0) _secondsWithoutIncome += Now() - before;
        if (Now() - busy > patience) return false;
    }
    return true;
}

// What they do

bool Player::FollowLesson() {
    if (Ask("tutorial", "chapter").empty()) return false;
    Wait(glance);
    if (const std::string wanted = Ask("tutorial", "tap"); !wanted.empty()) Tap(wanted);
    return true;
}

/// They choose the good answer, except with every fifth prisoner, who gets the bad one and says nothing.
bool Player::AnswerPrisoner() {
    if (Ask("menus", "top") != "InterrogatoryMiniGameMenu") return false;
    Wait(reading);
    if (!Tap("ContinueButton")) Tap(AnswerButton(_questioned % 5 == 0 ? "Bad" : "Good"));
    return true;
}

/// Whatever has opened by itself.
bool Player::CloseMenu() {
    if (The<WantedMenu>().IsArresting()) {
        if (!Tap("ClaimButton")) Wait(glance);
        return true;
    }
    if (!IsMenuOpen()) return false;
    Wait(reading);
    if (FollowWhim()) return true; // they have read what it offers
    if (IsMenuOpen()) engine::Input::The().Press(engine::Key::Escape);
    Wait(glance);
    return true;
}

/// Where somebody wants to confess, or money lies.
bool Player::VisitRoom() {
    const auto* room = The<game::ZonesSystem>().FindFirst<game::ZoneInterrogationRoomController>(
        [](const auto& each) { return each.HasConfession() || each.AccumulatedMoney() > 0; });
    if (!room || !room->View()) return false;
    The<game::ICameraService>().CenterOn(room->View()->ZoomPoint(), glance, 0);
    Wait(2 * glance);
    _questioned += room->HasConfession();
    Tap(room->model.id);
    Wait(reading);
    return true;
}

/// As far as their quests are done.
bool Player::CatchWanted() {
    for (SpecialCriminalController* criminal : The<game::SpecialCriminalSystem>().All()) {
        if (!criminal->IsRevealed() || criminal->IsArrested()) continue;
        const auto& chain = criminal->progress;
        for (int quest = 0; quest < chain.QuestsCount(); ++quest) {
            if (!chain.IsQuestCompleted(quest) || chain.IsQuestClaimed(quest)) continue;
            Open<WantedMenu>([&](auto& menu) { menu.OnClaimQuestClicked(*criminal, quest); });
            ++_won;
            return true;
        }
        if (!chain.CanBeArrested() || !criminal->FindCellToArrest()) continue;
        Open<WantedMenu>([&](auto& menu) { menu.OnArrestCriminalButtonClicked(*criminal); });
        ++_won;
        return true;
    }
    return false;
}

/// Every prize of the live event, as soon as it is won; for the criminals there has to be a cell.
bool Player::WinEvent() {
    const auto& events = The<game::RotatingEventsService>();
    auto& rewards = The<game::RotatingEventsRewardsService>();
    if (!events.IsEventActive() || !The<game::CitySystem>().IsInEventCity()) return false;
    const auto& goals = events.CurrentEvent()->Goals;
    for (int criminal = 0; criminal < goals.CriminalsCount() && !rewards.IsBusy(); ++criminal) {
        for (int goal = 0; goal < goals.GetCriminalGoalsCount(criminal); ++goal) {
            if (!goals.IsGoalClaimable(criminal, goal)) continue;
            const std::string id = goals.GetCriminalStaticId(criminal);
            const bool isArrest = goal == goals.GetArrestGoalIndex(criminal);
            if (isArrest && !The<game::SpecialCriminalSystem>().Find(id)->FindCellToArrest()) continue;
            Tell(fmt::format("wins prize {} of {}", goal + 1, id));
            isArrest ? rewards.ArrestCriminal(criminal).Detach() : goals.ClaimGoal(criminal, goal).Detach();
            _hasAsked = true;
            ++_won;
            Wait(reading);
            return true;
        }
    }
    return false;
}

/// To a new one, as soon as there is one. The live event's is left when it is over.
game::CityController* Player::WantedCity() const {
    const auto& cities = The<game::CitySystem>();
    game::CityController* city = cities.CurrentCity();
    game::CityController* next = city->IsEventCity() ? nullptr : cities.FindCity(city->Level() + 1);
    const bool canGo = next && !next->IsVisited() && The<game::ProgressService>().CanBeUnlocked(next->Level());
    return canGo ? next : city;
}

/// Whoever has built all of a city completes it.
bool Player::Travel() {
    game::CityController& city = *The<game::CitySystem>().CurrentCity();
    game::CityController& wanted = *WantedCity();
    const bool canComplete = !city.IsEventCity() && !city.IsCompleted() && city.progress.CanBeCompleted();
    if (!canComplete && &wanted == &city) return false;
    if (wanted.IsEventCity() && !canComplete) {
        Open<game::GoToEventMenuController>([](auto& menu) { menu.OnTravelToEventClicked(); });
        return true;
    }
    Open<game::CitiesMenuController>([&](auto& menu) {
        if (canComplete) {
            menu.OnCompleteButtonClicked(city);
            _hasAsked = true;
            Wait(reading);
            Tap("YesButton");
            return;
        }
        if (!wanted.IsUnlocked()) {
            menu.OnUnlockCityClicked(wanted);
            Wait(reading);
        }
        menu.OnTravelToCityClicked(wanted);
    });
    return true;
}

/// Everybody for whom there is a place.
bool Player::Hire() {
    ZoneQuillanController* department = The<game::ZonesSystem>().FindFirst([](const auto& zone) {
        return !zone.hierarchy.ParentZone() && zone.HasWorkerType() && zone.workers.CanHireWorkers();
    });
    if (!department) return false;
    Open<game::ZoneMenuController>(
        [&](auto& menu) {
            for (; department->workers.CanHireWorkers(); Wait(glance)) menu.OnZoneHireWorkerButtonClicked(*department);
        },
        *department);
    return true;
}

bool Player::Buy() {
    const std::vector<Offer> offers = Offers();
    if (offers.empty()) return false;
    const auto [cheapest, dearest] = std::ranges::minmax_element(offers, {}, &Offer::price);
    (_habit == Habit::Cheapest ? cheapest : dearest)->buy();
    return true;
}

/// All that the money, the energy and the tech are enough for.
std::vector<Player::Offer> Player::Offers() {
    std::vector<Offer> offers;
    OfferZones(offers);
    OfferDistricts(offers);
    OfferCriminals(offers);
    return offers;
}

void Player::OfferZones(std::vector<Offer>& offers) {
    const auto isOffered = [](const ZoneQuillanController& zone) {
        return zone.IsParentBuilt() && !zone.build.IsBuilding() && zone.HaveEnoughtToUpgrade();
    };
    for (ZoneQuillanController* zone : The<game::ZonesSystem>().FindAll(isOffered)) {
        const auto buyElement = [=, this] {
            Open<game::ZoneMenuController>(
                [&](auto& menu) {
                    if (isOffered(*zone)) menu.OnZoneElementUpgradeButtonClicked(*zone); // salaries were paid meanwhile
                },
                *zone->hierarchy.ParentZone());
        };
        const auto buyDepartment = [=, this] {
            Open<game::ManagementMenuController>([&](auto& menu) {
                if (isOffered(*zone)) menu.OnBuildButtonClicked(*zone);
            });
        };
        const double price = zone->money.CalculateBuildCost(zone->model.level + 1);
        if (zone->hierarchy.ParentZone())
            offers.push_back({price, buyElement});
        else
            offers.push_back({price, buyDepartment});
    }
}

void Player::OfferDistricts(std::vector<Offer>& offers) {
    for (const auto& owned : The<game::CitySystem>().CurrentCity()->districts.Districts()) {
        game::CityDistrictController* district = owned.get();
        const double price = district->GetLevelUpCost(district->model.level + 1);
        if (district->model.IsAtMaxLevel() || price > The<game::MoneyService>().Money()) continue;
        const auto buy = [=, this] {
            Open<game::MapMenuController>([&](auto& menu) { menu.OnCityDistrictExpandButtonClicked(*district); });
        };
        offers.push_back({price, buy});
    }
}

void Player::OfferCriminals(std::vector<Offer>& offers) {
    for (SpecialCriminalController* criminal : The<game::SpecialCriminalSystem>().All()) {
        const double price = criminal->StaticModel().revealMoneyCost;
        if (!criminal->IsDetected() || criminal->IsRevealed() || price <= 0) continue;
        if (price > The<game::MoneyService>().Money()) continue;
        const auto buy = [=, this] {
            Open<WantedMenu>([&](auto& menu) { menu.OnRevealCriminalButtonClicked(*criminal); });
        };
        offers.push_back({price, buy});
    }
}

// What they see

void Player::Look() {
    const game::CityController& city = *The<game::CitySystem>().CurrentCity();
    const auto* event = The<game::IRotatingEventsService>().CurrentEvent();
    const std::string place = city.IsEventCity() && event ? event->UniqueId() + " " : ""; // new each time
    for (const auto& [id, zone] : The<game::ZonesSystem>().All())
        See(place + id, place + zone->model.quillanStaticModel.id, zone->model.level + zone->build.IsBuilding());
    SeeNew(fmt::format("city {}", city.Level()));
    for (const auto& district : city.districts.Districts())
        See(place + district->model.id, place + district->model.id, district->model.level);
    for (const SpecialCriminalController* criminal : The<game::SpecialCriminalSystem>().All()) {
        if (place.empty()) See(criminal->Id(), criminal->Id() + " revealed", criminal->IsRevealed());
        if (place.empty() && criminal->IsDetected()) SeeNew(criminal->Id() + " detected");
        if (criminal->IsArrested()) SeeNew(place + criminal->Id() + " arrested");
    }
    for (const auto* cell : The<game::ZonesSystem>().FindAll<game::ZoneCellController>())
        for (const game::CriminalController* criminal : cell->CriminalsInside())
            if (criminal->criminalType != game::CriminalCaseType::Unknown) // those of the list have no case
                SeeNew(fmt::format("{}a prisoner, {}", place, engine::EnumName(criminal->criminalType)));
    for (const auto& [id, card] : The<game::CardsSystem>().Cards())
        if (card->IsUnlocked() || card->Fragments() > 0) SeeNew("card " + id);
}

void Player::See(const std::string& id, const std::string& kind, int level) {
    const auto [known, isFirstLook] = _levels.try_emplace(id, level);
    if (isFirstLook && level > 0) _known.insert(kind);
    if (level <= known->second) return;
    known->second = level;
    _purchases.Add(Now());
    Tell(fmt::format("buys {} {}", id, level));
    SeeNew(kind);
}

void Player::SeeNew(const std::string& what) {
    if (!_known.insert(what).second) return;
    _news.Add(Now());
    Tell("NEW: " + what);
}

void Player::Pace::Add(double now) {
    ++count;
    longest = std::max(longest, now - last);
    last = now;
}

void Player::Tell(const std::string& what) const {
    const auto& money = The<game::MoneyService>();
    std::printf("%6.1f min, %6.0f %+5.0f an hour: %s\n", Now() / 60, money.Money(), money.Balance(), what.c_str());
}

void Player::TellAll() {
    const auto tell = [](const char* what, Pace pace) {
        pace.Add(Now());
        std::printf("%d %s, longest pause %.0f s. ", pace.count - 1, what, pace.longest);
    };
    tell("purchases", _purchases);
    tell("new things", _news);
    std::printf("%.0f s without income.\n", _secondsWithoutIncome);
}
