#include "engine/web/web.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/frame.h"
#include "engine/web/transfer.h"

namespace engine {

Web& Web::The() {
    static Web web;
    return web;
}

Web::Web() {
    FrameLoop::The().Add(Phase::Answers, On<&Web::Step>(*this));
}

WebCall Web::Get(std::string url, double timeLimit) {
    return Ask({.url = std::move(url), .timeLimit = timeLimit});
}

WebCall Web::PostForm(std::string url, FormFields form, double timeLimit) {
    return Ask({.url = std::move(url), .isPost = true, .form = std::move(form), .timeLimit = timeLimit});
}

void Web::AnswerFrom(std::string beginning, Answerer answerer) {
    std::erase_if(_answerers, [&](const auto& entry) { return entry.first == beginning; });
    if (answerer) _answerers.emplace_back(std::move(beginning), std::move(answerer));
}

Web::Answerer Web::AnswererOf(const std::string& url) const {
    for (const auto& [beginning, answerer] : _answerers)
        if (url.starts_with(beginning)) return answerer;
    return nullptr;
}

WebCall Web::Ask(WebRequest request) {
    const Clock& clock = Clock::The();
    auto exchange = std::make_shared<Exchange>(Exchange{std::move(request), clock.Frame(), clock.RealNow()});
    if (!AnswererOf(exchange->request.url)) exchange->transfer = std::make_shared<WebCall::Transfer>(exchange->request);
    _exchanges.push_back(exchange);
    return WebCall(std::move(exchange));
}

void Web::Step() {
    std::erase_if(_exchanges, [](const auto& exchange) { return exchange->isOver || exchange.use_count() == 1; });
    const auto isOutside = [](const auto& exchange) { return exchange->transfer != nullptr; };
    if (std::any_of(_exchanges.begin(), _exchanges.end(), isOutside)) WebCall::Transfer::ContinueAll();

    const size_t count = _exchanges.size(); // an answerer may ask something itself
    for (size_t i = 0; i < count; ++i) {
        const std::shared_ptr<Exchange> exchange = _exchanges[i];
        if (exchange->isOver || exchange->askedInFrame == Clock::The().Frame()) continue;
        if (!exchange->transfer) {
            AnswerHere(*exchange);
        } else if (exchange->transfer->IsOver()) {
            exchange->reply = exchange->transfer->TakeReply();
            exchange->isOver = true;
            exchange->transfer.reset();
        }
    }
}

void Web::AnswerHere(Exchange& exchange) {
    const double waited = Clock::The().RealNow() - exchange.askedAt;
    const Answerer answerer = AnswererOf(exchange.request.url);
    if (faults.drop || !answerer) {
        exchange.reply = {.status = 0, .outcome = WebReply::Dropped, .error = "the connection broke"};
    } else if (waited < faults.delay) {
        if (waited < std::min(exchange.request.timeLimit, WebRequest::longestSilence)) return;
        exchange.reply = {.status = 0, .outcome = WebReply::TimedOut, .error = "no answer in time"};
    } else if (!Guarded("web answer", [&] { exchange.reply = answerer(exchange.request); })) {
        exchange.reply = {.status = 500};
    }
    exchange.isOver = true;
}

} // namespace engine
