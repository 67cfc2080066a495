#pragma once

#include <functional>
#include <memory>

#include "engine/inject/container.h"
#include "engine/record/fields.h"
#include "framework/gamedata/dynamic_records.h"

/// One question to the game server: what is asked, what comes back, and who wants to know.
///
///     const auto call = _calls->Create(CallProgressSet);
///     call->Set("chapter", "CITY_01").Set("current_level", 3);
///     call->Call(On<&Tutorial::OnStored>(*this), On<&Tutorial::OnFailed>(*this));    // void OnStored(CallBase&)
///
/// The engine keeps a call until it is answered, so whoever asked may let go of it. An answer may come when they are
/// gone: a handler takes care of that, a function has to hold what it touches by Ref.
namespace game {

class GameDynamicModel;
class GameStaticModel;
class UserModel;
class ServerTimeController;
class Payments;
class WebCallJsonEngine;
class IMessageBusGlobalSubscriber;
struct CoreServerSettings;
struct GameSettings;
struct IAnalyticsProvider;
struct KernelSettings;

enum ePriority {
    PRIORITY_NORMAL,
    PRIORITY_URGENT, ///< before all normal ones that wait
    PRIORITY_NOW,    ///< beside whatever is under way
};

/// What is known of all calls of one kind. There is a constant for each, most of them in catalogue.h.
struct CallKind {
    /// When a call reads the session: the one of that moment is sent.
    enum Session { NoSession, AtCreation, AtStart };

    std::string_view command;    ///< the server's route
    std::string_view parameters; ///< their names; a "#" marks a whole number that travels as a text
    std::string_view reply;      ///< members of the answer that are read, beside result and errorCode
    Session session = AtCreation;
    bool drawsCards = false; ///< its prizes are made known
    ePriority priority = PRIORITY_NORMAL;
    std::string_view changes = {}; ///< of what pays or gives: members of the player's record that tell that it was done
    bool isCumulative = false;     ///< done again it pays or changes once more, and no record tells whether it was done
};

/// Marks what pays or gives, so that it is never done twice (payments.h).
constexpr CallKind Once(std::string_view changes, CallKind kind) {
    kind.changes = changes;
    return kind;
}

/// Marks what is only asked again where the server keeps its answers.
constexpr CallKind Cumulative(CallKind kind) {
    kind.isCumulative = true;
    return kind;
}

/// Whether it is one of these words.
bool HasWord(std::string_view words, std::string_view word);

/// What a claimed quest gives beside resources.
struct QuestClaimCallData {
    std::vector<GachaPrizesModel> gacha;
    void List(engine::Fields& f) { f("gacha", gacha); }
};

/// What only some programs keep of an answer, such as leaderboards.
struct IRankingData : engine::Record {};

class CallBase : public engine::Object, public engine::Record, public std::enable_shared_from_this<CallBase> {
public:
    using Callback = std::function<void(CallBase&)>;

    explicit CallBase(const CallKind& kind) : _kind(kind) {}

    const CallKind& Kind() const { return _kind; }
    std::string Command() const { return std::string(_kind.command); }

    /// Sets a parameter that this kind of call has.
    CallBase& Set(std::string_view name, engine::Json value);
    /// Any parameter. One that is set again keeps its place.
    void AddParameter(std::string_view name, engine::Json value);
    const engine::Json::Object& callParameters() const { return _parameters; }

    /// Asks. One of the two is called in a later frame, the second also if the first throws; none if another device
    /// took the session over.
    void Call(Callback actionOnOk = {}, Callback actionOnFail = {});
    /// The engine has written the answer into this call, or what went wrong.
    void ProcessResult();

    int result = 0;     ///< 1: it worked
    int errorCode = -1; ///< one of the ErrorCodes
    int leftTries = 0;
    /// It was answered, or given up.
    bool IsOver() const { return _isOver; }
    /// The server knows the call by this, however often it is sent. Empty if the server doesn't keep its answers: then
    /// it does twice what is asked twice.
    std::string callId;

    // What answers bring; each kind says what it reads. The player's records are shared and change in place.

    std::vector<GachaPrizesModel> prizes;
    QuestClaimCallData questGachaReward;
    std::string message;
    std::string session;
    std::string body; ///< a saved document
    std::string tid;  ///< a purchase's transaction
    std::string id, buildingId, inventoryId;
    int productionValue = 0;
    int playerLevel = 0;
    bool noSales = false;
    bool noIncrementalSales = false;
    engine::OrderedMap<std::string, std::string> characters_created, items_created;
    std::vector<std::string> clanIds; ///< that a search found
    engine::Json chat_history;        ///< a list of one channel, or lists by channel

    void List(engine::Fields& f) override;

protected:
    void OnMade() override;
    /// Tells whoever asked. A subclass that has work to do before that does it first.
    virtual void OnTerminatedOk();
    virtual void OnTerminatedFail();

    engine::Injected<CoreServerSettings> _serverSettings;
    engine::Injected<GameStaticModel> _gameData;
    engine::Injected<GameDynamicModel> _dynamicData;
    engine::Injected<UserModel> _player;
    engine::MaybeInjected<IRankingData> _rankingData;
    engine::Injected<IMessageBusGlobalSubscriber> _messageBus;

private:
    void ReportFailure(bool isAnotherDevice);

    const CallKind _kind;
    engine::Json::Object _parameters; // in the order in which they were set first
    Callback _actionOnOk, _actionOnFail;
    bool _isOver = false;
    engine::Injected<WebCallJsonEngine> _callEngine;
    engine::Injected<Payments> _payments;
    engine::Injected<GameSettings> _gameSettings;
    engine::Injected<IAnalyticsProvider> _analyticsProvider;
    engine::Injected<ServerTimeController> _serverTimeController;
    engine::Injected<KernelSettings> _kernelSettings;
};

} // namespace game
