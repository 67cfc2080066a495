#pragma once

#include <string>

#include "engine/base/object.h"

/// What the game asks of an advert network on the player's device.
namespace game {

/// One video is opened, started, rewarded unless it is closed too early, ended and closed; or it can't be shown.
struct IAdNetworkListener {
    virtual ~IAdNetworkListener() = default;
    virtual void OnRewardedVideoAvailabilityChanged(bool isAvailable) = 0;
    virtual void OnRewardedVideoOpened() = 0;
    virtual void OnRewardedVideoStarted() = 0;
    virtual void OnRewardedVideoRewarded() = 0;
    virtual void OnRewardedVideoEnded() = 0;
    virtual void OnRewardedVideoClosed() = 0;
    virtual void OnRewardedVideoShowFailed(int errorCode) = 0;
    virtual void OnOfferwallOpened() = 0;
    virtual void OnOfferwallClosed() = 0;
};

/// The listener hears of everything in later frames. Videos are loaded without being asked for.
struct IAdNetwork {
    virtual ~IAdNetwork() = default;
    virtual void SetUserId(const std::string& id) = 0;
    virtual void Initialize(const std::string& appKey, engine::Ref<IAdNetworkListener> listener) = 0;
    virtual bool IsRewardedVideoAvailable() const = 0;
    virtual void ShowRewardedVideo() = 0;
    virtual bool IsOfferwallAvailable() const = 0;
    virtual void ShowOfferwall() = 0;
    virtual void OnApplicationPause(bool isPaused) = 0;
    /// Writes into its own log what is missing for it to work.
    virtual void ValidateIntegration() = 0;
};

} // namespace game
