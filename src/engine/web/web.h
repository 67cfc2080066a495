#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/flow/flow.h"

/// Web requests, asked and answered on the main thread. A reply comes in the answers step of a later frame:
///
///     WebReply reply = co_await Web::The().Get("https://example.org/news");
namespace engine {

using FormFields = std::vector<std::pair<std::string, std::string>>;

struct WebRequest {
    static constexpr double longestSilence = 8; ///< seconds; a server that is silent for so long counts as gone

    std::string url;
    bool isPost = false;
    FormFields form;       ///< what is posted, in this order
    double timeLimit = 30; ///< seconds for the whole exchange
};

struct WebReply {
    enum Outcome { Answered, Dropped, TimedOut };
    static constexpr size_t maxBytes = 64'000'000; ///< a longer reply counts as dropped

    int status = 200; ///< as HTTP has them; 0 if nobody answered
    std::string body; ///< byte for byte
    Outcome outcome = Answered;
    std::string error; ///< what kept an answer away, for the log

    /// No answer came. An error page is an answer, too.
    bool IsNetworkError() const { return outcome != Answered; }
    bool IsHttpError() const { return status >= 400; }
};

/// A request under way. Letting go of it aborts it.
class WebCall {
public:
    bool IsOver() const { return _exchange->isOver; }
    const WebReply& Reply() const { return _exchange->reply; }

private:
    friend class Web;
    class Transfer;
    struct Exchange {
        WebRequest request;
        uint64_t askedInFrame;
        double askedAt;
        std::shared_ptr<Transfer> transfer; // none if this program answers, or when it is over
        bool isOver = false;
        WebReply reply;
    };
    explicit WebCall(std::shared_ptr<Exchange> exchange) : _exchange(std::move(exchange)) {}

    std::shared_ptr<Exchange> _exchange;
};

/// Waiting for a reply.
class WebWait : public Wait {
public:
    explicit WebWait(WebCall call) : Wait(When::Now), _call(std::move(call)) {}
    WebReply await_resume() {
        Wait::await_resume();
        return _call.Reply();
    }

private:
    bool IsOver() override { return _call.IsOver(); }
    WebCall _call;
};
inline WebWait AsWait(WebCall call) {
    return WebWait(std::move(call));
}

/// What goes wrong on the way to addresses that this program answers itself.
struct WebFaults {
    bool drop = false; ///< the connection breaks before the request arrives
    double delay = 0;  ///< seconds until the answer
};

class Web {
public:
    static Web& The();

    WebCall Get(std::string url, double timeLimit = 30);
    WebCall PostForm(std::string url, FormFields form, double timeLimit = 30);

    /// Addresses that begin like this are answered by a function of this program and never leave it. An empty function
    /// ends that.
    using Answerer = std::function<WebReply(const WebRequest&)>;
    void AnswerFrom(std::string beginning, Answerer answerer);
    WebFaults faults;

private:
    using Exchange = WebCall::Exchange;

    Web();
    WebCall Ask(WebRequest request);
    void Step();
    /// Empty if the address leads outside. A copy, since an answerer may replace itself.
    Answerer AnswererOf(const std::string& url) const;
    void AnswerHere(Exchange& exchange);

    std::vector<std::pair<std::string, Answerer>> _answerers;
    std::vector<std::shared_ptr<Exchange>> _exchanges; // in the order in which they were asked
};

} // namespace engine
