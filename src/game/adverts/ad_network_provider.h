#pragma once

#include "engine/record/settings.h"
#include "framework/message_bus.h"
#include "game/adverts/ad_network.h"
#include "game/adverts/video_ads.h"

namespace game {

// What becomes of a video, for the message bus

struct StartedVideo : IMessageBusEvent {
    std::string_view type;
};
struct ClosedVideo : IMessageBusEvent {
    std::string_view type;
};
struct EndedVideo : IMessageBusEvent {};
struct RewardedVideo : IMessageBusEvent {};
struct FailedVideo : IMessageBusEvent {};

/// The game's keys at the advert network.
struct AdNetworkSettings : engine::Settings<AdNetworkSettings> {
    std::string androidGameId, iosGameId;
    /// On this device.
    const std::string& GameId() const;
    void List(engine::Fields& f) { f("androidGameId", androidGameId)("iosGameId", iosGameId); }
};

/// The game's advert network. Only a video that is rewarded before it is closed counts as such.
class AdNetworkVideoProvider final : public engine::Object, public IVideoAdProvider, public IAdNetworkListener {
public:
    EProvider AdProvider() const override { return EProvider::AdNetwork; }
    void Initialize(const std::string& userId, engine::Ref<IVideoAdListener> listener) override;
    bool IsVideoAvailable() const override;
    void PreloadVideo() override;
    bool ShowVideo() override;
    bool IsOfferwallAvailable() const override { return _network->IsOfferwallAvailable(); }
    bool ShowOfferWall() override;

private:
    void OnMade() override;
    void OnApplicationPause(bool isPaused);

    void OnRewardedVideoAvailabilityChanged(bool isAvailable) override;
    void OnRewardedVideoOpened() override;
    void OnRewardedVideoStarted() override;
    void OnRewardedVideoRewarded() override;
    void OnRewardedVideoEnded() override;
    void OnRewardedVideoClosed() override;
    void OnRewardedVideoShowFailed(int errorCode) override;
    void OnOfferwallOpened() override { _listener->OnOfferwallOpened(); }
    void OnOfferwallClosed() override { _listener->OnOfferwallClosed(); }

    void Tell(std::string what, std::vector<std::string> moreCategories = {}) const;
    void TellFailure(int errorCode) const;

    engine::Ref<IVideoAdListener> _listener;
    bool _isVideoAvailable = false; ///< as last reported
    bool _isVideoRewarded = false;  ///< the one that is shown

    engine::Injected<AdNetworkSettings> _settings;
    engine::Injected<IAdNetwork> _network;
    engine::Injected<IAnalyticsProvider> _analyticsProvider;
    engine::Injected<IMessageBus> _messageBus;
};

} // namespace game
