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
    LiveList() = default;
    /// A walk over the other one ends.
    LiveList(LiveList&& other) noexcept : _entries(std::move(other._entries)) { other.EndWalks(); }
    /// A visitor may destroy the list that is being walked.
    ~LiveList() { EndWalks(); }

    void Add(T entry) {
        if (_entries.size() == _entries.capacity()) Tidy();
        _entries.push_back(std::move(entry));
    }

    /// Removes the first entry for which this is true, if there is any.
    template <class Condition>
    void RemoveFirst(Condition&& condition) {
        for (T& entry : _entries) {
            if (!condition(entry) || !entry.IsAlive()) continue;
            entry = {};
            ++_removed;
            break;
        }
        if (_removed > _entries.size() / 2) Tidy(); // not each time, since many leave at once
    }

    void Clear() {
        for (T& entry : _entries) entry = {};
        Tidy();
    }

    template <class Visitor>
    void Walk(Visitor&& visit) {
        Walking walking(*this);
        const size_t count = _entries.size();
        for (size_t i = 0; i < count && walking.list; ++i) {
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
    struct Walking {
        LiveList* list; // null once that is gone
        Walking* outer; // a visitor may walk the same list
        explicit Walking(LiveList& walked) : list(&walked), outer(std::exchange(walked._walking, this)) {}
        ~Walking() {
            if (!list) return;
            list->_walking = outer;
            list->Tidy();
        }
    };
    void EndWalks() {
        for (; _walking; _walking = _walking->outer) _walking->list = nullptr;
    }
    void Tidy() {
        if (_walking) return;
        std::erase_if(_entries, [](const T& entry) { return !entry.IsAlive(); });
        _removed = 0;
    }

    std::vector<T> _entries;
    size_t _removed = 0; // how many of these are only waiting to be tidied away
    Walking* _walking = nullptr;
};

} // namespace engine
