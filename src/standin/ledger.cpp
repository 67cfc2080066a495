#include "standin/ledger.h"

#include <algorithm>

#include "engine/base/files.h"

namespace game::standin {
namespace {

using engine::Json;

constexpr std::string_view number = "change"; ///< a record of its own, so every line has it
constexpr uintmax_t longestFile = 1 << 18;    ///< it is read at each start

std::vector<Json> LinesOf(const std::filesystem::path& file) {
    return engine::ParseLines(engine::ReadFile(file).value_or(""));
}

} // namespace

Ledger::Ledger(const std::filesystem::path& folder) {
    if (folder.empty()) return;
    _file = folder / "ledger.txt";
    _copy = folder / "ledger.copy.txt";
    std::vector<Json> lines = LinesOf(_file), copied = LinesOf(_copy);
    _isWhole = !lines.empty() && lines.size() == copied.size();
    std::ranges::move(copied, std::back_inserter(lines));
    std::map<int64_t, const Json*> changes; // either file may miss some
    for (const Json& line : lines)
        if (const Json* change = line.Find(number); change && change->Is<int64_t>())
            changes.emplace(*change->As<int64_t>(), &line);
    for (const auto& [change, line] : changes)
        for (const auto& [name, record] : *line->As<Json::Object>()) _records[name] = record;
    _isOutOfReach = changes.empty() && (engine::IsUnreadable(_file) || engine::IsUnreadable(_copy));
}

const Json& Ledger::Get(std::string_view name) const {
    static const Json none;
    const auto found = _records.find(name);
    return found == _records.end() ? none : found->second;
}

std::vector<std::string> Ledger::Names() const {
    std::vector<std::string> names;
    for (const auto& [name, record] : _records) names.push_back(name);
    return names;
}

bool Ledger::Keep(Json::Object records) {
    std::erase_if(records, [this](const auto& record) { return Get(record.first) == record.second; });
    if (records.empty()) return true;
    const int64_t* last = Get(number).As<int64_t>();
    records.emplace_back(number, last ? *last + 1 : 1);
    if (!_file.empty() && !Write(records)) return false;
    for (auto& [name, record] : records) _records[name] = std::move(record);
    return true;
}

bool Ledger::Write(Json::Object records) {
    if (_isOutOfReach) return false;
    std::error_code none;
    const bool isAdded = _isWhole && std::filesystem::file_size(_file, none) < longestFile;
    if (!isAdded) records.insert(records.begin(), _records.begin(), _records.end()); // of one name the last counts
    const std::string line = "\n" + Json(std::move(records)).Write();
    const auto write = [&](const std::filesystem::path& file) {
        return isAdded ? engine::AppendFile(file, line, file == _file) : engine::WriteFile(file, line);
    };
    if (!write(_file)) return false;
    _isWhole = write(_copy);
    return true;
}

} // namespace game::standin
