#include "game/people/person_parts.h"

#include "engine/base/log.h"
#include "game/cases/criminal_case.h"
#include "game/people/people_view.h"
#include "game/people/person.h"
#include "game/squads/people_group.h"
#include "game/station/jobs/job_view.h"
#include "game/station/zone_slots.h"

namespace game {

namespace log = engine::log;

// What the body plays

PeopleAnimationSubController::PeopleAnimationSubController(PeopleQuillanController& people) : Object(people) {}

void PeopleAnimationSubController::BindView(PeopleView& view) {
    _animator = view.Animator();
    _animator->finished.Add(engine::On<&PeopleAnimationSubController::OnAnimationFinished>(*this));
}

void PeopleAnimationSubController::UnbindView() {
    if (_animator) _animator->finished.Remove(engine::On<&PeopleAnimationSubController::OnAnimationFinished>(*this));
    _animator = nullptr;
    _listener = {};
}

void PeopleAnimationSubController::PlayAnimation(std::string_view animationName, Listener listener) {
    _listener = std::move(listener);
    if (_animator) _animator->Play(animationName);
}

void PeopleAnimationSubController::PlayOneShotAnimation(std::string_view triggerName, Listener listener) {
    _listener = std::move(listener);
    if (_animator) _animator->SetTrigger(triggerName);
}

void PeopleAnimationSubController::EnableState(std::string_view parameterName, Listener listener) {
    _listener = std::move(listener);
    if (_animator) _animator->SetBool(parameterName, true);
}

void PeopleAnimationSubController::DisableState(std::string_view parameterName, Listener listener) {
    _listener = std::move(listener);
    if (_animator) _animator->SetBool(parameterName, false);
}

void PeopleAnimationSubController::OnAnimationFinished(std::string_view) {
    if (const Listener listener = std::exchange(_listener, {})) listener();
}

// Their place

void PeopleSlotsSubController::AssignSlot(SlotController& slot) {
    _assignedSlot = slot;
    slot.Associate(people.model.id);
}

void PeopleSlotsSubController::FreeSlot(SlotController& slot) {
    slot.Free();
    if (AssignedSlot() == &slot) _assignedSlot = nullptr;
}

void PeopleSlotsSubController::Dispose() {
    if (_assignedSlot) FreeSlot(*_assignedSlot);
}

// Their work

PeopleJobSubController::PeopleJobSubController(PeopleQuillanController& people) : Object(people), people(people) {}

void PeopleJobSubController::StartJob(JobController& job) {
    Dispose(); // a job that still runs loses its bar
    _currentJob = job;
    _hasFinishedJob = false;
    job.Start();
}

void PeopleJobSubController::FinishJob() {
    if (_currentJob) _currentJob->Finish();
}

void PeopleJobSubController::OnJobStarted(JobController& job) {
    if (!people.View()) return;
    JobView& view = _jobViewsPool->Provide();
    job.BindView(view);
    OnJobProgress(job);
}

void PeopleJobSubController::OnJobProgress(JobController& job) {
    if (job.View() && people.View()) job.View()->Host().SetWorldPosition(people.View()->Position() + OVER_HEAD);
}

void PeopleJobSubController::OnJobFinished(JobController& job) {
    if (_currentJob == &job) {
        _currentJob = nullptr;
        _hasFinishedJob = true;
    }
    JobView* view = job.View();
    if (!view) return;
    job.UnbindView();
    engine::Sequence(*view).AppendInterval(1).AppendCallback([pool = &*_jobViewsPool, view] { pool->Free(*view); });
}

void PeopleJobSubController::Dispose() {
    if (JobView* view = _currentJob ? _currentJob->View() : nullptr) {
        _currentJob->UnbindView();
        _jobViewsPool->Free(*view);
    }
    _currentJob = nullptr;
}

void PeopleCriminalCaseSubController::AssignCriminalCase(CriminalCaseController& criminalCase) {
    _criminalCase = criminalCase;
}

// Their squad

void PeopleGroupSubController::AddToGroup(PeopleGroupController& group) {
    if (_group) {
        log::Error("Trying to add people {} to group {} but it's already in group {}", people.model.id, group.id,
                   _group->id);
        return;
    }
    _group = group;
    group.Add(people);
    people.SetVariable("GroupId", group.id);
    people.SendEvent("ADDED_TO_GROUP");
    log::Info("Added person {} to group {}", people.model.id, group.id);
}

void PeopleGroupSubController::RemoveFromGroup() {
    if (!_group) return;
    log::Info("Removing person {} from group {}", people.model.id, _group->id);
    _group->Remove(people);
    _group = nullptr;
    people.SetVariable("GroupId", 0);
    people.SendEvent("REMOVED_FROM_GROUP");
}

} // namespace game
