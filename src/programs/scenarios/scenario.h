#pragma once

#include <fmt/format.h>

#include <memory>
#include <optional>
#include <source_location>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/base/date.h"
#include "kit/buildings/buildings_controller.h"

namespace game::kit {

/// The line of a check, which is told if it fails.
using Position = std::source_location;

/// Ends the scenario.
struct FailedCheck : std::runtime_error {
    FailedCheck(const std::string& what, const Position& at) : runtime_error(what), position(at) {}
    Position position;
};

/// What is so at some moment: what the store has, what a building's record says, and what came of the last operation.
/// What isn't named may be anything.
struct State {
    std::optional<int> wood, gold, lives, builder, gems;
    std::optional<int> premium; ///< the gems, too, but found as the rules find them

    /// Looks the record up. All later checks read the same one, whatever becomes of the building.
    const char* building = nullptr;
    std::optional<int> level, bIsBuilding, storedResources, lastProductionTime;

    std::optional<int> errorCode, xp; ///< of the last operation
};

/// Rules and a store of its own for each scenario, and the checks that it makes. A check may also say what holds then:
///
///     IsTrue(controller.FinishBuild("TEST_TAVERN"), {.wood = 100, .level = 0, .bIsBuilding = 0});
class Scenario {
public:
    virtual ~Scenario() = default;
    virtual void setup() = 0;
    virtual void Run() = 0;
    int Checks() const { return _checks; }

protected:
    BuildingsController controller;
    std::shared_ptr<ResourcesWarehouse> resources = controller.resources;

    /// Fills both from the files.
    void LoadRules();
    /// For changes. A table is read by `at`, as the file may have fewer levels.
    BuildingStaticModel& Template(const std::string& id);
    void Own(const State& amounts) const;

    void IsTrue(bool value, const State& state = {}, const Position& at = Position::current()) {
        Equals(true, value, state, at);
    }
    void IsFalse(bool value, const State& state = {}, const Position& at = Position::current()) {
        Equals(false, value, state, at);
    }
    template <class Expected, class Actual>
    void Equals(const Expected& expected, const Actual& actual, const State& state = {},
                const Position& at = Position::current()) {
        Check("the answer", expected, actual, at);
        Holds(state, at);
    }
    void Holds(const State& state, const Position& at = Position::current());

private:
    template <class Expected, class Actual>
    void Check(std::string_view what, const Expected& expected, const Actual& actual, const Position& at) {
        ++_checks;
        if (!(expected == actual)) throw FailedCheck(fmt::format("{} is {}, not {}", what, actual, expected), at);
    }
    /// The store's part of a state, by the names of the resources.
    template <class Visitor>
    static void EachAmount(const State& state, Visitor&& visit) {
        visit("wood", state.wood), visit("gold", state.gold), visit("lives", state.lives);
        visit("builder", state.builder), visit("gems", state.gems);
    }

    SharedBuilding _building;
    int _checks = 0;
};

/// Scenarios in the order in which they stand in their file.
class Suite {
public:
    explicit Suite(std::string className) : _className(std::move(className)) {}
    /// Plays and lists all. Tells whether all have passed; one that checks nothing hasn't.
    bool Run() const;

    using Make = std::unique_ptr<Scenario> (*)();
    bool Add(const char* name, Make make) {
        _scenarios.emplace_back(name, make);
        return true;
    }

private:
    std::string _className;
    std::vector<std::pair<const char*, Make>> _scenarios;
};

extern Suite buildingTests;
extern Suite roomTests;

/// SCENARIO(name) { … }: one of the file's suite. It begins with what the file's UnitTests set up.
#define SCENARIO(NAME)                                                                                       \
    struct NAME final : UnitTests {                                                                          \
        void Run() override;                                                                                 \
    };                                                                                                       \
    [[maybe_unused]] const bool NAME##IsListed =                                                             \
        UnitTests::suite.Add(#NAME, []() -> std::unique_ptr<Scenario> { return std::make_unique<NAME>(); }); \
    void NAME::Run()

namespace TestUtil {
/// Whole seconds since 1970; the rest is cut off.
constexpr int64_t UnixTimestampFromDateTime(engine::DateTime date) {
    return std::chrono::duration_cast<std::chrono::seconds>(date.time_since_epoch()).count();
}
static_assert(UnixTimestampFromDateTime(engine::DateTime()) == 0);
static_assert(UnixTimestampFromDateTime(engine::DateTime(engine::TimeSpan(1900))) == 1);
static_assert(UnixTimestampFromDateTime(engine::DateTime(engine::TimeSpan(-500))) == 0);
} // namespace TestUtil

} // namespace game::kit
