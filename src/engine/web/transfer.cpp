#include "engine/web/transfer.h"

namespace engine {
namespace {

/// The library's list of transfers; lasts as long as the program.
CURLM* All() {
    static CURLM* all = [] {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        return curl_multi_init();
    }();
    return all;
}

std::string Encode(CURL* handle, const FormFields& form) {
    std::string encoded;
    const auto append = [&](const std::string& text) {
        char* escaped = curl_easy_escape(handle, text.c_str(), static_cast<int>(text.size()));
        if (escaped) encoded += escaped;
        curl_free(escaped);
    };
    for (const auto& [name, value] : form) {
        if (!encoded.empty()) encoded += '&';
        append(name);
        encoded += '=';
        append(value);
    }
    return encoded;
}

size_t Receive(char* data, size_t, size_t size, void* body) {
    static_cast<std::string*>(body)->append(data, size);
    return size;
}

} // namespace

WebCall::Transfer::Transfer(const WebRequest& request) : _handle(curl_easy_init()) {
    curl_easy_setopt(_handle, CURLOPT_URL, request.url.c_str());
    curl_easy_setopt(_handle, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(_handle, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(_handle, CURLOPT_MAXREDIRS, 5L);
    curl_easy_setopt(_handle, CURLOPT_ACCEPT_ENCODING, ""); // whatever the library can unpack
    curl_easy_setopt(_handle, CURLOPT_TIMEOUT_MS, static_cast<long>(request.timeLimit * 1000));
    curl_easy_setopt(_handle, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(_handle, CURLOPT_PRIVATE, this);
    curl_easy_setopt(_handle, CURLOPT_WRITEFUNCTION, &Receive);
    curl_easy_setopt(_handle, CURLOPT_WRITEDATA, &_body);
    if (request.isPost) {
        const std::string form = Encode(_handle, request.form);
        curl_easy_setopt(_handle, CURLOPT_POSTFIELDSIZE, static_cast<long>(form.size()));
        curl_easy_setopt(_handle, CURLOPT_COPYPOSTFIELDS, form.c_str());
    }
    curl_multi_add_handle(All(), _handle);
}

WebCall::Transfer::~Transfer() {
    curl_multi_remove_handle(All(), _handle);
    curl_easy_cleanup(_handle);
}

void WebCall::Transfer::ContinueAll() {
    int count = 0;
    curl_multi_perform(All(), &count);
    while (const CURLMsg* message = curl_multi_info_read(All(), &count)) {
        if (message->msg != CURLMSG_DONE) continue;
        Transfer* transfer = nullptr;
        curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
        transfer->_isOver = true;
        transfer->_result = message->data.result;
    }
}

WebReply WebCall::Transfer::TakeReply() {
    if (_result != CURLE_OK) {
        const auto outcome = _result == CURLE_OPERATION_TIMEDOUT ? WebReply::TimedOut : WebReply::Dropped;
        return {.status = 0, .outcome = outcome, .error = curl_easy_strerror(_result)};
    }
    long status = 0;
    curl_easy_getinfo(_handle, CURLINFO_RESPONSE_CODE, &status);
    return {.status = static_cast<int>(status), .body = std::move(_body)};
}

} // namespace engine
