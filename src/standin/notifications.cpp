#include "standin/notifications.h"

#include <algorithm>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/inject/installer.h"
#include "engine/preferences.h"
#include "engine/reports.h"
#include "engine/scene/scenes.h"
#include "framework/ui/menu/ui_system.h"

namespace game::standin {
namespace {

constexpr std::string_view countPreference = "device_notifications"; // how many to look for after a start

/// Each has one of its own: a hundred in a list would be written a hundred times while they are made.
std::string PreferenceOf(int id) {
    return "device_notification_" + std::to_string(id);
}

const auto& notificationBanner = engine::ComponentType::Of<NotificationBanner>("NotificationBanner");

const engine::Installer installer("NotificationsInstaller", [](engine::Container& container) {
    container.Bind<IPushNotificationProvider>().To<DeviceNotificationProvider>();
});

/// It would lie over the titles: first the player reads what they have earned.
bool IsAnyMenuOpen() {
    const auto* menus = engine::Scenes::The().Root().GetBelow<UISystem>();
    return menus && menus->TopMostMenu();
}

} // namespace

// NotificationBanner

void NotificationBanner::List(engine::Fields& f) {
    SlidingWidget::List(f);
    f("_button", _button)("_title", _title)("_text", _text);
}

void NotificationBanner::InitializeInternal() {
    Use(*_button, engine::On<&NotificationBanner::Close>(*this));
}

engine::Flow<> NotificationBanner::Announce(std::string title, std::string text) {
    constexpr double seconds = 6;
    constexpr double joy = 4;    // over what they have earned
    co_await engine::Seconds(1); // who was away for long sees the game start again
    co_await engine::Until([] { return !UISystem::IsCovered() && !IsAnyMenuOpen(); });
    co_await engine::Seconds(joy);
    co_await engine::Until([] { return !IsAnyMenuOpen(); });
    _title->SetText(title);
    _text->SetText(text);
    co_await Show();
    const double end = engine::Clock::The().Now() + seconds;
    co_await engine::Until([this, end] { return _isClosed || IsAnyMenuOpen() || engine::Clock::The().Now() > end; });
    co_await Hide();
    Host().Parent()->Destroy();
}

// DeviceNotificationProvider

void DeviceNotificationProvider::OnMade() {
    engine::Reports::The().Add("due", engine::On<&DeviceNotificationProvider::Report>(*this));
    const auto& preferences = engine::Preferences::The();
    const int count = preferences.GetInt(countPreference);
    for (int id = 0; id < count; ++id) {
        const std::string kept = preferences.GetString(PreferenceOf(id));
        if (kept.empty()) continue;
        Scheduled one;
        const auto read = [&] { engine::Codec<Scheduled>::Read(engine::Json::Parse(kept), one); };
        if (engine::Guarded("a notification", read)) _scheduled.push_back(one);
    }
}

void DeviceNotificationProvider::CheckForNotifications() {
    const auto isDue = [now = LocalTimeIn(0)](const Scheduled& one) { return one.date <= now; };
    std::vector<Scheduled> shown;
    std::ranges::copy_if(_scheduled, std::back_inserter(shown), isDue);
    if (shown.empty()) return;
    for (const Scheduled& one : shown) CancelNotification(one.id);

    for (const Scheduled& one : shown) NotificationReceivedEvent.Raise(one.title);
    std::erase_if(shown,
                  [](const Scheduled& one) { return one.type == NotificationArgs::CITY_CLOSE; }); // the player is back
    if (shown.empty()) return;
    const Scheduled& latest = *std::ranges::max_element(shown, {}, &Scheduled::date);
    engine::SceneObject& made = engine::Create("ui/notification_banner", engine::Scenes::The().Persistent());
    auto& banner = *made.GetBelow<NotificationBanner>(engine::Include::Inactive);
    banner.Initialize();
    const std::string date = *engine::Codec<LocalTime>::Write(latest.date).As<std::string>();
    const std::string time = date.substr(date.find('T') + 1, 5); // when a phone would have shown it
    banner.Announce(time + "  " + latest.title, latest.text).Detach();
}

int DeviceNotificationProvider::ScheduleNotification(const NotificationArgs& notification) {
    const int id = _scheduled.empty() ? 0 : _scheduled.back().id + 1;
    _scheduled.push_back({id, notification.Date, notification.Title, notification.SubTitle, notification.TrackingType});
    auto& preferences = engine::Preferences::The();
    preferences.SetInt(countPreference, id + 1);
    preferences.SetString(PreferenceOf(id), engine::Write(_scheduled.back()).Write());
    return id;
}

void DeviceNotificationProvider::CancelNotification(int id) {
    std::erase_if(_scheduled, [id](const Scheduled& one) { return one.id == id; });
    engine::Preferences::The().Erase(PreferenceOf(id));
}

void DeviceNotificationProvider::CancelAllNotifications() {
    while (!_scheduled.empty()) CancelNotification(_scheduled.back().id);
}

/// Their texts by local time.
void DeviceNotificationProvider::Report(engine::Json& due) {
    engine::Json::Object texts;
    for (const Scheduled& one : _scheduled)
        texts.emplace_back(*engine::Codec<LocalTime>::Write(one.date).As<std::string>(), one.text);
    due = texts;
}

} // namespace game::standin
