#include "engine/base/log.h"
#include "engine/machine/call.h"
#include "game/cases/criminal_cases_system.h"
#include "game/people/people_system.h"
#include "game/people/people_view.h"
#include "game/station/zones_system.h"

/// What people do where they are: move their bodies, work, tell of a crime, leave the game.
namespace game {
namespace {

using engine::ActionType;
using engine::Call;
using engine::In;
using engine::MachineEvent;
using engine::Parameters;
using Person = PeopleQuillanController;

void PlayAnimation(Person& person, const std::string& name, bool isOneShot, std::function<void()> tell) {
    if (isOneShot)
        person.Animation.PlayOneShotAnimation(name, std::move(tell));
    else
        person.Animation.PlayAnimation(name, std::move(tell));
}

void RandomizeVisuals(const Person& person) {
    if (person.View()) person.View()->ShowRandomVisual();
}

// Work

struct PeopleStartZoneJob final : engine::Action {
    In<int> peopleId;
    In<std::string> zoneId;
    MachineEvent onJobFinishedEvent;
    engine::Injected<PeopleSystem> _people;
    engine::Injected<ZonesSystem> _zones;

    void List(Parameters& p) override {
        p("peopleId", peopleId)("zoneId", zoneId)("onJobFinishedEvent", onJobFinishedEvent);
    }
    void OnEnter() override {
        Person* person = _people->Find(peopleId);
        ZoneQuillanController* zone = _zones->Find(zoneId.Get());
        if (person && zone) return person->Job.StartJob(zone->jobs.CreateJob(person->Job));
        if (person) engine::log::Warning("Failed to find zone {} to start job.", zoneId.Get());
        Finish();
    }
    void OnUpdate() override {
        const Person* person = _people->Find(peopleId);
        if (person && person->Job.IsWorkingOnJob()) return;
        Send(onJobFinishedEvent);
        Finish();
    }
};

struct PeopleHasFinishedJob final : engine::Action {
    In<int> peopleId;
    MachineEvent yesEvent, noEvent;
    In<bool> checkEveryFrame;
    engine::Injected<PeopleSystem> _people;

    void List(Parameters& p) override {
        p("peopleId", peopleId)("yesEvent", yesEvent)("noEvent", noEvent)("checkEveryFrame", checkEveryFrame);
    }
    void OnEnter() override {
        if (!checkEveryFrame || !_people->Find(peopleId)) Finish();
    }
    void OnUpdate() override {
        const Person* person = _people->Find(peopleId);
        Send(person && person->Job.HasFinishedJob() ? yesEvent : noEvent);
        Finish();
    }
};

const CriminalCaseController* CreateCase(Person& person, CriminalCasesSystem& cases, const std::string& type,
                                         bool isRandom) {
    CriminalCaseController* criminalCase = isRandom ? cases.CreateRandom() : cases.Create(ToCriminalCaseType(type));
    if (criminalCase) person.CriminalCase.AssignCriminalCase(*criminalCase);
    return criminalCase;
}

void Despawn(const Person& person, PeopleSystem& people) {
    people.Remove(person.model.id);
}

constexpr auto animation = &Person::Animation;
const ActionType* const actions[] = {
    &ActionType::Of<Call<PlayAnimation>>("PeoplePlayAnimation"),
    &ActionType::Of<Call<animation, &PeopleAnimationSubController::DisableState>>("PeopleStopAnimation"),
    &ActionType::Of<Call<animation, &PeopleAnimationSubController::EnableState>>("PeopleEnableAnimationState"),
    &ActionType::Of<Call<animation, &PeopleAnimationSubController::DisableState>>("PeopleDisableAnimationState"),
    &ActionType::Of<Call<RandomizeVisuals>>("PeopleRandomizeVisuals"),
    &ActionType::Of<PeopleStartZoneJob>("PeopleStartZoneJob"),
    &ActionType::Of<PeopleHasFinishedJob>("PeopleHasFinishedJob"),
    &ActionType::Of<Call<CreateCase>>("PeopleCreateCriminalCase"),
    &ActionType::Of<Call<Despawn>>("PeopleDespawn"),
};

} // namespace
} // namespace game
