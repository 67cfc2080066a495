#include "game/reminders/local_push_notifications.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/crypto.h"
#include "engine/frame.h"
#include "engine/inject/installer.h"
#include "engine/preferences.h"
#include "engine/text/localization.h"
#include "framework/debug.h"
#include "framework/game_settings.h"
#include "framework/server/accounts/user_model.h"
#include "framework/start/restart_manager.h"

using namespace std::chrono;

namespace game {
namespace {

using engine::log::Info;

constexpr std::string_view KEY_PENDING_NOTIFICATIONS = "PendingNotifications";
constexpr std::string_view KEY_PLAY_NOTIFICATION_IDS = "PlayNotificationIds";

const engine::Installer installer("RemindersInstaller", [](engine::Container& container) {
    container.Bind<LocalPushNotificationApi::Settings>().To<LocalPushNotificationApi::Settings>();
    container.Bind<LocalPushNotificationApi>().To<LocalPushNotificationApi>();
});

/// Nobody is called between eleven and eight.
LocalTime OutOfTheNight(LocalTime date) {
    constexpr hours morning(8), night(23), wholeNight(9);
    const hours hour = floor<hours>(date - floor<days>(date));
    if (hour < morning) return date + (morning - hour);
    return hour >= night ? date + wholeNight : date;
}

// Lists of integers among the preferences: a byte that says so, then four for each, the lowest first

constexpr char integers = 1;

std::string ToPreference(const std::vector<int>& numbers) {
    std::string bytes(1, integers);
    for (const int number : numbers)
        for (int shift = 0; shift < 32; shift += 8) bytes += static_cast<char>(number >> shift);
    return engine::ToBase64(bytes);
}

std::vector<int> FromPreference(std::string_view text) {
    const std::string bytes = engine::FromBase64(text).value_or("");
    std::vector<int> numbers;
    if (!bytes.starts_with(integers)) return numbers;
    for (size_t at = 1; at + 4 <= bytes.size(); at += 4) {
        uint32_t number = 0;
        for (size_t i = 4; i-- > 0;) number = number << 8 | static_cast<uint8_t>(bytes[at + i]);
        numbers.push_back(static_cast<int>(number));
    }
    return numbers;
}

} // namespace

// PendingNotification

PendingNotification::PendingNotification(std::string title, std::string subTitle, std::string tickerText,
                                         std::string trackingType, LocalTime date, int dictionaryId)
    : title(std::move(title)),
      subTitle(std::move(subTitle)),
      tickerText(std::move(tickerText)),
      trackingType(std::move(trackingType)),
      date(OutOfTheNight(date)),
      dictionaryId(dictionaryId) {}

void PendingNotification::List(engine::Fields& f) {
    f("title", title)("subTitle", subTitle)("tickerText", tickerText)("date", date)("dictionaryId", dictionaryId);
}

// Settings

void LocalPushNotificationApi::Settings::PlayNotification::List(engine::Fields& f) {
    f("daysWithoutPlaying", daysWithoutPlaying);
    f("titleKey", titleKey)("tickerKey", tickerKey)("trackingType", trackingType);
}

void LocalPushNotificationApi::Settings::WakeUpNotification::List(engine::Fields& f) {
    f("daysFromRegister", daysFromRegister)("hour", hour);
    f("titleKey", titleKey)("tickerKey", tickerKey)("trackingType", trackingType);
}

void LocalPushNotificationApi::Settings::List(engine::Fields& f) {
    f("playNotifications", playNotifications)("wakeUpNotifications", wakeUpNotifications);
}

// The player comes and goes

void LocalPushNotificationApi::Initialize() {
    ListenLast();
    _notificationsProvider->NotificationReceivedEvent.Add(
        engine::On<&LocalPushNotificationApi::OnNotificationReceived>(*this));
    _notificationsProvider->CheckForNotifications();
    Load();
    Cancel();
}

/// Puts this behind all who listen by now, as the game has to save itself first.
void LocalPushNotificationApi::ListenLast() {
    auto& app = engine::AppEvents::The();
    const auto pause = engine::On<&LocalPushNotificationApi::OnPause>(*this);
    const auto quit = engine::On<&LocalPushNotificationApi::OnQuit>(*this);
    app.paused.Remove(pause);
    app.paused.Add(pause);
    app.quitting.Remove(quit);
    app.quitting.Add(quit);
}

void LocalPushNotificationApi::OnNotificationReceived(const std::string& title) {
    Info("#LocalPush# OnNotificationReceived: {}", title);
}

/// Only whoever was away for so long that the game starts anew is shown what was due: else it goes on where it stood.
void LocalPushNotificationApi::OnPause(bool isPaused) {
    if (!isPaused && _restartManager->IsRestarting()) _notificationsProvider->CheckForNotifications();
    if (isPaused == notificationsSent) return;
    isPaused ? Send() : Cancel();
}

void LocalPushNotificationApi::SubscribeNotificationGenerator(const Generator& generator) {
    _generators.Add(generator);
    ListenLast();
}

// What the device is given

void LocalPushNotificationApi::Send() {
    Info("#LocalPush# SendNotifications");
    notificationsSent = true;
    std::vector<PendingNotification> notifications;
    for (const auto& [id, pending] : pendingNotifications) notifications.push_back(pending);
    AddReminders(notifications);
    engine::Guarded("reminders", [&] { _generators.Raise(notifications); }); // what they add before an error counts
    std::ranges::sort(notifications, {}, &PendingNotification::date);

    const LocalTime now = LocalTimeIn(0);
    int badge = 1;
    for (const PendingNotification& notification : notifications) {
        if (notification.date > now)
            playNotificationIds.push_back(Schedule(notification, badge++));
        else if (pendingNotifications.erase(notification.dictionaryId) > 0)
            Info("#LocalPush# Ignoring notification with title {}. Already sent.", notification.title);
    }
    Save();
}

void LocalPushNotificationApi::AddReminders(std::vector<PendingNotification>& notifications) const {
    const seconds day = Debug::isDebugBuild ? seconds(minutes(1)) : seconds(days(1));
    const LocalTime now = LocalTimeIn(0);
    for (const auto& reminder : _settings->playNotifications)
        notifications.push_back(Remind(reminder, now + reminder.daysWithoutPlaying * day));

    if (_userModel->first_session <= 0) return;
    const auto registration = floor<days>(ToLocalTime(_userModel->first_session));
    for (const auto& reminder : _settings->wakeUpNotifications) {
        const LocalTime date = registration + days(reminder.daysFromRegister) + hours(reminder.hour);
        if (date > now) notifications.push_back(Remind(reminder, date));
    }
}

PendingNotification LocalPushNotificationApi::Remind(const Settings::Texts& texts, LocalTime date) const {
    return {_gameSettings->APP_NAME, engine::Text(texts.titleKey, "NATIVE"), engine::Text(texts.tickerKey, "NATIVE"),
            texts.trackingType, date};
}

int LocalPushNotificationApi::Schedule(const PendingNotification& notification, int badge) const {
    const int id = _notificationsProvider->ScheduleNotification(
        {.Title = notification.title,
         .SubTitle = notification.subTitle,
         .TickerText = notification.tickerText,
         .TrackingType = notification.trackingType,
         .Date = notification.date,
         .BadgeNumber = badge,
         .NotificationColor = _gameSettings->NOTIFICATION_ICON_BACKGROUND_COLOR});
    Info("#LocalPush# Sending notification with title {}. Assigned ID: {}", notification.title, id);
    return id;
}

void LocalPushNotificationApi::Cancel() {
    Info("#LocalPush# Canceling previous scheduled notifications.");
    notificationsSent = false;
    for (const int id : std::exchange(playNotificationIds, {})) _notificationsProvider->CancelNotification(id);
    _notificationsProvider->CancelAllNotifications();
    std::erase_if(pendingNotifications,
                  [now = LocalTimeIn(0)](const auto& pending) { return pending.second.date <= now; });
    Save();
}

// What is kept

int LocalPushNotificationApi::CreateNotification(std::string title, std::string subTitle, std::string tickerText,
                                                 std::string trackingType, double seconds) {
    int id = 0;
    while (pendingNotifications.contains(id)) ++id;
    pendingNotifications[id] = {std::move(title),        std::move(subTitle),  std::move(tickerText),
                                std::move(trackingType), LocalTimeIn(seconds), id};
    Save();
    return id;
}

void LocalPushNotificationApi::RemoveNotification(int id) {
    pendingNotifications.erase(id);
    Save();
}

void LocalPushNotificationApi::Load() {
    const auto& preferences = engine::Preferences::The();
    playNotificationIds = FromPreference(preferences.GetString(KEY_PLAY_NOTIFICATION_IDS));
    pendingNotifications.clear();
    engine::OrderedMap<std::string, std::string> kept;
    const auto read = [](std::string_view text, auto& record) {
        try {
            engine::Codec<std::remove_reference_t<decltype(record)>>::Read(engine::Json::Parse(text), record);
            return true;
        } catch (const engine::JsonError& error) {
            engine::log::Warning("a notification is forgotten: {}", error.what());
            return false;
        }
    };
    if (preferences.Has(KEY_PENDING_NOTIFICATIONS)) read(preferences.GetString(KEY_PENDING_NOTIFICATIONS), kept);
    for (const auto& [id, text] : kept)
        if (PendingNotification pending; read(text, pending)) pendingNotifications[pending.dictionaryId] = pending;
}

void LocalPushNotificationApi::Save() const {
    auto& preferences = engine::Preferences::The();
    engine::Json::Object kept;
    for (const auto& [id, pending] : pendingNotifications)
        kept.emplace_back(std::to_string(id), engine::Write(pending).Write());
    preferences.SetString(KEY_PENDING_NOTIFICATIONS, engine::Json(kept).Write());
    if (!playNotificationIds.empty())
        preferences.SetString(KEY_PLAY_NOTIFICATION_IDS, ToPreference(playNotificationIds));
    else if (preferences.Has(KEY_PLAY_NOTIFICATION_IDS))
        preferences.Erase(KEY_PLAY_NOTIFICATION_IDS);
}

} // namespace game
