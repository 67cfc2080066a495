#include "framework/ui/parts/widget.h"
#include "game/adverts/video_button.h"

namespace game {

/// On the HUD: whoever has seen some adverts is offered to remove them.
class NoAdsWidget final : public BaseWidget {
    static constexpr int videosBefore = 9;

    void InitializeInternal() override {
        Hear(engine::On<&NoAdsWidget::OnAdverts>(*this));
        Refresh();
    }
    void OnAdverts(const AdvertsBusEvent&) { Refresh(); }
    void Refresh() {
        Host().SetActive(videoService && videoService->TotalVideosWatched() > videosBefore &&
                         !videoService->HasNoAds());
    }

    engine::MaybeInjected<IVideoService> videoService;
};

const auto& noAdsWidget = engine::ComponentType::Of<NoAdsWidget>("NoAdsWidget");

} // namespace game
