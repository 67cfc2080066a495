#include "engine/flow/flow.h"

#include "engine/base/log.h"

namespace engine {
namespace detail {

FlowState::FlowState() {
    Flows::The()._all.push_back(this);
}

void FlowState::Await(FlowState& other, bool isPart) {
    if (stopped) { // it may have stopped itself on the way here
        if (isPart) other.Stop();
        return;
    }
    awaited = &other;
    awaitsPart = isPart;
    nextAwaiter = nullptr;
    FlowState** last = &other.firstAwaiter;
    while (*last) last = &(*last)->nextAwaiter;
    *last = this;
}

void FlowState::WakeAwaiters() {
    for (FlowState* flow = std::exchange(firstAwaiter, nullptr); flow; flow = flow->nextAwaiter)
        Flows::The()._ready.push_back(flow);
}

void FlowState::Stop() {
    if (IsOver()) return;
    stopped = true;
    if (FlowState* other = std::exchange(awaited, nullptr)) {
        FlowState** link = &other->firstAwaiter;
        while (*link && *link != this) link = &(*link)->nextAwaiter;
        if (*link) *link = nextAwaiter;
        if (awaitsPart) other->Stop();
    }
    WakeAwaiters();
}

void FlowState::StopIfOrphaned() {
    if (ownerLife.IsSet() && !ownerLife.IsAlive()) Stop();
}

void FlowState::Finish() {
    done = true;
    WakeAwaiters();
}

void FlowState::Fail() noexcept {
    try {
        throw;
    } catch (const FlowStopped&) {
        stopped = true;
    } catch (...) {
        error = std::current_exception();
    }
}

void FlowState::Free() {
    if (handle) *handle = nullptr;
    frame.destroy();
}

void FlowState::LogUnheardError() {
    if (!error || needed || std::exchange(errorIsKnown, true)) return;
    Guarded("flow", [this] { std::rethrow_exception(error); });
}

} // namespace detail

void Wait::await_suspend(std::coroutine_handle<>) {
    if (_flow->stopped) return; // it stays here until it is freed
    _since = Clock::The().Frame();
    Flows& flows = Flows::The();
    (_when == When::EndOfFrame ? flows._frameEndWaits : flows._waits).push_back(this);
}

Flows& Flows::The() {
    static Flows& flows = *new Flows; // outlives everything that may still hold a handle
    return flows;
}

void Flows::Resume() {
    ResumeReady();
    ResumeDue(_waits, false);
}

void Flows::ResumeFrameEnd() {
    ResumeDue(_frameEndWaits, true);
}

void Flows::ResumeDue(std::vector<Wait*>& waits, bool evenThisFrame) {
    const uint64_t frame = Clock::The().Frame();
    const size_t count = waits.size(); // what begins to wait meanwhile has to wait
    for (size_t i = 0; i < count; ++i) {
        Wait& wait = *waits[i];
        detail::FlowState& flow = *wait._flow;
        flow.StopIfOrphaned();
        if (!flow.stopped) {
            if (!evenThisFrame && wait._since >= frame) continue;
            try {
                if (!wait.IsOver()) continue;
            } catch (...) {
                wait._error = std::current_exception();
            }
        }
        waits[i] = nullptr;
        if (!flow.stopped) flow.frame.resume();
        ResumeReady();
    }
    std::erase(waits, nullptr);
}

void Flows::ResumeReady() {
    for (size_t i = 0; i < _ready.size(); ++i) {
        detail::FlowState& flow = *_ready[i];
        flow.StopIfOrphaned();
        if (!flow.IsOver()) flow.frame.resume();
    }
    _ready.clear();
}

void Flows::MarkNeeded() {
    for (auto* flow : _all) flow->needed = false;
    for (auto* flow : _all)
        if (flow->awaited && !flow->IsOver()) flow->awaited->needed = true;
}

void Flows::Free() {
    const auto isOver = [](const Wait* wait) { return wait->_flow->IsOver(); };
    // What is freed may stop other flows, or have had the last handle of one.
    std::vector<detail::FlowState*> over;
    do {
        for (size_t i = 0; i < _all.size(); ++i) _all[i]->StopIfOrphaned();
        std::erase_if(_waits, isOver);
        std::erase_if(_frameEndWaits, isOver);
        std::erase_if(_ready, [](const detail::FlowState* flow) { return flow->IsOver(); });
        MarkNeeded();
        for (size_t i = 0; i < _all.size(); ++i) _all[i]->LogUnheardError();
        over.clear();
        std::erase_if(_all, [&over](detail::FlowState* flow) {
            const bool mayBeAsked = flow->needed || (flow->handle && !flow->stopped);
            if (!flow->IsOver() || mayBeAsked) return false;
            over.push_back(flow);
            return true;
        });
        for (auto* flow : over) flow->Free();
    } while (!over.empty());
}

void Flows::StopAllOf(const Object& owner) {
    for (size_t i = 0; i < _all.size(); ++i)
        if (_all[i]->owner == &owner) _all[i]->Stop();
}

void Flows::StopAll() {
    for (size_t i = 0; i < _all.size(); ++i) {
        _all[i]->Stop();
        _all[i]->stopped = true; // also a flow that has ended: its result is no longer wanted
    }
}

} // namespace engine
