#pragma once

#include <any>

#include "framework/gamedata/game_dynamic_model.h"
#include "standin/game_server.h"

/// The server's half of the kit. A feature is a file in this folder, and what it can do for a call is a row in that:
///
///     const KitCommand joinClan("Clan/JoinClan", [](Request& request, KitRecords& records) {
///         auto& clans = records.OfAll<Clans>("clans");
///         CharacterDynamicModel* hero = records.Player().GetMainCharacter();
///         …
///     });
///
/// Servers that weren't started for the kit refuse it. What it changed is kept when it is done; one that throws has
/// changed no record. Records stand beside the accounts and begin as data/kit/server says.
namespace game::standin {

/// What is kept for the kit, by name: of all players, or of one.
class KitDocuments {
public:
    /// Empty: they last as long as the server.
    explicit KitDocuments(const std::filesystem::path& folder) : _folder(folder.empty() ? folder : folder / "kit") {}

    const engine::Json& Get(const std::string& name, const std::string& player = {});
    /// Refuses the call if the disk doesn't take it.
    void Keep(const std::string& name, const std::string& player, engine::Json document);

private:
    static std::string PathOf(const std::string& name, const std::string& player) {
        return (player.empty() ? "" : player + "/") + name + ".json";
    }

    std::filesystem::path _folder;
    std::map<std::string, engine::Json> _documents; // by path
};

/// The records that one call works with, read when it asks for them.
class KitRecords {
public:
    KitRecords(KitDocuments& documents, const Account* account) : _documents(documents), _account(account) {}

    /// data/kit/server/NAME.json
    template <class T>
    T& OfAll(const std::string& name) {
        return Get<T>(name, {});
    }
    /// The same of the player who asks.
    template <class T>
    T& Own(const std::string& name) {
        if (!_account) throw Refusal{ErrorCodes::ResultSessionNotFound};
        return Get<T>(name, _account->player.id_user);
    }
    /// What the game knows of the player, as the server has it.
    GameDynamicModel& Player() { return Own<GameDynamicModel>("player"); }

    void Keep() {
        for (auto& [key, record] : _records) _documents.Keep(key.first, key.second, record.write());
    }

private:
    struct Record {
        std::any value;
        std::function<engine::Json()> write;
    };

    template <class T>
    T& Get(const std::string& name, const std::string& player) {
        Record& record = _records[{name, player}];
        if (!record.value.has_value()) {
            auto made = std::make_shared<T>();
            engine::Codec<T>::Read(_documents.Get(name, player), *made);
            record = {made, [made] { return engine::Write(*made); }};
        }
        return *std::any_cast<std::shared_ptr<T>>(record.value);
    }

    KitDocuments& _documents;
    const Account* _account;
    std::map<std::pair<std::string, std::string>, Record> _records; // by name and player
};

/// A number that travels as a text.
int Digits(const Request& request, std::string_view name);

class KitCommand : public Command {
public:
    KitCommand(const char* name, void (*answer)(Request&, KitRecords&), Needs needs = Session);
};

/// Something that a player gets at each login, beside their own records:
///
///     const KitGreeting ownClan([](const Account& account, KitRecords& records, Json& dynamicData) { … });
class KitGreeting {
public:
    using Add = void (*)(const Account&, KitRecords&, engine::Json& dynamicData);
    explicit KitGreeting(Add add);
};

/// Gives a new player what those of the kit begin with.
void BeginForKit(KitDocuments& documents, Account& account);
/// Adds the kit's records to what a player's game reads. Of a table that both have, the kit's counts.
void AddKitData(KitDocuments& documents, const Account& account, engine::Json& dynamicData);

} // namespace game::standin
