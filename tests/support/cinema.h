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

/// Asks for videos and remembers the answers.
struct Viewer final : engine::Object, IVideoEventsListener {
    void OnVideoFinished() override { told += "watched "; }
    void OnVideoCanceled() override { told += "not watched "; }
    void OnVideoError() override { told += "error "; }
    std::string told;
};

} // namespace game
