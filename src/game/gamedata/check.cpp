#include "game/gamedata/check.h"

#include <fmt/format.h>

#include <algorithm>
#include <numeric>
#include <set>

#include "engine/text/content.h"
#include "framework/text/words.h"
#include "game/city/city_controller.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/people/people_type.h"
#include "game/quests/gameplay_statistics.h"

namespace game {
namespace {

void Report(const std::string& file, const std::string& fault) {
    engine::ReportContent(engine::ContentError(file, 0, fault));
}

void CheckPeople(const auto& people) {
    for (const auto& [id, person] : people) {
        const PeopleType& type = PeopleType::Of(person.type);
        if (type.kind == PeopleKind::None)
            Report("settings/people.txt", fmt::format("there is no {}, as {} is", person.type, id));
        else if constexpr (requires { person.subType; })
            if (std::ranges::count(type.looks.suffixes, person.subType) == 0)
                Report("settings/people.txt",
                       fmt::format("{} has no look {}, as {} has", type.name, person.subType, id));
    }
}

/// A record's lists, each of which needs so many entries.
struct Lists {
    std::string table, id;

    std::string File() const { return "gamedata/" + table + ".json"; }
    void Expect(std::string_view list, size_t wanted, size_t found) const {
        if (found == wanted) return;
        Report(File(), fmt::format("{}.{}: {} where {} belong", id, list, found, wanted));
    }
};

void CheckCard(const CardStaticModel& card) {
    const Lists lists{"premiumResearches", card.id};
    const auto levels = static_cast<size_t>(card.maxLevel);
    lists.Expect("bonus", levels + 1, card.bonus.size());
    lists.Expect("fragmentsToLevelUp", levels, card.fragmentsToLevelUp.size());
}

/// What can be counted in the event's city, where only its own criminals' crimes are committed.
std::set<std::string> GoalsOf(const RotatingEventStaticModel& event, const QuillanGameStaticModel& gameData) {
    std::set<std::string> goals;
    const auto add = [&goals](CriminalCaseType crime) {
        goals.insert({StatisticNames::GenerateCriminalCasesFinished(crime),
                      StatisticNames::GenerateInterrogation(crime), StatisticNames::GenerateConfession(crime)});
    };
    add(CriminalCaseType::Any);
    std::vector<std::string> criminals = event.minions;
    criminals.push_back(event.boss);
    for (const std::string& id : criminals) {
        const SpecialCriminalStaticModel* criminal = gameData.specialCriminals.Find(id);
        const std::string crime = criminal ? criminal->criminalCaseType : "";
        if (gameData.criminalCases.Find(fmt::format("C{}_{}", EVENT_CITY_LEVEL, ToUpper(crime))))
            add(ToCriminalCaseType(crime));
    }
    return goals;
}

void CheckEvent(const RotatingEventStaticModel& event, const QuillanGameStaticModel& gameData) {
    const Lists lists{"rotatingEvents", event.id};
    const std::vector<int>& counts = event.criminalGoalsCount;
    const auto goals = static_cast<size_t>(std::reduce(counts.begin(), counts.end()));
    lists.Expect("criminal_goals_count", event.minions.size() + 1, counts.size());
    lists.Expect("goal_types", goals, event.goalTypes.size());
    lists.Expect("goal_amounts", goals, event.goalAmounts.size());
    lists.Expect("rewards", goals, event.rewardIds.size());
    if (event.goalTypes.size() != goals || event.goalAmounts.size() != goals) return;

    const std::set<std::string> known = GoalsOf(event, gameData);
    size_t goal = 0;
    for (const int count : counts) {
        for (int before = 0; before < count; ++before, ++goal) {
            const std::string& type = event.goalTypes[goal];
            const bool isArrest = before == count - 1;
            if (isArrest && (type != "ARREST" || event.goalAmounts[goal] != before))
                Report(lists.File(), fmt::format("{}: goal {} has to be ARREST {}", event.id, goal + 1, before));
            if (!isArrest && !known.contains(type))
                Report(lists.File(), fmt::format("{}: its criminals' crimes don't lead to {}", event.id, type));
        }
    }
}

} // namespace

void CheckRecords(const QuillanGameStaticModel& gameData) {
    CheckPeople(gameData.people);
    CheckPeople(gameData.specialWorkers);
    CheckPeople(gameData.specialCriminals);
    for (const auto& [id, card] : gameData.cards) CheckCard(card);
    for (const auto& [id, event] : gameData.rotatingEvents) CheckEvent(event, gameData);
}

} // namespace game
