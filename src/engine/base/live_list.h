#pragma once

#include <cstddef>
#include <utility>
#include <vector>

namespace engine {

/// A list that may change while it is walked: what is removed is not reached any more, what is added is reached from
/// the next walk on. Entries tell by IsAlive() whether they still count; those that don't are dropped.
template <class T>
class LiveList {
public:
    void Add(T entry) { _entries.push_back(std::move(entry)); }

    /// Removes the first entry for which this is true, if there is any.
    template <class Condition>
    void RemoveFirst(Condition&& condition) {
        for (T& entry : _entries) {
            if (!entry.IsAlive() || !condition(entry)) continue;
            entry = {};
            break;
        }
        Tidy();
    }

    void Clear() {
        for (T& entry : _entries) entry = {};
        Tidy();
    }

    template <class Visitor>
    void Walk(Visitor&& visit) {
        struct Walking {
            LiveList& list;
            explicit Walking(LiveList& walked) : list(walked) { ++list._walks; }
            ~Walking() {
                --list._walks;
                list.Tidy();
            }
        } walking(*this);
        const size_t count = _entries.size();
        for (size_t i = 0; i < count; ++i) {
            const T entry = _entries[i]; // the list may move while the visitor runs
            if (entry.IsAlive()) visit(entry);
        }
    }

    size_t Count() const {
        size_t count = 0;
        for (const T& entry : _entries) count += entry.IsAlive();
        return count;
    }

private:
    void Tidy() {
        if (_walks == 0) std::erase_if(_entries, [](const T& entry) { return !entry.IsAlive(); });
    }

    std::vector<T> _entries;
    int _walks = 0;
};

} // namespace engine
