#pragma once

#include <string>
#include <vector>

#include "framework/server/server_time.h"
#include "framework/ui/menu/main_menu.h"
#include "game/analytics/events.h"

/// Rewarded videos, whichever advert network they come from.
namespace game {

class GameStaticModel;
class UserModel;

/// The advert networks, as the game data names them and analytics hear of them.
enum class EProvider { TarvoAds = 0, AdNetwork = 5 };

struct IVideoAdListener {
    virtual ~IVideoAdListener() = default;
    // Whether there is a next one
    virtual void OnVideoReceived() = 0;
    virtual void OnVideoNotReceived() = 0;
    // How the one that was shown has ended
    virtual void OnVideoFinishes(EProvider provider, bool videoWasRewarded) = 0;
    virtual void OnVideoCanceled() = 0;
    virtual void OnVideoFailed() = 0;

    virtual void OnOfferwallOpened() = 0;
    virtual void OnOfferwallClosed() = 0;
};

/// An advert network. It signs up as Each<IVideoAdProvider>.
struct IVideoAdProvider {
    virtual ~IVideoAdProvider() = default;
    virtual EProvider AdProvider() const = 0;
    virtual void Initialize(const std::string& userId, engine::Ref<IVideoAdListener> listener) = 0;
    virtual bool IsVideoAvailable() const = 0;
    virtual void PreloadVideo() = 0;
    /// False if it has none to show. Else its listener hears how that ended, once.
    virtual bool ShowVideo() = 0;
    virtual bool IsOfferwallAvailable() const = 0;
    virtual bool ShowOfferWall() = 0;
};

/// Shows one video at a time, so many a day.
class VideoAdSystem final : public engine::Object, public IVideoAds, public IVideoAdListener {
public:
    using Answer = engine::Handler<bool>;

    /// Once a start. The day's count begins anew only here.
    void Initialize();
    /// Answers when a provider next says whether it has one. Providers only tell of changes, so after the start that
    /// may never happen: ask IsVideoAvailable instead.
    void PreloadVideo(const Answer& onVideoReceived = {});
    bool IsVideoAvailable() const;
    /// Answers once: true if the network rewards the player for it.
    void ShowVideo(std::string_view context, const Answer& onVideoShown);
    void ShowVideo(std::string_view context) override { ShowVideo(context, {}); }

    int WatchedVideos() const; ///< of the day, rewarded or not
    bool IsMaxWatchedVideosReached() const;

    /// False if no provider has one.
    bool ShowOfferwall(const engine::Handler<>& onOpened, const engine::Handler<>& onClosed);
    bool IsOfferwallAvailable() const;

private:
    using Action = VideoAdEvent::VIDEO_AD_EVENT_ACTION;

    void OnVideoReceived() override;
    void OnVideoNotReceived() override;
    void OnVideoFinishes(EProvider provider, bool videoWasRewarded) override;
    void OnVideoCanceled() override;
    void OnVideoFailed() override;
    void OnOfferwallOpened() override;
    void OnOfferwallClosed() override;

    void StartNewDay();
    bool IsEnabled() const;
    std::vector<IVideoAdProvider*> Providers() const;
    /// Those that the game data names, the preferred ones first.
    std::vector<IVideoAdProvider*> ProvidersInOrder() const;
    void EndVideo(bool isRewarded);
    /// Once between two requests for the next video.
    void TellAvailability(Action action);
    void Tell(Action action, std::string zone = "", std::string provider = "") const;

    std::vector<EProvider> _adProvidersOrder;
    Answer _onVideoReceivedAction, _onVideoShownAction;
    engine::Handler<> _onOfferwallOpenedAction, _onOfferwallClosedAction;
    int _adProviderReplies = 0; ///< since the last request for the next video
    bool _adProviderTracked = false;
    std::string _context; ///< of the last request, even if it was refused because a video was already shown
    bool _showingVideo = false;

    engine::Injected<engine::Container> _container;
    engine::Injected<UserModel> _userModel;
    engine::Injected<GameStaticModel> _gameStaticModel;
    engine::Injected<ITimeProvider> _serverTime;
    engine::Injected<IAnalyticsProvider> _analyticsProvider;
};

} // namespace game
