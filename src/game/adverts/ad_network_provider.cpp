#include "game/adverts/ad_network_provider.h"

#include "engine/base/log.h"
#include "engine/frame.h"
#include "framework/debug.h"
#include "framework/start/tasks.h"

namespace game {
namespace {

namespace log = engine::log;

constexpr const char* network = "AdNetwork"; // as analytics hear of it
constexpr const char* rewardedVideo = "Rewarded Video";

constexpr int videoNotLoaded = -1;
constexpr std::pair<int, const char*> errors[] = {
    {videoNotLoaded, "VideoNotLoaded"}, {509, "NoAdsToShow"},         {510, "ServerResponseFailed"},
    {520, "NoInternetConnection"},      {524, "PlacementCapReached"}, {526, "DailyCapReached"},
};

std::string ErrorName(int code) {
    for (const auto& [known, name] : errors)
        if (known == code) return name;
    return std::to_string(code);
}

/// For developers who check how the network is built in: no scene has this task until they add it.
const auto& testIntegration =
    engine::ComponentType::Of<TaskCalling<&IAdNetwork::ValidateIntegration>>("TaskTestAdNetworkIntegration");

} // namespace

const std::string& AdNetworkSettings::GameId() const {
#ifdef __ANDROID__
    return androidGameId;
#else
    return iosGameId;
#endif
}

void AdNetworkVideoProvider::OnMade() {
    engine::AppEvents::The().paused.Add(engine::On<&AdNetworkVideoProvider::OnApplicationPause>(*this));
}

void AdNetworkVideoProvider::OnApplicationPause(bool isPaused) {
    log::Info("#Video# Application paused: {}", isPaused);
    _network->OnApplicationPause(isPaused);
}

void AdNetworkVideoProvider::Initialize(const std::string& userId, engine::Ref<IVideoAdListener> listener) {
    log::Info("#Video# Initializing the advert network");
    _listener = std::move(listener);
    if (Debug::isDebugBuild) _network->ValidateIntegration();
    _network->SetUserId(userId);
    _network->Initialize(_settings->GameId(), engine::Ref<IAdNetworkListener>(this));
}

// Videos

bool AdNetworkVideoProvider::IsVideoAvailable() const {
    return _isVideoAvailable || _network->IsRewardedVideoAvailable();
}

void AdNetworkVideoProvider::PreloadVideo() {
    log::Info("#Video# The advert network loads rewarded videos by itself");
}

bool AdNetworkVideoProvider::ShowVideo() {
    if (!IsVideoAvailable()) {
        TellFailure(videoNotLoaded);
        return false;
    }
    _isVideoRewarded = false;
    _network->ShowRewardedVideo();
    return true;
}

void AdNetworkVideoProvider::OnRewardedVideoAvailabilityChanged(bool isAvailable) {
    log::Info("#Video# Rewarded video available: {}", isAvailable);
    _isVideoAvailable = isAvailable;
    if (!isAvailable) return _listener->OnVideoNotReceived();
    _analyticsProvider->SendEvent(DesignEvent("Received", {}, {"Videos", network, rewardedVideo}));
    _listener->OnVideoReceived();
}

void AdNetworkVideoProvider::OnRewardedVideoOpened() {
    Tell("Opened");
    _messageBus->Notify(StartedVideo{.type = rewardedVideo});
}

void AdNetworkVideoProvider::OnRewardedVideoStarted() {
    Tell("Started");
    _messageBus->Notify(StartedVideo{.type = "Video"});
}

void AdNetworkVideoProvider::OnRewardedVideoRewarded() {
    Tell("Rewarded");
    _messageBus->Notify(RewardedVideo());
    _isVideoRewarded = true;
}

void AdNetworkVideoProvider::OnRewardedVideoEnded() {
    Tell("Ended");
    _messageBus->Notify(EndedVideo());
}

void AdNetworkVideoProvider::OnRewardedVideoClosed() {
    _messageBus->Notify(ClosedVideo{.type = rewardedVideo});
    Tell("Closed");
    _listener->OnVideoFinishes(AdProvider(), _isVideoRewarded);
}

void AdNetworkVideoProvider::OnRewardedVideoShowFailed(int errorCode) {
    TellFailure(errorCode);
    _listener->OnVideoFailed();
}

void AdNetworkVideoProvider::TellFailure(int errorCode) const {
    _messageBus->Notify(FailedVideo());
    Tell(ErrorName(errorCode), {"Failed"});
}

void AdNetworkVideoProvider::Tell(std::string what, std::vector<std::string> moreCategories) const {
    log::Info("#Video# Rewarded video: {}", what);
    std::vector<std::string> categories{"Video", network, rewardedVideo};
    categories.insert(categories.end(), moreCategories.begin(), moreCategories.end());
    _analyticsProvider->SendEvent(DesignEvent(std::move(what), {}, std::move(categories)));
}

// The offerwall

bool AdNetworkVideoProvider::ShowOfferWall() {
    _network->ShowOfferwall();
    return _network->IsOfferwallAvailable();
}

} // namespace game
