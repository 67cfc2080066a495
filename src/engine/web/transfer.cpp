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

/// As forms are posted. The library's own function gives nothing for a text of many megabytes.
std::string Encode(const FormFields& form) {
    std::string encoded;
    const auto append = [&encoded](std::string_view text) {
        for (const char c : text) {
            const bool isPlain = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') ||
                                 c == '-' || c == '.' || c == '_' || c == '~';
            if (isPlain) {
                encoded += c;
            } else {
                encoded += '%';
                encoded += "0123456789ABCDEF"[static_cast<unsigned char>(c) >> 4];
                encoded += "0123456789ABCDEF"[c & 15];
            }
        }
    };
    for (const auto& [name, value] : form) {
        if (!encoded.empty()) encoded += '&';
        append(name);
        encoded += '=';
        append(value);
    }
    return encoded;
}

/// Taking less than there is ends the transfer. A reply needs a limit, since few bytes may unpack into many.
size_t Receive(char* data, size_t, size_t size, void* to) {
    auto& body = *static_cast<std::string*>(to);
    if (body.size() + size > WebReply::maxBytes) return 0;
    body.append(data, size);
    return size;
}

} // namespace

WebCall::Transfer::Transfer(const WebRequest& request) : _handle(curl_easy_init()) {
    curl_easy_setopt(_handle, CURLOPT_URL, request.url.c_str());
    curl_easy_setopt(_handle, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(_handle, CURLOPT_DEFAULT_PROTOCOL, "https");
    // Only an address with "http://" goes unencrypted: what is sent may be all that a login needs.
    if (!request.url.starts_with("http://")) curl_easy_setopt(_handle, CURLOPT_REDIR_PROTOCOLS_STR, "https");
    curl_easy_setopt(_handle, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(_handle, CURLOPT_MAXREDIRS, 5L);
    curl_easy_setopt(_handle, CURLOPT_ACCEPT_ENCODING, ""); // whatever the library can unpack
    curl_easy_setopt(_handle, CURLOPT_TIMEOUT_MS, static_cast<long>(request.timeLimit * 1000));
    curl_easy_setopt(_handle, CURLOPT_CONNECTTIMEOUT_MS, static_cast<long>(WebRequest::longestSilence * 1000));
    curl_easy_setopt(_handle, CURLOPT_LOW_SPEED_LIMIT, 1L); // bytes a second
    curl_easy_setopt(_handle, CURLOPT_LOW_SPEED_TIME, static_cast<long>(WebRequest::longestSilence));
    curl_easy_setopt(_handle, CURLOPT_QUICK_EXIT, 1L); // else a frame would wait for a name server that is silent
    curl_easy_setopt(_handle, CURLOPT_NOSIGNAL, 1L);
    // With a folder of certificates beside their file, a frame would read them all anew for each connection.
    const char* authorities = nullptr;
    curl_easy_getinfo(_handle, CURLINFO_CAINFO, &authorities);
    if (authorities) curl_easy_setopt(_handle, CURLOPT_CAPATH, nullptr);
    curl_easy_setopt(_handle, CURLOPT_PRIVATE, this);
    curl_easy_setopt(_handle, CURLOPT_WRITEFUNCTION, &Receive);
    curl_easy_setopt(_handle, CURLOPT_WRITEDATA, &_body);
    if (request.isPost) {
        _form = Encode(request.form);
        curl_easy_setopt(_handle, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(_form.size()));
        curl_easy_setopt(_handle, CURLOPT_POSTFIELDS, _form.c_str());
        // Where an older connection breaks, the library would post again by itself, and it might be done twice.
        curl_easy_setopt(_handle, CURLOPT_FRESH_CONNECT, 1L);
        curl_easy_setopt(_handle, CURLOPT_FORBID_REUSE, 1L); // else several of them would stay open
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
        const char* error = _result == CURLE_WRITE_ERROR ? "the reply is too long" : curl_easy_strerror(_result);
        return {.status = 0, .outcome = outcome, .error = error};
    }
    long status = 0;
    curl_easy_getinfo(_handle, CURLINFO_RESPONSE_CODE, &status);
    return {.status = static_cast<int>(status), .body = std::move(_body)};
}

} // namespace engine
