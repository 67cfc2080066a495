#include <gtest/gtest.h>

#include <map>
#include <optional>
#include <set>

#include "engine/base/clock.h"
#include "engine/base/random.h"
#include "engine/machine/machine.h"
#include "framework/server/accounts/user_model.h"
#include "game/adverts/video_button.h"
#include "game/away/away_simulator.h"
#include "game/away/welcome_back_menu.h"
#include "game/cards/card_packs.h"
#include "game/cards/cards_system.h"
#include "game/cases/criminal_case.h"
#include "game/cases/criminal_cases_system.h"
#include "game/city/city_system.h"
#include "game/city/travel.h"
#include "game/events/rotating_event.h"
#include "game/events/rotating_events.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/hud/ui_fx_service.h"
#include "game/interrogation/confession_service.h"
#include "game/lessons/tutorial_progress.h"
#include "game/money/hourly_balance.h"
#include "game/money/income_bonus.h"
#include "game/money/money_service.h"
#include "game/offers/offers.h"
#include "game/people/criminal.h"
#include "game/people/people_system.h"
#include "game/people/workers/worker.h"
#include "game/quests/gameplay_statistics.h"
#include "game/shop/shop_service.h"
#include "game/special_workers/special_workers_system.h"
#include "game/squads/people_groups_system.h"
#include "game/station/zone_cells.h"
#include "game/station/zones_system.h"
#include "kit/editor/cheats.h"
#include "standin/ledger.h"
#include "standin/server_service.h"
#include "standin/store.h"
#include "support/planned_event.h"
#include "support/played_game.h"

/// Whatever the player can buy, win or watch a video for is asked here what it changes, at home and at the live event.
namespace game {
namespace {

/// A city in which everything is built, so that there is something for everything to help with.
class City {
public:
    explicit City(int level) {
        Get<TravelService>().TravelToCity(level).Detach();
        PlayedGame::Advance(1);
        _game.WaitUntilPlayed();
        kit::BuildEverything(*Get<CitySystem>().CurrentCity());
        PlayedGame::Advance(10);
    }
    template <class T>
    T& Get() const {
        return _game.Get<T>();
    }
    std::vector<ZoneCellController*> Cells() const { return Get<ZonesSystem>().FindAll<ZoneCellController>(); }
    void EmptyCells() const {
        for (const ZoneCellController* cell : Cells())
            for (CriminalController* prisoner : cell->CriminalsInside()) prisoner->sentence.FinishSentence();
    }
    /// Over all zones that pass.
    template <class Filter, class Value>
    double Sum(Filter&& filter, Value&& value) const {
        double sum = 0;
        for (ZoneQuillanController* zone : Get<CitySystem>().CurrentCity()->zones.Zones())
            if (filter(*zone)) sum += value(*zone);
        return sum;
    }

    /// Pays for a product or a pack.
    void Acquire(const std::string& id) const {
        if (Get<QuillanGameStaticModel>().spins.Has(id)) {
            Acquire("GEMS_05");
            Get<GachaSpinSystem>().LaunchSpin(id).Detach();
            PlayedGame::Advance(2);
            return Get<CardsSystem>().Refresh();
        }
        if (const InAppStaticModel* product = Get<QuillanGameStaticModel>().inApps.Find(id)) {
            Get<ShopService>().Purchase(product->sku);
            return PlayedGame::Advance(4);
        }
    }
    /// All fragments up to a level of it.
    void Collect(const CardController& which, int level) const {
        CardDynamicModel& card = Get<QuillanGameDynamicModel>().cards[which.Id()];
        card.level = level;
        if (which.Id() == CardsSystem::EVENT_MASTER_KEY_ID)
            card.eventId = Get<IRotatingEventsService>().CurrentEvent()->UniqueId();
        Get<CardsSystem>().Refresh();
    }
    /// As if nothing had ever been bought or found.
    void Forget() const {
        Get<standin::ServerService>().Server().receipts = standin::Receipts(_store.emplace(""));
        for (auto& [id, card] : Get<QuillanGameDynamicModel>().cards) card = {};
        auto& staff = Get<SpecialWorkersSystem>();
        staff.OnCityLeft();
        staff.Dispose();
        staff.Initialize();
        Get<CardsSystem>().Refresh();
        Get<IncomeBonusService>().LoadRemainingTime(0);
    }

private:
    mutable std::optional<standin::Ledger> _store;
    PlayedGame _game;
};

// What can get better. More is better

double Income(const City& city) {
    return city.Get<MoneyMultiplierService>().CalculateMultiplier();
}
double TimeAway(const City& city) {
    return city.Get<AwayService>().CalculateTimeAwayLimit();
}
double Silence(const City& city) {
    return city.Get<IVideoService>().HasNoAds();
}
double Gems(const City& city) {
    return city.Get<UserModel>().resources.Find("gems")->Get();
}
double Fragments(const City& city) {
    double fragments = 0;
    for (const auto& [id, card] : city.Get<CardsSystem>().Cards()) fragments += card->Level() + card->Fragments();
    return fragments;
}
template <ZoneCategory Category>
double Bargains(const City& city) {
    return -city.Sum([](const auto& zone) { return zone.Category() == Category; },
                     [](const auto& zone) { return zone.money.CalculateBuildCost(1); });
}
double Thrift(const City& city) {
    return -city.Sum([](const auto& zone) { return zone.ZoneType() == "EnergyGenerator"; },
                     [](const auto& zone) { return zone.money.CalculateMoneySpend(zone.model.level); });
}
double LowSalaries(const City& city) {
    return -city.Sum([](const auto& zone) { return zone.HasWorkerType(); },
                     [](const auto& zone) { return zone.money.CalculateMoneySpend(zone.model.level); });
}
double SpeedOfWindows(const City& city) {
    return city.Sum([](const auto& zone) { return zone.ZoneType() == "ServiceWindow"; },
                    [](auto& zone) {
                        zone.jobs.RefreshSpeedFactor();
                        return zone.jobs.SpeedFactor();
                    });
}
double CheapDistricts(const City& city) {
    return -city.Get<CitySystem>().CurrentCity()->districts.Districts()[1]->GetLevelUpCost(1);
}
double Places(const City& city) {
    double places = 0;
    for (const ZoneCellController* cell : city.Cells()) places += cell->Capacity();
    return places;
}
/// Of somebody who has one cell to themselves.
double Knitting(const City& city) {
    ZoneCellController& cell = *city.Cells().front();
    if (cell.CriminalsInside().empty()) {
        CriminalController* prisoner =
            city.Get<CitySystem>().CurrentCity()->people.CreateCriminal(CriminalCaseType::Traffic);
        prisoner->SpawnInWorld();
        prisoner->sentence.AssignCell(cell);
    }
    return cell.CalculateMoneyGenerated() / static_cast<double>(cell.CriminalsInside().size());
}
double CatchOfRaidFor(int culprits, const City& city) {
    for (auto& [id, crime] : city.Get<QuillanGameStaticModel>().criminalCases)
        crime.minCriminals = crime.maxCriminals = culprits;
    const CriminalCaseController& file = *city.Get<CriminalCasesSystem>().Create(CriminalCaseType::Traffic);
    WorkerController* somebody =
        city.Get<PeopleSystem>().FindFirst<WorkerController>([](const auto& worker) { return !worker.IsWorking(); });
    PeopleGroupController& squad = city.Get<PeopleGroupsSystem>().Create(GroupType::Arrest);
    somebody->Fsm()->SetFile(engine::MachineFile::Read(
        "test", fmt::format("int GroupId\nStart: PeopleGroupCreateArrestedCriminals({}) | end\n", file.model.id)));
    somebody->Group.AddToGroup(squad);
    PlayedGame::Advance(0.2);
    const auto caught = static_cast<double>(squad.People().size()) - 1;
    city.Get<PeopleGroupsSystem>().Remove(squad.id);
    return caught;
}
/// The catch of three raids, one for each number of culprits that a case in the first city may have.
double Catch(const City& city) {
    return CatchOfRaidFor(1, city) + CatchOfRaidFor(2, city) + CatchOfRaidFor(3, city);
}
double Money(const City& city) {
    return city.Get<MoneyService>().Money();
}
double Prisoners(const City& city) {
    double prisoners = 0;
    for (const ZoneCellController* cell : city.Cells())
        prisoners += static_cast<double>(cell->CriminalsInside().size());
    return prisoners;
}
/// Somebody new, who always has the same luck.
void Await(OfferService& offer, uint64_t luck = 1) {
    engine::Random::The().Seed(luck);
    offer.Dismiss();
    while (!offer.IsAvailable()) offer.Tick(1000);
    offer.DescribeReward();
}
void MeetVisitor(const City& city) {
    Await(city.Get<VipService>());
    city.Get<VipService>().Claim();
    city.Get<UIFxService>().PayPending();
}
void HearInformant(const City& city) {
    city.EmptyCells();
    Await(city.Get<TipService>());
    city.Get<TipService>().Claim();
}
double Visitor(const City& city) {
    const double before = Money(city);
    MeetVisitor(city);
    return Money(city) - before;
}
/// Of several, as nobody knows more culprits than there is room for.
double TipOff(const City& city) {
    city.EmptyCells();
    double culprits = 0;
    for (uint64_t luck = 1; luck < 9; ++luck) {
        Await(city.Get<TipService>(), luck);
        const std::string promise = city.Get<TipService>().DescribeReward(); // "Culprits: 12"
        culprits += std::stod(promise.substr(promise.rfind(' ')));
    }
    return culprits;
}
double MoneyWhileAway(const City& city) {
    return city.Get<AwaySimulatorService>().SimulateGame(15).MoneyGenerated;
}
/// Of several absences, none of which fills the cells.
double ArrestsWhileAway(const City& city) {
    double caught = 0;
    for (int hours = 1; hours < 13; ++hours) {
        city.EmptyCells();
        for (const auto& [crime, count] : city.Get<AwaySimulatorService>().SimulateGame(15 * hours).CriminalsCaptured)
            caught += count;
    }
    return caught;
}
/// Of those whom cards bring. Null: nobody is there.
WorkerController* Guest(const City& city, std::string_view id) {
    for (const SpecialWorkerModel& worker : city.Get<SpecialWorkersSystem>().SpecialWorkers())
        if (worker.staticModel.id == id) return worker.person.Get();
    return nullptr;
}
double SpeedOfInvestigator(const City& city) {
    const WorkerController* guest = Guest(city, "CARD_INVESTIGATOR_01");
    return guest ? guest->Speed.WorkSpeedFactor() : 0;
}
double SpeedOfOfficer(const City& city) {
    const WorkerController* guest = Guest(city, "CARD_ARREST_01");
    return guest ? guest->Speed.WorkSpeedFactor() : 0;
}
double Hands(const City& city) {
    const WorkerController* guest = Guest(city, "EVENT_INTERN_01");
    return guest ? guest->TransportPoints.TransportCapacity() : 0;
}
/// Files that are solved along with one.
double Companions(const City& city) {
    WorkerController* guest = Guest(city, "EVENT_INVESTIGATOR_01");
    if (!guest) return 0;
    auto& cabinet = *city.Get<ZonesSystem>().FindFirst(
        [](const auto& zone) { return zone.ZoneType() == "FileCabinet" && zone.criminalCases.Capacity() > 8; });
    int file = 0;
    const auto findPlace = [&cabinet] { return cabinet.criminalCases.FindSlotIndexToStoreCriminalCase(); };
    for (int place = findPlace(); place != SlotController::NO_SLOT_ID; place = findPlace()) {
        CriminalCaseController& next = *city.Get<CriminalCasesSystem>().Create(CriminalCaseType::Traffic);
        cabinet.criminalCases.StoreCriminalCase(next, place);
        file = next.model.id;
    }
    guest->Fsm()->SetFile(engine::MachineFile::Read(
        "test",
        fmt::format("int PeopleId, Extra\nStart: WorkerGrabAdditionalCriminalCases({} > Extra) | end\n", file)));
    guest->SetVariable("PeopleId", guest->model.id);
    PlayedGame::Advance(0.1);
    return *guest->Fsm()->Variable<int>("Extra");
}
double Confessions(const City& city) {
    return -city.Get<ConfessionService>().GetMaxDelayForConfession(CriminalCaseType::Traffic);
}

/// Higher if a confession takes less pressure.
double Talkativeness(const City& city) {
    auto& confessions = city.Get<ConfessionService>();
    const double pressure = confessions.GenerateConfession(CriminalCaseType::Traffic).PressureThreshold();
    confessions.RemoveConfession(CriminalCaseType::Traffic);
    return -pressure;
}
/// How many questionings a single one counts as.
double Interrogations(const City& city) {
    auto& statistics = city.Get<GameplayStatisticsService>();
    const int before = statistics.GetStatisticValue("INTERROGATIONS_ANY");
    statistics.OnInterrogationFinished(CriminalCaseType::Traffic);
    return statistics.GetStatisticValue("INTERROGATIONS_ANY") - before;
}

/// Of two hours away.
double Absence(const City& city) {
    const auto isToldOf = [&] {
        return engine::Scenes::The().IsLoaded("Quillan - Game") && city.Get<AwayService>().Result() &&
               city.Get<WelcomeBackMenu>().IsVisible();
    };
    if (!isToldOf()) {
        engine::AppEvents::The().paused.Raise(true);
        engine::Clock::The().Pass(7200);
        engine::AppEvents::The().paused.Raise(false);
    }
    for (int i = 0; i < 300 && !isToldOf(); ++i) PlayedGame::Advance(0.1);
    return city.Get<AwayService>().Result()->MoneyBalance();
}

// What is given for a video

void DoubleIncome(const City& city) {
    city.Get<IncomeBonusService>().AddTime(1800);
}
void DoubleAbsence(const City& city) {
    city.Get<WelcomeBackMenuController>().OnMultiplyX2ButtonClicked();
}

using enum ZoneCategory;
constexpr struct Row {
    const char* what;
    double (*measure)(const City&);
    bool helpsAtHome, helpsAtEvent;
    void (*get)(const City&) = nullptr; ///< null: it is bought or found
} table[] = {
    // Staff that makes things easier for money stays at home. The shop says so at the event.
    {"STARTER_PACK", Income, true, false},
    {"STARTER_PACK", TimeAway, true, false},
    {"STARTER_PACK", Gems, true, true},
    {"ADVANCED_PACK", Income, true, false},
    {"ADVANCED_PACK", TimeAway, true, false},
    {"ADVANCED_PACK", Gems, true, true},
    {"CORPORATE_PACK", TimeAway, true, false},
    {"CORPORATE_PACK", Gems, true, true},
    {"ALL_I_EVER_WANTED", Income, true, false},
    {"ALL_I_EVER_WANTED", TimeAway, true, false},
    {"ALL_I_EVER_WANTED", Silence, true, true},
    {"ALL_I_EVER_WANTED", Gems, true, true},
    {"MONEY_50", Income, true, false},
    {"MONEY_100", Income, true, false},
    {"OFFLINE_01", TimeAway, true, false},
    {"OFFLINE_03", TimeAway, true, false},
    {"OFFLINE_07", TimeAway, true, false},
    {"OFFLINE_12", TimeAway, true, false},
    {"NO_ADS", Silence, true, true},
    {"GEMS_01", Gems, true, true},
    {"GEMS_02", Gems, true, true},
    {"GEMS_03", Gems, true, true},
    {"GEMS_04", Gems, true, true},
    {"GEMS_05", Gems, true, true},

    {"BASIC_GACHA_SPIN", Fragments, true, true},
    {"ADVANCED_GACHA_SPIN", Fragments, true, true},
    {"EXPERT_GACHA_SPIN", Fragments, true, true},
    {"EVENT_GACHA_SPIN", Fragments, true, true},

    {"DOUGHNUT_BOX", MoneyWhileAway, true, true},
    {"MOON_BANK", MoneyWhileAway, true, true},
    {"NIGHT_OWL", ArrestsWhileAway, true, true},
    {"SECONDHAND_CHAIRS", Bargains<Logistic>, true, true},
    {"SCRAP_COPPER", Bargains<Resources>, true, false}, // the live event has no such rooms
    {"SAVING_BULB", Thrift, true, false},               // nor a boiler
    {"RED_STRING", Bargains<Investigation>, true, true},
    {"PATCHED_NET", Bargains<Arrest>, true, true},
    {"LUNCH_POT", LowSalaries, true, true},
    {"POLISHED_BELL", SpeedOfWindows, true, true},
    {"FOLDING_MAP", CheapDistricts, true, true},
    {"MAYORS_HANDSHAKE", CheapDistricts, true, true},
    {"KNITTING_CLUB", Knitting, true, true},
    {"GIANT_NET", Catch, true, true},
    {"RED_CARPET", Visitor, true, true},
    {"NEIGHBOURS_NOTES", TipOff, true, true},
    {"CARD_INVESTIGATOR_01", SpeedOfInvestigator, true, true},
    {"CARD_ARREST_01", SpeedOfOfficer, true, true},
    {"EVENT_INVESTIGATOR_01", Companions, true, true},
    {"EVENT_INTERN_01", Hands, true, true},
    {"EVENT_JAILER_01", Places, true, true},
    {"EVENT_INTERROGATOR_01", Confessions, true, true},
    {"EVENT_INTERROGATOR_01", Talkativeness, true, true},
    {"MASTER_KEY_EVENT", Income, false, true},
    {"MASTER_KEY_EVENT", TimeAway, false, true},
    {"MASTER_KEY_EVENT", Interrogations, false, true},

    {"a video for double income", Income, true, false, DoubleIncome}, // it isn't offered there
    {"a video for a visitor", Money, true, true, MeetVisitor},
    {"a video for an informant", Prisoners, true, true, HearInformant},
    {"a video at the end of an absence", Absence, true, true, DoubleAbsence}, // last, as it is still open then
};

class WhatHelps : public testing::TestWithParam<int> {};

TEST_P(WhatHelps, InThisCityIsAsTheScreensSay) {
    TutorialProgressService::CompleteAll();
    const PlannedEvent event(-100, 100 * 3600);
    standin::Store::outcome = {standin::StoreOutcome::Buy};
    const City city(GetParam());
    const auto& data = city.Get<QuillanGameStaticModel>();
    std::set<std::string> notAsked;
    for (const auto& [id, product] : data.inApps) notAsked.insert(id);
    for (const auto& [id, pack] : data.spins) notAsked.insert(id);
    for (const auto& [id, card] : data.cards) notAsked.insert(id);
    for (const Row& row : table) {
        city.Forget();
        const double bare = row.measure(city);
        double before = bare;
        const CardController* card = city.Get<CardsSystem>().Find(row.what);
        for (int level = 1; level <= (card ? card->staticModel.maxLevel : 1); ++level) {
            row.get ? row.get(city) : card ? city.Collect(*card, level) : city.Acquire(row.what);
            const double after = row.measure(city);
            EXPECT_EQ(after > before, GetParam() == EVENT_CITY_LEVEL ? row.helpsAtEvent : row.helpsAtHome)
                << row.what << " " << level << ": " << before << " -> " << after;
            // Nor by more than the card says, but for rounding. The event's key doubles, or takes a limit away.
            if (card && bare > 0 && row.measure != TimeAway)
                EXPECT_LT(after / bare, 1.2 + (card->GetBonus() > 0 ? card->GetBonus() / 100 : 1))
                    << row.what << " " << level;
            before = after;
        }
        notAsked.erase(row.what);
    }
    EXPECT_TRUE(notAsked.empty()) << *notAsked.begin();
    standin::Store::outcome = {};
}

INSTANTIATE_TEST_SUITE_P(Cities, WhatHelps, testing::Values(1, 2, 3, 4, EVENT_CITY_LEVEL));

} // namespace
} // namespace game
