#include "game/cases/case_process.h"

#include "game/cases/case_views.h"
#include "game/cases/criminal_case.h"
#include "game/station/zone_controller.h"

namespace game {
namespace {

bool IsTooMuchFor(const CriminalCaseProcessOperation::Worker& worker, const CriminalCaseModel& model) {
    if (worker.isSpecial) return false;
    if (model.IsProcessedBy(worker.zoneId)) return true;
    const ZoneQuillanController* department = worker.zone ? worker.zone->hierarchy.ParentZone() : nullptr;
    return department && !department->criminalCases.CanStoreCriminalCaseType(model.type);
}

} // namespace

CriminalCaseProcessOperation::CriminalCaseProcessOperation(CriminalCaseController& criminalCase, const Worker& worker,
                                                           engine::Ref<ICriminalCaseProcessEventsListener> listener)
    : criminalCase(criminalCase),
      zoneId(worker.zoneId),
      targetLevel(criminalCase.model.CurrentLevel() + 1),
      _isOverwork(IsTooMuchFor(worker, criminalCase.model)),
      listener(std::move(listener)) {}

void CriminalCaseProcessOperation::PrepareProcess() {
    if (!criminalCase) return;
    criminalCase->Storage.Reserve();
    _isPrepared = true;
}

void CriminalCaseProcessOperation::StartProcess(glm::vec3 workerPosition) {
    _isPrepared = false;
    float duration = 0;
    if (criminalCase) {
        criminalCase->TakeAway();
        const CriminalCaseStaticModel& record = criminalCase->model.staticModel;
        duration = _isOverwork ? record.extraDurationPerLevel : record.durationPerLevel;
        _view = _viewsPool->Provide();
        _view->Host().SetWorldPosition(workerPosition + OVER_HEAD);
    }
    job = _jobsSystem->Create(duration, *this);
    job->Start();
}

void CriminalCaseProcessOperation::Tick(float deltaTime, glm::vec3 workerPosition) {
    if (job) job->Tick(deltaTime);
    if (_view) _view->Host().SetWorldPosition(workerPosition + OVER_HEAD);
}

void CriminalCaseProcessOperation::FinishProcess() {
    if (std::exchange(_isPrepared, false) && criminalCase) criminalCase->Storage.PutBack();
    if (job) job->Finish();
    job.reset();
}

void CriminalCaseProcessOperation::OnJobStarted(JobController&) {
    if (_view) {
        const CriminalCaseModel& model = criminalCase->model;
        _view->ShowStart(model.type, model.CurrentLevel(), model.staticModel.level, _isOverwork);
    }
    if (listener) listener->OnProcessStarted(*this);
}

void CriminalCaseProcessOperation::OnJobProgress(JobController& running) {
    if (_view) _view->ShowProgress(targetLevel, running.Progress());
}

void CriminalCaseProcessOperation::OnJobFinished(JobController&) {
    if (_view) _viewsPool->Finish(*_view, targetLevel);
    _view = nullptr;
    if (criminalCase) criminalCase->model.processedLevelsByZones.Set(targetLevel, zoneId);
    if (listener) listener->OnProcessFinished(*this);
}

} // namespace game
