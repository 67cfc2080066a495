#include "programs/drive/regular.h"

#include <fmt/format.h>

#include <cmath>
#include <cstdio>

#include "engine/base/clock.h"
#include "game/adverts/video_button.h"
#include "game/cards/cards_system.h"
#include "game/city/city_system.h"
#include "game/events/rotating_event.h"
#include "game/events/rotating_events.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/money/gems.h"
#include "game/money/money_service.h"
#include "game/offers/offers.h"
#include "game/shop/card_pack_offers.h"

namespace {

constexpr double day = 86400;

} // namespace

const Regular::Routine* Regular::Find(std::string_view name) {
    static constexpr Routine routines[] = {{"casual", 3, 5, 0.33},
                                           {"daily", 1, 10, 0.33},
                                           {"evening", 1, 60, 1},
                                           {"eager", 3, 20, 1},
                                           {"thrifty", 3, 5, 0}};
    const auto* found =
        std::ranges::find(routines, name, [](const Routine& each) { return std::string_view(each.name); });
    return found == std::end(routines) ? nullptr : found;
}

double Regular::Day() const {
    return (Now() - _begin) / day;
}

void Regular::Visit(engine::Container& game) {
    constexpr double round = 720; // seconds, after which they look into the other cities again
    Begin(game, Habit::Cheapest);
    _isInMood = std::uniform_real_distribution<>()(_moods) < _routine.videos;
    _hasSeenPacks = false;
    _offers.clear();
    _gems = The<game::GemsService>().Gems();
    _gemsWon = _gemsSpent = _videos = _won = 0;
    const int questionedBefore = _questioned;
    const double begin = Day();
    const auto& cities = The<game::CitySystem>();
    const double end = Now() + _routine.minutes * 60;
    while (Now() < end) {
        const double stop = std::min(end, Now() + round);
        if (IsBossAtLarge()) PlayIn(*cities.FindCity(game::EVENT_CITY_LEVEL), Now() + (stop - Now()) / 2);
        for (const auto& city : cities.Cities()) {
            if (Now() >= stop || city->IsEventCity() || city->IsCompleted()) continue;
            if (!city->IsVisited() && !The<game::ProgressService>().CanBeUnlocked(city->Level())) break;
            PlayIn(*city, stop);
        }
        while (Now() < stop) PlayUntil(stop, round); // there is nothing more to do
        _isInMood = false;
    }
    std::printf("day %4.1f  bought %3d  new things %2d  won %2d  confessions %d  gems +%3d -%3d  cities%s\n", begin,
                _purchases.count, _news.count, _won, _questioned - questionedBefore, _gemsWon, _gemsSpent,
                Cities().c_str());
    SumUp();
}

void Regular::SumUp() {
    ++_week.visits;
    _week.bought += _purchases.count;
    _week.longestPause = std::max({_week.longestPause, _purchases.longest, Now() - _purchases.last});
    _week.fewestBought = std::min(_week.fewestBought, _purchases.count);
    _week.news += _news.count;
    _week.won += _won;
    _lull = _news.count + _won > 0 ? 0 : _lull + 1;
    _week.longestLull = std::max(_week.longestLull, _lull);
    if (_news.count > 0) _week.daysWithNews.insert(static_cast<int>(Day()));
    _week.withOffers += !_offers.empty();
    _week.gemsWon += _gemsWon;
    _week.gemsSpent += _gemsSpent;
    _week.videos += _videos;
}

void Regular::PlayIn(game::CityController& city, double end) {
    constexpr double patience = 90; // seconds with nothing to buy
    _wantedCity = city;
    PlayUntil(end, patience);
}

bool Regular::IsBossAtLarge() const {
    const auto& events = The<game::IRotatingEventsService>();
    if (!events.IsEventActive()) return false;
    const auto& goals = events.CurrentEvent()->Goals;
    return !goals.IsCriminalArrested(goals.GetBossIndex());
}

game::CityController* Regular::WantedCity() const {
    return _wantedCity.Get();
}

// What they have in mind

bool Regular::FollowWhim() {
    return WatchVideo() || (!IsMenuOpen() && (OpenPack() || LookAtOffer()));
}

/// Where a menu offers something for one.
bool Regular::WatchVideo() {
    if (!_isInMood || !IsMenuOpen()) return false;
    if (!Tap("MultiplyX2Button") && !Tap("WatchVideoButton")) return false;
    do Wait(glance);
    while (The<game::IVideoService>().IsWatching());
    ++_videos;
    return true;
}

/// Each kind once a visit.
bool Regular::LookAtOffer() {
    if (!_isInMood) return false;
    for (const char* offer : {"VipWidget", "TipWidget"}) {
        if (_offers.contains(offer) || !Tap(offer)) continue;
        _offers.insert(offer);
        Wait(reading);
        return true;
    }
    return false;
}

/// The best that they can pay: two a week, with two days or more between them.
bool Regular::OpenPack() {
    constexpr int packsOfWeek = 2;
    if (std::exchange(_hasSeenPacks, true)) return false;
    const auto youngerThan = [this](double days) {
        return std::ranges::count_if(_packs, [&](double bought) { return Day() - bought < days; });
    };
    if (youngerThan(7) >= packsOfWeek || youngerThan(2) > 0) return false;
    const game::GachaSpinStaticModel* best = nullptr;
    for (const auto& [id, spin] : The<game::QuillanGameStaticModel>().spins)
        if (spin.store_location != "EVENT" && spin.amount <= _gems && (!best || spin.amount > best->amount))
            best = &spin;
    if (!best) return false;
    Tell("opens " + best->id);
    _packs.push_back(Day());
    Open<game::ShopGachaDetailMenuController>([this](auto&) { Tap("BuyButton"); }, std::cref(*best));
    return true;
}

// What they see

void Regular::Look() {
    Player::Look();
    const int gems = The<game::GemsService>().Gems(), more = gems - std::exchange(_gems, gems);
    (more > 0 ? _gemsWon : _gemsSpent) += std::abs(more);
    if (The<game::VipService>().IsAvailable()) _offers.insert("a visitor");
    if (The<game::TipService>().IsAvailable()) _offers.insert("an informant");
    const auto* event = The<game::IRotatingEventsService>().CurrentEvent();
    if (event && event->Goals.IsCriminalArrested(event->Goals.GetBossIndex()) &&
        _bosses.insert(event->UniqueId()).second)
        _week.bosses += fmt::format(" {:.0f}", std::ceil(-event->TimeToStart() / day));
}

std::string Regular::Cities() const {
    std::string cities;
    for (const auto& city : The<game::CitySystem>().Cities())
        if (city->IsVisited() && !city->IsEventCity()) cities += fmt::format(" {:.2f}", city->progress.Progress());
    return cities;
}

void Regular::TellWeek() {
    int cards = 0;
    for (const auto& [id, card] : The<game::CardsSystem>().Cards())
        cards += card->IsUnlocked() || card->Fragments() > 0;
    const auto& money = The<game::MoneyService>();
    const std::string row = fmt::format(
        "week {}  visits {:2}  bought {:4}, at least {:3}, longest pause {:3.0f} s  new things {:3}, days without {}  "
        "won {:2}  longest lull {:2}  gems +{:3} -{:3}  visits with offers {:2}  bosses caught on day{}  cities{}  "
        "cards {}  videos {}  money {:.0f} {:+.0f} an hour in city {}",
        static_cast<int>(Day() / 7) + 1, _week.visits, _week.bought, _week.fewestBought, _week.longestPause, _week.news,
        7 - _week.daysWithNews.size(), _week.won, _week.longestLull, _week.gemsWon, _week.gemsSpent, _week.withOffers,
        _week.bosses, Cities(), cards, _week.videos, money.Money(), money.Balance(),
        The<game::CitySystem>().CurrentCity()->Level());
    std::printf("%s\n", row.c_str());
    std::fflush(stdout);
    _week = {};
}
