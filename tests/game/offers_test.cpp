#include "game/offers/offers.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "engine/base/random.h"
#include "engine/canvas/label.h"
#include "engine/input/input.h"
#include "engine/input/pointer.h"
#include "engine/preferences.h"
#include "framework/ui/sound/music_service.h"
#include "game/city/city_system.h"
#include "game/city/travel.h"
#include "game/clock/time_service.h"
#include "game/lessons/tutorial_service.h"
#include "game/money/money_service.h"
#include "game/money/money_utils.h"
#include "game/people/criminal.h"
#include "game/save/city_records.h"
#include "game/save/save_service.h"
#include "game/station/zone_cells.h"
#include "game/station/zones_system.h"
#include "kit/editor/cheats.h"
#include "standin/ad_network.h"
#include "support/cinema.h"
#include "support/played_game.h"

namespace game {
namespace {

using Stage = OfferService::Stage;
using standin::AdNetwork;
using standin::AdvertOutcome;

int Draw(int below) {
    return engine::Random::The().Int(0, below);
}

TEST(OfferDraw, LiesBetweenItsPointsOrIsTheLast) {
    constexpr int draws = 3000;
    int last = 0;
    for (int i = 0; i < draws; ++i) {
        const float drawn = PickBetween({10, 20, 40});
        EXPECT_GE(drawn, 10);
        EXPECT_LE(drawn, 40);
        last += drawn == 40;
    }
    EXPECT_NEAR(last, draws / 3, draws / 20);
    EXPECT_EQ(PickBetween({7}), 7);
}

/// A station with everything, where somebody comes by.
class OffersTest : public testing::Test {
protected:
    OffersTest() { Build(); }
    ~OffersTest() override { AdNetwork::outcome = AdvertOutcome::Ask; }

    template <class T>
    T& Get() const {
        return game->Get<T>();
    }
    /// As if the program had been killed.
    void StartAgain() {
        game.reset();
        game = std::make_unique<PlayedGame>();
    }
    /// All there is, but nobody who takes prisoners out of their cells, or brings others in their place.
    void Build() const {
        kit::BuildEverything(*Get<CitySystem>().CurrentCity());
        for (ZoneQuillanController* zone : Get<ZonesSystem>().FindAll<ZoneQuillanController>())
            while (zone->workers.WorkersHired() > 0) zone->workers.FireWorkers();
    }
    void Travel(int city) const {
        Get<TravelService>().TravelToCity(city).Detach();
        game->Advance(1);
        game->WaitUntilPlayed();
        while (Get<TravelService>().IsTraveling()) game->Advance(0.1);
        game->Advance(0.5);
    }

    OfferService& Offers(bool isTip) const {
        return isTip ? static_cast<OfferService&>(Get<TipService>()) : Get<VipService>();
    }
    /// A new one, at once.
    void Wait(OfferService& offers) const {
        offers.Dismiss();
        for (int i = 0; i < 10 && !offers.IsAvailable(); ++i) offers.Tick(1000);
        game->Advance(0.5);
    }
    std::vector<CriminalController*> Prisoners() const {
        std::vector<CriminalController*> prisoners;
        for (const ZoneCellController* cell : Get<ZonesSystem>().FindAll<ZoneCellController>())
            std::ranges::copy(cell->CriminalsInside(), std::back_inserter(prisoners));
        return prisoners;
    }
    /// How many prisoners an informant gave away.
    size_t Betrayed() const {
        return static_cast<size_t>(std::ranges::count_if(Prisoners(), [](const CriminalController* prisoner) {
            const CriminalSaveModel saved = prisoner->Save();
            const std::string* investigator = saved.criminalCase->processedLevelsByZones.Find(1);
            return investigator && *investigator == "TIP_00";
        }));
    }
    void EmptyCells() const {
        for (CriminalController* prisoner : Prisoners()) prisoner->sentence.FinishSentence();
    }
    void Tap(const char* name) const {
        const auto [place, trouble] = engine::Pointers::FindTapPlace(name);
        ASSERT_EQ(trouble, "") << name;
        for (const auto kind : {engine::InputEvent::Kind::Down, engine::InputEvent::Kind::Up})
            engine::Input::The().Add({.kind = kind, .position = place});
        game->Advance(0.5);
    }
    /// What the open popup promises.
    std::string Promise() const {
        return Get<UISystem>().TopMostMenu()->Host().Find("Offer/Reward/Label")->Need<engine::Label>().Text();
    }
    /// What the player has got meanwhile, in the words of the promise.
    std::string Gain(bool isTip, size_t betrayed, double money) const {
        return isTip ? "Culprits: " + std::to_string(Betrayed() - betrayed)
                     : MoneyUtils::ToReadableMoneyDelta(Get<MoneyService>().Money() - money);
    }
    /// Whatever is open or opens then.
    void CloseAll() const {
        for (int left = 100, quiet = 0; quiet < 10; ++quiet) {
            if (Get<UISystem>().TopMostMenu()) quiet = 0;
            ASSERT_GT(left--, 0) << Get<UISystem>().TopMostMenu()->Host().Name();
            Get<UISystem>().HideTopMostMenu();
            game->Advance(0.2);
        }
    }

    std::unique_ptr<PlayedGame> game = std::make_unique<PlayedGame>();
    Viewer viewer;
};

TEST_F(OffersTest, AVisitorGoesWithThePlayerAndAnInformantStays) {
    Wait(Offers(false));
    Wait(Offers(true));
    for (const char* button : {"VipWidget", "TipWidget"})
        EXPECT_EQ(engine::Pointers::FindTapPlace(button).trouble, "") << button;
    Travel(2);
    EXPECT_EQ(engine::Pointers::FindTapPlace("VipWidget").trouble, "");
    EXPECT_NE(engine::Pointers::FindTapPlace("TipWidget").trouble, "");
    EXPECT_EQ(Offers(true).CurrentStage(), Stage::Waiting);

    Tap("VipWidget");
    Tap("CloseButton");
    EXPECT_EQ(Offers(false).CurrentStage(), Stage::Waiting) << "who is turned down goes";
    EXPECT_NE(engine::Pointers::FindTapPlace("VipWidget").trouble, "");
}

TEST_F(OffersTest, FullCellsHoldTheFirstInformantBackAndTakeTwoFromTheOthers) {
    auto& tip = Get<TipService>();
    const auto& cells = Get<ZonesSystem>().FindAll<ZoneCellController>(
        [](const ZoneCellController& cell) { return !cell.IsSpecial(); });
    const auto fill = [&] {
        for (ZoneCellController* cell : cells)
            while (cell->CapacityLeft() > 0)
                cell->SpawnCriminal(Get<CitySystem>().CurrentCity()->people,
                                    {"", CriminalCaseSaveModel{"Traffic", {}}, 0});
    };
    fill();
    tip.Tick(1e6);
    EXPECT_EQ(tip.CurrentStage(), Stage::None);
    EmptyCells();
    for (int frame = 0; frame < 100; ++frame) tip.Tick(0.02f); // still counts after days
    EXPECT_EQ(tip.CurrentStage(), Stage::Waiting);
    fill();
    Wait(tip);
    EXPECT_EQ(tip.DescribeReward(), "Culprits: 2");
}

TEST_F(OffersTest, TheFirstInformantWaitsUntilTheLessonIsOver) {
    auto& tip = Get<TipService>();
    Get<TutorialService>().StartTutorial(EQuillanTutorial::Arrest);
    tip.Tick(1e6);
    EXPECT_EQ(tip.CurrentStage(), Stage::None);
    Get<TutorialService>().FinishTutorial(EQuillanTutorial::Arrest);
    tip.Tick(1);
    EXPECT_EQ(tip.CurrentStage(), Stage::Waiting);
}

/// Adverts that are finished, closed early, fail or are missing, with journeys and kills in the middle.
TEST_F(OffersTest, ADayOfAdvertsPaysWhatWasShownAndOnlyOnce) {
    enum Trouble { None, OtherAdvert, Journey, Kill };
    const std::vector<Trouble> troubles = {None, OtherAdvert, Journey, Kill};
    const std::vector<AdvertOutcome> outcomes = {AdvertOutcome::Finish, AdvertOutcome::Finish, AdvertOutcome::Finish,
                                                 AdvertOutcome::Close,  AdvertOutcome::Fail,   AdvertOutcome::None};
    constexpr int rounds = 40, longest = 8; // seconds
    engine::Random::The().Seed(1);
    int paid = 0;
    for (int round = 0; round < rounds; ++round) {
        const bool isTip = Draw(2) == 0;
        const AdvertOutcome outcome = *engine::Random::The().Any(outcomes);
        const Trouble trouble = *engine::Random::The().Any(troubles);
        const int moment = Draw(longest * 10);
        SCOPED_TRACE(testing::Message() << "round " << round << (isTip ? ", tip" : ", visitor") << ", outcome "
                                        << static_cast<int>(outcome) << ", trouble " << trouble << " at " << moment);
        CloseAll();
        EmptyCells();
        engine::Preferences::The().SetInt("VideoAdSystem_watchedVideos", 0);
        Wait(Offers(isTip));
        Get<ITimeService>().SetGameTime(1200); // no hour ends meanwhile
        game->Advance(0.2);
        Tap(isTip ? "TipWidget" : "VipWidget");
        const std::string promise = Promise(), nothing = isTip ? "Culprits: 0" : "+0";
        const size_t betrayed = Betrayed();
        const int prisoners = static_cast<int>(Prisoners().size());
        const double money = Get<MoneyService>().Money();
        Get<ISaveService>().Save();
        const int city = Get<CitySystem>().CurrentCity()->Level();
        const auto isHere = [&] {
            const CityController* current = Get<CitySystem>().CurrentCity();
            return current && current->Level() == city;
        };

        AdNetwork::outcome = outcome;
        Tap("WatchVideoButton");
        bool isPaid = false;
        for (int time = 0; time < longest * 10 && isHere(); ++time) {
            if (time == moment && trouble == OtherAdvert)
                Get<IVideoService>().WatchVideo("TEST", engine::Ref<IVideoEventsListener>(viewer));
            if (time == moment && trouble == Journey) Get<TravelService>().TravelToCity(3 - city).Detach();
            if (time == moment && trouble == Kill) {
                StartAgain();
                break;
            }
            game->Advance(0.1);
            if (!isHere()) break;
            isPaid |= !Offers(isTip).IsAvailable();
            EXPECT_EQ(Gain(isTip, betrayed, money), isPaid ? promise : nothing);
        }
        const std::string due = isPaid ? promise : nothing;
        if (trouble != Kill) {
            EXPECT_EQ(isPaid, outcome == AdvertOutcome::Finish);
        } else if (isTip) {
            EXPECT_EQ(std::ssize(Prisoners()), prisoners + std::stoi(due.substr(due.find(' '))));
        } else if (Gain(isTip, betrayed, money) != due) { // an hour has passed meanwhile
            EXPECT_EQ(Gain(isTip, betrayed, money + Get<MoneyService>().Balance()), due);
        }
        paid += isPaid;

        game->WaitUntilPlayed();
        while (Get<TravelService>().IsTraveling()) game->Advance(0.1);
        if (!isHere()) Build();
        AdNetwork::outcome = AdvertOutcome::Close; // the other one, if it still runs
        game->Advance(3);
        EXPECT_FALSE(Get<IVideoService>().IsWatching());
        EXPECT_EQ(Get<IMusicService>().Volume(), 1);
    }
    EXPECT_GT(paid, rounds / 4);
}

} // namespace
} // namespace game
