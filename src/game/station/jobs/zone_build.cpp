#include "game/station/jobs/zone_build.h"

#include "game/save/city_records.h"
#include "game/station/jobs/building_sign.h"
#include "game/station/zone_controller.h"
#include "game/station/zone_events.h"

namespace game {

void BuildJobController::SetSpeedLevel(int speedLevel) {
    _speedLevel = std::max(0, std::min(speedLevel, static_cast<int>(_speedFactors.size()) - 1));
}

float BuildJobController::SpeedFactor() const {
    return _speedFactors.empty() ? 1 : _speedFactors[static_cast<size_t>(_speedLevel)];
}

float BuildJobController::Duration() const {
    return SpeedFactor() > 0 ? _duration / SpeedFactor() : _duration;
}

float BuildJobController::Progress() const {
    return static_cast<float>(std::clamp(_timeElapsed / _duration, 0.0, 1.0));
}

void BuildJobController::Load(const BuildJobSaveModel& saved) {
    SetSpeedLevel(saved.speedLevel);
    _timeElapsed = saved.timeElapsed;
}

BuildJobSaveModel BuildJobController::Save() const {
    return {_duration, static_cast<float>(_timeElapsed), _speedLevel};
}

bool ZoneBuildSubController::CanLevelUp() const {
    return !IsBuilding() && !zone.IsAtMaxLevel();
}

bool ZoneBuildSubController::LevelUp() {
    if (!CanLevelUp()) return false;
    const float duration = zone.model.GetBuildDuration(zone.model.level + 1);
    if (duration > 0) {
        _buildJob.emplace(_settings->buildSpeedFactors, duration);
        ShowState();
    } else {
        OnBuildJobFinished();
    }
    return true;
}

void ZoneBuildSubController::LevelUpInstantly() {
    if (!zone.IsAtMaxLevel()) OnBuildJobFinished();
}

void ZoneBuildSubController::FinishBuildingProcess() {
    if (IsBuilding()) OnBuildJobFinished();
}

void ZoneBuildSubController::ChangeSpeed(int levels) {
    if (_buildJob) _buildJob->SetSpeedLevel(_buildJob->SpeedLevel() + levels);
}

void ZoneBuildSubController::Tick(float deltaTime) {
    if (!_buildJob) return;
    _buildJob->Tick(deltaTime);
    if (_buildJob->IsFinished())
        OnBuildJobFinished();
    else
        OnBuildJobUpdated();
}

void ZoneBuildSubController::Load(const BuildJobSaveModel& saved) {
    if (saved.duration <= saved.timeElapsed || !LevelUp() || !_buildJob) return;
    _buildJob->Load(saved);
    Tick(0);
}

std::optional<BuildJobSaveModel> ZoneBuildSubController::Save() const {
    return _buildJob ? std::optional(_buildJob->Save()) : std::nullopt;
}

void ZoneBuildSubController::ShowState() {
    ZoneView* zoneView = zone.View();
    if (!zoneView) return;
    if (!IsBuilding()) return zoneView->ShowLevel(zone.model.level);
    zoneView->ShowBuilding();
    if (!_view) _view = _viewsPool->Provide();
    _view->BindTo(*zoneView);
    OnBuildJobUpdated();
}

void ZoneBuildSubController::Dispose() {
    if (_view) _viewsPool->Free(*_view);
    _view = nullptr;
}

void ZoneBuildSubController::OnBuildJobUpdated() {
    if (ZoneView* zoneView = zone.View()) zoneView->ShowBuildingProgress(Progress());
    if (_view) _view->ShowProgress(Progress(), RemainingTime());
}

void ZoneBuildSubController::OnBuildJobFinished() {
    ++zone.model.level;
    _buildJob.reset();
    Dispose();
    zone.Refresh();
    _listener->OnZoneBuildFinished(zone);
}

} // namespace game
