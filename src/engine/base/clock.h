#pragma once

#include <cstdint>

namespace engine {

/// The one source of time. Everything that waits, ages or dates something reads it, so a test can let hours pass in
/// seconds. It starts virtual: its time moves only by Step and Pass. A program with a window calls FollowSystem.
class Clock {
public:
    static Clock& The();

    /// Starts again at 0 on virtual time, with this as the date.
    void Reset(double utc = someDay);
    /// Dates and real seconds come from the machine from now on.
    void FollowSystem();

    /// Begins the next frame.
    void Step(double seconds);
    /// Time without frames, as while a phone keeps the game in the background.
    void Pass(double seconds);

    /// The number of the running frame.
    uint64_t Frame() const { return _frame; }
    /// Seconds between the last frame and this one.
    float Delta() const { return _delta; }
    /// Seconds that frames have taken since the start.
    double Now() const { return _now; }
    /// The same, without the frames in which the game stood still.
    double Played() const { return _played; }
    /// Real seconds since the start.
    double RealNow() const;
    /// The same with the time for which the device slept. Whoever sets its date changes nothing here.
    double RealPassed() const;
    /// Seconds since 1970.
    double Utc() const;
    /// Sets the date of virtual time, as a player may set the device's.
    void SetUtc(double utc) { _utcAtStart = utc - _real; }
    /// What the device's local time adds to UTC, in seconds. In summer it may be an hour more.
    int LocalOffset(double utc) const;
    int LocalOffset() const { return LocalOffset(Utc()); }
    void SetLocalOffset(int seconds) { _localOffset = seconds; }

    bool isPlaying = true; ///< false while the game stands still and its interface goes on

private:
    static constexpr double someDay = 1767225600; // 2026-01-01

    uint64_t _frame = 0;
    float _delta = 0;
    double _now = 0;
    double _played = 0;
    double _real = 0;
    double _utcAtStart = someDay;
    int _localOffset = 0;
    bool _followsSystem = false;
};

} // namespace engine
