#pragma once

#include "engine/machine/machine.h"
#include "engine/world/animator.h"
#include "game/gamedata/records.h"
#include "game/station/jobs/jobs.h"

/// The parts of a person that every kind of people has.
namespace game {

class CriminalCaseController;
class JobViewsPool;
class PeopleGroupController;
class PeopleQuillanController;
class PeopleView;
class SlotController;

/// What the body plays, by the parameters and states of its model. Each call may name a listener for the end of what
/// plays only once; only the latest one is told, and once.
class PeopleAnimationSubController final : public engine::Object {
public:
    using Listener = std::function<void()>;

    explicit PeopleAnimationSubController(PeopleQuillanController& people);

    /// From its first second on.
    void PlayAnimation(std::string_view animationName, Listener listener = {});
    void PlayOneShotAnimation(std::string_view triggerName, Listener listener = {});
    void EnableState(std::string_view parameterName, Listener listener = {});
    void DisableState(std::string_view parameterName, Listener listener = {});

    void BindView(PeopleView& view);
    void UnbindView();

private:
    void OnAnimationFinished(std::string_view state);

    engine::Ref<engine::Animator> _animator;
    Listener _listener;
};

/// The place that somebody has in a zone, or goes to.
class PeopleSlotsSubController {
public:
    explicit PeopleSlotsSubController(PeopleQuillanController& people) : people(people) {}

    /// Null if there is none.
    SlotController* AssignedSlot() const { return _assignedSlot.Get(); }
    /// It has to be free. Their former place stays taken until FreeSlot, even after they are gone.
    void AssignSlot(SlotController& slot);
    /// Also one that they keep for a file.
    void FreeSlot(SlotController& slot);
    void Dispose();

private:
    PeopleQuillanController& people;
    engine::Ref<SlotController> _assignedSlot;
};

/// The work of a zone that somebody does, with a bar over them.
class PeopleJobSubController final : public engine::Object, public IJobEventsListener {
public:
    explicit PeopleJobSubController(PeopleQuillanController& people);

    /// Null once it has ended.
    JobController* CurrentJob() const { return _currentJob.Get(); }
    bool IsWorkingOnJob() const { return _currentJob && !_currentJob->IsFinished(); }
    /// The latest has ended, and none has begun since.
    bool HasFinishedJob() const { return _hasFinishedJob; }
    /// The job has to have this as its listener: `person.Job.StartJob(zone.jobs.CreateJob(person.Job))`.
    void StartJob(JobController& job);
    void FinishJob();
    void Dispose();

private:
    void OnJobStarted(JobController& job) override;
    void OnJobProgress(JobController& job) override;
    void OnJobFinished(JobController& job) override;

    PeopleQuillanController& people;
    engine::Ref<JobController> _currentJob;
    bool _hasFinishedJob = false;
    engine::Injected<JobViewsPool> _jobViewsPool;
};

/// The case that somebody carries, works on or was arrested for. CriminalCasesSystem owns it.
class PeopleCriminalCaseSubController {
public:
    /// Null if there is none, or it was closed.
    CriminalCaseController* CriminalCase() const { return _criminalCase.Get(); }
    void AssignCriminalCase(CriminalCaseController& criminalCase);
    void FreeCriminalCase() { _criminalCase = nullptr; }

private:
    engine::Ref<CriminalCaseController> _criminalCase;
};

/// The squad or party that somebody belongs to.
class PeopleGroupSubController {
public:
    explicit PeopleGroupSubController(PeopleQuillanController& people) : people(people) {}

    /// Null if there is none.
    PeopleGroupController* Group() const { return _group.Get(); }
    bool IsOnGroup() const { return Group() != nullptr; }
    /// Refused, with an error in the log, while they belong to one.
    void AddToGroup(PeopleGroupController& group);
    void RemoveFromGroup();

private:
    PeopleQuillanController& people;
    engine::Ref<PeopleGroupController> _group;
};

} // namespace game
