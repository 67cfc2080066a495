#pragma once

#include "framework/server/calls/call_factory.h"
#include "framework/start/tasks.h"

/// How a player gets a session, their record and the game's data. The device keeps the player's id and the data, so it
/// registers and downloads once. What the server sends is added to the records that are there: empty them before
/// another player logs in.
namespace game {

class CallGeoIp;
class GenericDownloader;
class IAuthenticationSystem;
struct CallServerErrorEvent;
struct IDeviceInfo;
struct OnCallAnotherDeviceError;

/// The session, the player and the game's data are there.
struct LoginOkEvent : IMessageBusEvent {};
struct EventUserLoaded : IMessageBusEvent {};

/// The ids of all whom the server has let in on this device, the latest first. Only developers are more than one.
std::vector<std::string> PlayersOfThisDevice();

inline constexpr CallKind CallUserRegister{"User/Register",
                                           "device lang country IDFA IDFV socialNetworkId socialNetwork chats debug",
                                           "session player dynamicData gameData chat_history", CallKind::NoSession},
    CallUserLogin{"User/Login", "id_user lang country IDFA IDFV chats",
                  "session player dynamicData gameData chat_history", CallKind::NoSession};

/// Either of the two. It succeeds once the game's data are in place: from the device, else from the server's files,
/// else by a call.
class CallUserRegisterLogin final : public CallBase {
public:
    using CallBase::CallBase;

    struct GameDataBundle {
        std::string bundleName;
        std::string crc; ///< MD5
        void List(engine::Fields& f) { f("bundleName", bundleName)("crc", crc); }
    };
    GameDataBundle gameDataBundle;
    int64_t time_reference = 0; ///< the server's clock, in seconds since 1970
    bool keepsAnswers = false;
    bool first_session_of_day = false;

    void List(engine::Fields& f) override;

private:
    void OnTerminatedOk() override;
    void Download();
    void OnDownloaded(const std::string& text);
    void AskForGameData(int status);
    void Finish();
    void FailWith(int code);

    engine::Injected<CallFactory> _callFactory;
    engine::Injected<GenericDownloader> _genericDownloader;
    engine::Injected<ServerTimeController> _serverTime;
};

/// Logs in, or registers whoever plays for the first time, as soon as it knows the player's country. If that fails, it
/// stays incomplete: the start screen says what is wrong (LoginErrorEvent), and only another start tries again. Whoever
/// loses the session later, because another device logged in or the server forgot it, is told in the same way. An id
/// that was never let in and that the server doesn't know gives way to the last one that was.
class TaskLoginOrRegister final : public Task {
    void OnMade() override;
    void OnAnotherDevice(const OnCallAnotherDeviceError& event);
    void OnServerError(const CallServerErrorEvent& event);
    engine::Flow<> EndSession(int result);
    void DoStart() override;
    void AfterGeoIp();
    void Ask(const CallKind& kind);
    void OnOk(CallBase& call);
    void OnFail(CallBase& call);
    bool GoBackToLastPlayer();
    void ReportRegistration();

    engine::Injected<GameStaticModel> _gameData;
    engine::Injected<UserModel> _userModel;
    engine::Injected<CoreServerSettings> _serverSettings;
    engine::Injected<CallFactory> _callFactory;
    engine::Injected<CallGeoIp> _callGeoIp;
    engine::Injected<IAuthenticationSystem> _authenticationSystem;
    engine::Injected<IDeviceInfo> _device;
    engine::Injected<IMessageBusGlobalSubscriber> _messageBus;
    engine::Injected<IAnalyticsProvider> _analyticsProvider;
};

} // namespace game
