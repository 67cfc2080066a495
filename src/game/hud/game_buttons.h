#pragma once

#include "engine/canvas/label.h"
#include "engine/tween/tween.h"
#include "framework/message_bus.h"
#include "framework/server/server_time.h"
#include "framework/ui/parts/button.h"

/// Buttons that know something of the game: a district of the map, a price, an advert.
namespace game {

class DistrictButton final : public ButtonBase {
public:
    int districtId = 0;
    engine::Event<DistrictButton&> onClicked; ///< also while it looks locked
    engine::Event<DistrictButton&> onSelected, onDeselected;

    /// Others stay selected; the map takes care of them.
    void Select();
    void Deselect();
    void ShowAsLocked();
    void ShowAsUnlocked();
    /// A mark that it could be bought now.
    void ShowOffer(bool isOffered);

    void List(engine::Fields& f) override;

private:
    void OnClickDetected() override { onClicked.Raise(*this); }

    engine::Ref<engine::Image> lockImage, offerImage, selectionHighlight;
};

/// What a price is compared with.
struct IMoneyBalance {
    virtual ~IMoneyBalance() = default;
    virtual double Money() const = 0;
};

/// Buys something for money. It can be used while there is enough; its owner refreshes it when the money changes.
class MoneyButton final : public ButtonBase {
public:
    void SetPrice(double newPrice);
    void Refresh() { SetInteractable(moneyService->Money() >= price); }

    void List(engine::Fields& f) override;

private:
    engine::Ref<engine::Label> priceLabel;
    engine::Injected<IMoneyBalance> moneyService;
    double price = 0;
};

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
    /// Tells the listener how it went, if that is still there.
    virtual void WatchVideo(std::string_view context, engine::Ref<IVideoEventsListener> listener) = 0;
};

/// The part of the HUD that offers to remove the adverts.
struct INoAdsOffer {
    virtual ~INoAdsOffer() = default;
    virtual void RefreshNoAds() = 0;
};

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
    engine::Injected<IVideoService> videoService;
    engine::Injected<IMessageBus> _messageBus;
    engine::MaybeInjected<INoAdsOffer> _noAdsOffer;
    Mode mode = Mode::None;
    engine::Tween _transition; // to this mode
    bool isSubscribedToEvents = false;
};

/// The menus of the station's departments.
struct IZoneMenus {
    virtual ~IZoneMenus() = default;
    /// Of the first department of this type, if that is built.
    virtual void ShowZoneMenu(std::string_view zoneType) = 0;
};

/// Makes the button beside it open the menu of a department.
class GoToZoneButton final : public engine::Component {
public:
    void List(engine::Fields& f) override { f("ZoneTypeID", ZoneTypeID); }

private:
    void OnEnable() override;
    void OnDisable() override;
    void GoToZone() { _uiSystem->ShowZoneMenu(ZoneTypeID); }

    std::string ZoneTypeID;
    engine::Injected<IZoneMenus> _uiSystem;
};

} // namespace game
