#pragma once

#include <algorithm>

#include "game/cases/criminal_case_type.h"
#include "game/gamedata/records.h"
#include "game/station/department_type.h"

namespace game {

enum class ZoneCategory { Unknown, Logistic, Investigation, Arrest, Resources, Interrogation };

/// What a zone is: its record in the game data, and how far it has got.
class ZoneQuillanModel {
public:
    static constexpr int NOT_BUILT_LEVEL = 0;

    ZoneQuillanModel(std::string id, const ZoneQuillanStaticModel& staticModel);

    const std::string id; ///< the view's
    const ZoneQuillanStaticModel& quillanStaticModel;
    const ZoneCategory category;      ///< on which shelf of the menu it is, and which cards make it cheaper
    const DepartmentType& department; ///< for nothing if it is furniture
    const std::vector<CriminalCaseType> criminalCasesTypesProcessed;
    int level = NOT_BUILT_LEVEL;
    int workersHiredCount = 0; ///< groups

    // The record's lists at a level; see GetValueFromArray

    float GetBuildDuration(int level) const { return GetValueFromArray(quillanStaticModel.buildDuration, level); }
    float GetJobDuration(int level) const { return GetValueFromArray(quillanStaticModel.jobDuration, level); }
    int GetEnergyGenerated(int level) const { return GetValueFromArray(quillanStaticModel.energyGenerated, level); }
    int GetEnergyConsumed(int level) const { return GetValueFromArray(quillanStaticModel.energyConsumed, level); }
    int GetTechGenerated(int level) const { return GetValueFromArray(quillanStaticModel.techGenerated, level); }
    int GetTechConsumed(int level) const { return GetValueFromArray(quillanStaticModel.techConsumed, level); }
    double GetMoneyCost(int level) const { return GetValueFromArray(quillanStaticModel.moneyCost, level); }
    float GetWorkerSpeedBonus(int level) const { return GetValueFromArray(quillanStaticModel.workerSpeedBonus, level); }
    double GetMoneyGenerated(int level) const { return GetValueFromArray(quillanStaticModel.moneyGenerated, level); }
    double GetMoneyConsumed(int level) const { return GetValueFromArray(quillanStaticModel.moneyConsumed, level); }
    int GetWorkersCapacity(int level) const { return GetValueFromArray(quillanStaticModel.maxWorkers, level); }

    // Of energy and tech: what it uses, less what it gives

    int EnergyUsed(int level) const { return GetEnergyConsumed(level) - GetEnergyGenerated(level); }
    int TechUsed(int level) const { return GetTechConsumed(level) - GetTechGenerated(level); }
    int EnergyForNextLevel() const { return EnergyUsed(level + 1) - EnergyUsed(level); }
    int TechForNextLevel() const { return TechUsed(level + 1) - TechUsed(level); }

    /// Nothing at level 0 or in an empty list; beyond its end the last value.
    template <class T>
    static T GetValueFromArray(const std::vector<T>& array, int level) {
        return level == NOT_BUILT_LEVEL ? T() : game::GetValueFromArray(array, level - 1);
    }
};

/// By its name, spelt exactly. Others are Unknown, with a line in the log unless the text is empty.
ZoneCategory ToZoneCategory(const std::string& text);

} // namespace game
