#pragma once

#include <filesystem>
#include <map>
#include <string>

#include "engine/record/json.h"

namespace game::standin {

/// All that the server keeps, by name. What changes together is on the disk together or not at all:
///
///     if (!_ledger.Keep({{"index12ab", Write(account)}, {"kit/clans", Write(clans)}})) …  // both are as they were
class Ledger {
public:
    /// In this folder; empty: as long as this lives.
    explicit Ledger(const std::filesystem::path& folder);
    Ledger(const Ledger&) = delete;

    /// Null if there is none.
    const engine::Json& Get(std::string_view name) const;
    std::vector<std::string> Names() const;
    /// Waits until the disk has them; false if it doesn't take them. What is as it was costs nothing.
    bool Keep(engine::Json::Object records);

private:
    bool Write(engine::Json::Object records);

    std::filesystem::path _file; ///< a line a change, with its number; now and then they become one
    std::filesystem::path _copy; ///< the same again: nobody else knows what the players have paid for
    bool _isWhole = false;       ///< both have everything
    bool _isOutOfReach = false;  ///< there is one, but the system doesn't give it: nothing may take its place
    std::map<std::string, engine::Json, std::less<>> _records;
};

} // namespace game::standin
