#pragma once

#include <cstdint>
#include <functional>
#include <list>
#include <optional>
#include <unordered_map>
#include <utility>
#include <vector>

#include "framework/engine/resource/pool/ObjectPool.h"

namespace Code::Utility {

// Keeps values that nobody needs at the moment, several under one key. When there are too many, the oldest
// ones are removed. A value is either in the cache or in use, because Get takes it out. Values are equal when
// they are the same object. Main thread only.
template <class K, class V>
class LRUCache final : public System::Pool::IPoolable {
public:
    static constexpr std::int32_t DefaultCapacity = 20;

    // Called with each value that is removed. The function may use the cache.
    std::function<void(const V&)> OnRemove;

    LRUCache() = default;
    explicit LRUCache(std::function<void(const V&)> onRemove, std::int32_t capacity = DefaultCapacity)
        : OnRemove(std::move(onRemove)), capacity_(capacity) {}

    // A value that is in the cache already stays where it is.
    void Release(const K& key, const V& value) {
        if (Contain(value)) return;
        entries_.push_back({key, value});
        const Place place = std::prev(entries_.end());
        placesOfKeys_[key].push_back(place);
        placesOfValues_.emplace(value, place);
        SetCapacity(capacity_);
    }

    // Takes out the value that was stored last under the key.
    std::optional<V> Get(const K& key) {
        const auto places = placesOfKeys_.find(key);
        if (places == placesOfKeys_.end()) return std::nullopt;
        return TakeOut(places->second.back());
    }

    bool Contain(const V& value) const { return placesOfValues_.contains(value); }
    std::int32_t Count() const noexcept { return static_cast<std::int32_t>(entries_.size()); }

    std::int32_t Capacity() const noexcept { return capacity_; }
    void SetCapacity(std::int32_t capacity) {
        capacity_ = capacity;
        while (Count() > capacity_ && !entries_.empty()) Remove(TakeOut(entries_.begin()));
    }

    void Clear() override {
        const std::list<Entry> removed = std::exchange(entries_, {});
        placesOfKeys_.clear();
        placesOfValues_.clear();
        for (const Entry& entry : removed) Remove(entry.Value);
    }
    void Dispose() override {
        Clear();
        System::Pool::ObjectPool<LRUCache>::Release(*this);
    }

private:
    struct Entry {
        K Key;
        V Value;
    };
    using Place = typename std::list<Entry>::iterator;

    V TakeOut(Place place) {
        const auto places = placesOfKeys_.find(place->Key);
        std::erase(places->second, place);
        if (places->second.empty()) placesOfKeys_.erase(places);
        placesOfValues_.erase(place->Value);
        V value = std::move(place->Value);
        entries_.erase(place);
        return value;
    }

    void Remove(const V& value) const {
        if (OnRemove) OnRemove(value);
    }

    std::int32_t capacity_ = DefaultCapacity;
    std::list<Entry> entries_;                                // the oldest first
    std::unordered_map<K, std::vector<Place>> placesOfKeys_;  // in the same order; no list is empty
    std::unordered_map<V, Place> placesOfValues_;
};

}  // namespace Code::Utility
