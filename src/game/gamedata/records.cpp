#include "game/gamedata/records.h"

#include <fmt/format.h>

#include <array>
#include <cmath>
#include <span>

#include "engine/record/fields.h"

namespace game {

using engine::KeepOnNull;

/// The game adds these up. A document in which one is out of all proportion isn't read.
static void Limit(std::span<const int> numbers) {
    constexpr int most = 100'000;
    for (const int number : numbers)
        if (number < 0 || number > most) throw engine::JsonError(fmt::format("{} is out of range", number));
}

void CityStaticModel::List(engine::Fields& f) {
    f("id", id)("scene", sceneName)("initial_money", initialMoney)("money_per_hour", moneyPerHour);
    f("normal_steps_provides", normalStepsProvides)("special_steps_provides", specialStepsProvides);
    f("normal_steps_required", normalStepsRequired)("special_steps_required", specialStepsRequired);
    f("offline_arrest_factor", offlineArrestFactor)("zones_weight", zonesWeight);
    f("criminals_weight", criminalsWeight)("districts_weight", districtsWeight);
    Limit(std::array{normalStepsProvides, specialStepsProvides});
}

void ZoneStaticModel::List(engine::Fields& f) {
    f("id", id)("type", zoneType)("max_level", maxLevel)("build_duration", buildDuration);
}

void ZoneQuillanStaticModel::List(engine::Fields& f) {
    ZoneStaticModel::List(f);
    f("category", category)("order", order, KeepOnNull)("worker_type", workerType);
    f("worker_group_size", workerGroupSize)("crimes", criminalCasesTypes)("money_cost", moneyCost);
    f("max_workers", maxWorkers)("job_duration", jobDuration)("energy_generated", energyGenerated);
    f("energy_consumed", energyConsumed)("tech_generated", techGenerated)("tech_consumed", techConsumed);
    f("worker_speed_bonus", workerSpeedBonus)("money_generated", moneyGenerated);
    f("money_consumed", moneyConsumed, KeepOnNull)("icon", iconID);
    for (const auto* byLevel : {&maxWorkers, &energyGenerated, &energyConsumed, &techGenerated, &techConsumed})
        Limit(*byLevel);
}

void CityDistrictStaticModel::List(engine::Fields& f) {
    f("id", id)("city", city)("initial_level", initialLevel)("unlock_cost", unlockCost)("crime_types", crimeTypes);
    f("probabilities", probabilities)("citizens_per_day", citizensPerDay)("calls_per_day", callsPerDay);
}

void IncomeBonusStaticModel::List(engine::Fields& f) {
    f("id", id)("multiplier", multiplier)("max_time", maxTime);
}

void PeopleStaticModel::List(engine::Fields& f) {
    f("id", id)("type", type);
}

void PeopleQuillanStaticModel::List(engine::Fields& f) {
    PeopleStaticModel::List(f);
    f("money_generated_hour", moneyGenerated, KeepOnNull)("money_consumed_hour", moneyConsumed, KeepOnNull);
    f("sentence_game_duration", sentenceGameDuration, KeepOnNull)("min_speed", minSpeed)("max_speed", maxSpeed);
}

void SpecialWorkerStaticModel::List(engine::Fields& f) {
    PeopleQuillanStaticModel::List(f);
    f("subtype", subType, KeepOnNull)("value", value, KeepOnNull)("unlocked_by_inapps", unlockedByInApps);
    f("unlocked_by_card", unlockedByCard);
}

void SpecialCriminalStaticModel::List(engine::Fields& f) {
    PeopleQuillanStaticModel::List(f);
    f("subtype", subType)("quest_group", questGroupStaticId)("criminal_type", criminalCaseType);
    f("reveal_money_cost", revealMoneyCost)("city_level", cityLevel)("min_progress_detect", minProgressToDetect);
    f("min_time_detect", minTimeToDetect);
}

void CriminalCaseStaticModel::List(engine::Fields& f) {
    f("id", id)("type", type)("level", level)("duration", durationPerLevel)("extra_duration", extraDurationPerLevel);
    f("arrest_duration", arrestDuration)("arrest_extra_duration", arrestExtraDuration);
    f("min_criminals", minCriminals)("max_criminals", maxCriminals)("confession_min_delay", confessionMinDelay);
    f("confession_max_delay", confessionMaxDelay);
}

void ConfessionStepStaticModel::List(engine::Fields& f) {
    f("id", id)("type", type)("good_options_pressure", goodOptionsPressure);
    f("neutral_options_pressure", neutralOptionsPressure)("bad_options_pressure", badOptionsPressure);
    f("criminal_dialog", criminalDialog)("good_options", goodOptions)("neutral_options", neutralOptions);
    f("bad_options", badOptions);
}

void VipStaticModel::List(engine::Fields& f) {
    f("id", id)("initial_delay", initialDelay)("max_filecabinet_percentage", maxFileCabinetPercentage);
    f("delay", delay)("reward", reward);
}

void TipStaticModel::List(engine::Fields& f) {
    f("id", id)("initial_delay", initialDelay)("max_jail_space_occupied", maxJailSpaceToPopUp);
    f("delay", delay)("reward", reward);
}

void RotatingEventStaticModel::List(engine::Fields& f) {
    f("id", id)("rewards", rewardIds)("name", name)("icon", icon)("premium_research_reward", premiumResearchReward);
    f("goal_types", goalTypes)("goal_amounts", goalAmounts)("criminal_goals_count", criminalGoalsCount);
    f("boss", boss)("minions", minions)("locked_zones", lockedZones);
    Limit(criminalGoalsCount);
}

void RotatingEventRewardStaticModel::List(engine::Fields& f) {
    f("id", id)("type", type)("amount", amount)("internal_id", internalId);
    Limit(std::array{amount});
}

void CardStaticModel::List(engine::Fields& f) {
    f("id", id)("type", type)("arena", arena)("tier", tier)("icon", icon)("bonus", bonus)("format", format);
    f("bonus_icon", bonusIcon)("max_level", maxLevel)("fragmentsToLevelUp", fragmentsToLevelUp);
    std::vector<std::vector<float>> prices;
    f("prices", prices, engine::ReadOnly);
    if (!prices.empty()) {
        fragmentsToLevelUp.clear();
        for (const float price : prices[0]) fragmentsToLevelUp.push_back(static_cast<int>(std::nearbyint(price)));
    }
    Limit(fragmentsToLevelUp);
}

void CardDynamicModel::List(engine::Fields& f) {
    f("id", id)("templateId", templateId)("level", level)("tokens", tokens)("eventId", eventId);
}

void RotatingEventDynamicModel::List(engine::Fields& f) {
    f("id", id)("template_id", templateID)("startTimestamp", startTimestamp)("showTimestamp", showTimestamp);
    f("finishTimestamp", finishTimestamp);
}

} // namespace game
