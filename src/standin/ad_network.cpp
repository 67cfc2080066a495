#include "standin/ad_network.h"

#include <cmath>

#include "engine/inject/installer.h"
#include "engine/text/localization.h"
#include "engine/text/numbers.h"

namespace game::standin {
namespace {

const auto& advertPopup = engine::ComponentType::Of<AdvertPopup>("AdvertPopup");

const engine::Installer installer("AdNetworkInstaller", [](engine::Container& container) {
    container.Bind<AdvertPopup>().From(&engine::InScene<AdvertPopup>);
    container.Bind<IAdNetwork>().To<AdNetwork>();
});

constexpr int noAdsToShow = 509;

} // namespace

// AdvertPopup

void AdvertPopup::List(engine::Fields& f) {
    Popup::List(f);
    f("_seconds", _seconds)("_bar", _bar)("_timeLeft", _timeLeft)("_adverts", _adverts);
    f("_done", _done)("_claimButton", _claimButton);
}

void AdvertPopup::InitializeInternal() {
    Use(*_claimButton, engine::On<&AdvertPopup::OnClaimed>(*this));
}

void AdvertPopup::PreShow() {
    ShowPicture(*_adverts[_timesShown++ % _adverts.size()]);
    ShowTime(_seconds);
}

void AdvertPopup::TickInternal(float) {
    ShowTime(std::max(0.0f, _seconds - VisibleElapsedTime()));
    if (IsRewarded()) ShowPicture(*_done);
}

void AdvertPopup::ShowPicture(const engine::SceneObject& picture) {
    for (const auto& each : picture.Parent()->Children()) each->SetActive(each.get() == &picture);
}

void AdvertPopup::ShowTime(float left) {
    _bar->SetValue(1 - left / _seconds);
    const int seconds = static_cast<int>(std::ceil(left));
    _timeLeft->SetText(seconds > 0 ? engine::FillText(engine::Text("UI_ADVERT_TIME_LEFT"), seconds) : "");
}

// AdNetwork

void AdNetwork::Initialize(const std::string&, engine::Ref<IAdNetworkListener> listener) {
    _listener = std::move(listener);
    Load().Detach();
}

engine::Flow<> AdNetwork::Load() {
    _isLoaded = false;
    co_await engine::Seconds(0.2);
    _isLoaded = true;
    _listener->OnRewardedVideoAvailabilityChanged(IsRewardedVideoAvailable());
}

void AdNetwork::ShowRewardedVideo() {
    MenuControllerBase::Dispose(); // the last one may have gone with its city
    MenuControllerBase::Initialize();
    Play().Detach();
}

engine::Flow<> AdNetwork::Play() {
    co_await engine::NextFrame();
    if (outcome == AdvertOutcome::Fail || outcome == AdvertOutcome::None)
        _listener->OnRewardedVideoShowFailed(noAdsToShow);
    else
        co_await PlayToItsEnd();
    co_await Load();
}

/// Also if somebody else closes it, or its city is left.
engine::Flow<> AdNetwork::PlayToItsEnd() {
    constexpr float tooEarly = 1; // seconds
    co_await ShowMenu();
    _listener->OnRewardedVideoOpened();
    _listener->OnRewardedVideoStarted();
    for (bool isRewarded = false; _uiSystem->IsOnStack(*_menu);) {
        if (_menu->IsRewarded() && !std::exchange(isRewarded, true)) _listener->OnRewardedVideoRewarded();
        const bool isLeft = outcome == AdvertOutcome::Close ? _menu->Seconds() > tooEarly
                                                            : isRewarded && outcome == AdvertOutcome::Finish;
        if (isLeft) co_await HideMenu();
        co_await engine::NextFrame();
    }
    co_await engine::Until([this] { return !_menu->IsHiding(); });
    _listener->OnRewardedVideoEnded();
    _listener->OnRewardedVideoClosed();
}

} // namespace game::standin
