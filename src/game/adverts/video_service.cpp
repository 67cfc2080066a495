#include "game/adverts/video_service.h"

#include <algorithm>

#include "engine/inject/installer.h"
#include "engine/preferences.h"
#include "framework/start/restart_manager.h"
#include "framework/ui/menu/ui_system.h"
#include "framework/ui/sound/music_service.h"
#include "framework/ui/sound/sound_service.h"
#include "game/adverts/video_ads.h"
#include "game/special_workers/special_workers_system.h"

namespace game {
namespace {

constexpr std::string_view watchedPreference = "TOTAL_VIDEOS_WATCHED";

const engine::Installer installer("VideoModuleInstaller", [](engine::Container& container) {
    container.Bind<IVideoService>().To<VideoService>();
});

} // namespace

/// The game may start anew in the middle of a video; sound and music outlast that.
VideoService::~VideoService() {
    if (_isWatching) SetWatching(false);
}

bool VideoService::HasVideo() const {
    return _videoSystem->IsVideoAvailable();
}

bool VideoService::HasNoAds() const {
    const auto keepsAdsAway = [](const SpecialWorkerModel& worker) { return worker.isUnlocked && worker.keepsAdsAway; };
    return _specialWorkers && std::ranges::any_of(_specialWorkers->SpecialWorkers(), keepsAdsAway);
}

int VideoService::TotalVideosWatched() const {
    return static_cast<int>(engine::Preferences::The().GetInt(watchedPreference));
}

void VideoService::WatchVideo(std::string_view context, engine::Ref<IVideoEventsListener> viewer) {
    if (HasNoAds()) return viewer->OnVideoFinished();
    if (_isWatching) return viewer->OnVideoCanceled();
    listener = std::move(viewer);
    videoStartTime = _timeService->Time();
    SetWatching(true);
    _videoSystem->ShowVideo(context, engine::On<&VideoService::OnVideoShown>(*this));
}

void VideoService::OnVideoShown(bool isRewarded) {
    SetWatching(false);
    const bool isWatched = isRewarded || _timeService->Time() - videoStartTime >= MIN_TIME_FOR_SUCCESS;
    if (isWatched) engine::Preferences::The().SetInt(watchedPreference, TotalVideosWatched() + 1);
    if (const auto viewer = std::exchange(listener, {}))
        isWatched ? viewer->OnVideoFinished() : viewer->OnVideoCanceled();
}

void VideoService::SetWatching(bool isWatching) {
    _isWatching = isWatching;
    if (isWatching) menu = _uiSystem ? _uiSystem->TopMostMenu() : nullptr;
    if (menu) menu->mustStayOpen = isWatching;
    if (_musicService) _musicService->SetVolume(isWatching ? 0 : 1);
    if (_soundService) _soundService->SetVolume(isWatching ? 0 : 1);
    if (_restartManager) _restartManager->SetChecksDisabled(isWatching);
}

} // namespace game
