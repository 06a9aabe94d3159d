#pragma once

#include <mutex>
#include <utility>
#include <vector>

#include "framework/core/collections/HashMap.h"

namespace Varnis {

// A HashMap that any thread may use at any time. Each operation is complete in itself; factories run outside
// the lock.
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
        const std::scoped_lock lock(lock_);
        return map_.TryGetValue(key, value);
    }

    // The value that is in the map for this key in the end. Under contention `create` may run on several
    // threads; the first result is kept.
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
        return map_.TryAdd(std::move(key), std::move(value));
    }
    void Put(K key, V value) {
        const std::scoped_lock lock(lock_);
        if (V* const present = map_.Find(key)) {
            // The old value dies with the argument, when the lock is free again.
            std::swap(*present, value);
        } else {
            map_.Add(std::move(key), std::move(value));
        }
    }
    bool TryRemove(KeyArgument<K> key, V& value) {
        const std::scoped_lock lock(lock_);
        return map_.TryRemove(key, value);
    }
    void Clear() {
        // The values die when the lock is free again.
        HashMap<K, V> old;
        const std::scoped_lock lock(lock_);
        std::swap(old, map_);
    }

    // The entries of this moment.
    std::vector<std::pair<K, V>> ToArray() const {
        const std::scoped_lock lock(lock_);
        return {map_.begin(), map_.end()};
    }

private:
    mutable std::mutex lock_;
    HashMap<K, V> map_;
};

}  // namespace Varnis
