#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <vector>

namespace engine {
class Fields;
}

/// The records of the game's own tables. A comment gives a member's name in the documents only where that says more
/// than the name here. Lists by level begin with level 1.
namespace game {

/// From a list by level. Beyond its ends the nearest entry counts; an empty one says nothing.
template <class T>
T GetValueFromArray(const std::vector<T>& list, int index) {
    return list.empty() ? T() : list[std::min(static_cast<size_t>(std::max(index, 0)), list.size() - 1)];
}

struct CityStaticModel {
    std::string id; ///< "CITY_" and the level with two digits
    std::string sceneName;
    double initialMoney = 0;
    double moneyPerHour = 0;
    int normalStepsProvides = 0;  ///< steps it yields at full progress
    int specialStepsProvides = 0; ///< and once it is completed
    int normalStepsRequired = 0;  ///< steps over all cities that unlock it
    int specialStepsRequired = 0;
    float offlineArrestFactor = 0;
    int zonesWeight = 0; ///< how much its zones count for its progress
    int criminalsWeight = 0;
    int districtsWeight = 0;
    int64_t AllWeights() const { return int64_t{zonesWeight} + criminalsWeight + districtsWeight; }
    void List(engine::Fields& f);
};

struct ZoneStaticModel {
    std::string id;
    std::string zoneType;
    int maxLevel = 0;
    std::vector<float> buildDuration; ///< seconds
    void List(engine::Fields& f);
};

struct ZoneQuillanStaticModel : ZoneStaticModel {
    std::string category;
    int order = 0;
    std::string workerType; ///< empty where nobody works
    int workerGroupSize = 0;
    std::vector<std::string> criminalCasesTypes;
    std::vector<double> moneyCost;
    std::vector<int> maxWorkers;    ///< for a cell: its inmates
    std::vector<float> jobDuration; ///< seconds
    std::vector<int> energyGenerated;
    std::vector<int> energyConsumed;
    std::vector<int> techGenerated;
    std::vector<int> techConsumed;
    std::vector<float> workerSpeedBonus; ///< percent
    std::vector<double> moneyGenerated;  ///< a game hour
    std::vector<double> moneyConsumed;
    std::string iconID;
    void List(engine::Fields& f);
};

struct CityDistrictStaticModel {
    std::string id;
    int city = 0; ///< its level
    int initialLevel = 0;
    std::vector<double> unlockCost; ///< one for each level
    std::vector<std::string> crimeTypes;
    std::vector<float> probabilities;  ///< of each crime
    std::vector<float> citizensPerDay; ///< 1 or less: nobody comes
    std::vector<float> callsPerDay;    ///< 1 or less: nobody calls
    void List(engine::Fields& f);
};

struct IncomeBonusStaticModel {
    std::string id;
    float multiplier = 0;
    float maxTime = 0; ///< seconds
    void List(engine::Fields& f);
};

struct PeopleStaticModel {
    std::string id;
    std::string type;
    void List(engine::Fields& f);
};

struct PeopleQuillanStaticModel : PeopleStaticModel {
    double moneyGenerated = 0; ///< a game hour in a cell
    double moneyConsumed = 0;  ///< salary a game hour
    int sentenceGameDuration = 0;
    float minSpeed = 0;
    float maxSpeed = 0;
    void List(engine::Fields& f);
};

struct SpecialWorkerStaticModel : PeopleQuillanStaticModel {
    std::string subType;
    float value = 0;
    std::vector<std::string> unlockedByInApps; ///< the store's ids
    std::string unlockedByCard;
    void List(engine::Fields& f);
};

struct SpecialCriminalStaticModel : PeopleQuillanStaticModel {
    std::string subType;
    std::string questGroupStaticId;
    std::string criminalCaseType;
    double revealMoneyCost = 0;
    int cityLevel = 0;
    float minProgressToDetect = 0.1f; ///< a share of one of their quests
    int minTimeToDetect = 10;         ///< seconds since their crime came to the city
    void List(engine::Fields& f);
};

struct CriminalCaseStaticModel {
    std::string id;
    std::string type;
    int level = 0;
    float durationPerLevel = 0;
    float extraDurationPerLevel = 0;
    float arrestDuration = 0;
    float arrestExtraDuration = 0;
    int minCriminals = 0;
    int maxCriminals = 0;
    int confessionMinDelay = 0;
    int confessionMaxDelay = 0;
    void List(engine::Fields& f);
};

struct ConfessionStepStaticModel {
    std::string id;
    std::string type;
    std::vector<float> goodOptionsPressure;
    std::vector<float> neutralOptionsPressure;
    std::vector<float> badOptionsPressure;
    std::string criminalDialog;
    std::vector<std::string> goodOptions;
    std::vector<std::string> neutralOptions;
    std::vector<std::string> badOptions;
    void List(engine::Fields& f);
};

/// What somebody offers now and then for a video. Both lists are points between which values are drawn.
struct OfferStaticModel {
    std::string id;
    float initialDelay = 0;   ///< seconds in the city before the first delay begins
    std::vector<float> delay; ///< seconds
    std::vector<float> reward;
};

/// The reward is a multiple of an hour's income.
struct VipStaticModel : OfferStaticModel {
    float maxFileCabinetPercentage = 0; ///< read by nobody
    void List(engine::Fields& f);
};

/// The reward is a share of the free places in the cells.
struct TipStaticModel : OfferStaticModel {
    float maxJailSpaceToPopUp = 0; ///< the first one comes only while the cells are emptier; from 0 to 1
    void List(engine::Fields& f);
};

struct RotatingEventStaticModel {
    std::string id;
    std::vector<std::string> rewardIds;
    std::string name;
    std::string icon;
    std::string premiumResearchReward;
    std::vector<std::string> goalTypes;
    std::vector<int> goalAmounts;
    std::vector<int> criminalGoalsCount;
    std::string boss;
    std::vector<std::string> minions;
    std::vector<std::string> lockedZones;
    void List(engine::Fields& f);
};

struct RotatingEventRewardStaticModel {
    std::string id;
    std::string type;
    int amount = 0;
    std::string internalId;
    void List(engine::Fields& f);
};

struct CardStaticModel {
    std::string id;
    std::string type;
    int arena = 0;
    int tier = 0;
    std::string icon;
    std::vector<float> bonus; ///< by level, from 0 on
    std::string format;
    std::string bonusIcon;
    int maxLevel = 0;
    std::vector<int> fragmentsToLevelUp; ///< from level 0 on; older documents give it as the first row of "prices"
    void List(engine::Fields& f);
};

/// A card that the player has.
struct CardDynamicModel {
    std::string id;
    std::string templateId;
    int level = 0;
    int tokens = 0;
    std::string eventId;
    void List(engine::Fields& f);
};

/// The live event that the server has planned; times are seconds since 1970.
struct RotatingEventDynamicModel {
    std::string id;
    std::string templateID;
    int64_t startTimestamp = 0;
    int64_t showTimestamp = 0;
    int64_t finishTimestamp = 0;
    void List(engine::Fields& f);
};

} // namespace game
