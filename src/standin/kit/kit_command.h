#pragma once

#include <any>

#include "framework/gamedata/game_dynamic_model.h"
#include "standin/game_server.h"

/// The server's half of the kit. A feature is a file in this folder, and what it can do for a call is a row in that:
///
///     const KitCommand joinClan("Clan/JoinClan", [](Request& request, KitRecords& records) {
///         auto& clans = records.Shared<Clans>("clans");
///         CharacterDynamicModel* hero = records.Player().GetMainCharacter();
///         …
///     });
///
/// Servers that weren't started for the kit refuse it. What it changed is kept together with the player when it is
/// done, and what the game knows of that stands in the answer; one that throws has changed no record. Records begin as
/// data/kit/server/ says.
namespace game::standin {

/// The records that one call works with, read when it asks for them.
class KitRecords {
public:
    KitRecords(const Ledger& ledger, const Account* account) : ledger(ledger), _account(account) {}

    const Ledger& ledger; ///< as it was before this call

    /// data/kit/server/NAME.json
    template <class T>
    T& Shared(const std::string& name) {
        return Get<T>("kit/" + name, name);
    }
    /// The same of the player who asks.
    template <class T>
    T& OfPlayer(const std::string& name) {
        if (!_account) throw Refusal{ErrorCodes::ResultSessionNotFound};
        return Get<T>("kit/" + _account->player.id_user + "/" + name, name);
    }
    /// What the game knows of the player, as the server has it.
    GameDynamicModel& Player() { return OfPlayer<GameDynamicModel>("player"); }

    /// Keeps what has changed since it was read, and answers with it as far as the game knows such records.
    void Settle(Request& request) const;

private:
    struct Record {
        std::any value;
        std::function<engine::Json()> write;
        engine::Json before;
    };
    /// data/kit/server/NAME.json, where "U" stands for the player, alone or at the end of an id.
    engine::Json Authored(const std::string& name) const;

    template <class T>
    T& Get(const std::string& key, const std::string& name) {
        Record& record = _records[key];
        if (!record.value.has_value()) {
            const engine::Json& kept = ledger.Get(key);
            auto made = std::make_shared<T>();
            engine::Codec<T>::Read(kept.IsNull() ? Authored(name) : kept, *made);
            record = {made, [made] { return engine::Write(*made); }, engine::Write(*made)};
        }
        return *std::any_cast<std::shared_ptr<T>>(record.value);
    }

    const Account* _account;
    std::map<std::string, Record> _records; // by their names in the ledger
};

/// A number that travels as a text.
int IntFromText(const Request& request, std::string_view name);

class KitCommand : public Command {
public:
    KitCommand(const char* name, void (*answer)(Request&, KitRecords&), Needs needs = Session);
};

/// Something that a player gets at each login, beside their own records:
///
///     const KitLoginData ownClan([](const Account& account, KitRecords& records, Json& dynamicData) { … });
class KitLoginData {
public:
    using Add = void (*)(const Account&, KitRecords&, engine::Json& dynamicData);
    explicit KitLoginData(Add add);
};

/// Makes a server one for the kit.
extern const KitHalf kitHalf;

} // namespace game::standin
