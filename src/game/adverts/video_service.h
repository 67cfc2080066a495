#pragma once

#include "framework/server/server_time.h"
#include "game/adverts/video_button.h"

namespace game {

class Menu;
class RestartManager;
class UISystem;
class VideoAdSystem;
struct IMusicService;
struct ISoundService;
struct ISpecialWorkersSystem;

/// While a video is shown the game is silent, and doesn't start anew if nobody touches it. The menu from which it was
/// asked for stays open until it is over, however long the network takes: that menu gives the reward.
class VideoService final : public engine::Object, public IVideoService {
public:
    static constexpr int MIN_TIME_FOR_SUCCESS = 15; ///< seconds that count as watched, whatever the network says

    ~VideoService() override;

    bool HasVideo() const override;
    bool HasNoAds() const override;
    int TotalVideosWatched() const override;
    bool IsWatching() const override { return _isWatching; }
    void WatchVideo(std::string_view context, engine::Ref<IVideoEventsListener> listener) override;

private:
    void OnVideoShown(bool isRewarded);
    void SetWatching(bool isWatching);

    bool _isWatching = false;
    engine::Ref<IVideoEventsListener> listener; ///< of the video that is shown
    engine::Ref<Menu> menu;                     ///< where it was asked for; null on the HUD
    int64_t videoStartTime = 0;                 ///< by the server's clock

    engine::Injected<VideoAdSystem> _videoSystem;
    engine::Injected<ITimeProvider> _timeService;
    engine::MaybeInjected<ISpecialWorkersSystem> _specialWorkers;
    engine::MaybeInjected<IMusicService> _musicService;
    engine::MaybeInjected<ISoundService> _soundService;
    engine::MaybeInjected<RestartManager> _restartManager;
    engine::MaybeInjected<UISystem> _uiSystem;
};

} // namespace game
