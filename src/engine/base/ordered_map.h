#pragma once

#include <cstdint>
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <utility>
#include <vector>

namespace engine {

/// What an OrderedMap needs whatever it holds: the order and the index of its entries. It is no template, since there
/// are maps of a hundred kinds of records.
class OrderedEntries {
public:
    bool IsEmpty() const { return _entries.empty(); }
    size_t Size() const { return _entries.size(); }
    void Clear();

protected:
    struct Entry {
        virtual ~Entry() = default;
        std::string_view key; ///< the text or the bytes of the number that stands in the entry
        uint64_t serial = 0;
    };

    class Cursor {
    public:
        explicit Cursor(const OrderedEntries& map) : _map(&map), _epoch(map._epoch) { Settle(); }
        Entry& operator*() const { return *_map->_entries[_at]; }
        void Next() {
            _at = _epoch == _map->_epoch ? _at + 1 : _map->FirstAfter(_serial);
            _epoch = _map->_epoch;
            Settle();
        }
        bool IsEnd() const { return _at >= _map->Size(); }

    private:
        void Settle() {
            if (!IsEnd()) _serial = (**this).serial;
        }

        const OrderedEntries* _map;
        size_t _at = 0;
        uint64_t _epoch;
        uint64_t _serial = 0;
    };

    OrderedEntries() = default;
    OrderedEntries(OrderedEntries&&) noexcept = default;
    OrderedEntries& operator=(OrderedEntries&& other) noexcept;

    /// Null if there is none.
    Entry* Find(std::string_view key) const;
    bool Remove(std::string_view key);
    void Append(std::unique_ptr<Entry> entry);

private:
    size_t FirstAfter(uint64_t serial) const;

    std::vector<std::unique_ptr<Entry>> _entries;
    std::unordered_map<std::string_view, Entry*> _index;
    uint64_t _lastSerial = 0;
    uint64_t _epoch = 0; // grows whenever places in _entries move
};

/// A map that keeps the order of insertion. Values stay where they are in memory until they are removed, and the map
/// may be changed while it is walked: what is removed is skipped, what is added comes last.
template <class K, class V>
class OrderedMap : public OrderedEntries {
    static constexpr bool isText = std::is_same_v<K, std::string>;
    using Key = std::conditional_t<isText, std::string_view, K>;

public:
    using value_type = std::pair<const K, V>;

    template <class Entry>
    class Walk : Cursor {
    public:
        using Cursor::Cursor;
        Entry& operator*() const { return static_cast<Node&>(Cursor::operator*()).entry; }
        Entry* operator->() const { return &**this; }
        Walk& operator++() {
            Next();
            return *this;
        }
        friend bool operator==(const Walk& walk, std::nullptr_t) { return walk.IsEnd(); }
    };

    OrderedMap() = default;
    OrderedMap(std::initializer_list<value_type> entries) {
        for (auto& [key, value] : entries) (*this)[key] = value;
    }
    OrderedMap(const OrderedMap& other) : OrderedEntries() {
        for (auto& [key, value] : other) (*this)[key] = value;
    }
    OrderedMap(OrderedMap&&) noexcept = default;
    OrderedMap& operator=(OrderedMap other) noexcept {
        OrderedEntries::operator=(std::move(other));
        return *this;
    }

    std::vector<K> Keys() const {
        std::vector<K> keys;
        for (const auto& [key, value] : *this) keys.push_back(key);
        return keys;
    }

    /// The value of a key, or null.
    V* Find(Key key) {
        auto* node = static_cast<Node*>(OrderedEntries::Find(Bytes(key)));
        return node ? &node->entry.second : nullptr;
    }
    const V* Find(Key key) const { return const_cast<OrderedMap*>(this)->Find(key); }
    bool Has(Key key) const { return OrderedEntries::Find(Bytes(key)) != nullptr; }

    /// The value of a key, made by default if it is new.
    V& operator[](const K& key) {
        if (V* value = Find(key)) return *value;
        return Append(key, V());
    }

    /// Sets the value of a key; one that was there is replaced in its place.
    V& Set(const K& key, V value) {
        if (V* old = Find(key)) return *old = std::move(value);
        return Append(key, std::move(value));
    }

    /// Tells whether there was something to remove.
    bool Remove(Key key) { return OrderedEntries::Remove(Bytes(key)); }

    auto begin() { return Walk<value_type>(*this); }
    auto begin() const { return Walk<const value_type>(*this); }
    std::nullptr_t end() const { return nullptr; }

private:
    struct Node final : Entry {
        Node(const K& name, V value) : entry(name, std::move(value)) { key = Bytes(entry.first); }
        value_type entry;
    };

    static std::string_view Bytes(const auto& key) {
        if constexpr (isText) {
            return key;
        } else {
            static_assert(std::has_unique_object_representations_v<K>);
            return {reinterpret_cast<const char*>(&key), sizeof key};
        }
    }

    V& Append(const K& key, V value) {
        auto* node = new Node(key, std::move(value));
        OrderedEntries::Append(std::unique_ptr<Entry>(node));
        return node->entry.second;
    }
};

} // namespace engine
