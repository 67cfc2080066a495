#include "game/gamedata/check.h"

#include <fmt/format.h>

#include <algorithm>
#include <numeric>
#include <set>

#include "engine/base/files.h"
#include "engine/text/content.h"
#include "engine/text/numbers.h"
#include "framework/text/words.h"
#include "framework/ui/sound/sound_service.h"
#include "game/city/city_controller.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/people/people_type.h"
#include "game/quests/gameplay_statistics.h"

namespace game {
namespace {

void Report(const std::string& file, const std::string& fault) {
    engine::ReportContent(engine::ContentError(file, 0, fault));
}

void CheckPeople(const std::string& table, const auto& people) {
    for (const auto& [id, person] : people) {
        if (std::min(person.minSpeed, person.maxSpeed) <= 0)
            Report(fmt::format("gamedata/{}.json", table), id + " doesn't get anywhere: min_speed or max_speed is 0");
        const PeopleType& type = PeopleType::Of(person.type);
        if (type.kind == PeopleKind::None)
            Report("settings/people.txt", fmt::format("there is no row for {}, the type of {}", person.type, id));
        else if constexpr (requires { person.subType; })
            if (std::ranges::count(type.looks.suffixes, person.subType) == 0)
                Report("settings/people.txt",
                       fmt::format("{} has no look {}, the subtype of {}", type.name, person.subType, id));
    }
}

/// A record's lists, each of which needs so many entries.
struct Lists {
    std::string table, id;

    std::string File() const { return "gamedata/" + table + ".json"; }
    void Expect(std::string_view list, size_t wanted, size_t found) const {
        if (found == wanted) return;
        Report(File(), fmt::format("{}.{} has {} entries instead of {}", id, list, found, wanted));
    }
};

void CheckZone(const ZoneQuillanStaticModel& zone) {
    const Lists lists{"zones", zone.id};
    lists.Expect("money_cost", static_cast<size_t>(zone.maxLevel), zone.moneyCost.size());
    if (!zone.workerType.empty() && zone.workerGroupSize < 1)
        Report(lists.File(), zone.id + " hires nobody: worker_group_size is 0");
}

/// A prisoner who is asked an incomplete question never confesses.
void CheckQuestion(const ConfessionStepStaticModel& question) {
    const Lists lists{"interrogations", question.id};
    lists.Expect("good_options_pressure", 2, question.goodOptionsPressure.size());
    lists.Expect("neutral_options_pressure", 2, question.neutralOptionsPressure.size());
    lists.Expect("bad_options_pressure", 2, question.badOptionsPressure.size());
    if (question.goodOptions.empty() || question.neutralOptions.empty() || question.badOptions.empty())
        Report(lists.File(), question.id + " needs a good, a neutral and a bad answer");
}

bool IsInAPack(size_t tier, const QuillanGameStaticModel& gameData) {
    for (const auto& [id, pack] : gameData.spins)
        if (tier < pack.amount_by_rarity.size() && pack.amount_by_rarity[tier] > 0) return true;
    return false;
}

/// Nobody can buy a district that isn't on the map, and without it a city is never complete.
void CheckDistrict(const CityDistrictStaticModel& district) {
    if (!district.id.starts_with(fmt::format("C{:02}_", district.city)))
        return Report("gamedata/districts.json",
                      fmt::format("{}.city is {}, which isn't the city of its id", district.id, district.city));
    const std::string map = fmt::format("templates/ui/map_city_{:02}.txt", district.city);
    const std::string place = " as District_" + district.id.substr(district.id.rfind('_') + 1);
    bool isThere = false;
    engine::ReadRows(map, [&](const engine::Line& line) { isThere |= line.Rest().ends_with(place); });
    if (!isThere) Report("gamedata/districts.json", fmt::format("{} isn't in {}", district.id, map));
}

/// Cities open one after the other, in the order of the file; the event's is always open.
void CheckCities(const QuillanGameStaticModel& gameData) {
    int stars = -1, badges = 0;
    for (const auto& [id, city] : gameData.cityLevels) {
        const auto report = [&id](const char* fault) { Report("gamedata/cityLevels.json", id + fault); };
        const std::string number = id.substr(id.rfind('_') + 1);
        if (!gameData.districts.Find("C" + number + "_DISTRICT_01")) report(" has no district");
        if (number == std::to_string(EVENT_CITY_LEVEL)) continue;
        if (city.normalStepsRequired <= stars && city.specialStepsRequired <= badges)
            report(" needs neither more stars nor more badges than the city before it");
        stars = city.normalStepsRequired, badges = city.specialStepsRequired;
    }
}

void CheckCard(const CardStaticModel& card, const QuillanGameStaticModel& gameData) {
    const Lists lists{"premiumResearches", card.id};
    const auto levels = static_cast<size_t>(card.maxLevel);
    lists.Expect("bonus", levels + 1, card.bonus.size());
    lists.Expect("fragmentsToLevelUp", levels, card.fragmentsToLevelUp.size());

    if (!IsInAPack(static_cast<size_t>(card.tier), gameData))
        Report(lists.File(), fmt::format("{}: no pack has cards of the tier {}", card.id, card.tier));

    const std::string shown = engine::FillText(card.format, 1);
    const bool hasNumber = std::ranges::any_of(card.bonus, [](float bonus) { return bonus != 0; });
    if (shown.find_first_of("{}") != std::string::npos || (hasNumber && shown == card.format))
        Report(lists.File(), fmt::format("{}: its number has no place in the format {}", card.id, card.format));
}

std::vector<const SpecialCriminalStaticModel*> CriminalsOf(const RotatingEventStaticModel& event,
                                                           const QuillanGameStaticModel& gameData) {
    std::vector<const SpecialCriminalStaticModel*> criminals;
    for (const std::string& id : event.minions) criminals.push_back(gameData.specialCriminals.Find(id));
    criminals.push_back(gameData.specialCriminals.Find(event.boss));
    std::erase(criminals, nullptr);
    return criminals;
}

/// What can be counted in the event's city, where only its own criminals' crimes are committed.
std::set<std::string> GoalsOf(const RotatingEventStaticModel& event, const QuillanGameStaticModel& gameData) {
    std::set<std::string> goals;
    const auto add = [&goals](CriminalCaseType crime) {
        goals.insert({StatisticNames::GenerateCriminalCasesFinished(crime),
                      StatisticNames::GenerateInterrogation(crime), StatisticNames::GenerateConfession(crime)});
    };
    add(CriminalCaseType::Any);
    for (const SpecialCriminalStaticModel* criminal : CriminalsOf(event, gameData))
        if (gameData.criminalCases.Find(fmt::format("C{}_{}", EVENT_CITY_LEVEL, ToUpper(criminal->criminalCaseType))))
            add(ToCriminalCaseType(criminal->criminalCaseType));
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
    for (const SpecialCriminalStaticModel* criminal : CriminalsOf(event, gameData))
        if (criminal->cityLevel != EVENT_CITY_LEVEL)
            Report("gamedata/specialCriminals.json", fmt::format("{}.city_level is {}, but live events play in {}",
                                                                 criminal->id, criminal->cityLevel, EVENT_CITY_LEVEL));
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
                Report(lists.File(), fmt::format("{}: no crime of its criminals counts for {}", event.id, type));
        }
    }
}

} // namespace

void CheckRecords(const QuillanGameStaticModel& gameData) {
    CheckPeople("people", gameData.people);
    CheckPeople("specialWorkers", gameData.specialWorkers);
    CheckPeople("specialCriminals", gameData.specialCriminals);
    for (const auto& [id, criminal] : gameData.specialCriminals)
        if (criminal.type == "SpecialCriminal" && !id.starts_with(fmt::format("C{:02}_", criminal.cityLevel)))
            Report("gamedata/specialCriminals.json",
                   fmt::format("{}.city_level is {}, which isn't the city of its id", id, criminal.cityLevel));
    CheckCities(gameData);
    for (const auto& [id, zone] : gameData.zones) CheckZone(zone);
    for (const auto& [id, district] : gameData.districts) CheckDistrict(district);
    for (const auto& [id, question] : gameData.interrogations) CheckQuestion(question);
    for (const auto& [id, card] : gameData.cards) CheckCard(card, gameData);
    for (const auto& [id, event] : gameData.rotatingEvents) CheckEvent(event, gameData);
    for (const auto& [id, prize] : gameData.rotatingEventsRewards)
        if (prize.type == "Gacha" && prize.amount != 1)
            Report("gamedata/rotatingEventsRewards.json", id + ".amount has to be 1: the server gives one pack");
}

void CheckTemplates(const QuillanGameStaticModel& gameData) {
    std::set<std::string, std::less<>> products;
    for (const auto& [id, product] : gameData.inApps) products.insert(product.sku);
    SoundSettings sounds;
    engine::ReadFileInto("settings/SoundSettings.txt", sounds);
    const auto isThere = [&](std::string_view member, std::string_view name) {
        if (member == "sku") return products.contains(name);
        if (member == "spinId") return gameData.spins.Find(name) != nullptr;
        if (member == "specialWorkerId") return gameData.specialWorkers.Find(name) != nullptr;
        if (member == "effect") return engine::HasDataFile(fmt::format("effects/{}.txt", name));
        if (member == "_soundName")
            return std::ranges::any_of(sounds.clips,
                                       [name](const auto& sound) { return sound.clip && sound.clip->Name() == name; });
        return true;
    };
    for (const std::string& path : engine::DataFiles("templates", ".txt"))
        engine::ReadRows(path, [&isThere](engine::Line& line) {
            while (!line.AtEnd())
                if (const std::string_view member = line.Word("a word"); !isThere(member, line.Peek()))
                    line.Fail(fmt::format("there is no {} {}", member, line.Peek()));
        });
}

} // namespace game
