#include "framework/server/calls/downloader.h"

#include "engine/base/log.h"
#include "engine/web/web.h"

namespace game {

engine::Flow<> GenericDownloader::Download(std::string url, int tries, std::function<void(const std::string&)> onOk,
                                           std::function<void(int status)> onFail) {
    for (int left = tries; left > 0; --left) {
        const engine::WebReply reply = co_await engine::Web::The().Get(url);
        if (!reply.IsNetworkError()) {
            if (onOk) onOk(reply.body);
            co_return;
        }
        engine::log::Error("ERROR DOWNLOADING {} Pending retries: {}", url, left);
        if (left == 1 && onFail) onFail(reply.status);
    }
}

} // namespace game
