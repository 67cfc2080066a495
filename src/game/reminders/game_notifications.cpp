#include "engine/inject/installer.h"
#include "engine/text/localization.h"
#include "framework/game_settings.h"
#include "framework/start/kernel.h"
#include "game/away/away_service.h"
#include "game/city/city_system.h"
#include "game/events/rotating_event.h"
#include "game/events/rotating_events.h"
#include "game/interrogation/confession_service.h"
#include "game/money/income_bonus.h"
#include "game/reminders/local_push_notifications.h"
#include "game/station/zone_kinds.h"
#include "game/station/zones_system.h"
#include "game/wanted/special_criminal.h"

namespace game {

/// What will happen in the game while nobody plays it.
class QuillanLocalPushNotifications final : public engine::Object, public engine::Initializable {
public:
    using List = std::vector<PendingNotification>;

    void Initialize() override {
        _notifications->SubscribeNotificationGenerator(
            engine::On<&QuillanLocalPushNotifications::GenerateNotifications>(*this));
    }

private:
    void GenerateNotifications(List& list) {
        AddZones(list);
        AddIncomeBonus(list);
        AddCities(list);
        AddConfessions(list);
    }
    void AddZones(List& list) const;
    void AddIncomeBonus(List& list) const;
    void AddCities(List& list) const;
    void AddConfessions(List& list) const;
    /// Nobody is called to a live event that is over by then, also if they are called the next morning.
    void Add(List& list, const char* trackingType, double seconds, const std::string& text,
             const CityController* where = nullptr) const;
    static std::string Fill(const char* key, const std::string& who) {
        return engine::FillText(engine::Text(key, "NOTIFICATIONS"), who);
    }

    engine::Injected<LocalPushNotificationApi> _notifications;
    engine::Injected<GameSettings> _gameSettings;
    engine::Injected<KernelSettings> _kernelSettings;
    engine::Injected<AwayService> _awayService;
    engine::Injected<IncomeBonusService> _incomeBonusService;
    engine::Injected<ZonesSystem> _zonesSystem;
    engine::Injected<CitySystem> _citySystem;
    engine::Injected<ConfessionService> _confessionService;
    engine::Injected<IRotatingEventsService> _rotatingEventsService;
};

const engine::Installer installer("RemindersGameInstaller", [](engine::Container& container) {
    container.Bind<QuillanLocalPushNotifications>().To<QuillanLocalPushNotifications>();
});

void QuillanLocalPushNotifications::Add(List& list, const char* trackingType, double seconds, const std::string& text,
                                        const CityController* where) const {
    // Whoever comes back earlier finds the game where it stood. What is due already is no news.
    if (seconds > 0) seconds = std::max<double>(seconds, _kernelSettings->maxMinimizedDuration);
    const PendingNotification reminder(_gameSettings->APP_NAME, text, text, trackingType, LocalTimeIn(seconds));
    const RotatingEventController* event = _rotatingEventsService->CurrentEvent();
    const LocalTime eventEnd = LocalTimeIn(event ? event->TimeToFinish() : 0);
    if (!where || !where->IsEventCity() || reminder.date < eventEnd) list.push_back(reminder);
}

void QuillanLocalPushNotifications::AddZones(List& list) const {
    for (const auto& [id, zone] : _zonesSystem->All())
        if (zone->build.IsBuilding())
            Add(list, "ZONE_BUILD", zone->build.RemainingTime(),
                Fill("ZONE_BUILD_FINISHED_FORMAT", engine::Text(zone->NameKey(), "ZONES")), _citySystem->CurrentCity());
}

/// One that lasts longer than the station works alone is still there when the player comes back.
void QuillanLocalPushNotifications::AddIncomeBonus(List& list) const {
    const double left = _incomeBonusService->BonusSecondsRemaining();
    if (_incomeBonusService->IsRunning() && left <= _awayService->CalculateTimeAwayLimit())
        Add(list, "INCOME_BONUS", left, engine::Text("INCOME_BONUS_FINISHED", "NOTIFICATIONS"));
}

/// When each city stops earning.
void QuillanLocalPushNotifications::AddCities(List& list) const {
    for (const auto& city : _citySystem->Cities()) {
        if (!city->IsVisited() || _citySystem->IsLeftForGood(*city)) continue;
        const int64_t left = _awayService->CalculateTimeLeft(*city);
        if (left < 0) continue;
        const std::string name = engine::FillText("C{0:00}_NAME", city->Level());
        Add(list, NotificationArgs::CITY_CLOSE, static_cast<double>(left),
            Fill("CITY_CLOSE_MESSAGE_FORMAT", engine::Text(name, "DISTRICTS")), city.get());
    }
}

/// As AwayInterrogations brings them: one after the other, each in a room and with officers of its own. One that takes
/// days is announced for when it is due, even if the station works alone for so long.
void QuillanLocalPushNotifications::AddConfessions(List& list) const {
    constexpr int longest = 7200; // seconds that others take
    const CityController* city = _citySystem->CurrentCity();
    const auto rooms = _zonesSystem->FindAll<ZoneInterrogationRoomController>(
        [](const ZoneInterrogationRoomController& room) { return room.IsBuilt(); });
    const ZoneQuillanController* department = rooms.empty() ? nullptr : rooms.front()->hierarchy.ParentZone();
    if (!city || !department) return;
    auto parties = std::min<std::ptrdiff_t>(std::ssize(rooms), department->workers.WorkerGroupsHired());
    double seconds = 0;
    for (const bool isWaiting : {true, false}) // whoever waits already keeps the room
        for (const CriminalCaseType type : city->districts.GetUnlockedCriminalCaseTypes()) {
            const std::optional<int> next = _confessionService->FindTimeToNext(type);
            const bool isHere = _confessionService->GetCurrentConfession(type) != nullptr;
            if (parties == 0 || !next || isHere != isWaiting) continue;
            const int delay = _confessionService->GetMaxDelayForConfession(type);
            const bool isBrought = delay <= longest;
            if (isBrought) {
                --parties;
                seconds += delay;
            }
            Add(list, "CONFESSION", isBrought ? seconds : *next,
                Fill("CONFESSION_READY", _confessionService->FindGoal(type)->criminal.TextOf("_TITLE")), city);
        }
}

} // namespace game
