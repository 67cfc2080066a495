#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <memory>
#include <string_view>
#include <unordered_set>
#include <vector>

namespace engine {

/// A map that keeps the order of insertion. Values stay where they are in memory until they are removed, and the map
/// may be changed while it is walked: what is removed is skipped, what is added comes last.
template <class K, class V>
class OrderedMap {
    struct Node {
        std::pair<const K, V> entry;
        uint64_t serial;
    };

public:
    using value_type = std::pair<const K, V>;

    template <class Map, class Entry>
    class Walk {
    public:
        Walk(Map* map, size_t at) : _map(map), _at(at), _epoch(map->_epoch) { Settle(); }
        Entry& operator*() const { return _map->_nodes[_at]->entry; }
        Entry* operator->() const { return &**this; }
        Walk& operator++() {
            if (_epoch != _map->_epoch) {
                auto after = [](uint64_t serial, const std::unique_ptr<Node>& node) { return serial < node->serial; };
                auto next = std::upper_bound(_map->_nodes.begin(), _map->_nodes.end(), _serial, after);
                _at = static_cast<size_t>(next - _map->_nodes.begin());
                _epoch = _map->_epoch;
            } else {
                ++_at;
            }
            Settle();
            return *this;
        }
        friend bool operator==(const Walk& walk, std::nullptr_t) { return walk._at >= walk._map->_nodes.size(); }

    private:
        void Settle() {
            if (_at < _map->_nodes.size()) _serial = _map->_nodes[_at]->serial;
        }
        Map* _map;
        size_t _at;
        uint64_t _epoch;
        uint64_t _serial = 0;
    };

    OrderedMap() = default;
    OrderedMap(std::initializer_list<value_type> entries) {
        for (auto& [key, value] : entries) (*this)[key] = value;
    }
    OrderedMap(const OrderedMap& other) {
        for (auto& [key, value] : other) (*this)[key] = value;
    }
    OrderedMap(OrderedMap&&) noexcept = default;
    OrderedMap& operator=(OrderedMap other) noexcept {
        for (auto& node : other._nodes) node->serial = ++_lastSerial;
        std::swap(_nodes, other._nodes);
        std::swap(_index, other._index);
        ++_epoch;
        return *this;
    }

    bool IsEmpty() const { return _nodes.empty(); }
    size_t Size() const { return _nodes.size(); }
    std::vector<K> Keys() const {
        std::vector<K> keys;
        for (const auto& node : _nodes) keys.push_back(node->entry.first);
        return keys;
    }

    /// The value of a key, or null.
    template <class Key>
    V* Find(const Key& key) {
        const auto found = _index.find(key);
        return found == _index.end() ? nullptr : &(*found)->entry.second;
    }
    template <class Key>
    const V* Find(const Key& key) const {
        return const_cast<OrderedMap*>(this)->Find(key);
    }
    template <class Key>
    bool Has(const Key& key) const {
        return _index.find(key) != _index.end();
    }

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
    template <class Key>
    bool Remove(const Key& key) {
        const auto found = _index.find(key);
        if (found == _index.end()) return false;
        const Node* node = *found;
        _index.erase(found);
        auto before = [](const std::unique_ptr<Node>& a, uint64_t serial) { return a->serial < serial; };
        _nodes.erase(std::lower_bound(_nodes.begin(), _nodes.end(), node->serial, before));
        ++_epoch;
        return true;
    }

    void Clear() {
        _index.clear();
        _nodes.clear();
        ++_epoch;
    }

    auto begin() { return Walk<OrderedMap, value_type>(this, 0); }
    auto begin() const { return Walk<const OrderedMap, const value_type>(this, 0); }
    std::nullptr_t end() const { return nullptr; }

private:
    template <class Key>
    static decltype(auto) KeyOf(const Key& key) {
        if constexpr (std::is_convertible_v<Key, const Node*>)
            return (key->entry.first);
        else if constexpr (std::is_convertible_v<const Key&, std::string_view>)
            return std::string_view(key);
        else
            return (key);
    }

    struct Hash {
        using is_transparent = void;
        template <class Key>
        size_t operator()(const Key& key) const {
            if constexpr (std::is_convertible_v<const K&, std::string_view>)
                return std::hash<std::string_view>()(KeyOf(key));
            else
                return std::hash<K>()(KeyOf(key));
        }
    };
    struct Equal {
        using is_transparent = void;
        template <class A, class B>
        bool operator()(const A& a, const B& b) const {
            return KeyOf(a) == KeyOf(b);
        }
    };

    V& Append(const K& key, V value) {
        _nodes.push_back(std::make_unique<Node>(Node{{key, std::move(value)}, ++_lastSerial}));
        _index.insert(_nodes.back().get());
        return _nodes.back()->entry.second;
    }

    std::vector<std::unique_ptr<Node>> _nodes;
    std::unordered_set<Node*, Hash, Equal> _index;
    uint64_t _lastSerial = 0;
    uint64_t _epoch = 0; // grows whenever places in _nodes move
};

} // namespace engine
