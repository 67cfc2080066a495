#pragma once

#include <map>

#include "engine/inject/container.h"
#include "engine/record/settings.h"
#include "game/reminders/notification_provider.h"

namespace game {

struct GameSettings;
class RestartManager;
class UserModel;

/// Something to tell the player while they are away.
struct PendingNotification {
    static constexpr int NOT_IN_DICTIONARY = -1;

    PendingNotification() = default;
    /// What falls into the night is told the next morning.
    PendingNotification(std::string title, std::string subTitle, std::string tickerText, std::string trackingType,
                        LocalTime date, int dictionaryId = NOT_IN_DICTIONARY);

    std::string title, subTitle, tickerText;
    std::string trackingType; ///< isn't kept
    LocalTime date;
    int dictionaryId = NOT_IN_DICTIONARY; ///< among those that are kept until they are due

    void List(engine::Fields& f);
};

/// Calls players back. When they leave, everything that will be worth a look is gathered and handed to the device; when
/// they return, it is taken away again.
class LocalPushNotificationApi final : public engine::Object, public engine::Initializable {
public:
    /// Reminders that come whatever happens in the game. Their texts are in the sheet "NATIVE".
    struct Settings : engine::Settings<Settings> {
        struct Texts {
            std::string titleKey, tickerKey;
            std::string trackingType;
        };
        struct PlayNotification : Texts {
            int daysWithoutPlaying = 0; ///< minutes for a developer
            void List(engine::Fields& f);
        };
        struct WakeUpNotification : Texts {
            int daysFromRegister = 0;
            int hour = 0; ///< of that day
            void List(engine::Fields& f);
        };
        std::vector<PlayNotification> playNotifications;
        std::vector<WakeUpNotification> wakeUpNotifications;
        void List(engine::Fields& f);
    };

    /// Adds what it knows of to the list, each time that the player leaves.
    using Generator = engine::Handler<std::vector<PendingNotification>&>;
    void SubscribeNotificationGenerator(const Generator& generator);
    void UnsubscribeNotificationGenerator(const Generator& generator) { _generators.Remove(generator); }

    /// Answers with its id. Kept over all returns, until it is due or removed: then another one may get the id.
    int CreateNotification(std::string title, std::string subTitle, std::string tickerText, std::string trackingType,
                           double seconds);
    void RemoveNotification(int id);

    void Initialize() override;

private:
    void OnPause(bool isPaused);
    void OnQuit() { OnPause(true); }
    void ListenLast();
    void OnNotificationReceived(const std::string& title);

    void Send();
    void AddReminders(std::vector<PendingNotification>& notifications) const;
    PendingNotification Remind(const Settings::Texts& texts, LocalTime date) const;
    int Schedule(const PendingNotification& notification, int badge) const;
    void Cancel();
    void Load();
    void Save() const;

    std::map<int, PendingNotification> pendingNotifications;
    std::vector<int> playNotificationIds; // of all that the device has
    bool notificationsSent = false;
    engine::Event<std::vector<PendingNotification>&> _generators;

    engine::Injected<Settings> _settings;
    engine::Injected<GameSettings> _gameSettings;
    engine::Injected<UserModel> _userModel;
    engine::Injected<IPushNotificationProvider> _notificationsProvider;
    engine::Injected<RestartManager> _restartManager;
};

} // namespace game
