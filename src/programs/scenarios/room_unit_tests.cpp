#include "kit/buildings/room_operations.h"
#include "programs/scenarios/scenario.h"

/// What people add to the production of the room in which they work.
namespace game::kit {

Suite roomTests("velmaro.rooms.test.UnitTests");

namespace {

/// The main building is a room that produces 60 units an hour.
struct UnitTests : Scenario {
    static constexpr Suite& suite = roomTests;

    void setup() override {
        LoadRules();
        BuildingStaticModel& room = Template("MAIN_BUILDING");
        room.id = "MAIN_BUILDING";
        room.build_resource_1.at(0) = "Gold";
        room.build_cost_1.at(0) = 0;
        room.build_resource_2.at(0) = "Wood";
        room.build_cost_2.at(0) = 0;
        room.build_duration.at(0) = 0;
        room.resource_produced.at(0) = "Gold";
        room.resource_production.at(0) = 60;
        room.resource_storage.at(0) = 999999;
        controller.SetTemplates({room});
        controller.Create("MAIN_BUILDING", room.id);
        controller.FinishBuild("MAIN_BUILDING");
    }

    int Produce(const RoomOperations::Workers& workers) {
        return RoomOperations::ProduceResourcesInternal(&controller, "MAIN_BUILDING", &workers);
    }
};

SCENARIO(testInvalidParameters) {
    const RoomOperations::Workers nobody;
    const State unchanged{.building = "MAIN_BUILDING", .storedResources = 0};
    Holds(unchanged);
    controller.UpdateTime(3600); // there would be something to produce
    Equals(0, RoomOperations::ProduceResourcesInternal(nullptr, "MAIN_BUILDING", &nobody), unchanged);
    Equals(0, RoomOperations::ProduceResourcesInternal(&controller, "", nullptr), unchanged);
    Equals(0, RoomOperations::ProduceResourcesInternal(&controller, "", &nobody), unchanged);
    Equals(0, RoomOperations::ProduceResourcesInternal(&controller, "MAIN_BUILDING", nullptr), unchanged);
}

SCENARIO(testProductionAtStart) {
    Equals(0, Produce({}), {.building = "MAIN_BUILDING", .storedResources = 0});
}

SCENARIO(testProductionWithoutWorkers) {
    controller.UpdateTime(3600);
    Equals(60, Produce({}), {.building = "MAIN_BUILDING", .storedResources = 60});
}

SCENARIO(testProductionWithOneWorker) {
    controller.UpdateTime(3600);
    Equals(66, Produce({{"01", 0.1}}), {.building = "MAIN_BUILDING", .storedResources = 66});
}

SCENARIO(testProductionWithVariousWorkers) {
    controller.UpdateTime(3600);
    Equals(96.0, Produce({{"01", 0.1}, {"02", 0.2}, {"03", 0.3}}),
           {.building = "MAIN_BUILDING", .storedResources = 96});
}

} // namespace
} // namespace game::kit
