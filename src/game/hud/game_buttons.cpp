#include "game/hud/game_buttons.h"

#include "engine/canvas/controls.h"
#include "framework/ui/menu/ui_animations.h"
#include "game/money/money_utils.h"

namespace game {
namespace {

using engine::ComponentType;
using engine::Image;
using engine::On;
using engine::Tweens;

constexpr float shownLock = 0.5f;
constexpr float selectedAlpha = 0.5f; // between this and full, once a second

const auto& district = ComponentType::Of<DistrictButton>("DistrictButton");
const auto& money = ComponentType::Of<MoneyButton>("MoneyButton");
const auto& goToZone = ComponentType::Of<GoToZoneButton>("GoToZoneButton");
const auto& video = ComponentType::Of<VideoButton>("VideoButton");

void ChangeAlpha(Image& image, float alpha) {
    image.SetColour(image.Colour().WithAlpha(alpha));
}

} // namespace

// DistrictButton

void DistrictButton::List(engine::Fields& f) {
    ButtonBase::List(f);
    f("districtId", districtId)("lockImage", lockImage)("offerImage", offerImage);
    f("selectionHighlight", selectionHighlight);
}

void DistrictButton::Select() {
    Tweens::The().Complete(*selectionHighlight);
    ChangeAlpha(*selectionHighlight, selectedAlpha);
    Tweens::The().Complete(Background());
    ChangeAlpha(Background(), 0);
    Animate(*selectionHighlight, &Image::Colour, &Image::SetColour, selectionHighlight->Colour().WithAlpha(1), 1)
        .SetEase(engine::Ease::Flash)
        .SetLoops(-1);
    onSelected.Raise(*this);
}

void DistrictButton::Deselect() {
    Tweens::The().Complete(*selectionHighlight);
    ChangeAlpha(*selectionHighlight, 0);
    onDeselected.Raise(*this);
}

void DistrictButton::ShowAsLocked() {
    ChangeAlpha(*lockImage, shownLock);
}

void DistrictButton::ShowAsUnlocked() {
    ChangeAlpha(*lockImage, 0);
}

void DistrictButton::ShowOffer(bool isOffered) {
    offerImage->SetEnabled(isOffered);
}

// MoneyButton

void MoneyButton::List(engine::Fields& f) {
    ButtonBase::List(f);
    f("priceLabel", priceLabel);
}

void MoneyButton::SetPrice(double newPrice) {
    price = newPrice;
    priceLabel->SetText(MoneyUtils::ToReadableMoney(price));
    Refresh();
}

// VideoButton

void VideoButton::List(engine::Fields& f) {
    ButtonBase::List(f);
    f("context", context)("_autoDisable", _autoDisable)("normalArea", normalArea)("noVideoArea", noVideoArea);
    f("noAdsArea", noAdsArea)("buttonArea", buttonArea);
}

void VideoButton::Initialize() {
    ButtonBase::Initialize();
    mode = Mode::None;
    Host().SetActive(true);
    Refresh();
    SubscribeToEvents();
}

void VideoButton::Dispose() {
    ButtonBase::Dispose();
    UnSubscribeToEvents();
}

void VideoButton::SubscribeToEvents() {
    if (!isSubscribedToEvents) _messageBus->Subscribe(On<&VideoButton::OnSecondElapsed>(*this));
    isSubscribedToEvents = true;
}

void VideoButton::UnSubscribeToEvents() {
    if (isSubscribedToEvents) _messageBus->UnSubscribe(On<&VideoButton::OnSecondElapsed>(*this));
    isSubscribedToEvents = false;
}

void VideoButton::OnSecondElapsed(const SecondElapsedEvent&) {
    Refresh();
}

void VideoButton::Refresh() {
    const Mode next = videoService->HasNoAds()   ? Mode::NoAdsUnlocked
                      : videoService->HasVideo() ? Mode::Normal
                                                 : Mode::NoVideo;
    SetInteractable(next != Mode::NoVideo);
    ChangeMode(next);
}

void VideoButton::ChangeMode(Mode nextMode) {
    if (mode == nextMode) return;
    mode = nextMode;
    const struct {
        engine::CanvasGroup& area;
        bool isShown;
    } areas[] = {
        {*normalArea, mode == Mode::Normal},
        {*noVideoArea, mode == Mode::NoVideo},
        {*noAdsArea, mode == Mode::NoAdsUnlocked},
        {*buttonArea, mode != Mode::NoAdsUnlocked},
    };
    _transition.Complete(); // or it would take away what comes back
    engine::Sequence transition(*this);
    for (const auto& [area, isShown] : areas)
        transition.Join(isShown ? UIAnimations::BouncyScaleIn(area) : UIAnimations::BouncyScaleOut(area));
    _transition = transition;
}

void VideoButton::OnClickDetected() {
    ButtonBase::OnClickDetected();
    if (IsInteractable()) videoService->WatchVideo(context, this);
}

void VideoButton::OnVideoFinished() {
    onVideoWatched.Raise();
    if (_noAdsOffer) _noAdsOffer->RefreshNoAds();
    if (_autoDisable)
        Host().SetActive(false);
    else
        Refresh();
}

// GoToZoneButton

void GoToZoneButton::OnEnable() {
    Host().Need<engine::Button>().clicked.Add(On<&GoToZoneButton::GoToZone>(*this));
}

void GoToZoneButton::OnDisable() {
    Host().Need<engine::Button>().clicked.Remove(On<&GoToZoneButton::GoToZone>(*this));
}

} // namespace game
