#pragma once

#include <optional>

#include "engine/inject/container.h"
#include "engine/record/settings.h"

namespace game {

class ZoneBuildJobView;
class ZoneBuildJobViewsPool;
class ZoneQuillanController;
struct BuildJobSaveModel;
struct IZonesEventsListenerProxy;

struct ZoneSettings : engine::Settings<ZoneSettings> {
    std::vector<float> buildSpeedFactors{1}; ///< by speed level
    void List(engine::Fields& f) { f("buildSpeedFactors", buildSpeedFactors); }
};

/// The work on a zone's next level. Its seconds are those of real time at speed factor 1.
class BuildJobController {
public:
    BuildJobController(const std::vector<float>& speedFactors, float duration)
        : _speedFactors(speedFactors), _duration(duration) {}

    int SpeedLevel() const { return _speedLevel; }
    /// The nearest that there is.
    void SetSpeedLevel(int speedLevel);
    float SpeedFactor() const;

    // In real seconds at this speed

    float Duration() const;
    float RemainingDuration() const { return Duration() * (1 - Progress()); }
    float Progress() const; ///< 0 to 1
    bool IsFinished() const { return _duration <= _timeElapsed; }

    void Tick(float deltaTime) { _timeElapsed += double{SpeedFactor()} * deltaTime; }

    /// Goes on where a saved one was. Its duration is what the game data says today.
    void Load(const BuildJobSaveModel& saved);
    BuildJobSaveModel Save() const;

private:
    const std::vector<float>& _speedFactors;
    const float _duration;
    double _timeElapsed = 0;
    int _speedLevel = 0;
};

/// Raises a zone's level: at once, or by a job that takes its time.
class ZoneBuildSubController {
public:
    explicit ZoneBuildSubController(ZoneQuillanController& zone) : zone(zone) {}

    /// There is a next level, and it isn't being built yet.
    bool CanLevelUp() const;
    bool IsBuilding() const { return _buildJob.has_value(); }
    float Progress() const { return _buildJob ? _buildJob->Progress() : 1; }
    /// In real seconds.
    float RemainingTime() const { return _buildJob ? _buildJob->RemainingDuration() : 0; }
    int SpeedLevel() const { return _buildJob ? _buildJob->SpeedLevel() : 0; }

    /// Begins the next level, which may be there at once. False, and nothing happens, while one is being built or when
    /// there is none.
    bool LevelUp();
    /// The next level without its work.
    void LevelUpInstantly();
    /// Ends the running work now.
    void FinishBuildingProcess();
    void SpeedUp() { ChangeSpeed(+1); }
    void SpeedDown() { ChangeSpeed(-1); }

    /// Also for the whole hours of an absence, and then with a time below 0 to take back the excess of the last one.
    void Tick(float deltaTime);
    void Load(const BuildJobSaveModel& saved);
    std::optional<BuildJobSaveModel> Save() const;
    /// Shows the zone as it is, with the sign of its work.
    void ShowState();
    void Dispose();

private:
    void ChangeSpeed(int levels);
    void OnBuildJobUpdated();
    void OnBuildJobFinished();

    ZoneQuillanController& zone;
    std::optional<BuildJobController> _buildJob; // none while nothing is built
    engine::Ref<ZoneBuildJobView> _view;
    engine::Injected<ZoneSettings> _settings;
    engine::Injected<ZoneBuildJobViewsPool> _viewsPool;
    engine::Injected<IZonesEventsListenerProxy> _listener;
};

} // namespace game
