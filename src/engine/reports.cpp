#include "engine/reports.h"

namespace engine {

Reports& Reports::The() {
    static Reports reports;
    return reports;
}

void Reports::Add(std::string key, const Handler<Json&>& answer) {
    _entries.push_back({std::move(key), answer});
}

Json Reports::Ask(std::string_view key) {
    std::erase_if(_entries, [](const Entry& entry) { return !entry.answer.IsAlive(); });
    Json all = Json::Object();
    for (const Entry& entry : _entries) {
        if (!key.empty() && entry.key != key) continue;
        Json value;
        entry.answer(value);
        if (!key.empty()) return value;
        all[entry.key] = std::move(value);
    }
    return key.empty() ? all : Json();
}

} // namespace engine
