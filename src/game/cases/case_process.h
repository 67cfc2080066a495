#pragma once

#include <glm/vec3.hpp>
#include <string>

#include "game/station/jobs/jobs.h"

namespace game {

class CriminalCaseController;
class CriminalCaseProcessOperation;
class CriminalCaseProcessView;
class CriminalCaseProcessViewsPool;

/// Whoever studies a case.
struct ICriminalCaseProcessEventsListener {
    virtual ~ICriminalCaseProcessEventsListener() = default;
    virtual void OnProcessStarted(CriminalCaseProcessOperation& operation) = 0;
    virtual void OnProcessFinished(CriminalCaseProcessOperation& operation) = 0;
};

/// One worker studies one level of a case:
///
///     operation = container->Make<CriminalCaseProcessOperation>(criminalCase, worker, *this);
///     operation->PrepareProcess();               // nobody else takes the file
///     operation->StartProcess(body.Position());  // at the desk
///     operation->Tick(speedFactor * deltaTime, body.Position());
///     operation->FinishProcess();                // at OnProcessFinished, or whenever the worker has to leave
class CriminalCaseProcessOperation final : public engine::Object, public IJobEventsListener {
public:
    struct Worker {
        std::string zoneId;                          ///< the department for which it works
        const ZoneQuillanController* zone = nullptr; ///< what it has there: a desk; may be none
        bool isSpecial = false;                      ///< such are never overworked
    };

    CriminalCaseProcessOperation(CriminalCaseController& criminalCase, const Worker& worker,
                                 engine::Ref<ICriminalCaseProcessEventsListener> listener);

    CriminalCaseController* CriminalCase() const { return criminalCase.Get(); }
    /// It takes longer: this department has studied the case before, or isn't meant for such.
    bool IsOverwork() const { return _isOverwork; }
    bool IsProcessing() const { return job && job->IsWorking(); }
    bool IsFinished() const { return !job || job->IsFinished(); } ///< also before it starts

    void PrepareProcess();
    /// The file leaves its place.
    void StartProcess(glm::vec3 workerPosition);
    void Tick(float deltaTime, glm::vec3 workerPosition);
    /// What has begun counts as done. What hasn't puts the file back.
    void FinishProcess();

private:
    void OnJobStarted(JobController& job) override;
    void OnJobProgress(JobController& job) override;
    void OnJobFinished(JobController& job) override;

    engine::Ref<CriminalCaseController> criminalCase;
    const std::string zoneId;
    const int targetLevel; ///< from 1 on
    const bool _isOverwork;
    bool _isPrepared = false; ///< and not started
    engine::Ref<ICriminalCaseProcessEventsListener> listener;
    engine::Owned<JobController> job;
    engine::Injected<JobsSystem> _jobsSystem;
    engine::Ref<CriminalCaseProcessView> _view;
    engine::Injected<CriminalCaseProcessViewsPool> _viewsPool;
};

} // namespace game
