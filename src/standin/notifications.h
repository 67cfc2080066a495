#pragma once

#include "engine/canvas/label.h"
#include "engine/flow/flow.h"
#include "framework/ui/parts/button.h"
#include "game/hud/sliding_widget.h"
#include "game/reminders/notification_provider.h"

namespace game::standin {

/// A notification as a phone would show it. It gives way to menus, and a tap closes it.
class NotificationBanner final : public SlidingWidget {
public:
    NotificationBanner() : SlidingWidget(Axis::Vertical, 154) {}

    /// As soon as the player can see it. It is gone in the end.
    engine::Flow<> Announce(std::string title, std::string text);

    void List(engine::Fields& f) override;

private:
    void InitializeInternal() override;
    void Close() { _isClosed = true; }

    engine::Ref<ButtonBase> _button;
    engine::Ref<engine::Label> _title, _text;
    bool _isClosed = false;
};

/// Keeps what a phone would show at its time. A desktop shows nothing for a game that is closed; so whoever comes back
/// sees the latest that fell due meanwhile.
class DeviceNotificationProvider final : public engine::Object, public IPushNotificationProvider {
public:
    void CheckForNotifications() override;
    int ScheduleNotification(const NotificationArgs& notification) override;
    void CancelNotification(int id) override;
    void CancelAllNotifications() override;

private:
    struct Scheduled {
        int id = 0;
        LocalTime date;
        std::string title, text, type;
        void List(engine::Fields& f) { f("id", id)("date", date)("title", title)("text", text)("type", type); }
    };

    void OnMade() override;
    void Report(engine::Json& due);

    std::vector<Scheduled> _scheduled;
};

} // namespace game::standin
