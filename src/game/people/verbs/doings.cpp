#include "engine/base/log.h"
#include "game/cases/criminal_cases_system.h"
#include "game/people/people_view.h"
#include "game/people/verbs/person_action.h"

/// What people do where they are: move their bodies, work, tell of a crime, leave the game.
namespace game {
namespace {

using engine::ActionType;
using engine::In;
using engine::MachineEvent;
using engine::Out;
using engine::Parameters;
using engine::log::Warning;

// Animations

struct PeoplePlayAnimation final : PersonAction<> {
    In<std::string> animationName;
    In<bool> isOneShot;
    MachineEvent onAnimationFinishedEvent;

    void List(Parameters& p) override {
        PersonAction::List(p);
        p("animationName", animationName)("isOneShot", isOneShot);
        p("onAnimationFinishedEvent", onAnimationFinishedEvent);
    }
    void OnEnterInternal(PeopleQuillanController& person) override {
        if (isOneShot)
            person.Animation.PlayOneShotAnimation(animationName.Get(), Telling(onAnimationFinishedEvent));
        else
            person.Animation.PlayAnimation(animationName.Get(), Telling(onAnimationFinishedEvent));
    }
};

constexpr char animationName[] = "animationName", parameterName[] = "parameterName";
constexpr char onFinished[] = "onAnimationFinishedEvent", onFinish[] = "onAnimationFinishEvent";

/// Switches what the body does on or off.
template <auto SwitchIt, const auto& stateName, const auto& eventName>
struct SwitchAnimation final : PersonAction<> {
    In<std::string> state;
    MachineEvent finished;

    void List(Parameters& p) override {
        PersonAction::List(p);
        p(stateName, state)(eventName, finished);
    }
    void OnEnterInternal(PeopleQuillanController& person) override {
        (person.Animation.*SwitchIt)(state.Get(), Telling(finished));
    }
};
constexpr auto enable = &PeopleAnimationSubController::EnableState;
constexpr auto disable = &PeopleAnimationSubController::DisableState;

struct PeopleRandomizeVisuals final : PersonAction<> {
    void OnEnterInternal(PeopleQuillanController& person) override {
        if (person.View()) person.View()->ShowRandomVisual();
    }
};

// Work

struct PeopleStartZoneJob final : PlaceAction {
    In<std::string> zoneId;
    MachineEvent onJobFinishedEvent;

    void List(Parameters& p) override {
        PlaceAction::List(p);
        p("zoneId", zoneId)("onJobFinishedEvent", onJobFinishedEvent);
    }
    void OnEnterInternal(PeopleQuillanController& person) override {
        if (ZoneQuillanController* zone = FindZone(zoneId.Get())) {
            person.Job.StartJob(zone->jobs.CreateJob(person.Job));
        } else {
            Warning("Failed to find zone {} to start job.", zoneId.Get());
            Finish();
        }
    }
    void OnUpdate() override {
        const PeopleQuillanController* person = FindPerson();
        if (person && person->Job.IsWorkingOnJob()) return;
        Send(onJobFinishedEvent);
        Finish();
    }
};

struct PeopleHasFinishedJob final : PersonAction<> {
    MachineEvent yesEvent, noEvent;
    In<bool> checkEveryFrame;

    void List(Parameters& p) override {
        PersonAction::List(p);
        p("yesEvent", yesEvent)("noEvent", noEvent)("checkEveryFrame", checkEveryFrame);
    }
    void OnEnterInternal(PeopleQuillanController&) override {
        if (!checkEveryFrame) Finish();
    }
    void OnUpdate() override {
        const PeopleQuillanController* person = FindPerson();
        const bool hasFinished = person && person->Job.CurrentJob() && !person->Job.IsWorkingOnJob();
        Send(hasFinished ? yesEvent : noEvent);
        Finish();
    }
};

struct PeopleCreateCriminalCase final : PersonAction<> {
    Out<int> storeCriminalCaseId;
    In<std::string> criminalCaseType;
    In<bool> randomType;
    engine::Injected<CriminalCasesSystem> criminalCasesSystem;

    void List(Parameters& p) override {
        PersonAction::List(p);
        p("storeCriminalCaseId", storeCriminalCaseId)("criminalCaseType", criminalCaseType)("randomType", randomType);
    }
    void OnEnterInternal(PeopleQuillanController& person) override {
        CriminalCaseController* criminalCase =
            randomType ? criminalCasesSystem->CreateRandom()
                       : criminalCasesSystem->Create(ToCriminalCaseType(criminalCaseType.Get()));
        if (!criminalCase) return;
        person.CriminalCase.AssignCriminalCase(*criminalCase);
        storeCriminalCaseId = criminalCase->model.id;
    }
};

struct PeopleDespawn final : PersonAction<> {
    engine::Injected<PeopleSystem> peopleSystem;
    void OnEnterInternal(PeopleQuillanController& person) override { peopleSystem->Remove(person.model.id); }
};

const ActionType* const actions[] = {
    &ActionType::Of<PeoplePlayAnimation>("PeoplePlayAnimation"),
    &ActionType::Of<SwitchAnimation<disable, animationName, onFinished>>("PeopleStopAnimation"),
    &ActionType::Of<SwitchAnimation<enable, parameterName, onFinished>>("PeopleEnableAnimationState"),
    &ActionType::Of<SwitchAnimation<disable, parameterName, onFinish>>("PeopleDisableAnimationState"),
    &ActionType::Of<PeopleRandomizeVisuals>("PeopleRandomizeVisuals"),
    &ActionType::Of<PeopleStartZoneJob>("PeopleStartZoneJob"),
    &ActionType::Of<PeopleHasFinishedJob>("PeopleHasFinishedJob"),
    &ActionType::Of<PeopleCreateCriminalCase>("PeopleCreateCriminalCase"),
    &ActionType::Of<PeopleDespawn>("PeopleDespawn"),
};

} // namespace
} // namespace game
