#pragma once

#include <map>
#include <set>

#include "engine/base/ordered_map.h"
#include "engine/machine/by_id.h"
#include "engine/record/enum_names.h"
#include "engine/record/fields.h"
#include "game/game_system.h"
#include "game/interrogation/confession.h"

namespace game {

class CitySystem;
class CriminalCasesSystem;
class QuillanGameStaticModel;
class SpecialCriminalController;
class SpecialCriminalSystem;
class ZonesSystem;
struct IAnalyticsProvider;
struct IRotatingEventsService;
struct ITimeService;

/// Whom confessions to a crime bring closer, and how far.
struct ConfessionGoal {
    const SpecialCriminalController& criminal;
    int amount = 0, target = 0; ///< confessions

    bool IsReached() const { return amount >= target; }
    /// "1/2"
    std::string VisualProgress() const;
    /// From 0 to 1.
    float NormalizedProgress() const;
};

/// When the last confession to each type of crime in a city was made, in seconds since 1970.
struct ConfessionsSaveModel {
    engine::OrderedMap<std::string, int64_t> lastConfessionTime;
    void List(engine::Fields& f) { f("lastConfessionTime", lastConfessionTime); }
};

/// Confessions, one of each crime at a time. After one of them the next of that crime in that city takes a while.
class ConfessionService final : public engine::Object, public GamePart<ConfessionService> {
public:
    /// Drawn anew at each call: the longer ago the last one was, the more likely.
    bool CanGenerateConfession(CriminalCaseType type) const;
    /// The next one who is questioned for such a crime certainly confesses.
    bool IsPromised(CriminalCaseType type) const;
    /// Makes sure of that, if one is wanted and none was heard lately: for somebody who had come and still waits.
    void Promise(CriminalCaseType type);
    /// The current one, with an error in the log, if there is one.
    ConfessionController& GenerateConfession(CriminalCaseType type);
    /// Null if there is none.
    ConfessionController* GetCurrentConfession(CriminalCaseType type) const;
    /// It is over: won or lost by the answers that were chosen so far.
    void RemoveConfession(CriminalCaseType type);
    /// Seconds from now until there certainly is a next one.
    int CalculateTimeForConfession(CriminalCaseType type) const;
    /// The same for the player. None if it brings nobody closer, or if no interrogation room has staff.
    std::optional<int> FindTimeToNext(CriminalCaseType type) const;
    /// The same as a line below a goal that counts confessions. Empty below others.
    std::string DescribeNext(std::string_view statistic) const;

    /// The screen teaches what makes people talk until somebody has. This device remembers it, like other lessons.
    static constexpr std::string_view lesson = "Interrogation";
    static bool IsLesson();

    /// The next one that isn't reached, else the last. None if no revealed criminal has a quest for such confessions.
    std::optional<ConfessionGoal> FindGoal(CriminalCaseType type) const;
    /// Seconds between two confessions.
    int GetMinDelayForConfession(CriminalCaseType type) const;
    int GetMaxDelayForConfession(CriminalCaseType type) const;

    /// Not used by the game: for whoever wants the wait for the next ones to go on in a later run.
    ConfessionsSaveModel Save() const;
    void Load(const ConfessionsSaveModel& saveModel);

    void Initialize() override { Dispose(); }
    void Dispose() override;

private:
    void OnMade() override;
    /// Somebody wanted can be brought closer by one, and there is none yet.
    bool IsWanted(CriminalCaseType type) const;
    std::vector<ConfessionStepModel> PickSteps(CriminalCaseType type);
    /// Null, with an error in the log, if there are no such crimes in this city.
    const CriminalCaseStaticModel* FindCrime(CriminalCaseType type, const char* wanted) const;
    int64_t ReferenceTime(CriminalCaseType type) const;
    void SendOutcome(const char* name) const;

    std::map<CriminalCaseType, engine::Owned<ConfessionController>> _currentConfessions;
    using Crime = std::pair<int, CriminalCaseType>; // of a city: nobody in another one waits because of it
    Crime CrimeHere(CriminalCaseType type) const;
    std::map<Crime, int64_t> _lastConfessionGenerationTime; // seconds since 1970
    int _city = 0;                                          // of the current ones
    std::set<std::string, std::less<>> _heard; // questions, also of earlier runs; nothing comes twice before the rest
    std::set<std::string, std::less<>> _heardLast; // nor twice running
    int _lastIdGenerated = 0;

    engine::Injected<CitySystem> _citySystem;
    engine::Injected<CriminalCasesSystem> _criminalCasesSystem;
    engine::Injected<QuillanGameStaticModel> _gameStaticModel;
    engine::Injected<SpecialCriminalSystem> _specialCriminalSystem;
    engine::Injected<ZonesSystem> _zonesSystem;
    engine::Injected<IRotatingEventsService> _rotatingEvents;
    engine::Injected<ITimeService> _timeService;
    engine::Injected<IAnalyticsProvider> _analyticsProvider;
    engine::Injected<ICardsSystem> _cardsSystem;
    engine::Injected<engine::Container> _container;
};

} // namespace game

/// Machines name a confession by its type of crime, as there is one of each at a time.
template <>
struct engine::ById<game::ConfessionController> {
    game::ConfessionController* Find(const std::string& type) const {
        const auto crime = EnumValue<game::CriminalCaseType>(type);
        return crime ? _confessions->GetCurrentConfession(*crime) : nullptr;
    }
    static constexpr char missing[] = "Failed to find confession with type {}. Ignoring action. ({})";
    Injected<game::ConfessionService> _confessions;
};
