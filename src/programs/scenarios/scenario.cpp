#include "programs/scenarios/scenario.h"

#include <cstdio>

#include "engine/base/files.h"
#include "engine/record/json.h"

namespace game::kit {
namespace {

template <class Rules>
void Load(Rules& rules, const std::string& path) {
    const std::optional<std::string> text = engine::ReadFile(path);
    if (!text) throw std::runtime_error(path + " can't be read");
    try {
        rules.Init(*text);
    } catch (const engine::JsonError& error) {
        throw error.In(path);
    }
}

/// The file as seen from the project's folder, and the line.
std::string Text(const Position& position) {
    const std::string_view file = position.file_name();
    return fmt::format("{}:{}", file.substr(file.rfind("src/")), position.line());
}

struct Result {
    const char* word = "passed";
    std::string reason;
};

Result Play(Scenario& scenario) {
    try {
        scenario.setup();
        scenario.Run();
    } catch (const FailedCheck& failure) {
        return {"FAILED", fmt::format("{}: {}", Text(failure.position), failure.what())};
    } catch (const std::out_of_range&) {
        return {"ERROR", "a template has too few levels"};
    } catch (const std::exception& error) {
        return {"ERROR", error.what()};
    }
    if (scenario.Checks() == 0) return {"WARNED", "it checks nothing"};
    return {};
}

} // namespace

void Scenario::LoadRules() {
    Load(*resources, "velmaro/buildings/test/resources.json");
    Load(controller, "velmaro/buildings/test/buildings.json");
    controller.UpdateTime(0);
}

BuildingStaticModel& Scenario::Template(const std::string& id) {
    BuildingStaticModel* found = controller.GetTemplate(id);
    if (!found) throw std::runtime_error("there is no template " + id);
    return *found;
}

void Scenario::Own(const State& amounts) const {
    EachAmount(amounts, [this](const char* resource, std::optional<int> amount) {
        if (amount) resources->Set(resource, *amount);
    });
    if (amounts.premium) resources->Set(resources->GetPremiumId(), *amounts.premium);
}

void Scenario::Holds(const State& state, const Position& at) {
    EachAmount(state, [&](const char* resource, std::optional<int> amount) {
        if (amount) Check(resource, *amount, resources->Get(resource), at);
    });
    if (state.premium) Check("premium", *state.premium, resources->GetPremium(), at);

    if (state.building) _building = controller.GetData(state.building);
    const auto check = [&](const char* what, std::optional<int> expected, int BuildingDynamicModel::* member) {
        if (!expected) return;
        if (!_building) throw FailedCheck("there is no building", at);
        Check(what, *expected, (*_building).*member, at);
    };
    check("level", state.level, &BuildingDynamicModel::level);
    check("bIsBuilding", state.bIsBuilding, &BuildingDynamicModel::bIsBuilding);
    check("storedResources", state.storedResources, &BuildingDynamicModel::storedResources);
    check("lastProductionTime", state.lastProductionTime, &BuildingDynamicModel::lastProductionTime);

    if (state.errorCode) Check("errorCode", *state.errorCode, controller.lastOperation.value().errorCode, at);
    if (state.xp) Check("xp", *state.xp, controller.lastOperation.value().xp, at);
}

bool Suite::Run() const {
    std::printf("%s\n", _className.c_str());
    std::string failures;
    size_t passed = 0;
    for (const auto& [name, make] : _scenarios) {
        const Result result = Play(*make());
        std::printf("  %s  %s\n", result.word, name);
        if (result.reason.empty())
            ++passed;
        else
            failures += fmt::format("{}.{}\n  {}\n", _className, name, result.reason);
    }
    std::printf("%zu scenarios, %zu passed, %zu not\n%s\n", _scenarios.size(), passed, _scenarios.size() - passed,
                failures.c_str());
    return passed == _scenarios.size();
}

} // namespace game::kit
