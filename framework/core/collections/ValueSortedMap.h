#pragma once

#include <span>
#include <utility>
#include <vector>

#include "framework/core/base/Exceptions.h"
#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/collections/Ordering.h"
#include "framework/core/types/Value.h"

namespace Varnis {

// A HashMap that also gives its values in the order of a comparison. Changes never sort: however many there
// are, the next sorted read sorts once, and later ones use the same list until the next change.
//
// Keys, Values, a walk and CopyTo have the order of HashMap.
template <class K, class V>
class ValueSortedMap {
public:
    using KeyType = K;
    using ValueType = V;

    // A null comparison makes the first sorted read fail with ArgumentNullException.
    template <class Compare>
    explicit ValueSortedMap(Compare comparer) : comparer_(ToComparison<V>(std::move(comparer))) {}

    // ---- Sorted reads

    // Appends the values to `list`.
    void GetSortedList(ArrayList<V>& list) const { list.AddRange(GetSortedList()); }
    // The list itself. It shows later changes after the next sorted read.
    const ArrayList<V>& GetSortedList() const {
        SortRefresh();
        return sort_;
    }
    std::vector<V> ToSortedArray() const { return GetSortedList().ToArray(); }

    // Visit the values present at the beginning; the action may change the map.
    template <class Action>
    void ForEachSorted(Action action) const {
        const ArrayList<V> values = GetSortedList();
        for (const V& value : values) action(value);
    }
    template <class Action>
    void ForEachSortedReverse(Action action) const {
        const ArrayList<V> values = GetSortedList();
        for (int i = values.Count() - 1; i >= 0; --i) action(values[i]);
    }

    // The smallest and the largest value; V's default when the map is empty.
    bool TryGetFirst(V& first) const {
        const ArrayList<V>& values = GetSortedList();
        first = values.Count() > 0 ? values[0] : V();
        return values.Count() > 0;
    }
    bool TryGetLast(V& last) const {
        const ArrayList<V>& values = GetSortedList();
        last = values.Count() > 0 ? values[values.Count() - 1] : V();
        return values.Count() > 0;
    }
    V First() const {
        V first;
        TryGetFirst(first);
        return first;
    }
    V Last() const {
        V last;
        TryGetLast(last);
        return last;
    }

    int Compare(const V& a, const V& b) const { return comparer_(a, b); }
    // Call this after a stored value was changed in place in a way that may move it.
    void MarkSort() noexcept { sortDirty_ = true; }
    // Sorts if necessary; every sorted read calls it first. True when there was something to sort.
    bool SortRefresh() const {
        if (!sortDirty_) return false;
        if (comparer_ == nullptr) throw ArgumentNullException();
        sort_.Clear();
        sort_.AddRange(map_.Values());
        sort_.Sort(comparer_);
        sortDirty_ = false;
        return true;
    }

    // ---- The map, as in HashMap

    int Count() const noexcept { return map_.Count(); }
    bool IsReadOnly() const noexcept { return false; }
    V Get(KeyArgument<K> key) const { return map_.Get(key); }
    const V& operator[](KeyArgument<K> key) const { return map_[key]; }
    bool TryGetValue(KeyArgument<K> key, V& value) const { return map_.TryGetValue(key, value); }
    bool ContainsKey(KeyArgument<K> key) const { return map_.ContainsKey(key); }
    bool Contains(const std::pair<K, V>& entry) const { return map_.Contains(entry); }
    auto Keys() const { return map_.Keys(); }
    auto Values() const { return map_.Values(); }
    void CopyTo(std::span<std::pair<K, V>> array, int arrayIndex) const { map_.CopyTo(array, arrayIndex); }
    auto begin() const { return map_.begin(); }
    auto end() const { return map_.end(); }

    void Add(K key, V value) {
        map_.Add(std::move(key), std::move(value));
        MarkSort();
    }
    void Add(std::pair<K, V> entry) { Add(std::move(entry.first), std::move(entry.second)); }
    void Put(K key, V value) { TryAddOrUpdate(std::move(key), std::move(value)); }
    bool TryAdd(K key, V value) { return Marked(map_.TryAdd(std::move(key), std::move(value))); }
    bool TryAddOrUpdate(K key, V value) {
        MarkSort();
        return map_.TryAddOrUpdate(std::move(key), std::move(value));
    }
    template <class Create>
    bool TryGetOrCreate(KeyArgument<K> key, V& value, Create&& create) {
        return !Marked(!map_.TryGetOrCreate(key, value, std::forward<Create>(create)));
    }
    template <class Map>
    void PutAll(const Map& map) {
        MarkSort();
        map_.PutAll(map);
    }
    bool Remove(KeyArgument<K> key) { return Marked(map_.Remove(key)); }
    bool Remove(const std::pair<K, V>& entry) { return Marked(map_.Remove(entry)); }
    V RemoveByKey(KeyArgument<K> key) {
        MarkSort();
        return map_.RemoveByKey(key);
    }
    bool TryRemove(KeyArgument<K> key, V& value) { return Marked(map_.TryRemove(key, value)); }
    void Clear() {
        MarkSort();
        map_.Clear();
    }

    // ---- For code that does not know K and V. A key of another type is absent; storing a key or a value of
    // another type raises ArgumentException.

    Value GetBoxed(const Value& key) const {
        K typed{};
        return IsKey(key, typed) && ContainsKey(typed) ? Value(map_[typed]) : Value();
    }
    bool ContainsBoxed(const Value& key) const {
        K typed{};
        return IsKey(key, typed) && ContainsKey(typed);
    }
    void PutBoxed(const Value& key, const Value& value) { Put(Fitting<K>(key), Fitting<V>(value)); }
    void AddBoxed(const Value& key, const Value& value) { Add(Fitting<K>(key), Fitting<V>(value)); }
    void RemoveBoxed(const Value& key) {
        MarkSort();
        K typed{};
        if (IsKey(key, typed)) Remove(typed);
    }

private:
    bool Marked(bool changed) noexcept {
        sortDirty_ |= changed;
        return changed;
    }

    static bool IsKey(const Value& key, K& typed) {
        if (key.IsNull()) throw ArgumentNullException();
        return PlaceOf<K>::Unbox(key, typed);
    }
    template <class T>
    static T Fitting(const Value& value) {
        T typed{};
        if (!PlaceOf<T>::Unbox(value, typed)) throw ArgumentException("The value is not of the map's type.");
        return typed;
    }

    HashMap<K, V> map_;
    // The values in order, unless sortDirty_ says that they are out of date.
    mutable ArrayList<V> sort_;
    Comparison<V> comparer_;
    mutable bool sortDirty_ = true;
};

}  // namespace Varnis
