#pragma once

#include <span>
#include <utility>

#include "framework/core/base/Exceptions.h"
#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/Ordering.h"

namespace Varnis {

// Values that are read in the order of a comparison. Changes never sort; the next read does, once.
template <class V>
class ValueSortedCollection {
public:
    // A null comparison makes the first sorted read fail with ArgumentNullException.
    template <class Compare>
    explicit ValueSortedCollection(Compare comparer) : comparer_(ToComparison<V>(std::move(comparer))) {}

    int Count() const noexcept { return sort_.Count(); }
    bool IsReadOnly() const noexcept { return false; }

    void Add(V item) {
        sort_.Add(std::move(item));
        MarkSort();
    }
    // Removes the first equal item; false when there is none.
    bool Remove(const V& item) {
        const bool removed = sort_.Remove(item);
        sortDirty_ |= removed;
        return removed;
    }
    void Clear() { sort_.Clear(); }
    bool Contains(const V& item) const { return sort_.Contains(item); }

    int Compare(const V& a, const V& b) const { return comparer_(a, b); }
    // Call this after an item was changed in place in a way that may move it.
    void MarkSort() noexcept { sortDirty_ = true; }
    // Sorts if necessary; every sorted read calls it first. True when there was something to sort.
    bool SortRefresh() const {
        if (!sortDirty_) return false;
        if (comparer_ == nullptr) throw ArgumentNullException();
        sort_.Sort(comparer_);
        sortDirty_ = false;
        return true;
    }

    // In ascending order.
    void CopyTo(std::span<V> array, int arrayIndex) const { Sorted().CopyTo(array, arrayIndex); }
    auto begin() const { return Sorted().begin(); }
    auto end() const { return Sorted().end(); }

private:
    const ArrayList<V>& Sorted() const {
        SortRefresh();
        return sort_;
    }

    mutable ArrayList<V> sort_;
    Comparison<V> comparer_;
    mutable bool sortDirty_ = true;
};

}  // namespace Varnis
