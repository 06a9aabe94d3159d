#pragma once

#include <algorithm>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <iterator>
#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "framework/core/base/Ref.h"
#include "framework/core/base/Throw.h"
#include "framework/core/collections/Elements.h"
#include "framework/core/collections/KeyEquality.h"
#include "framework/core/collections/KeyHash.h"

namespace Varnis {

// One entry as a walk over a map gives it: `for (auto [key, value] : map)`. Both names refer into the map, so
// a write to `value` changes the map.
template <class K, class V>
struct MapItem {
    const K& key;
    V& value;

    operator std::pair<K, std::remove_const_t<V>>() const { return {key, value}; }
};

// The dictionary of the whole system.
//
// Order: a walk gives the entries in the order in which they were added. After a removal, the next new entry
// takes the place that was freed last: when b leaves a, b, c and d is added, the order is a, d, c. Replacing
// a value keeps the place. This order shows in files, on the wire and in every first match.
//
// Changes during a walk: replacing values is allowed. After an entry was added or removed, the next step of
// the walk raises InvalidOperationException.
//
// Keys: compared and hashed with `==` and std::hash, or with the comparer given at construction. Text keys
// are found by every kind of text without a copy. A null key raises ArgumentNullException in every operation.
//
// An absent key reads as V's default: null, 0, false or an empty value. Only operator[] fails for it. Not for
// use by several threads at once when one of them writes.
template <class K, class V>
class HashMap {
    struct Entry {
        Entry(std::uint32_t hash, K&& key, V&& value)
            : hash(hash), next(End), key(std::move(key)), value(std::move(value)) {}

        std::uint32_t hash;
        // The next entry with the same bucket, or End. In a free place: FreeMark minus the index of the next
        // free place.
        std::int32_t next;
        K key;
        V value;
    };

    struct ItemOf {
        using Value = std::pair<K, V>;
        static MapItem<K, V> Pick(Entry& entry) { return {entry.key, entry.value}; }
        static MapItem<K, const V> Pick(const Entry& entry) { return {entry.key, entry.value}; }
    };
    struct KeyOf {
        using Value = K;
        static const K& Pick(const Entry& entry) { return entry.key; }
    };
    struct ValueOf {
        using Value = V;
        static V& Pick(Entry& entry) { return entry.value; }
        static const V& Pick(const Entry& entry) { return entry.value; }
    };

    template <class Map, class Part>
    class Iterator {
        using Place = std::conditional_t<std::is_const_v<Map>, const Entry, Entry>;

    public:
        using iterator_category = std::input_iterator_tag;
        using difference_type = std::ptrdiff_t;
        using reference = decltype(Part::Pick(std::declval<Place&>()));
        using value_type = typename Part::Value;
        using pointer = void;

        Iterator() = default;
        Iterator(Map& map, Place* entry)
            : map_(&map),
              entry_(entry),
              end_(std::to_address(map.entries_.end())),
              version_(map.version_),
              hasFreePlaces_(map.firstFree_ != End) {
            SkipFreePlaces();
        }

        reference operator*() const {
            CheckUnchanged();
            return Part::Pick(*entry_);
        }
        Iterator& operator++() {
            CheckUnchanged();
            ++entry_;
            SkipFreePlaces();
            return *this;
        }
        Iterator operator++(int) {
            Iterator before = *this;
            ++*this;
            return before;
        }
        friend bool operator==(const Iterator& a, const Iterator& b) noexcept { return a.entry_ == b.entry_; }

    private:
        void CheckUnchanged() const {
            if (version_ != map_->version_) [[unlikely]]
                Throw<InvalidOperationException>("The map has changed while it was walked.");
        }
        void SkipFreePlaces() {
            // Few maps have free places, and a walk without this check for each place takes half the time.
            if (hasFreePlaces_) [[unlikely]]
                while (entry_ != end_ && entry_->next < End) ++entry_;
        }

        Map* map_ = nullptr;
        Place* entry_ = nullptr;
        Place* end_ = nullptr;
        std::uint32_t version_ = 0;
        bool hasFreePlaces_ = false;
    };

    // A part of every entry (its key, its value or both), read from the map itself.
    template <class Map, class Part>
    class View {
    public:
        explicit View(Map& map) : map_(&map) {}
        auto begin() const { return Iterator<Map, Part>(*map_, std::to_address(map_->entries_.begin())); }
        auto end() const { return Iterator<Map, Part>(*map_, std::to_address(map_->entries_.end())); }
        int Count() const noexcept { return map_->Count(); }

    private:
        Map* map_;
    };

public:
    using KeyType = K;
    using ValueType = V;
    using Comparer = Ref<const EqualityComparer<K>>;

    HashMap() = default;
    // With room for `capacity` entries before it grows.
    explicit HashMap(int capacity, Comparer comparer = nullptr) : comparer_(std::move(comparer)) {
        if (capacity < 0) Throw<ArgumentException>("The capacity of a map is below 0.");
        Reserve(capacity);
    }
    explicit HashMap(Comparer comparer) : comparer_(std::move(comparer)) {}
    HashMap(std::initializer_list<std::pair<K, V>> entries) { AddAll(entries); }

    // A copy has the same order, but no free places. It compares keys as its source does.
    HashMap(const HashMap& map) : HashMap(map, map.comparer_) {}
    HashMap(const HashMap& map, Comparer comparer) : HashMap(map.Count(), std::move(comparer)) {
        AddAll(map);
    }
    HashMap(HashMap&& map) noexcept { Swap(map); }
    HashMap& operator=(HashMap map) noexcept {
        Swap(map);
        return *this;
    }
    ~HashMap() = default;

    // The entries of any other dictionary.
    template <OtherCollection<HashMap> Map>
    explicit HashMap(const Map& map, Comparer comparer = nullptr) : comparer_(std::move(comparer)) {
        if constexpr (requires { map.Count(); }) Reserve(map.Count());
        AddAll(map);
    }

    int Count() const noexcept { return count_; }
    bool IsReadOnly() const noexcept { return false; }

    // ---- Reading

    // The stored value; V's default when the key is absent.
    V Get(KeyArgument<K> key) const {
        const V* value = Find(key);
        return value != nullptr ? *value : V();
    }

    // Whether the key is present; `value` is V's default when it is not.
    bool TryGetValue(KeyArgument<K> key, V& value) const {
        const V* found = Find(key);
        value = found != nullptr ? *found : V();
        return found != nullptr;
    }

    // An absent key raises KeyNotFoundException. To write, use Put.
    const V& operator[](KeyArgument<K> key) const {
        const V* value = Find(key);
        if (value == nullptr) Throw<KeyNotFoundException>();
        return *value;
    }

    // Where the value lies, or null when the key is absent. Good until an entry is added or removed.
    const V* Find(KeyArgument<K> key) const {
        const std::int32_t index = IndexOf(key);
        return index != End ? &entries_[index].value : nullptr;
    }
    V* Find(KeyArgument<K> key) { return const_cast<V*>(std::as_const(*this).Find(key)); }

    bool ContainsKey(KeyArgument<K> key) const { return IndexOf(key) != End; }

    // True only when the key is present and holds an equal value.
    bool Contains(const std::pair<K, V>& entry) const {
        const V* value = Find(entry.first);
        return value != nullptr && *value == entry.second;
    }

    // ---- Writing

    // Stores the value, replacing a present one.
    void Put(K key, V value) { TryAddOrUpdate(std::move(key), std::move(value)); }

    // A present key raises DuplicateKeyException and keeps its value.
    void Add(K key, V value) {
        if (!TryAdd(std::move(key), std::move(value))) Throw<DuplicateKeyException>();
    }
    void Add(std::pair<K, V> entry) { Add(std::move(entry.first), std::move(entry.second)); }

    // True when it added; a present key keeps its value.
    bool TryAdd(K key, V value) {
        const std::uint32_t hash = HashOf(RefuseNull(key));
        if (IndexOf(key, hash) != End) return false;
        Append(hash, std::move(key), std::move(value));
        return true;
    }

    // Stores the value in any case. True only when the key was absent.
    bool TryAddOrUpdate(K key, V value) {
        const std::uint32_t hash = HashOf(RefuseNull(key));
        const std::int32_t index = IndexOf(key, hash);
        if (index != End) {
            // The old value is destroyed with the argument, when the map can be used again.
            std::swap(entries_[index].value, value);
            return false;
        }
        Append(hash, std::move(key), std::move(value));
        return true;
    }

    // Key present: `value` becomes its value, and the result is true. Key absent: `value` becomes create(key)
    // and is added, and the result is false. A `create` that stores the same key itself makes this call fail
    // with DuplicateKeyException.
    template <class Create>
    bool TryGetOrCreate(KeyArgument<K> key, V& value, Create&& create) {
        if (const V* const present = Find(key)) {
            value = *present;
            return true;
        }
        // `create` may change the map, and with it whatever the argument refers to.
        K added{KeyView<K>(key)};
        value = create(std::as_const(added));
        Add(std::move(added), value);
        return false;
    }
    // Creates a new Made (V itself or a subtype) when the key is absent.
    template <class Made>
    bool TryGetOrCreate(KeyArgument<K> key, V& value) {
        return TryGetOrCreate(key, value, [](const K&) { return MakeNew<V, Made>(); });
    }

    // Every entry of another dictionary in its order, replacing present ones.
    template <class Map>
    void PutAll(const Map& map) {
        for (const auto& [key, value] : map) Put(key, value);
    }
    // Stops at the first present key with DuplicateKeyException; what was added before it stays.
    template <class Map>
    void AddAll(const Map& map) {
        for (const auto& [key, value] : map) Add(key, value);
    }

    // ---- Removing

    // Whether there was an entry to remove.
    bool Remove(KeyArgument<K> key) { return Unlink(IndexOf(key)); }
    // Removes only an entry whose value is equal, too.
    bool Remove(const std::pair<K, V>& entry) { return Contains(entry) && Remove(entry.first); }

    // The value that was removed; V's default when the key was absent.
    V RemoveByKey(KeyArgument<K> key) {
        V value = V();
        TryRemove(key, value);
        return value;
    }
    bool TryRemove(KeyArgument<K> key, V& value) {
        const std::int32_t index = IndexOf(key);
        V removed = index != End ? std::move(entries_[index].value) : V();
        Unlink(index);
        value = std::move(removed);
        return index != End;
    }

    // Keeps the storage for the next entries.
    void Clear() {
        if (entries_.empty()) return;
        // Destructors of values may use this map, so it is emptied before they run.
        std::vector<Entry> old;
        old.swap(entries_);
        std::fill(buckets_.begin(), buckets_.end(), End);
        count_ = 0;
        firstFree_ = End;
        ++version_;
        old.clear();
        if (entries_.capacity() == 0) entries_.swap(old);
    }

    // ---- Walking

    auto begin() { return View<HashMap, ItemOf>(*this).begin(); }
    auto end() { return View<HashMap, ItemOf>(*this).end(); }
    auto begin() const { return View<const HashMap, ItemOf>(*this).begin(); }
    auto end() const { return View<const HashMap, ItemOf>(*this).end(); }

    // Views of the map itself, not copies, in its order.
    auto Keys() const { return View<const HashMap, KeyOf>(*this); }
    auto Values() const { return View<const HashMap, ValueOf>(*this); }
    auto Values() { return View<HashMap, ValueOf>(*this); }

    // Writes every entry to `array` from `arrayIndex` on.
    void CopyTo(std::span<std::pair<K, V>> array, int arrayIndex) const {
        CopyElements(*this, array, arrayIndex);
    }

private:
    static constexpr std::int32_t End = -1;
    static constexpr std::int32_t FreeMark = -3;
    static constexpr std::size_t SmallestSize = 4;

    static const K& RefuseNull(const K& key) {
        if (IsNull(key)) Throw<ArgumentNullException>();
        return key;
    }

    static std::uint32_t UsualHash(KeyView<K> key) {
        if constexpr (TextualKey<K>) {
            return KeyHash::Mixed(KeyHash::OfText(key));
        } else {
            return KeyHash::Mixed(std::hash<std::remove_cvref_t<KeyView<K>>>()(key));
        }
    }

    std::uint32_t HashOf(KeyView<K> key) const {
        if (comparer_) [[unlikely]]
            return HashByComparer(key);
        return UsualHash(key);
    }
    std::int32_t IndexOf(KeyView<K> key, std::uint32_t hash) const {
        if (comparer_) [[unlikely]]
            return IndexByComparer(key, hash);
        return Search(key, hash, std::equal_to<>());
    }
    // Every look-up comes here, so it asks for the comparer only once.
    std::int32_t IndexOf(KeyArgument<K> key) const {
        if constexpr (!TextualKey<K>) RefuseNull(key);
        if (comparer_) [[unlikely]]
            return IndexByComparer(key);
        return Search(key, UsualHash(key), std::equal_to<>());
    }

    // With a comparer, separate functions do the work, so that those for usual keys stay short.
    [[gnu::noinline]] std::uint32_t HashByComparer(KeyView<K> key) const {
        return KeyHash::Mixed(comparer_->Hash(key));
    }
    [[gnu::noinline]] std::int32_t IndexByComparer(KeyView<K> key, std::uint32_t hash) const {
        return Search(key, hash, [this](KeyView<K> a, KeyView<K> b) { return comparer_->Equals(a, b); });
    }
    [[gnu::noinline]] std::int32_t IndexByComparer(KeyView<K> key) const {
        return IndexByComparer(key, HashByComparer(key));
    }

    template <class Equal>
    std::int32_t Search(KeyView<K> key, std::uint32_t hash, Equal equal) const {
        if (count_ == 0) return End;
        std::int32_t index = buckets_[hash >> shift_];
        while (index != End && !(entries_[index].hash == hash && equal(entries_[index].key, key)))
            index = entries_[index].next;
        return index;
    }

    void Append(std::uint32_t hash, K&& key, V&& value) {
        std::int32_t index = firstFree_;
        if (index != End) {
            Entry& entry = entries_[index];
            entry.key = std::move(key);
            entry.value = std::move(value);
            entry.hash = hash;
            firstFree_ = FreeMark - entry.next;
        } else {
            index = static_cast<std::int32_t>(entries_.size());
            if (entries_.size() * 2 == buckets_.size()) Reserve(entries_.size() + 1);
            entries_.emplace_back(hash, std::move(key), std::move(value));
        }
        Link(index);
        ++count_;
        ++version_;
    }

    void Link(std::int32_t index) {
        std::int32_t& bucket = buckets_[entries_[index].hash >> shift_];
        entries_[index].next = std::exchange(bucket, index);
    }

    bool Unlink(std::int32_t index) {
        if (index == End) return false;
        Entry& entry = entries_[index];
        std::int32_t* link = &buckets_[entry.hash >> shift_];
        while (*link != index) link = &entries_[*link].next;
        *link = entry.next;
        entry.next = FreeMark - firstFree_;
        firstFree_ = index;
        --count_;
        ++version_;
        // Key and value are destroyed at the end of this call, when the map can be used again.
        [[maybe_unused]] const K key = std::exchange(entry.key, K());
        [[maybe_unused]] const V value = std::exchange(entry.value, V());
        return true;
    }

    void Reserve(std::size_t capacity) {
        if (capacity * 2 <= buckets_.size()) return;
        const std::size_t size = std::bit_ceil(std::max(capacity, SmallestSize)) * 2;
        entries_.reserve(size / 2);
        buckets_.assign(size, End);
        shift_ = 32 - std::countr_zero(size);
        for (std::size_t i = 0; i < entries_.size(); ++i)
            if (entries_[i].next >= End) Link(static_cast<std::int32_t>(i));
    }

    void Swap(HashMap& other) noexcept {
        entries_.swap(other.entries_);
        buckets_.swap(other.buckets_);
        std::swap(comparer_, other.comparer_);
        std::swap(count_, other.count_);
        std::swap(firstFree_, other.firstFree_);
        std::swap(shift_, other.shift_);
        ++version_;
        ++other.version_;
    }

    std::vector<Entry> entries_;
    // For each value of the upper hash bits the index of the entry added last, or End. The size is a power of
    // two.
    std::vector<std::int32_t> buckets_;
    Comparer comparer_;
    std::int32_t count_ = 0;
    std::int32_t firstFree_ = End;
    int shift_ = 0;
    // Changes with every structural change.
    std::uint32_t version_ = 0;
};

}  // namespace Varnis
