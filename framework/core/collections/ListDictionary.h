#pragma once

#include <algorithm>
#include <cstddef>
#include <initializer_list>
#include <iterator>
#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/HashMap.h"

namespace Varnis {

// A map that stays in the order in which its keys were added, also after removals: a new key always goes to
// the end. Removing costs a search through the keys.
//
// Operations behave as those of HashMap, but for two: PutAll refuses present keys, and Remove(entry) looks at
// the key alone.
template <class K, class V>
class ListDictionary {
public:
    using KeyType = K;
    using ValueType = V;

    ListDictionary() = default;
    explicit ListDictionary(int capacity) : keys_(capacity), map_(capacity) {}
    ListDictionary(std::initializer_list<std::pair<K, V>> entries) { PutAll(entries); }
    // The entries of any other dictionary, in its order.
    template <OtherCollection<ListDictionary> Map>
    explicit ListDictionary(const Map& map) {
        PutAll(map);
    }

    int Count() const noexcept { return map_.Count(); }
    bool IsReadOnly() const noexcept { return false; }

    V Get(KeyArgument<K> key) const { return map_.Get(key); }
    const V& operator[](KeyArgument<K> key) const { return map_[key]; }
    bool TryGetValue(KeyArgument<K> key, V& value) const { return map_.TryGetValue(key, value); }
    bool ContainsKey(KeyArgument<K> key) const { return map_.ContainsKey(key); }
    bool Contains(const std::pair<K, V>& entry) const { return map_.Contains(entry); }

    void Add(K key, V value) {
        map_.Add(key, std::move(value));
        keys_.Add(std::move(key));
    }
    void Add(std::pair<K, V> entry) { Add(std::move(entry.first), std::move(entry.second)); }
    void Put(K key, V value) { TryAddOrUpdate(std::move(key), std::move(value)); }
    bool TryAdd(K key, V value) {
        const bool added = map_.TryAdd(key, std::move(value));
        if (added) keys_.Add(std::move(key));
        return added;
    }
    bool TryAddOrUpdate(K key, V value) {
        const bool added = map_.TryAddOrUpdate(key, std::move(value));
        if (added) keys_.Add(std::move(key));
        return added;
    }
    template <class Create>
    bool TryGetOrCreate(KeyArgument<K> key, V& value, Create&& create) {
        if (const V* const present = map_.Find(key)) {
            value = *present;
            return true;
        }
        // `create` may change the map, and with it whatever the argument refers to.
        K added{KeyView<K>(key)};
        value = create(std::as_const(added));
        Add(std::move(added), value);
        return false;
    }
    // Stops at the first present key with DuplicateKeyException; what was added before it stays.
    template <class Map>
    void PutAll(const Map& map) {
        for (const auto& [key, value] : map) Add(key, value);
    }

    bool Remove(KeyArgument<K> key) {
        if (!map_.ContainsKey(key)) return false;
        RemoveByKey(key);
        return true;
    }
    bool Remove(const std::pair<K, V>& entry) { return Remove(entry.first); }
    V RemoveByKey(KeyArgument<K> key) {
        if (!map_.ContainsKey(key)) return V();
        // `key` may refer to the entry that is removed, so its position is found first.
        const std::span<const K> keys = keys_.AsSpan();
        const auto place = std::find(keys.begin(), keys.end(), KeyView<K>(key)) - keys.begin();
        V value = map_.RemoveByKey(key);
        keys_.RemoveAt(static_cast<int>(place));
        return value;
    }
    void Clear() {
        keys_.Clear();
        map_.Clear();
    }

    // The list of the map itself, not a copy.
    const ArrayList<K>& Keys() const noexcept { return keys_; }
    ArrayList<V> Values() const {
        ArrayList<V> values(Count());
        for (const K& key : keys_) values.Add(map_[key]);
        return values;
    }
    // Writes every entry to `array` from `arrayIndex` on.
    void CopyTo(std::span<std::pair<K, V>> array, int arrayIndex) const {
        CopyElements(*this, array, arrayIndex);
    }

    // A walk goes over a copy of the entries made at its beginning, so the map may change meanwhile.
    auto begin() const { return Iterator(*this); }
    auto end() const { return std::default_sentinel; }

private:
    class Iterator {
    public:
        using value_type = std::pair<K, V>;
        using difference_type = std::ptrdiff_t;

        explicit Iterator(const ListDictionary& map)
            : entries_(std::make_shared<std::vector<std::pair<K, V>>>()) {
            entries_->reserve(map.Count());
            for (const K& key : map.keys_) entries_->emplace_back(key, map.map_[key]);
        }
        const std::pair<K, V>& operator*() const { return (*entries_)[index_]; }
        Iterator& operator++() {
            ++index_;
            return *this;
        }
        bool operator==(std::default_sentinel_t) const { return index_ == entries_->size(); }

    private:
        std::shared_ptr<std::vector<std::pair<K, V>>> entries_;
        std::size_t index_ = 0;
    };

    // Exactly the keys of the map, each once.
    ArrayList<K> keys_;
    HashMap<K, V> map_;
};

}  // namespace Varnis
