#include "standin/videos.h"

#include <algorithm>

#include "engine/inject/installer.h"
#include "engine/preferences.h"
#include "engine/scene/scenes.h"
#include "framework/start/restart_manager.h"
#include "framework/ui/sound/music_service.h"
#include "framework/ui/sound/sound_service.h"
#include "game/special_workers/special_workers_system.h"

namespace game::standin {
namespace {

constexpr std::string_view watchedPreference = "TOTAL_VIDEOS_WATCHED";

const auto& advertPopup = engine::ComponentType::Of<AdvertPopup>("AdvertPopup");

const engine::Installer installer("VideoModuleInstaller", [](engine::Container& container) {
    container.Bind<VideoSettings>().To<VideoSettings>();
    container.Bind<AdvertPopup>().From(&engine::InScene<AdvertPopup>);
    container.Bind<IVideoService>().To<VideoService>();
});

} // namespace

// AdvertPopup

void AdvertPopup::List(engine::Fields& f) {
    Popup::List(f);
    f("_seconds", _seconds)("_bar", _bar);
}

void AdvertPopup::TickInternal(float) {
    _bar->SetValue(VisibleElapsedTime() / _seconds);
    if (IsWatched()) OnCloseButtonClicked();
}

// VideoService

VideoService::~VideoService() {
    if (_isPlaying) SetPlaying(false);
}

bool VideoService::HasNoAds() const {
    const auto keepsAdsAway = [](const SpecialWorkerModel& worker) { return worker.isUnlocked && worker.keepsAdsAway; };
    return _specialWorkers && std::ranges::any_of(_specialWorkers->SpecialWorkers(), keepsAdsAway);
}

int VideoService::TotalVideosWatched() const {
    return engine::Preferences::The().GetInt(watchedPreference);
}

void VideoService::WatchVideo(std::string_view, engine::Ref<IVideoEventsListener> listener) {
    if (HasNoAds()) {
        listener->OnVideoFinished();
        return;
    }
    if (uiSystem->IsOnStack(*menu)) return;
    _listener = std::move(listener);
    Dispose(); // the last one may have gone with its city
    Initialize();
    ShowMenu().Detach();
}

void VideoService::SubscribeToEventsInternal() {
    menu->onHide.Add(engine::On<&VideoService::OnAdvertHidden>(*this));
}

void VideoService::UnSubscribeToEventsInternal() {
    menu->onHide.Remove(engine::On<&VideoService::OnAdvertHidden>(*this));
}

void VideoService::OnAdvertHidden(Menu&) {
    SetPlaying(false);
    const bool isWatched = menu->IsWatched();
    if (isWatched) engine::Preferences::The().SetInt(watchedPreference, TotalVideosWatched() + 1);
    if (const auto listener = std::exchange(_listener, {}))
        isWatched ? listener->OnVideoFinished() : listener->OnVideoCanceled();
}

void VideoService::SetPlaying(bool isPlaying) {
    _isPlaying = isPlaying;
    if (_musicService) _musicService->SetVolume(isPlaying ? 0 : 1);
    if (_soundService) _soundService->SetVolume(isPlaying ? 0 : 1);
    if (_restartManager) _restartManager->SetChecksDisabled(isPlaying);
}

} // namespace game::standin
