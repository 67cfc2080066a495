#pragma once

#include "engine/canvas/canvas.h"
#include "engine/tween/tween.h"
#include "framework/message_bus.h"
#include "framework/server/server_time.h"
#include "framework/ui/parts/button.h"

namespace game {

struct IVideoEventsListener {
    virtual ~IVideoEventsListener() = default;
    virtual void OnVideoFinished() = 0;
    virtual void OnVideoCanceled() = 0;
    virtual void OnVideoError() = 0;
};

/// Videos that reward whoever watches them.
struct IVideoService {
    virtual ~IVideoService() = default;
    virtual bool HasVideo() const = 0;
    /// The player has removed the adverts; a video then counts as watched at once.
    virtual bool HasNoAds() const = 0;
    virtual int TotalVideosWatched() const = 0;
    /// From the request to its answer. Whatever would take the player elsewhere waits for that.
    virtual bool IsWatching() const { return false; }
    /// Tells the listener how it went, if that is still there. One at a time: another request meanwhile is answered
    /// "not watched" at once.
    virtual void WatchVideo(std::string_view context, engine::Ref<IVideoEventsListener> listener) = 0;
};

/// The player has watched an advert, or may have hired staff, one of whom ends all adverts.
struct AdvertsBusEvent : IMessageBusEvent {};

/// Shows a video and tells how that went. It looks every second whether there is one.
class VideoButton final : public ButtonBase, public IVideoEventsListener {
public:
    enum class Mode { None, Normal, NoVideo, NoAdsUnlocked };

    std::string context = "DEFAULT_CONTEXT"; ///< where in the game the advert stands
    engine::Event<> onVideoWatched, onVideoCanceled, onVideoError;

    void Initialize() override;
    void Dispose() override;
    void Refresh();
    Mode CurrentMode() const { return mode; }

    void List(engine::Fields& f) override;

private:
    void OnClickDetected() override;
    void OnVideoFinished() override;
    void OnVideoCanceled() override { onVideoCanceled.Raise(); }
    void OnVideoError() override { onVideoError.Raise(); }
    void OnSecondElapsed(const SecondElapsedEvent& event);
    void SubscribeToEvents();
    void UnSubscribeToEvents();
    void ChangeMode(Mode nextMode);

    bool _autoDisable = true;
    engine::Ref<engine::CanvasGroup> normalArea, noVideoArea, noAdsArea, buttonArea;
    engine::Injected<IVideoService> _videoService;
    engine::Injected<IMessageBus> _messageBus;
    Mode mode = Mode::None;
    engine::Tween _transition; // to this mode
    bool isSubscribedToEvents = false;
};

} // namespace game
