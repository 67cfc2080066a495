#pragma once

#include "engine/canvas/controls.h"
#include "framework/ui/menu/popups.h"
#include "game/adverts/ad_network.h"

namespace game::standin {

/// What becomes of an advert.
enum class AdvertOutcome {
    Ask,    ///< the player watches it or closes it
    Finish, ///< it is watched to its end …
    Close,  ///< … or closed too early, by itself
    Fail,   ///< it can't be shown
    None,   ///< there is none
};

/// Stands where the advert would be: three made-up ones in turn. From the reward on it waits to be closed.
class AdvertPopup final : public Popup {
public:
    bool IsRewarded() const { return IsVisible() && VisibleElapsedTime() >= _seconds; }
    /// Since it has been seen.
    float Seconds() const { return IsVisible() ? VisibleElapsedTime() : 0; }

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void OnClaimed() { OnCloseButtonClicked(); }
    void PreShow() override;
    void TickInternal(float deltaTime) override;
    void ShowTime(float left);
    /// One of the adverts, or what comes after them.
    static void ShowPicture(const engine::SceneObject& picture);

    float _seconds = 3; // until the reward
    engine::Ref<engine::Slider> _bar;
    engine::Ref<engine::Label> _timeLeft;
    std::vector<engine::Ref<engine::SceneObject>> _adverts;
    engine::Ref<engine::SceneObject> _done;
    engine::Ref<ButtonBase> _claimButton;
    size_t _timesShown = 0;
};

/// Has a next advert some frames after its start and after each one that was shown. It has no offerwall.
class AdNetwork final : public MenuController<AdvertPopup>, public IAdNetwork {
public:
    /// What all adverts come to, from now on.
    static inline AdvertOutcome outcome = AdvertOutcome::Ask;

    void SetUserId(const std::string&) override {}
    void Initialize(const std::string& appKey, engine::Ref<IAdNetworkListener> listener) override;
    bool IsRewardedVideoAvailable() const override { return _isLoaded && outcome != AdvertOutcome::None; }
    void ShowRewardedVideo() override;
    bool IsOfferwallAvailable() const override { return false; }
    void ShowOfferwall() override {}
    void OnApplicationPause(bool) override {}
    void ValidateIntegration() override {}

private:
    engine::Flow<> Load();
    engine::Flow<> Play();
    engine::Flow<> PlayToItsEnd();

    engine::Ref<IAdNetworkListener> _listener;
    bool _isLoaded = false;
};

} // namespace game::standin
