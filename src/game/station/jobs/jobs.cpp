#include "game/station/jobs/jobs.h"

#include "engine/record/fields.h"
#include "engine/reports.h"
#include "game/cards/cards_system.h"
#include "game/people/workers/worker_speed.h"
#include "game/station/jobs/job_view.h"
#include "game/station/zone_controller.h"

namespace game {

float JobController::Progress() const {
    return _duration > 0 ? static_cast<float>(std::clamp(_elapsedTime / _duration, 0.0, 1.0)) : 1;
}

void JobController::Start() {
    _state = State::Working;
    _elapsedTime = 0;
    for (const auto& effect : _effects)
        if (effect) effect->Start();
    if (_view) _view->ShowStart();
    if (_listener) _listener->OnJobStarted(*this);
}

void JobController::Tick(float deltaTime) {
    if (!IsWorking()) return;
    _elapsedTime += deltaTime;
    if (_elapsedTime >= _duration) return Finish();
    for (const auto& effect : _effects)
        if (effect) effect->Apply(Progress());
    if (_view) _view->ShowProgress(Progress());
    if (_listener) _listener->OnJobProgress(*this);
}

void JobController::Finish() {
    if (IsFinished()) return;
    _state = State::Finished;
    for (const auto& effect : _effects)
        if (effect) effect->Finish();
    if (_view) _view->ShowFinish();
    if (_listener) _listener->OnJobFinished(*this);
}

void JobController::BindView(JobView& view) {
    _view = view;
    if (IsWorking()) view.ShowStart();
}

// All of them

void JobsSystem::OnMade() {
    engine::Reports::The().Add("jobs", engine::On<&JobsSystem::Report>(*this));
}

engine::Owned<JobController> JobsSystem::Create(float duration, engine::Ref<IJobEventsListener> listener,
                                                JobEffects effects) {
    auto job = engine::MakeOwned<JobController>(duration, std::move(listener), std::move(effects), ++_lastGeneratedId);
    std::erase_if(_jobs, [](const auto& one) { return !one; });
    _jobs.emplace_back(*job);
    return job;
}

std::vector<JobController*> JobsSystem::CurrentJobs() const {
    std::vector<JobController*> current;
    for (const auto& job : _jobs)
        if (job) current.push_back(job.Get());
    return current;
}

JobController* JobsSystem::Find(int id) const {
    for (JobController* job : CurrentJobs())
        if (job->id == id) return job;
    return nullptr;
}

void JobsSystem::Report(engine::Json& report) {
    for (const JobController* job : CurrentJobs()) report[std::to_string(job->id)] = engine::Write(job->Progress());
}

// Those of a zone

void ZoneJobsSubController::RefreshSpeedFactor() {
    _speedFactor = WorkerSpeed::CalculateProcessSpeedFactor(&zone);
    if (zone.ZoneType() == "ServiceWindow") _speedFactor += _cardsSystem->SumBonuses("RECEPTION_SPEED") / 100;
}

JobController& ZoneJobsSubController::CreateJob(engine::Ref<IJobEventsListener> listener) {
    RefreshSpeedFactor();
    const float duration = zone.model.GetJobDuration(zone.model.level);
    return *_jobs.emplace_back(_jobsSystem->Create(duration, std::move(listener)));
}

void ZoneJobsSubController::Tick(float deltaTime) {
    if (_jobs.empty()) return;
    for (size_t i = 0; i < _jobs.size(); ++i) _jobs[i]->Tick(_speedFactor * deltaTime); // one may begin another
    const size_t ended = std::erase_if(_jobs, [](const auto& job) { return job->IsFinished(); });
    if (ended > 0 && zone.View()) zone.View()->PlayOnce("job_done");
}

} // namespace game
