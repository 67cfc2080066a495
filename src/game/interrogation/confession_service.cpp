#include "game/interrogation/confession_service.h"

#include <fmt/ranges.h>

#include <algorithm>
#include <climits>
#include <cmath>
#include <iterator>
#include <sstream>

#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/inject/installer.h"
#include "engine/preferences.h"
#include "engine/text/localization.h"
#include "framework/analytics.h"
#include "framework/text/durations.h"
#include "game/cards/cards_system.h"
#include "game/cases/criminal_cases_system.h"
#include "game/city/city_system.h"
#include "game/clock/time_service.h"
#include "game/events/rotating_event.h"
#include "game/events/rotating_events.h"
#include "game/gamedata/quillan_game_models.h"
#include "game/quests/gameplay_statistics.h"
#include "game/station/zone_kinds.h"
#include "game/station/zones_system.h"
#include "game/wanted/special_criminals.h"

namespace game {
namespace {

constexpr size_t steps = 3;
constexpr std::string_view heardPreference = "HEARD_QUESTIONS"; // their ids, with spaces between them

const engine::Installer installer("ConfessionGameInstaller", [](engine::Container& container) {
    container.Bind<ConfessionService, GamePart<ConfessionService>>().To<ConfessionService>();
});

} // namespace

std::string ConfessionGoal::VisualProgress() const {
    return fmt::format("{}/{}", std::min(amount, target), target);
}

float ConfessionGoal::NormalizedProgress() const {
    return IsReached() ? 1 : static_cast<float>(amount) / static_cast<float>(target);
}

void ConfessionService::OnMade() {
    std::istringstream heard(engine::Preferences::The().GetString(heardPreference));
    _heard.insert(std::istream_iterator<std::string>(heard), {});
}

// Who wants them

std::optional<ConfessionGoal> ConfessionService::FindGoal(CriminalCaseType type) const {
    const CityController* city = _citySystem->CurrentCity();
    if (!city || std::ranges::count(city->districts.GetUnlockedCriminalCaseTypes(), type) == 0) return {};
    const std::string counter = StatisticNames::GenerateConfession(type);
    const auto isKnown = [type](const SpecialCriminalController& criminal) {
        return criminal.IsRevealed() && criminal.StaticModel().criminalCaseType == engine::EnumName(type);
    };
    std::optional<ConfessionGoal> goal;
    for (const SpecialCriminalController* criminal : _specialCriminalSystem->FindAll(isKnown)) {
        for (const ArrestStep& step : criminal->Steps()) {
            if (step.isClaimed || step.counter != counter) continue;
            goal.emplace(*criminal, step.amount, step.target);
            if (!goal->IsReached()) return goal;
        }
    }
    return goal;
}

// When there is one

const CriminalCaseStaticModel* ConfessionService::FindCrime(CriminalCaseType type, const char* wanted) const {
    const CriminalCaseStaticModel* record = _criminalCasesSystem->FindStaticModel(type);
    if (!record)
        engine::log::Error("Failed to find criminal case static model with id {}. Using default value for `{}`.",
                           engine::EnumName(type), wanted);
    return record;
}

int ConfessionService::GetMinDelayForConfession(CriminalCaseType type) const {
    const CriminalCaseStaticModel* record = FindCrime(type, "Min delay for confession");
    return record ? record->confessionMinDelay : 0;
}

int ConfessionService::GetMaxDelayForConfession(CriminalCaseType type) const {
    const CriminalCaseStaticModel* record = FindCrime(type, "Max delay for confession");
    if (!record) return INT_MAX;
    return static_cast<int>(
        std::nearbyint(static_cast<float>(record->confessionMaxDelay) / InterrogatorCardFactor(*_cardsSystem)));
}

ConfessionService::Crime ConfessionService::CrimeHere(CriminalCaseType type) const {
    const CityController* city = _citySystem->CurrentCity();
    return {city ? city->Level() : 0, type};
}

/// When the last one came, else since when there are such crimes. At a live event its beginning, whatever came before:
/// whoever comes late, or loses a confession that the boss's arrest needs, can't wait for two days. Seconds since 1970.
int64_t ConfessionService::ReferenceTime(CriminalCaseType type) const {
    const auto last = _lastConfessionGenerationTime.find(CrimeHere(type));
    const bool isKnown = last != _lastConfessionGenerationTime.end(), isPromised = isKnown && last->second == 0;
    const RotatingEventController* event = _citySystem->IsInEventCity() ? _rotatingEvents->CurrentEvent() : nullptr;
    if (event && !isPromised) return event->model.dynamicModel.startTimestamp;
    if (isKnown) return last->second;
    const CityController* city = _citySystem->CurrentCity();
    const int64_t* discovered = city ? city->model.criminalCasesUnlocked.Find(engine::EnumName(type)) : nullptr;
    return discovered ? *discovered : -1;
}

bool ConfessionService::IsWanted(CriminalCaseType type) const {
    const std::optional<ConfessionGoal> goal = FindGoal(type);
    return goal && !goal->IsReached() && !GetCurrentConfession(type);
}

bool ConfessionService::IsPromised(CriminalCaseType type) const {
    return IsWanted(type) && CalculateTimeForConfession(type) == 0;
}

void ConfessionService::Promise(CriminalCaseType type) {
    if (IsWanted(type)) _lastConfessionGenerationTime.try_emplace(CrimeHere(type), 0);
}

bool ConfessionService::CanGenerateConfession(CriminalCaseType type) const {
    if (!IsWanted(type)) return false;
    const int64_t elapsed = _timeService->RealTime() - ReferenceTime(type);
    const int min = GetMinDelayForConfession(type), max = GetMaxDelayForConfession(type);
    if (elapsed < min) return false;
    if (elapsed > max || min >= max) return true;
    return engine::Random::The().Float() <= static_cast<float>(elapsed - min) / static_cast<float>(max - min);
}

/// After the longer of both delays: a card can make the longest one shorter than the least one.
int ConfessionService::CalculateTimeForConfession(CriminalCaseType type) const {
    const int delay = std::max(GetMinDelayForConfession(type), GetMaxDelayForConfession(type));
    const int64_t left = ReferenceTime(type) + delay - _timeService->RealTime();
    return static_cast<int>(std::clamp<int64_t>(left, 0, INT_MAX));
}

std::optional<int> ConfessionService::FindTimeToNext(CriminalCaseType type) const {
    const auto isManned = [](const ZoneInterrogationRoomController& room) {
        const ZoneQuillanController* department = room.hierarchy.ParentZone();
        return room.IsBuilt() && department && department->workers.WorkerGroupsHired() > 0;
    };
    const std::optional<ConfessionGoal> goal = FindGoal(type);
    const bool isOpen = goal && !goal->IsReached();
    const bool canTalk = isOpen && _zonesSystem->FindFirst<ZoneInterrogationRoomController>(isManned);
    return canTalk ? std::optional(CalculateTimeForConfession(type)) : std::nullopt;
}

std::string ConfessionService::DescribeNext(std::string_view statistic) const {
    constexpr std::string_view counter = "CONFESSIONS_";
    if (!statistic.starts_with(counter)) return "";
    const CriminalCaseType type = ToCriminalCaseType(statistic.substr(counter.size()));
    const auto seconds = GetCurrentConfession(type) ? std::nullopt : FindTimeToNext(type);
    if (!seconds) return "";
    if (*seconds == 0) return "\n" + engine::Text("UI_CONFESSION_DUE");
    const TIME_UNIT unit = *seconds > GetTimeUnitDuration(TIME_UNIT::HOUR) ? TIME_UNIT::HOUR : TIME_UNIT::MINUTE;
    const int wait = *seconds + GetTimeUnitDuration(unit) - 1; // rounded up, as it is a promise
    return "\n" +
           engine::FillText(engine::Text("UI_NEXT_CONFESSION"), ToLongReadableTime(wait, 1, unit, TIME_UNIT::HOUR));
}

bool ConfessionService::IsLesson() {
    return engine::Preferences::The().GetInt(lesson) == 0;
}

// Confessions

ConfessionController* ConfessionService::GetCurrentConfession(CriminalCaseType type) const {
    const auto found = _currentConfessions.find(type);
    return found == _currentConfessions.end() ? nullptr : found->second.get();
}

ConfessionController& ConfessionService::GenerateConfession(CriminalCaseType type) {
    if (ConfessionController* current = GetCurrentConfession(type)) {
        engine::log::Error(
            "Failed to create new confession for {}. There is already a confession, remove it before "
            "creating a new one.",
            engine::EnumName(type));
        return *current;
    }
    auto& confession = _currentConfessions[type] =
        _container->Make<ConfessionController>(++_lastIdGenerated, type, PickSteps(type));
    _lastConfessionGenerationTime[CrimeHere(type)] = _timeService->RealTime();
    _city = CrimeHere(type).first;
    SendOutcome("Started");
    SendOutcome("Generated");
    return *confession;
}

std::vector<ConfessionStepModel> ConfessionService::PickSteps(CriminalCaseType type) {
    std::vector<const ConfessionStepStaticModel*> candidates;
    const auto collect = [&] {
        candidates.clear();
        for (const auto& [id, step] : _gameStaticModel->interrogations)
            if ((step.type == "Any" || step.type == engine::EnumName(type)) && !_heard.contains(id))
                candidates.push_back(&step);
    };
    collect();
    if (candidates.size() < steps) { // whoever has heard them all hears them again
        _heard = _heardLast;
        collect();
    }
    _heardLast.clear();
    std::vector<ConfessionStepModel> drawn;
    while (drawn.size() < steps && !candidates.empty()) {
        const auto one = engine::Random::The().Any(candidates);
        _heard.insert((*one)->id);
        _heardLast.insert((*one)->id);
        drawn.emplace_back(**one);
        candidates.erase(one);
    }
    return drawn;
}

void ConfessionService::RemoveConfession(CriminalCaseType type) {
    const ConfessionController* confession = GetCurrentConfession(type);
    if (!confession) return;
    SendOutcome(confession->IsSuccessful() ? "Win" : "Lose");
    if (std::ranges::any_of(confession->Steps(), &ConfessionStepModel::HasSelectedChoice))
        engine::Preferences::The().SetString(heardPreference, fmt::format("{}", fmt::join(_heard, " ")));
    if (confession->IsSuccessful() && IsLesson()) engine::Preferences::The().SetInt(lesson, 1);
    for (const ConfessionStepModel& step : confession->Steps())
        _analyticsProvider->SendEvent(DesignEvent(std::string(engine::EnumName(step.SelectedChoiceType())), {},
                                                  {"Confession", "Steps", step.staticModel.id}));
    _currentConfessions.erase(type);
}

ConfessionsSaveModel ConfessionService::Save() const {
    ConfessionsSaveModel saved;
    for (const auto& [crime, time] : _lastConfessionGenerationTime)
        if (crime == CrimeHere(crime.second))
            saved.lastConfessionTime.Set(std::string(engine::EnumName(crime.second)), time);
    return saved;
}

void ConfessionService::Load(const ConfessionsSaveModel& saveModel) {
    const int64_t now = _timeService->RealTime(); // the clock may have been set back
    for (const auto& [name, time] : saveModel.lastConfessionTime)
        if (const auto type = engine::EnumValue<CriminalCaseType>(name))
            _lastConfessionGenerationTime[CrimeHere(*type)] = std::min(time, now);
}

void ConfessionService::Dispose() {
    while (!_currentConfessions.empty()) {
        const CriminalCaseType type = _currentConfessions.begin()->first;
        RemoveConfession(type);
        _lastConfessionGenerationTime.erase({_city, type}); // nobody has heard it, so the next one needn't wait
    }
}

void ConfessionService::SendOutcome(const char* name) const {
    _analyticsProvider->SendEvent(DesignEvent(name, {}, {"Confession", "Global"}));
}

} // namespace game
