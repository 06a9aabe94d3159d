#pragma once

#include <mutex>
#include <utility>
#include <vector>

#include "framework/core/collections/HashMap.h"

namespace Varnis {

// A HashMap that any thread may use at any time. Each operation is atomic. Factories and destructors of old
// values run outside the lock, because they may use the map themselves.
template <class K, class V>
class ConcurrentHashMap {
public:
    using KeyType = K;
    using ValueType = V;

    int Count() const {
        const std::scoped_lock lock(lock_);
        return map_.Count();
    }
    bool ContainsKey(KeyArgument<K> key) const {
        const std::scoped_lock lock(lock_);
        return map_.ContainsKey(key);
    }
    bool TryGetValue(KeyArgument<K> key, V& value) const {
        V found = V();
        std::unique_lock lock(lock_);
        const bool isPresent = map_.TryGetValue(key, found);
        lock.unlock();
        value = std::move(found);
        return isPresent;
    }

    // The value that the map has for this key at the end of the call. Several threads may run `create` at the
    // same time; the first result is kept.
    template <class Create>
    V GetOrAdd(KeyArgument<K> key, Create&& create) {
        V value = V();
        if (TryGetValue(key, value)) return value;
        K added{KeyView<K>(key)};
        V created = create(std::as_const(added));
        const std::scoped_lock lock(lock_);
        map_.TryGetOrCreate(added, value, [&](const K&) { return std::move(created); });
        return value;
    }
    bool TryAdd(K key, V value) {
        const std::scoped_lock lock(lock_);
        if (map_.ContainsKey(key)) return false;
        map_.Add(std::move(key), std::move(value));
        return true;
    }
    void Put(K key, V value) {
        const std::scoped_lock lock(lock_);
        if (V* const present = map_.Find(key)) {
            // The old value is destroyed with the argument, outside the lock.
            std::swap(*present, value);
        } else {
            map_.Add(std::move(key), std::move(value));
        }
    }
    bool TryRemove(KeyArgument<K> key, V& value) {
        V removed = V();
        std::unique_lock lock(lock_);
        const bool isRemoved = map_.TryRemove(key, removed);
        lock.unlock();
        value = std::move(removed);
        return isRemoved;
    }
    void Clear() {
        HashMap<K, V> old;
        const std::scoped_lock lock(lock_);
        std::swap(old, map_);
    }

    // A copy of all entries.
    std::vector<std::pair<K, V>> ToArray() const {
        const std::scoped_lock lock(lock_);
        return {map_.begin(), map_.end()};
    }

private:
    mutable std::mutex lock_;
    HashMap<K, V> map_;
};

}  // namespace Varnis
