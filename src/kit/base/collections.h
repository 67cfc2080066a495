#pragma once

#include <fmt/ranges.h>

#include <algorithm>
#include <deque>
#include <functional>
#include <set>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/base/live_list.h"
#include "engine/base/object.h"
#include "framework/server/server_time.h"

namespace game::kit {

/// The value at that index of a list, or `otherwise` where the list has none.
template <class T>
T ValueAt(const std::vector<T>& list, int index, std::type_identity_t<T> otherwise) {
    const auto place = static_cast<size_t>(index); // an index below 0 becomes one far beyond the end
    return place < list.size() ? list[place] : std::move(otherwise);
}

/// The listeners that a module tells of its events, in the order in which they were added. A destroyed listener is not
/// called any more.
template <class T>
class ListenerContainer {
public:
    /// The same listener may be added twice and is then called twice.
    void AddListener(T* listener) {
        _listeners.Add({listener, engine::LifeRef(dynamic_cast<engine::Object*>(listener))});
    }
    void RemoveListener(T* listener) {
        _listeners.RemoveFirst([&](const Entry& entry) { return entry.listener == listener; });
    }
    void Clear() { _listeners.Clear(); }
    size_t Count() const { return _listeners.Count(); }

    /// Calls `action(listener)` for each.
    template <class Action>
    void InvokeAll(Action&& action) {
        _listeners.Walk([&](const Entry& entry) { action(*entry.listener); });
    }

private:
    struct Entry {
        T* listener = nullptr;
        engine::LifeRef life;
        bool IsAlive() const { return listener && (!life.IsSet() || life.IsAlive()); }
    };
    engine::LiveList<Entry> _listeners;
};

class DuplicateItemException : public std::runtime_error {
    using runtime_error::runtime_error;
};
class ItemNotFoundException : public std::runtime_error {
    using runtime_error::runtime_error;
};

namespace detail {
template <class T>
std::string ItemText(const T& item) {
    if constexpr (fmt::is_formattable<T>::value)
        return fmt::format("{}", item);
    else
        return std::string(engine::TypeName<T>());
}
} // namespace detail

/// First in, first out. Dequeue and Peek need an item to be there.
template <class T>
class LinkedQueue {
public:
    void Enqueue(T item) { _items.push_back(std::move(item)); }
    T Dequeue() {
        T first = std::move(_items.front());
        _items.pop_front();
        return first;
    }
    const T& Peek() const { return _items.front(); }
    /// Removes the first item equal to this one; tells whether there was one.
    bool Remove(const T& item) {
        const auto found = std::find(_items.begin(), _items.end(), item);
        if (found == _items.end()) return false;
        _items.erase(found);
        return true;
    }
    void Clear() { _items.clear(); }
    size_t Count() const { return _items.size(); }

private:
    std::deque<T> _items;
};

/// A cache's list: every element is there once, known in part or completely, and ages from its last update on.
template <class T>
class ExpirablePartialUniqueList {
public:
    /// Elements expire after so many seconds.
    ExpirablePartialUniqueList(const ITimeProvider& timeProvider, int expirationDuration)
        : _timeProvider(timeProvider), _expirationDuration(expirationDuration) {}

    /// A new element counts as partial and as updated now.
    void Add(const T& item) { Insert(Count(), item); }
    void Insert(size_t index, const T& item) {
        if (Contains(item))
            throw DuplicateItemException("Element " + detail::ItemText(item) + " is already present in list.");
        const auto at = static_cast<std::ptrdiff_t>(index);
        _list.insert(_list.begin() + at, item);
        _info.insert(_info.begin() + at, {true, _timeProvider.Time()});
    }
    /// The new element takes over what was known of the old one.
    void Replace(size_t index, const T& item) { _list[index] = item; }
    bool Remove(const T& item) {
        const int index = IndexOf(item);
        if (index >= 0) RemoveAt(static_cast<size_t>(index));
        return index >= 0;
    }
    void RemoveAt(size_t index) {
        _list.erase(_list.begin() + static_cast<std::ptrdiff_t>(index));
        _info.erase(_info.begin() + static_cast<std::ptrdiff_t>(index));
    }
    void Clear() {
        _list.clear();
        _info.clear();
    }

    size_t Count() const { return _list.size(); }
    const T& operator[](size_t index) const { return _list[index]; }
    auto begin() const { return _list.begin(); }
    auto end() const { return _list.end(); }
    /// -1 if it isn't there.
    int IndexOf(const T& item) const {
        const auto found = std::find(begin(), end(), item);
        return found == end() ? -1 : static_cast<int>(found - begin());
    }
    bool Contains(const T& item) const { return IndexOf(item) >= 0; }

    // These throw an ItemNotFoundException for an element that isn't there.

    bool IsPartial(const T& item) const { return Info(item).isPartial; }
    bool IsComplete(const T& item) const { return !IsPartial(item); }
    void SetAsPartial(const T& item) { Info(item).isPartial = true; }
    void SetAsComplete(const T& item) { Info(item).isPartial = false; }
    void SetAsUpdated(const T& item) { Info(item).lastUpdateTime = _timeProvider.Time(); }
    int64_t LastUpdateTime(const T& item) const { return Info(item).lastUpdateTime; }
    /// Seconds; 0 or less once it has expired.
    int64_t CalculateTimeToExpire(const T& item) const {
        return Info(item).lastUpdateTime + _expirationDuration - _timeProvider.Time();
    }
    bool IsExpired(const T& item) const { return CalculateTimeToExpire(item) <= 0; }

private:
    struct InfoNode {
        bool isPartial;
        int64_t lastUpdateTime;
    };
    const InfoNode& Info(const T& item) const {
        const int index = IndexOf(item);
        if (index < 0)
            throw ItemNotFoundException("Element " + detail::ItemText(item) + " is not present in collection.");
        return _info[static_cast<size_t>(index)];
    }
    InfoNode& Info(const T& item) { return const_cast<InfoNode&>(std::as_const(*this).Info(item)); }

    std::vector<T> _list;
    std::vector<InfoNode> _info; // one for each element
    const ITimeProvider& _timeProvider;
    int _expirationDuration;
};
template <class T>
using IExpirableCollection = ExpirablePartialUniqueList<T>;
template <class T>
using IPartialDataCollection = ExpirablePartialUniqueList<T>;

/// A binary heap: the item that compares lowest comes out first.
template <class T>
class PriorityQueue {
public:
    /// Negative when the first item comes out before the second.
    using Compare = std::function<int(const T&, const T&)>;

    /// With room for so many; it grows by itself.
    explicit PriorityQueue(Compare compareFunction, size_t size = 1) : _compareFunction(std::move(compareFunction)) {
        _queue.reserve(size);
    }

    PriorityQueue& Enqueue(T value) {
        size_t at = _queue.size();
        _queue.push_back(value);
        for (; at > 0 && _compareFunction(value, _queue[(at - 1) / 2]) < 0; at = (at - 1) / 2)
            _queue[at] = _queue[(at - 1) / 2];
        _queue[at] = std::move(value);
        return *this;
    }
    PriorityQueue& EnqueueArray(const std::vector<T>& values) {
        for (const T& value : values) Enqueue(value);
        return *this;
    }
    /// The default value when it is empty.
    T Dequeue() {
        if (_queue.empty()) return T();
        const T first = _queue.front();
        const T sinking = _queue.back();
        _queue.pop_back();
        size_t at = 0;
        for (size_t child; (child = 2 * at + 1) < _queue.size(); at = child) {
            if (child + 1 < _queue.size() && _compareFunction(_queue[child + 1], _queue[child]) < 0) ++child;
            if (_compareFunction(_queue[child], sinking) >= 0) break;
            _queue[at] = _queue[child];
        }
        if (!_queue.empty()) _queue[at] = sinking;
        return first;
    }
    T Peek() const { return _queue.empty() ? T() : _queue.front(); }
    size_t Length() const { return _queue.size(); }
    bool IsEmpty() const { return _queue.empty(); }
    void Clear() { _queue.clear(); }
    PriorityQueue Clone() const { return *this; }

    /// All items in the order in which they would come out.
    std::vector<T> ToArray() const {
        std::vector<T> items;
        for (PriorityQueue copy = Clone(); !copy.IsEmpty();) items.push_back(copy.Dequeue());
        return items;
    }
    std::string ToString() const { return fmt::format("[{}]", fmt::join(ToArray(), ",")); }

private:
    Compare _compareFunction;
    std::vector<T> _queue;
};

/// Items in their own order, each once.
template <class T>
class BinaryTree {
public:
    void Insert(const T& data) {
        if (!_items.insert(data).second) throw DuplicateItemException("Duplicated item " + detail::ItemText(data));
    }
    void Remove(const T& data) {
        if (_items.erase(data) == 0) throw ItemNotFoundException("Not found" + detail::ItemText(data));
    }
    void RemoveMin() {
        if (!IsEmpty()) _items.erase(_items.begin());
    }

    // The default value when there is none.

    T Find(const T& data) const {
        const auto found = _items.find(data);
        return found == _items.end() ? T() : *found;
    }
    T FindMin() const { return IsEmpty() ? T() : *_items.begin(); }
    T FindMax() const { return IsEmpty() ? T() : *_items.rbegin(); }

    bool IsEmpty() const { return _items.empty(); }
    size_t Count() const { return _items.size(); }
    void Clear() { _items.clear(); }

private:
    std::set<T> _items;
};

} // namespace game::kit
