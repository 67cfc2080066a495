#pragma once

#include "game/station/jobs/jobs.h"

namespace game {

class CriminalCaseArrestOperation;
class CriminalCaseController;
class CriminalCaseProcessView;
class CriminalCaseProcessViewsPool;
class ZoneLockerController;

/// Whoever makes an arrest.
struct ICriminalCaseArrestEventsListener {
    virtual ~ICriminalCaseArrestEventsListener() = default;
    virtual void OnArrestStarted(CriminalCaseArrestOperation& arrest) = 0;
    virtual void OnArrestFinished(CriminalCaseArrestOperation& arrest) = 0;
};

/// The raid that a squad makes for a case:
///
///     operation = container->Make<CriminalCaseArrestOperation>(criminalCase, leadersLocker, *this);
///     operation->PrepareArrest();                // nobody else takes the file
///     operation->StartArrest();                  // it leaves its cabinet
///     operation->Tick(speedFactor * deltaTime);  // until OnArrestFinished
class CriminalCaseArrestOperation final : public engine::Object, public IJobEventsListener {
public:
    /// The leader's own place in their department; null: none.
    CriminalCaseArrestOperation(CriminalCaseController& criminalCase, const ZoneQuillanController* leadersPlace,
                                engine::Ref<ICriminalCaseArrestEventsListener> listener);

    /// It takes longer: the leader's department isn't meant for such crimes.
    bool IsOverwork() const { return _isOverwork; }
    bool IsProcessing() const { return job && job->IsWorking(); }
    bool IsFinished() const { return job && job->IsFinished(); }
    float Progress() const { return job ? job->Progress() : 0; } ///< 0 to 1

    void PrepareArrest();
    void StartArrest();
    void Tick(float deltaTime);
    /// Before its time, too.
    void FinishArrest();
    /// One that hasn't begun puts the file back. The locker is open again.
    void Dispose();

    // How far it is, over the locker where the squad was equipped, which is closed meanwhile.

    void ShowProgress(ZoneLockerController& locker);
    void HideProgress();

private:
    void OnJobStarted(JobController& job) override;
    void OnJobProgress(JobController& job) override;
    void OnJobFinished(JobController& job) override;

    engine::Ref<CriminalCaseController> criminalCase;
    const bool _isOverwork;
    bool _isPrepared = false; ///< and not started
    engine::Ref<ICriminalCaseArrestEventsListener> listener;
    engine::Owned<JobController> job;
    engine::Injected<JobsSystem> _jobsSystem;
    engine::Ref<ZoneLockerController> _locker;
    engine::Ref<CriminalCaseProcessView> _view;
    engine::Injected<CriminalCaseProcessViewsPool> _viewsPool;
};

} // namespace game
