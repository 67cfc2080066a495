#pragma once

#include <functional>

#include "engine/flow/flow.h"

namespace game {

/// Fetches texts. Whatever the far end sends counts, also a page that says that there is none.
class GenericDownloader final : public engine::Object {
public:
    /// Tries so often, without a pause, while the connection breaks. Exactly one of the two is called if it tries at
    /// all.
    void DownloadText(std::string url, int tries, std::function<void(const std::string&)> onOk,
                      std::function<void(int status)> onFail) {
        Download(std::move(url), tries, std::move(onOk), std::move(onFail)).Detach();
    }
    /// Forgets all downloads under way: nobody hears of them again.
    void StopEngine() { engine::StopAllOf(*this); }

private:
    engine::Flow<> Download(std::string url, int tries, std::function<void(const std::string&)> onOk,
                            std::function<void(int status)> onFail);
};
using IGenericDownloader = GenericDownloader;

} // namespace game
