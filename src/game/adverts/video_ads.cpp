#include "game/adverts/video_ads.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/inject/installer.h"
#include "engine/preferences.h"
#include "engine/record/enum_names.h"
#include "framework/gamedata/game_static_model.h"
#include "framework/server/accounts/user_model.h"
#include "framework/start/tasks.h"
#include "game/adverts/ad_network_provider.h"

namespace game {
namespace {

using engine::Preferences;
namespace log = engine::log;

constexpr std::string_view KEY_WATCHED_VIDEOS = "VideoAdSystem_watchedVideos";
constexpr std::string_view KEY_LAST_WATCHED_VIDEOS_RESET_DATE = "VideoAdSystem_lastWatchedVideosResetDate";

const engine::Installer installer("DIVideoAdInstaller", [](engine::Container& container) {
    container.Bind<VideoAdSystem, IVideoAds>().To<VideoAdSystem>();
    container.Bind<AdNetworkSettings>().To<AdNetworkSettings>();
    container.Bind<AdNetworkVideoProvider, engine::Each<IVideoAdProvider>>().To<AdNetworkVideoProvider>();
});

} // namespace

// What there is

void VideoAdSystem::Initialize() {
    log::Info("#Video# Video system initializating...");
    StartNewDay();
    _adProvidersOrder.clear();
    if (const ConfigurationStaticModel* config = _gameStaticModel->GetConfiguration())
        for (const std::string& name : config->video_ad_providers_order)
            if (const auto kind = engine::EnumValue<EProvider>(name)) _adProvidersOrder.push_back(*kind);
    for (IVideoAdProvider* provider : Providers())
        provider->Initialize(_userModel->id_user, engine::Ref<IVideoAdListener>(this));
    log::Info("#Video# Video system initialization DONE.");
}

/// By the server's clock, in universal time.
void VideoAdSystem::StartNewDay() {
    constexpr int day = 24 * 60 * 60; // seconds
    const int64_t now = _serverTime->Time();
    auto& preferences = Preferences::The();
    if (preferences.GetInt(KEY_LAST_WATCHED_VIDEOS_RESET_DATE) / day == now / day) return;
    preferences.SetInt(KEY_LAST_WATCHED_VIDEOS_RESET_DATE, now);
    preferences.SetInt(KEY_WATCHED_VIDEOS, 0);
}

bool VideoAdSystem::IsEnabled() const {
    const ConfigurationStaticModel* config = _gameStaticModel->GetConfiguration();
    return config && config->video_ads_enabled;
}

int VideoAdSystem::WatchedVideos() const {
    return Preferences::The().GetInt(KEY_WATCHED_VIDEOS);
}

bool VideoAdSystem::IsMaxWatchedVideosReached() const {
    const ConfigurationStaticModel* config = _gameStaticModel->GetConfiguration();
    return !config || WatchedVideos() >= config->max_daily_video_ads;
}

std::vector<IVideoAdProvider*> VideoAdSystem::Providers() const {
    return _container->All<IVideoAdProvider>();
}

std::vector<IVideoAdProvider*> VideoAdSystem::ProvidersInOrder() const {
    std::vector<IVideoAdProvider*> inOrder;
    for (const EProvider kind : _adProvidersOrder)
        std::ranges::copy_if(Providers(), std::back_inserter(inOrder),
                             [kind](const IVideoAdProvider* provider) { return provider->AdProvider() == kind; });
    return inOrder;
}

bool VideoAdSystem::IsVideoAvailable() const {
    return IsEnabled() && !IsMaxWatchedVideosReached() &&
           std::ranges::any_of(Providers(), &IVideoAdProvider::IsVideoAvailable);
}

void VideoAdSystem::PreloadVideo(const Answer& onVideoReceived) {
    log::Info("#Video# Preloading video.");
    if (!IsEnabled()) {
        log::Info("#Video# Canceling video preload. Video Ads are disabled in the config file.");
        return onVideoReceived(false);
    }
    _adProviderReplies = 0;
    _adProviderTracked = false;
    if (IsMaxWatchedVideosReached()) {
        log::Info("#Video# Unable to preload videos. Max videos reached.");
        return onVideoReceived(false);
    }
    _onVideoReceivedAction = onVideoReceived;
    log::Info("#Video# Trying to preload videos for each provider.");
    for (IVideoAdProvider* provider : Providers()) provider->PreloadVideo();
}

void VideoAdSystem::OnVideoReceived() {
    log::Info("#Video# Received new video.");
    ++_adProviderReplies;
    TellAvailability(Action::Available);
    std::exchange(_onVideoReceivedAction, {})(true);
}

void VideoAdSystem::OnVideoNotReceived() {
    log::Info("#Video# Recived NO new video.");
    if (std::cmp_equal(++_adProviderReplies, Providers().size())) TellAvailability(Action::NoVideos);
    std::exchange(_onVideoReceivedAction, {})(false);
}

void VideoAdSystem::TellAvailability(Action action) {
    if (!std::exchange(_adProviderTracked, true)) Tell(action);
}

void VideoAdSystem::Tell(Action action, std::string zone, std::string provider) const {
    _analyticsProvider->SendEvent(VideoAdEvent(action, std::move(zone), std::move(provider)));
}

// One that is shown

void VideoAdSystem::ShowVideo(std::string_view context, const Answer& onVideoShown) {
    log::Info("#Video# Trying to show video");
    if (!IsEnabled()) {
        log::Info("#Video# Canceling visualization. Video Ads are disabled in the config file.");
        return onVideoShown(false);
    }
    if (IsMaxWatchedVideosReached()) {
        log::Info("#Video# Canceling visualization. Max videos reached as configured in the config file.");
        Tell(Action::MaxVideos, std::string(context));
        return onVideoShown(false);
    }
    _context = context;
    if (_showingVideo) {
        log::Info("#Video# Canceling visualization. Already showing a video.");
        return onVideoShown(false);
    }
    _onVideoShownAction = onVideoShown;
    _showingVideo = true;
    const bool hasOrder = !_adProvidersOrder.empty();
    log::Info("#Video# Showing video in {} order.", hasOrder ? "server" : "default");
    if (std::ranges::none_of(hasOrder ? ProvidersInOrder() : Providers(), &IVideoAdProvider::ShowVideo))
        OnVideoFailed();
}

void VideoAdSystem::OnVideoFinishes(EProvider provider, bool videoWasRewarded) {
    log::Info("#Video# Video has finished. Rewarded: {}", videoWasRewarded ? "True" : "False");
    Tell(Action::Saw, _context, std::string(engine::EnumName(provider)));
    Preferences::The().SetInt(KEY_WATCHED_VIDEOS, WatchedVideos() + 1);
    log::Info("#Video# Preloading the next video after finishing one.");
    EndVideo(videoWasRewarded);
}

void VideoAdSystem::OnVideoCanceled() {
    log::Info("#Video# Video has been canceled by the user.");
    Tell(Action::Cancelled, _context);
    log::Info("#Video# Preloading the next video after canceling one.");
    EndVideo(false);
}

void VideoAdSystem::OnVideoFailed() {
    log::Info("#Video# Video failed to be shown.");
    log::Info("#Video# Preloading the next video after failing to show the previous one.");
    EndVideo(false);
}

void VideoAdSystem::EndVideo(bool isRewarded) {
    _showingVideo = false;
    PreloadVideo();
    std::exchange(_onVideoShownAction, {})(isRewarded);
}

// The offerwall

bool VideoAdSystem::ShowOfferwall(const engine::Handler<>& onOpened, const engine::Handler<>& onClosed) {
    _onOfferwallOpenedAction = onOpened;
    _onOfferwallClosedAction = onClosed;
    return std::ranges::any_of(ProvidersInOrder(), &IVideoAdProvider::ShowOfferWall);
}

bool VideoAdSystem::IsOfferwallAvailable() const {
    return std::ranges::any_of(ProvidersInOrder(), &IVideoAdProvider::IsOfferwallAvailable);
}

void VideoAdSystem::OnOfferwallOpened() {
    log::Info("#Video# Offerwall opened");
    _analyticsProvider->SendEvent(DesignEvent("OfferwallOpened", {}, {"Offerwall"}));
    _onOfferwallOpenedAction();
}

void VideoAdSystem::OnOfferwallClosed() {
    log::Info("#Video# Offerwall closed");
    _analyticsProvider->SendEvent(DesignEvent("OfferwallClosed", {}, {"Offerwall"}));
    _onOfferwallClosedAction();
}

// At the start. A journey runs the same tasks again, but it is no new start.

namespace {

class TaskInitVideoAds final : public Task {
    void DoStart() override {
        dontRunAgain = true;
        _videoAds->Initialize();
        Complete();
    }
    engine::Injected<VideoAdSystem> _videoAds;
};

/// Nobody waits long for a network that doesn't answer.
class TaskPreloadVideoAd final : public Task {
    static constexpr double patience = 5; // seconds

    void DoStart() override {
        dontRunAgain = true;
        WaitNoLonger().Detach();
        _videoAds->PreloadVideo(engine::On<&TaskPreloadVideoAd::OnAnswer>(*this));
    }
    void OnAnswer(bool /*isReceived*/) {
        if (!IsCompleted()) Complete();
    }
    engine::Flow<> WaitNoLonger() {
        co_await engine::Seconds(patience);
        OnAnswer(false);
    }
    engine::Injected<VideoAdSystem> _videoAds;
};

const engine::ComponentType* const tasks[] = {
    &engine::ComponentType::Of<TaskInitVideoAds>("TaskInitVideoAds"),
    &engine::ComponentType::Of<TaskPreloadVideoAd>("TaskPreloadVideoAd"),
};

} // namespace
} // namespace game
