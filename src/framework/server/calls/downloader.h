#pragma once

#include <functional>

#include "engine/flow/flow.h"

namespace game {

/// Fetches texts. Any answer counts as the text, also a page that says that there is none.
class GenericDownloader final : public engine::Object {
public:
    /// Tries again, without a pause, while the connection breaks, `tries` times in all. Exactly one of the functions is
    /// called, but none if `tries` is 0.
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
