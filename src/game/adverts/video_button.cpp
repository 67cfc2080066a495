#include "game/adverts/video_button.h"

#include "framework/ui/menu/menu.h"
#include "framework/ui/menu/ui_animations.h"

namespace game {
namespace {

using engine::ComponentType;
using engine::On;

const auto& video = ComponentType::Of<VideoButton>("VideoButton");

} // namespace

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
    const Mode next = _videoService->HasNoAds()   ? Mode::NoAdsUnlocked
                      : _videoService->HasVideo() ? Mode::Normal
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
    _transition.Complete();                         // or it would take away what comes back
    engine::Sequence leaving(*this), coming(*this); // one after the other: nobody reads two texts at once
    for (const auto& [area, isShown] : areas) {
        if (area.Host().IsActiveSelf() == isShown) continue;
        if (isShown)
            coming.Join(UIAnimations::BouncyScaleIn(area));
        else
            leaving.Join(UIAnimations::BouncyScaleOut(area));
    }
    _transition = leaving.Append(coming);
}

void VideoButton::OnClickDetected() {
    ButtonBase::OnClickDetected();
    const Menu* menu = Host().GetAbove<Menu>(); // another finger may just have closed it, or taken the other offer
    if (IsInteractable() && Host().IsActive() && !(menu && menu->IsHiding())) _videoService->WatchVideo(context, this);
}

void VideoButton::OnVideoFinished() {
    onVideoWatched.Raise();
    _messageBus->Notify(AdvertsBusEvent());
    if (_autoDisable)
        Host().SetActive(false);
    else
        Refresh();
}

} // namespace game
