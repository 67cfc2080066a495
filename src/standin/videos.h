#pragma once

#include "engine/canvas/controls.h"
#include "engine/record/settings.h"
#include "framework/ui/menu/popups.h"
#include "game/adverts/video_button.h"

namespace game {

class RestartManager;
struct IMusicService;
struct ISpecialWorkersSystem;

} // namespace game

namespace game::standin {

struct VideoSettings : engine::Settings<VideoSettings> {
    bool hasVideo = true; ///< whether there is one to watch
    void List(engine::Fields& f) { f("hasVideo", hasVideo); }
};

/// Takes the place of a rewarded video, and about as much patience.
class AdvertPopup final : public Popup {
public:
    /// To its end; else the player has closed it before.
    bool IsWatched() const { return VisibleElapsedTime() >= _seconds; }

    void List(engine::Fields& f) override;

private:
    void TickInternal(float deltaTime) override;

    float _seconds = 3;
    engine::Ref<engine::Slider> _bar;
};

/// While a video is shown there is no music, and nobody has to touch the screen.
class VideoService final : public MenuController<AdvertPopup>, public IVideoService {
public:
    ~VideoService() override;

    bool HasVideo() const override { return _settings->hasVideo; }
    bool HasNoAds() const override;
    int TotalVideosWatched() const override;
    void WatchVideo(std::string_view context, engine::Ref<IVideoEventsListener> listener) override;

private:
    void SubscribeToEventsInternal() override;
    void UnSubscribeToEventsInternal() override;
    void PostShow() override { SetPlaying(true); }
    void OnAdvertHidden(Menu&);
    void SetPlaying(bool isPlaying);

    bool _isPlaying = false;
    engine::Ref<IVideoEventsListener> _listener;

    engine::Injected<VideoSettings> _settings;
    engine::MaybeInjected<ISpecialWorkersSystem> _specialWorkers;
    engine::MaybeInjected<IMusicService> _musicService;
    engine::MaybeInjected<ISoundService> _soundService;
    engine::MaybeInjected<RestartManager> _restartManager;
};

} // namespace game::standin
