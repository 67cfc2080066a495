#pragma once

#include <string>

#include "game/adverts/video_button.h"

namespace game {

/// Where a test says how each video ends: `cinema.viewer->OnVideoFinished()`.
struct Cinema final : engine::Object, IVideoService {
    bool HasVideo() const override { return hasVideo; }
    bool HasNoAds() const override { return hasNoAds; }
    int TotalVideosWatched() const override { return 0; }
    void WatchVideo(std::string_view context, engine::Ref<IVideoEventsListener> listener) override {
        shownIn = context;
        if (hasNoAds)
            listener->OnVideoFinished();
        else
            viewer = listener;
    }
    bool hasVideo = false, hasNoAds = false;
    std::string shownIn;
    engine::Ref<IVideoEventsListener> viewer;
};

} // namespace game
