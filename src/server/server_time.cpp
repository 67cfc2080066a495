#include "server/server_time.h"

#include "engine/base/clock.h"

namespace game {

namespace {
int DeviceTime() {
    return static_cast<int>(engine::Clock::The().Utc());
}
} // namespace

void ServerTimeController::SetServerReferenceTime(int time) {
    _serverReferenceTime = time;
    _localTimeWhenReferenceSetted = DeviceTime();
}

int ServerTimeController::GetDelta() const {
    return DeviceTime() - _localTimeWhenReferenceSetted;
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
