#include "engine/inject/installer.h"
#include "framework/ui/menu/popups.h"
#include "game/adverts/video_button.h"
#include "game/city/city_events.h"
#include "game/hud/sliding_widget.h"
#include "game/offers/offers.h"

namespace game {
namespace {

using engine::ComponentType;
using engine::On;

/// On the HUD while there is an offer.
template <class Service>
class OfferWidget final : public SlidingWidget {
public:
    OfferWidget() : SlidingWidget(Axis::Horizontal, -230) {}

private:
    void InitializeInternal() override {
        Subscribe(On<&OfferWidget::template OnNews<OfferBusEvent>>(*this));
        Subscribe(On<&OfferWidget::template OnNews<CityShownEvent>>(*this));
        Subscribe(On<&OfferWidget::template OnNews<SecondElapsedEvent>>(*this));
    }
    template <class Event>
    void OnNews(const Event&) {
        _offers->IsAvailable() ? Show() : Hide();
    }
    engine::Injected<Service> _offers;
};

/// Tells what is offered.
template <class Service>
class OfferPopup final : public Popup {
public:
    engine::Ref<VideoButton> watchVideoButton;

    void List(engine::Fields& f) override {
        Popup::List(f);
        f("watchVideoButton", watchVideoButton)("rewardLabel", _rewardLabel);
    }

private:
    void PreShow() override {
        watchVideoButton->Initialize();
        for (BaseWidget* widget : Widgets()) widget->Initialize();
        _rewardLabel->SetText(_offers->DescribeReward());
    }
    void PreHide() override {
        watchVideoButton->Dispose();
        for (BaseWidget* widget : Widgets()) widget->Dispose();
    }
    /// Nobody goes on reading of what they can't have any more.
    void TickInternal(float) override {
        if (!_offers->IsAvailable() && !_videoService->IsWatching()) OnCloseButtonClicked();
    }
    /// The offer to end all adverts.
    std::vector<BaseWidget*> Widgets() const { return Host().template AllBelow<BaseWidget>(engine::Include::Inactive); }

    engine::Ref<engine::Label> _rewardLabel;
    engine::Injected<Service> _offers;
    engine::Injected<IVideoService> _videoService;
};

/// Whoever watches the video takes the offer; whoever closes the popup turns it down.
template <class Service>
class OfferPopupController final : public MenuController<OfferPopup<Service>> {
    void SubscribeToEventsInternal() override {
        this->_menu->watchVideoButton->onVideoWatched.Add(On<&OfferPopupController::OnVideoWatched>(*this));
        this->_menu->onCloseButtonClicked.Add(On<&OfferPopupController::OnClosed>(*this));
    }
    void UnSubscribeToEventsInternal() override {
        this->_menu->watchVideoButton->onVideoWatched.Remove(On<&OfferPopupController::OnVideoWatched>(*this));
        this->_menu->onCloseButtonClicked.Remove(On<&OfferPopupController::OnClosed>(*this));
    }
    void OnVideoWatched() {
        _offers->Claim();
        this->HideMenu().Detach();
    }
    /// With two fingers the video may begin at the same time.
    void OnClosed(Menu&) {
        if (!_videoService->IsWatching() && _offers->IsAvailable()) _offers->Dismiss();
    }

    engine::Injected<Service> _offers;
    engine::Injected<IVideoService> _videoService;
};

const ComponentType* const types[] = {
    &ComponentType::Of<OfferWidget<VipService>>("VipWidget"),
    &ComponentType::Of<OfferWidget<TipService>>("TipWidget"),
    &ComponentType::Of<OfferPopup<VipService>>("VipPopup"),
    &ComponentType::Of<OfferPopup<TipService>>("TipPopup"),
};

const engine::Installer installer("OfferPopupsInstaller", [](engine::Container& container) {
    BindMenu<OfferPopup<VipService>, OfferPopupController<VipService>>(container);
    BindMenu<OfferPopup<TipService>, OfferPopupController<TipService>>(container);
});

} // namespace
} // namespace game
