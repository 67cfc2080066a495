#include "engine/base/clock.h"

#include <chrono>
#include <ctime>

namespace engine {
namespace {

double SteadySeconds() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}
const double steadyAtStart = SteadySeconds();

double SecondsSinceBoot() {
    std::timespec now{};
    clock_gettime(CLOCK_BOOTTIME, &now); // the steady clock stands still while the device sleeps
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}
const double bootedBeforeStart = SecondsSinceBoot();

} // namespace

Clock& Clock::The() {
    static Clock clock;
    return clock;
}

void Clock::Reset(double utc) {
    *this = Clock();
    _utcAtStart = utc;
}

void Clock::FollowSystem() {
    _followsSystem = true;
}

void Clock::Step(double seconds) {
    ++_frame;
    _real += seconds;
    _delta = static_cast<float>(seconds);
    _now += seconds;
    if (isPlaying) _played += seconds;
}

void Clock::Pass(double seconds) {
    _real += seconds;
}

double Clock::RealNow() const {
    return _followsSystem ? SteadySeconds() - steadyAtStart : _real;
}

double Clock::RealPassed() const {
    return _followsSystem ? SecondsSinceBoot() - bootedBeforeStart : _real;
}

double Clock::Utc() const {
    if (!_followsSystem) return _utcAtStart + _real;
    return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}

int Clock::LocalOffset(double utc) const {
    if (!_followsSystem) return _localOffset;
    const auto time = static_cast<std::time_t>(utc);
    std::tm local{};
    localtime_r(&time, &local);
    return static_cast<int>(local.tm_gmtoff);
}

} // namespace engine
