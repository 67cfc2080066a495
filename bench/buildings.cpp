// How much longer an operation on random buildings takes when the player has 10,000 of them instead of 100. Prints the
// ratio of each; none should pass 3. Sums over all buildings don't count.

#include <algorithm>
#include <cstdio>
#include <random>

#include "kit/buildings/buildings_controller.h"
#include "timing.h"

using namespace game;

namespace {

const BuildingStaticModel mill{.id = "MILL",
                               .worker_required = "builder",
                               .build_resource_1 = {"wood", "wood"},
                               .build_cost_1 = {10, 20},
                               .build_resource_2 = {"gold", "none"},
                               .build_cost_2 = {1, 0},
                               .build_duration = {60, 60},
                               .experience_reward = {1, 2},
                               .max_per_main_building_level = {1000000},
                               .resource_produced = {"gold", "gold"},
                               .resource_production = {3600, 3600},
                               .resource_storage = {100, 200},
                               .boost_cost = {1, 1},
                               .boost_duration = 10,
                               .boost_factor = 2,
                               .produce_when_full = true};

struct Step {
    const char* name;
    int seconds; ///< that pass before it
    bool (*run)(kit::BuildingsController& rules, const std::string& id);
};

/// The life of a building, in the order in which all of them live it.
constexpr Step steps[] = {
    {"Create", 0, [](auto& rules, auto& id) { return rules.Create(id, "MILL"); }},
    {"CalculateBuildRemainingTime", 0,
     [](auto& rules, auto& id) { return rules.CalculateBuildRemainingTime(id, 0) > 0; }},
    {"FinishBuild", 60, [](auto& rules, auto& id) { return rules.FinishBuild(id); }},
    {"BoostProduction", 0, [](auto& rules, auto& id) { return rules.BoostProduction(id); }},
    {"ProduceResources", 60, [](auto& rules, auto& id) { return rules.ProduceResources(id) == 70; }},
    {"CollectResources", 0, [](auto& rules, auto& id) { return rules.CollectResources(id) == 70; }},
    {"Build", 0, [](auto& rules, auto& id) { return rules.Build(id, 1); }},
    {"CancelBuild", 0, [](auto& rules, auto& id) { return rules.CancelBuild(id); }},
    {"BuildInstantly", 0, [](auto& rules, auto& id) { return rules.BuildInstantly(id, 1); }},
    {"Destroy", 0, [](auto& rules, auto& id) { return rules.Destroy(id); }},
};

/// The nanoseconds that each step takes with so many buildings.
std::vector<double> Live(int buildings) {
    kit::BuildingsController rules;
    kit::ResourcesWarehouse& store = *rules.resources;
    store.InitWithArray({{.id = "gems", .premium = true}, {.id = "wood"}, {.id = "gold"}, {.id = "time"}});
    for (const char* resource : {"wood", "gold", "gems", "builder"}) store.Set(resource, 1000000000);
    rules.SetTemplates({mill});
    rules.SetData({std::make_shared<BuildingDynamicModel>(BuildingDynamicModel{.id = rules.main_building_id})});

    std::vector<std::string> ids;
    for (int i = 0; i < buildings; ++i) ids.push_back("ID1700000000-" + std::to_string(100000 + i));
    std::mt19937 random;
    std::vector<double> times;
    for (const Step& step : steps) {
        std::ranges::shuffle(ids, random);
        rules.UpdateTime(rules.time + step.seconds);
        const auto run = [&] {
            for (const std::string& id : ids)
                if (!step.run(rules, id)) std::printf("%s failed for %s\n", step.name, id.c_str()), std::exit(1);
        };
        times.push_back(1e6 * Milliseconds(run) / buildings);
    }
    return times;
}

/// The fastest of several runs.
std::vector<double> Fastest(int buildings, int runs) {
    std::vector<double> fastest(std::size(steps), 1e9);
    while (runs-- > 0) {
        const std::vector<double> times = Live(buildings);
        for (size_t i = 0; i < times.size(); ++i) fastest[i] = std::min(fastest[i], times[i]);
    }
    return fastest;
}

} // namespace

int main() {
    const std::vector<double> few = Fastest(100, 500), many = Fastest(10000, 20);
    double worst = 0;
    for (size_t i = 0; i < few.size(); ++i) {
        std::printf("%-28s %5.0f ns with 100, %5.0f ns with 10,000; ratio %.2f\n", steps[i].name, few[i], many[i],
                    many[i] / few[i]);
        worst = std::max(worst, many[i] / few[i]);
    }
    return worst <= 3 ? 0 : 1;
}
