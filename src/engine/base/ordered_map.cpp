#include "engine/base/ordered_map.h"

#include <algorithm>

namespace engine {

/// A walk that is under way goes on with the new entries.
OrderedEntries& OrderedEntries::operator=(OrderedEntries&& other) noexcept {
    for (auto& entry : other._entries) entry->serial = ++_lastSerial;
    std::swap(_entries, other._entries);
    std::swap(_index, other._index);
    ++_epoch;
    return *this;
}

void OrderedEntries::Clear() {
    _index.clear();
    _entries.clear();
    ++_epoch;
}

OrderedEntries::Entry* OrderedEntries::Find(std::string_view key) const {
    const auto found = _index.find(key);
    return found == _index.end() ? nullptr : found->second;
}

bool OrderedEntries::Remove(std::string_view key) {
    const auto found = _index.find(key);
    if (found == _index.end()) return false;
    const auto at = static_cast<ptrdiff_t>(FirstAfter(found->second->serial) - 1);
    _index.erase(found); // before its key is gone
    _entries.erase(_entries.begin() + at);
    ++_epoch;
    return true;
}

void OrderedEntries::Append(std::unique_ptr<Entry> entry) {
    entry->serial = ++_lastSerial;
    _index.emplace(entry->key, entry.get());
    _entries.push_back(std::move(entry));
}

size_t OrderedEntries::FirstAfter(uint64_t serial) const {
    const auto next = std::upper_bound(_entries.begin(), _entries.end(), serial,
                                       [](uint64_t sought, const auto& entry) { return sought < entry->serial; });
    return static_cast<size_t>(next - _entries.begin());
}

} // namespace engine
