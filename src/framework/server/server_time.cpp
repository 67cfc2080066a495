#include "framework/server/server_time.h"

#include "engine/base/clock.h"

namespace game {

void ServerTimeController::SetServerReferenceTime(int64_t time) {
    _serverReferenceTime = time;
    _localTimeWhenReferenceSetted = engine::Clock::The().RealPassed();
}

double ServerTimeController::SecondsSinceReference() const {
    const engine::Clock& clock = engine::Clock::The();
    return _localTimeWhenReferenceSetted ? clock.RealPassed() - *_localTimeWhenReferenceSetted : clock.Utc();
}

int64_t ServerTimeController::GetDelta() const {
    return static_cast<int64_t>(SecondsSinceReference());
}

int64_t ServerTimeController::GetServerTimestamp() const {
    return static_cast<int64_t>(static_cast<double>(_serverReferenceTime) + SecondsSinceReference());
}

engine::DateTime ServerTimeController::GetServerTime() const {
    return engine::DateTime(std::chrono::seconds(GetServerTimestamp()));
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
