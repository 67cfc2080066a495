#pragma once

#include "engine/inject/container.h"
#include "engine/record/json.h"

namespace game {

class JobController;
class JobView;
class ZoneQuillanController;
struct ICardsSystem;

/// Whoever does a job.
struct IJobEventsListener {
    virtual ~IJobEventsListener() = default;
    virtual void OnJobStarted(JobController& job) = 0;
    /// Not at the end.
    virtual void OnJobProgress(JobController& job) = 0;
    virtual void OnJobFinished(JobController& job) = 0;
};

/// What happens beside a job for as long as it takes.
struct IJobEffect {
    virtual ~IJobEffect() = default;
    virtual void Start() {}
    virtual void Apply(float /*progress*/) {}
    virtual void Finish() {}
};
using JobEffects = std::vector<engine::Ref<IJobEffect>>;

/// A piece of work that takes its time. Whoever owns it calls Tick.
class JobController final : public engine::Object {
public:
    JobController(float duration, engine::Ref<IJobEventsListener> listener, JobEffects effects = {}, int id = 0)
        : id(id), _duration(duration), _listener(std::move(listener)), _effects(std::move(effects)) {}

    const int id; ///< from 1 on, in this run of the game only

    bool IsWorking() const { return _state == State::Working; }
    bool IsFinished() const { return _state == State::Finished; }
    float Progress() const; ///< 0 to 1

    void Start();
    void Tick(float deltaTime);
    /// Before its time, too.
    void Finish();

    /// The bar that shows it. It catches up with a job that runs already.
    void BindView(JobView& view);
    void UnbindView() { _view = nullptr; }
    JobView* View() const { return _view.Get(); }

private:
    enum class State { New, Working, Finished };

    const float _duration; // seconds
    double _elapsedTime = 0;
    State _state = State::New;
    engine::Ref<IJobEventsListener> _listener;
    JobEffects _effects;
    engine::Ref<JobView> _view;
};

/// Makes all jobs and knows those that somebody still has. `state jobs` in `drive` tells how far each is.
class JobsSystem final : public engine::Object {
public:
    engine::Owned<JobController> Create(float duration, engine::Ref<IJobEventsListener> listener,
                                        JobEffects effects = {});
    /// Null if it is gone.
    JobController* Find(int id) const;
    std::vector<JobController*> CurrentJobs() const;

private:
    void OnMade() override;
    void Report(engine::Json& report);

    std::vector<engine::Ref<JobController>> _jobs;
    int _lastGeneratedId = 0;
};

/// The work that people do at a zone. A fast zone makes its time pass faster.
class ZoneJobsSubController {
public:
    explicit ZoneJobsSubController(ZoneQuillanController& zone) : zone(zone) {}

    float SpeedFactor() const { return _speedFactor; }
    /// To be called when something near it has changed.
    void RefreshSpeedFactor();

    /// A new job, to be started by whoever asked for it. It is gone after the tick in which it ends.
    JobController& CreateJob(engine::Ref<IJobEventsListener> listener);
    void Tick(float deltaTime);
    void Dispose() { _jobs.clear(); }

private:
    ZoneQuillanController& zone;
    std::vector<engine::Owned<JobController>> _jobs;
    float _speedFactor = 1;
    engine::Injected<JobsSystem> _jobsSystem;
    engine::Injected<ICardsSystem> _cardsSystem;
};

} // namespace game
