#pragma once

#include "engine/inject/container.h"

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

/// A piece of work that takes its time. Whoever owns it lets that pass.
class JobController final : public engine::Object {
public:
    JobController(float duration, engine::Ref<IJobEventsListener> listener)
        : _duration(duration), _listener(std::move(listener)) {}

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
    engine::Ref<JobView> _view;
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
    engine::MaybeInjected<ICardsSystem> cardsSystem;
};

} // namespace game
