#pragma once

#include <chrono>
#include <string>

#include "engine/canvas/colour.h"
#include "engine/record/fields.h"

namespace game {

/// A moment as the clock on the player's wall shows it. Files have it as "2026-01-01T08:20:00", in any language.
using LocalTime = std::chrono::local_seconds;

LocalTime ToLocalTime(double utc);
LocalTime LocalTimeIn(double seconds);

struct NotificationArgs {
    static constexpr const char* CITY_CLOSE = "CITY_CLOSE"; ///< a city has earned all that it can without the player

    std::string Title, SubTitle, TickerText;
    std::string TrackingType;
    LocalTime Date;
    int BadgeNumber = 0; ///< on the game's icon, once this one is shown
    engine::Colour NotificationColor;
};

/// The device's own notifications, which it also shows while the game is closed.
struct IPushNotificationProvider {
    virtual ~IPushNotificationProvider() = default;
    /// One was shown; with its title.
    engine::Event<const std::string&> NotificationReceivedEvent;
    /// Tells of those that were shown while nobody listened.
    virtual void CheckForNotifications() = 0;
    /// Answers with its id; -1 if the device doesn't take any.
    virtual int ScheduleNotification(const NotificationArgs& notification) = 0;
    virtual void CancelNotification(int id) = 0;
    virtual void CancelAllNotifications() = 0;
};

} // namespace game

template <>
struct engine::Codec<game::LocalTime> {
    static void Read(const Json& from, game::LocalTime& time);
    static Json Write(game::LocalTime time, WriteOptions options = {});
};
