#include "framework/server/server_time.h"

#include <algorithm>

#include "engine/base/clock.h"

namespace game {

namespace {
int ToWhole(double seconds) {
    return static_cast<int>(std::clamp<double>(seconds, INT32_MIN, INT32_MAX));
}
} // namespace

void ServerTimeController::SetServerReferenceTime(int time) {
    _serverReferenceTime = time;
    _localTimeWhenReferenceSetted = engine::Clock::The().RealPassed();
}

double ServerTimeController::SecondsSinceReference() const {
    const engine::Clock& clock = engine::Clock::The();
    return _localTimeWhenReferenceSetted ? clock.RealPassed() - *_localTimeWhenReferenceSetted : clock.Utc();
}

int ServerTimeController::GetDelta() const {
    return ToWhole(SecondsSinceReference());
}

int ServerTimeController::GetServerTimestamp() const {
    return ToWhole(_serverReferenceTime + SecondsSinceReference());
}

engine::DateTime ServerTimeController::GetServerTime() const {
    return engine::DateTime(std::chrono::seconds(static_cast<int64_t>(_serverReferenceTime + SecondsSinceReference())));
}

int ServerTimeController::GetHoursDifferenceWithServer() const {
    return engine::Clock::The().LocalOffset() / 3600;
}

void ServerTimeController::Tick() {
    if (_timeElapsed < 1) {
        _timeElapsed += engine::Clock::The().Delta();
        return;
    }
    _timeElapsed -= 1;
    _messageBus->Notify(SecondElapsedEvent{.Time = GetServerTimestamp()});
}

} // namespace game
