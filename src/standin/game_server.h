#pragma once

#include <filesystem>
#include <functional>
#include <map>

#include "engine/web/web.h"
#include "framework/server/error_codes.h"
#include "game/gamedata/quillan_game_models.h"
#include "standin/ledger.h"
#include "standin/receipts.h"

/// The game server that this program answers itself: a function that gets what the network would bring, and gives what
/// it would bring back. Files are found by what it knows, never by what an address says, and it trusts nothing that it
/// is asked but one thing: that a quest is done, or a goal of a live event met, where only the game can count. A player
/// who cheats gets each such prize once; whoever builds a real server from this one has to count for themselves.
namespace game::standin {

class GameServer;

/// What a player has of a live event that isn't on.
struct EventRecord {
    std::string id, claimedRewards;
    CardDynamicModel key; ///< without an id if they haven't got it
    void List(engine::Fields& f) { f("id", id)("claimedRewards", claimedRewards)("key", key); }
};

/// All that the server keeps of a player.
struct Account {
    QuillanUserModel player;
    engine::OrderedMap<std::string, ProgressDynamicModel> progress; ///< by chapter
    engine::OrderedMap<std::string, CardDynamicModel> cards;
    std::vector<std::string> claimedQuests, reachedGoals;
    engine::OrderedMap<std::string, SaleDynamicModel> sales; ///< none, unless somebody gives them some
    std::vector<std::string> receipts;                       ///< of the products that were given
    std::vector<EventRecord> otherEvents;                    ///< the last two in which they won something
    int64_t lastLogin = 0;
    bool isBanned = false;

    engine::OrderedMap<std::string, std::string> documents; ///< saved games by name; long, so in a file of their own
    std::string session;                                    ///< the only one that counts; none after a restart

    void List(engine::Fields& f);
};

/// Thrown by a command that can't do what it is asked.
struct Refusal {
    int errorCode;
};
/// Refuses one more of what a player has `count` already: nobody needs more than `limit`.
inline void RefuseBeyond(size_t limit, size_t count) {
    if (count >= limit) throw Refusal{ErrorCodes::BadParameters};
}

/// A call that is being answered. It is refused if a parameter that is read is missing or of the wrong kind.
struct Request {
    GameServer& server;
    const engine::Json& parameters;
    Account* account = nullptr; ///< of the session; none for commands that begin one
    engine::Json reply;
    engine::Json::Object changes; ///< of other records than the player's, by name; kept together with that

    /// Refuses the call if the text is longer than `longest`. No name is longer than the default.
    const std::string& Text(std::string_view name, size_t longest = 200) const;
    int Whole(std::string_view name) const;
    /// Empty if it isn't there.
    std::string MaybeText(std::string_view name) const;
    /// Has this account kept, too, as it is now.
    void AddToChanges(const Account& other) { changes.emplace_back(other.player.id_user, engine::Write(other)); }
};

/// Takes a resource from the player, or refuses the call with this code if they have too little.
void Pay(Request& request, const std::string& resource, int amount, int errorCode);
/// What this server doesn't count, such as a city's money, the game gives itself.
void Give(Request& request, const std::string& resource, int amount);
/// What the player has of this live event takes the place of what they have of another one. That is put aside.
void TurnToEvent(Account& account, const std::string& id);

/// What the server can do for a call. Stands once beside the function that does it:
///
///     const Command usePremium("User/UsePremium", [](Request& request) { … });
class Command {
public:
    using Answer = std::function<void(Request&)>;
    enum Needs { Session, Nothing };

    Command(const char* name, Answer answer, Needs needs = Session) : Command(name, std::move(answer), needs, false) {}

protected:
    /// One for the kit is refused by all other servers, and comes before a usual one of the same name.
    Command(const char* name, Answer answer, Needs needs, bool isForKit);
};

/// What goes wrong on purpose.
struct ServerFaults {
    enum Kind : int { None, Drop, Page, Text, Broken, Refuse, Lose };
    Kind kind = None; ///< Lose: the server does what it is asked, and its answer gets lost
    int count = 0;    ///< of requests that are still to suffer it; only calls count, unless connections drop
    int errorCode = 0;
    std::string command = {}; ///< only this one suffers, or each of these words; empty: all
    int every = 1;            ///< 3: only every third of them
};

/// What the server does beside all that for the kit, whose half stands in a folder of its own (kit/kit_command.h): the
/// program that players have goes without it.
struct KitHalf {
    void (*addBundles)(engine::Json& gameData);            ///< makes them known to the game
    std::string (*packBundle)(std::string_view name);      ///< empty if there is none of this name
    void (*begin)(const Ledger& ledger, Account& account); ///< gives a new player what those of the kit begin with
    /// Adds the kit's records to what a player's game reads. Of a table that both have, the kit's counts.
    void (*addData)(const Ledger& ledger, const Account& account, engine::Json& dynamicData);
};

class GameServer {
public:
    struct Setup {
        std::string secret;           ///< that calls are signed with; never empty
        std::filesystem::path folder; ///< of the accounts; empty: they last as long as the server
        std::string country = "ES";
        float minVersion = 0;         ///< older games are sent to the store
        bool isStrict = false;        ///< refuses players it doesn't know instead of taking them in
        const KitHalf* kit = nullptr; ///< with it, there are the kit's game data, players and commands, too
    };
    explicit GameServer(Setup setup);

    /// `path` is what follows the server's address.
    engine::WebReply Answer(const std::string& path, const engine::FormFields& form);

    /// They outlast the server, so that a game can start without one.
    static inline ServerFaults faults;
    /// A live event in place of all others, in seconds since 1970; without a name it is the one whose turn it is.
    struct Plan {
        int64_t start, finish;
        std::string event = {};
    };
    static inline std::optional<Plan> plannedEvent;
    bool isUnderMaintenance = false;
    Ledger ledger; ///< of players by their ids, and of what is kept for the kit
    /// Of the platform's store, which this server asks.
    Receipts receipts{ledger};

    // For commands

    const QuillanGameStaticModel& Data() const { return _data; }
    /// The document that the game downloads.
    const std::string& DataText() const { return _dataText; }
    std::string DataName() const;
    const std::string& DataCrc() const { return _dataCrc; }
    /// A new player.
    Account& Register();
    /// The same with this id; null if no player can have it.
    Account* Register(const std::string& id);
    /// For whoever changes a player without a call. False if the disk doesn't take it.
    bool Keep(const Account& account) { return ledger.Keep({{account.player.id_user, engine::Write(account)}}); }
    /// Refuses the call if the disk doesn't take it.
    void KeepDocuments(Account& account, engine::OrderedMap<std::string, std::string> documents);
    /// Null if nobody has this id.
    Account* FindAccount(std::string_view id);
    /// The first of all players who fits; null if none does.
    Account* FindAccount(const std::function<bool(const Account&)>& fits);
    void BeginSession(Account& account);
    /// What the player has of cards, quests and events, as the game reads it.
    engine::Json DynamicData(Account& account);
    /// How far the player is with a quest, if that is decided here: by what the account holds of all cities and
    /// devices. Of all others only the game knows.
    QuestDynamicModel QuestOf(const Account& account, const QuestStaticModel& quest) const;
    /// The live event of these days. Some minutes after its end, the next one takes its place.
    RotatingEventDynamicModel CurrentEvent() const;
    bool IsStrict() const { return _setup.isStrict; }
    /// Has the kit's game data, players and commands, too.
    bool IsForKit() const { return _setup.kit != nullptr; }

private:
    engine::WebReply AnswerCall(const std::string& command, const engine::FormFields& form);
    engine::Json Run(const std::string& command, const engine::FormFields& form);
    Account* AccountOf(const engine::Json& parameters);
    bool IsKept(Request& request, const std::string& callId);
    void Undo(const Request& request);
    engine::WebReply AnswerFile(std::string_view path);
    /// How much the player has of what a goal counts, if that is decided here; else 0.
    int CountFor(const Account& account, std::string_view goal) const;
    static engine::WebReply Fault();
    std::filesystem::path DocumentsOf(const std::string& id) const { return _setup.folder / (id + ".saves.json"); }

    Setup _setup;
    int _asked = 0; // of what may suffer faults
    QuillanGameStaticModel _data;
    std::string _dataText, _dataCrc;
    std::map<std::string, Account, std::less<>> _accounts;
    std::map<std::string, std::string, std::less<>> _sessions; // whose each was
};

} // namespace game::standin
