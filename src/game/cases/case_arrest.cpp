#include "game/cases/case_arrest.h"

#include "game/cases/case_views.h"
#include "game/cases/criminal_case.h"
#include "game/station/zone_kinds.h"

namespace game {
namespace {

bool IsTooMuchFor(const ZoneQuillanController* leadersPlace, CriminalCaseType type) {
    const ZoneQuillanController* department = leadersPlace ? leadersPlace->hierarchy.ParentZone() : nullptr;
    return department && !department->criminalCases.CanStoreCriminalCaseType(type);
}

} // namespace

CriminalCaseArrestOperation::CriminalCaseArrestOperation(CriminalCaseController& criminalCase,
                                                         const ZoneQuillanController* leadersPlace,
                                                         engine::Ref<ICriminalCaseArrestEventsListener> listener)
    : criminalCase(criminalCase),
      _isOverwork(IsTooMuchFor(leadersPlace, criminalCase.model.type)),
      listener(std::move(listener)) {}

void CriminalCaseArrestOperation::PrepareArrest() {
    if (!criminalCase) return;
    criminalCase->Storage.Reserve();
    _isPrepared = true;
}

void CriminalCaseArrestOperation::StartArrest() {
    _isPrepared = false;
    float duration = 0;
    if (criminalCase) {
        criminalCase->TakeAway();
        const CriminalCaseStaticModel& record = criminalCase->model.staticModel;
        duration = (_isOverwork ? record.arrestExtraDuration : record.arrestDuration) * float(record.level);
    }
    job = _jobsSystem->Create(duration, *this);
    job->Start();
}

void CriminalCaseArrestOperation::Tick(float deltaTime) {
    if (job) job->Tick(deltaTime);
}

void CriminalCaseArrestOperation::FinishArrest() {
    if (job) job->Finish();
}

void CriminalCaseArrestOperation::Dispose() {
    HideProgress();
    if (std::exchange(_isPrepared, false) && criminalCase) criminalCase->Storage.PutBack();
    job.reset();
}

void CriminalCaseArrestOperation::ShowProgress(ZoneLockerController& locker) {
    HideProgress();
    _locker = locker;
    locker.Close();
    if (!criminalCase || !locker.View()) return;
    _view = _viewsPool->Provide();
    _view->Host().SetWorldPosition(locker.View()->BuildIndicatorPivot());
    _view->ShowStart(criminalCase->model.type, 0, 1, _isOverwork);
    _view->ShowProgress(1, Progress());
}

void CriminalCaseArrestOperation::HideProgress() {
    if (_locker) _locker->Open();
    if (_view) _viewsPool->Finish(*_view, 1);
    _locker = nullptr;
    _view = nullptr;
}

void CriminalCaseArrestOperation::OnJobStarted(JobController&) {
    if (listener) listener->OnArrestStarted(*this);
}

void CriminalCaseArrestOperation::OnJobProgress(JobController& running) {
    if (_view) _view->ShowProgress(1, running.Progress());
}

void CriminalCaseArrestOperation::OnJobFinished(JobController&) {
    if (listener) listener->OnArrestFinished(*this);
}

} // namespace game
