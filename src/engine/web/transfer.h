#pragma once

#include <curl/curl.h>

#include "engine/web/web.h"

namespace engine {

/// A request that goes out over the network. Only the web layer's own files include this.
class WebCall::Transfer {
public:
    explicit Transfer(const WebRequest& request);
    ~Transfer();
    Transfer(const Transfer&) = delete;

    /// Takes all of them a step further without waiting.
    static void ContinueAll();
    bool IsOver() const { return _isOver; }
    WebReply TakeReply();

private:
    CURL* _handle;
    std::string _form; // what is posted; the library reads it here
    std::string _body;
    bool _isOver = false;
    CURLcode _result = CURLE_OK;
};

} // namespace engine
