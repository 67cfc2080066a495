#include <gmock/gmock.h>

#include <glm/geometric.hpp>

#include "engine/base/random.h"
#include "game/city/city_system.h"
#include "game/city/travel.h"
#include "game/people/people_system.h"
#include "game/people/workers/worker.h"
#include "game/squads/people_groups_system.h"
#include "game/station/zone_kinds.h"
#include "game/vehicles/vehicles_system.h"
#include "support/station.h"

namespace game {
namespace {

struct Vehicles : Station {
    /// Those of the parking.
    std::vector<VehicleController*> Parked() const {
        std::vector<VehicleController*> found;
        for (const auto& [id, vehicle] : game->Get<VehiclesSystem>().All())
            if (vehicle->ParkingSlot()) found.push_back(vehicle.get());
        return found;
    }
    /// One at each place, and each at its own.
    void ExpectAllAtHome() const {
        size_t places = 0;
        for (ZoneParkingSlotController* zone :
             game->Get<ZonesSystem>().FindAll<ZoneParkingSlotController>([](const auto& one) { return one.IsBuilt(); }))
            places += zone->slots.Slots().size();
        EXPECT_EQ(Parked().size(), places);
        for (const VehicleController* vehicle : Parked()) {
            const SlotView& place = *vehicle->ParkingSlot()->view;
            EXPECT_TRUE(vehicle->IsFree()) << vehicle->id << " of squad " << vehicle->GroupId() << ", on trip "
                                           << static_cast<int>(vehicle->Navigation.CurrentTrip());
            EXPECT_LT(glm::distance(vehicle->View()->Position(), place.Position()), 0.05f) << vehicle->id;
            EXPECT_GT(std::abs(glm::dot(vehicle->View()->Rotation(), place.Rotation())), 0.99f) << vehicle->id;
        }
    }
};

TEST_F(Vehicles, OfAllKindsLeaveTheirCityAndComeHome) {
    for (const int level : {1, 2, 3, 4}) {
        if (level > 1) game->Get<TravelService>().TravelToCity(level).Detach();
        ASSERT_TRUE(Within(60, [&] {
            const CityController* city = game->Get<CitySystem>().CurrentCity();
            return game->Get<GameSystem>().IsPlaying() && city && city->Level() == level;
        }));
        for (ZoneParkingSlotController* zone : game->Get<ZonesSystem>().FindAll<ZoneParkingSlotController>(
                 [](const auto& one) { return !one.IsBuilt(); }))
            zone->build.LevelUpInstantly();
        for (const auto& [id, zone] : game->Get<ZonesSystem>().All()) // else they take the cars
            while (zone->Category() == ZoneCategory::Arrest && zone->workers.WorkersHired() > 0)
                zone->workers.FireWorkers();
        game->Advance(0.5);
        ExpectAllAtHome();
        for (const bool isRecalled : {true, false}) { // on the way already, or when nobody sees them any more
            size_t away = 0;
            for (VehicleController* vehicle : Parked()) {
                vehicle->StartEngine();
                vehicle->Navigation.DriveToExitMap([&away] { ++away; });
            }
            if (isRecalled)
                game->Advance(2);
            else
                EXPECT_TRUE(Within(120, [&] { return away == Parked().size(); })) << "city " << level;
            for (VehicleController* vehicle : Parked()) vehicle->Free();
            EXPECT_TRUE(Within(180, [&] { return std::ranges::all_of(Parked(), &VehicleController::IsFree); }))
                << "city " << level;
            ExpectAllAtHome();
        }
    }
}

TEST_F(Vehicles, DriveWithoutAJump) {
    VehicleController& car = *Parked().front();
    const VehicleView& view = *car.View();
    const auto watch = [&](const bool& hasArrived) {
        for (double seconds = 0; seconds < 60 && !hasArrived; seconds += 0.05) {
            const glm::vec3 before = view.Position(), ahead = view.Rotation() * glm::vec3(0, 0, 1);
            game->Advance(0.05, 0.05);
            EXPECT_LT(glm::distance(view.Position(), before), 0.5f) << seconds;
            EXPECT_GT(glm::dot(view.Rotation() * glm::vec3(0, 0, 1), ahead), 0.8f) << seconds;
        }
        EXPECT_TRUE(hasArrived);
    };
    bool isOut = false, isBack = false, isParked = false;
    car.Navigation.DriveToExitMap([&] { isOut = true; });
    watch(isOut);
    EXPECT_FALSE(view.Look().IsEnabled());
    car.Navigation.DriveToParking([&] { isBack = true; });
    EXPECT_TRUE(view.Look().IsEnabled());
    game->Advance(0.1); // it begins where the road comes into the city
    watch(isBack);
    car.Navigation.ParkInSlot(2, [&] { isParked = true; });
    watch(isParked);
}

/// Whatever it was doing for them.
TEST_F(Vehicles, ComeHomeWhenTheirSquadLosesItsLeader) {
    for (const char* element : {"URBAN_SECURITY_LOCKER_01", "DUNGEON_CELL_01"})
        if (!Zone(element).IsBuilt()) Zone(element).build.LevelUpInstantly();
    for (int round = 0; round < 8; ++round) {
        Zone("URBAN_SECURITY").workers.HireWorkers();
        ZoneQuillanController& cabinet = Zone("URBAN_SECURITY_FILECABINET");
        if (cabinet.criminalCases.CapacityLeft() > 0) File(CriminalCaseType::Traffic, cabinet);
        ASSERT_TRUE(Within(60, [&] { return !Parked().front()->IsFree(); })) << "round " << round;
        game->Advance(engine::Random::The().Float(0, 45));
        Zone("URBAN_SECURITY").workers.FireWorkers();
        EXPECT_TRUE(Within(90, [&] { return Parked().front()->IsFree(); })) << "round " << round;
        ExpectAllAtHome();
    }
}

TEST_F(Vehicles, StandAtTheirPlacesAfterARestartInTheMiddleOfADrive) {
    Parked().front()->Navigation.DriveToExitMap([] {});
    game->Advance(2);
    Restart();
    ExpectAllAtHome();
}

} // namespace
} // namespace game
