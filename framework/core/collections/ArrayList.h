#pragma once

#include <algorithm>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <iterator>
#include <memory>
#include <span>
#include <type_traits>
#include <utility>
#include <vector>

#include "framework/core/base/Throw.h"
#include "framework/core/collections/Components.h"
#include "framework/core/collections/Elements.h"
#include "framework/core/collections/Ordering.h"
#include "framework/core/collections/Visitors.h"

namespace Varnis {

// The list of the whole system: elements side by side in memory, in index order. It can also serve as a bag
// of components, each found by its class (see below).
// An index outside [0, Count) raises IndexOutOfRangeException. When elements were added, removed or sorted
// during a walk, its next step raises InvalidOperationException. Loops that must be fast run over AsSpan(),
// which checks nothing. T needs a default value, which also fills places in reserve. Only one thread at a
// time may use a list.
template <class T>
class ArrayList {
    template <class List, class Item>
    class Iterator {
    public:
        using iterator_category = std::forward_iterator_tag;
        using difference_type = std::ptrdiff_t;
        using value_type = T;
        using reference = Item&;
        using pointer = Item*;

        Iterator() = default;
        Iterator(List& list, Item* item) : list_(&list), item_(item), version_(list.version_) {}

        Item& operator*() const {
            CheckUnchanged();
            return *item_;
        }
        Item* operator->() const { return &**this; }
        Iterator& operator++() {
            CheckUnchanged();
            ++item_;
            return *this;
        }
        Iterator operator++(int) {
            Iterator before = *this;
            ++*this;
            return before;
        }
        friend bool operator==(const Iterator& a, const Iterator& b) noexcept { return a.item_ == b.item_; }

    private:
        void CheckUnchanged() const {
            if (version_ != list_->version_) [[unlikely]]
                Throw<InvalidOperationException>("The list has changed while it was walked.");
        }

        List* list_ = nullptr;
        Item* item_ = nullptr;
        std::uint32_t version_ = 0;
    };

public:
    using ValueType = T;

    ArrayList() = default;
    // With room for `capacity` elements before it grows.
    explicit ArrayList(int capacity) {
        if (capacity < 0) Throw<ArgumentException>("The capacity of a list is below 0.");
        Reserve(capacity);
    }
    ArrayList(std::initializer_list<T> items) { AddRange(items); }
    // The elements of any other collection, in its order.
    template <OtherCollection<ArrayList> Range>
    explicit ArrayList(const Range& items) {
        AddRange(items);
    }

    ArrayList(const ArrayList& other) { AddRange(other); }
    ArrayList(ArrayList&& other) noexcept { Swap(other); }
    ArrayList& operator=(ArrayList other) noexcept {
        Swap(other);
        return *this;
    }
    ~ArrayList() = default;

    int Count() const noexcept { return count_; }
    int Capacity() const noexcept { return capacity_; }
    bool IsReadOnly() const noexcept { return false; }

    T& operator[](int index) { return items_[Checked(index)]; }
    const T& operator[](int index) const { return items_[Checked(index)]; }

    // Good until the list changes.
    std::span<T> AsSpan() noexcept { return {items_.get(), static_cast<std::size_t>(count_)}; }
    std::span<const T> AsSpan() const noexcept { return {items_.get(), static_cast<std::size_t>(count_)}; }
    std::vector<T> ToArray() const { return {AsSpan().begin(), AsSpan().end()}; }
    void CopyTo(std::span<T> array, int arrayIndex) const { CopyElements(AsSpan(), array, arrayIndex); }

    auto begin() { return Iterator<ArrayList, T>(*this, items_.get()); }
    auto end() { return Iterator<ArrayList, T>(*this, items_.get() + count_); }
    auto begin() const { return Iterator<const ArrayList, const T>(*this, items_.get()); }
    auto end() const { return Iterator<const ArrayList, const T>(*this, items_.get() + count_); }

    // ---- Changing

    void Add(T item) { AddPlace() = std::move(item); }
    // A new element at the end, with T's default value. Good until the list changes.
    T& AddPlace() {
        if (count_ == capacity_) Reserve(std::max(count_ + 1, 4));
        T& place = items_[count_++];
        ++version_;
        if constexpr (std::is_trivially_destructible_v<T>) place = T();
        return place;
    }
    template <class Range>
    void AddRange(const Range& items) {
        if constexpr (std::is_base_of_v<ArrayList, Range>) {
            // The list may be added to itself, so its storage is asked for after growing.
            const int count = items.Count();
            Reserve(count_ + count);
            std::copy_n(items.items_.get(), count, items_.get() + count_);
            count_ += count;
            ++version_;
        } else {
            for (const auto& item : items) Add(item);
        }
    }
    void Insert(int index, T item) {
        if (index < 0 || index > count_) Throw<IndexOutOfRangeException>();
        Add(std::move(item));
        std::rotate(items_.get() + index, items_.get() + count_ - 1, items_.get() + count_);
    }

    // Removes the first equal element; false when there is none.
    bool Remove(const T& item) {
        const int index = IndexOf(item);
        if (index >= 0) RemoveAt(index);
        return index >= 0;
    }
    void RemoveAt(int index) {
        T* const place = items_.get() + Checked(index);
        // The element is destroyed at the end of this call, when its destructor can use the list again.
        [[maybe_unused]] const T removed = std::move(*place);
        std::move(place + 1, items_.get() + count_, place);
        items_[--count_] = T();
        ++version_;
    }
    // Keeps the storage for the next elements.
    void Clear() {
        // Destructors of elements may use this list, so it is emptied before they run.
        ArrayList old;
        Swap(old);
        if constexpr (!std::is_trivially_destructible_v<T>) std::fill_n(old.items_.get(), old.count_, T());
        if (capacity_ != 0) return;
        items_.swap(old.items_);
        std::swap(capacity_, old.capacity_);
    }

    // Sorts stably, in the default order or by a comparison that gives a signed number or "a comes before b".
    // A comparison that fails leaves the list as it was.
    void Sort() { Sort(DefaultOrder()); }
    template <class Compare>
    void Sort(Compare compare) {
        ArrayList sorted = *this;
        std::stable_sort(sorted.items_.get(), sorted.items_.get() + count_, Before(compare));
        Swap(sorted);
    }

    // ---- Searching

    // The first equal element; -1 when there is none.
    int IndexOf(const T& item) const {
        const std::span<const T> items = AsSpan();
        const auto found = std::find(items.begin(), items.end(), item);
        return found != items.end() ? static_cast<int>(found - items.begin()) : -1;
    }
    bool Contains(const T& item) const { return IndexOf(item) >= 0; }

    // ---- Visiting: in index order, until a visitor that returns bool returns true. ForEach returns whether
    // one did.

    template <class Visitor>
    bool ForEach(Visitor visitor) {
        return std::any_of(begin(), end(), [&](T& item) { return StopsAt(visitor, item); });
    }
    template <class Visitor>
    bool ForEach(Visitor visitor) const {
        return std::any_of(begin(), end(), [&](const T& item) { return StopsAt(visitor, item); });
    }
    // `predicate` takes an element and `result`, which becomes R's default when no call returns true.
    template <class Predicate, class R>
    bool ForEach(Predicate predicate, R& result) const {
        if (ForEach([&](const T& item) -> bool { return predicate(item, result); })) return true;
        result = R();
        return false;
    }

    // Like ForEach, but only for elements that are a C. Null elements are skipped.
    template <class C, class Visitor>
    bool ForEachAs(Visitor visitor) const {
        return ForEach([&](const T& item) {
            const ComponentOf<T, C> component = AsComponent<C>(item);
            return !IsNull(component) && StopsAt(visitor, component);
        });
    }
    template <class C, class Predicate, class R>
    bool ForEachAs(Predicate predicate, R& result) const {
        if (ForEachAs<C>([&](const ComponentOf<T, C>& item) -> bool { return predicate(item, result); }))
            return true;
        result = R();
        return false;
    }

    // ---- Components: elements that are found by their class. Several of one class are allowed; the first
    // one counts. A null element makes every search that meets it fail with NullReferenceException.

    bool TryAddComponent(T component) {
        Add(std::move(component));
        return true;
    }
    T AddComponent(T component) {
        Add(component);
        return component;
    }
    template <class C>
    Ref<C> AddComponent(Ref<C> component) {
        Add(component);
        return component;
    }

    // Adds a new component of the given type. A type that does not fit into this list raises
    // InvalidCastException.
    bool TryAddComponent(const TypeInfo& type, T& component) {
        component = CreateElement<T>(type);
        return TryAddComponent(component);
    }
    T AddComponent(const TypeInfo& type) {
        T component;
        TryAddComponent(type, component);
        return component;
    }
    template <class C>
    bool TryAddComponentAs(ComponentOf<T, C>& component) {
        return TryAddComponentAs<C>(component, [] { return CreateElement<ComponentOf<T, C>>(TypeOf<C>()); });
    }
    template <class C, class Create>
    bool TryAddComponentAs(ComponentOf<T, C>& component, Create create) {
        component = create();
        return TryAddComponent(component);
    }
    template <class C>
    ComponentOf<T, C> AddComponentAs() {
        ComponentOf<T, C> component;
        TryAddComponentAs<C>(component);
        return component;
    }

    // An element of exactly this type; if there is none and `inherit` is true, the first one that is
    // assignable to it. So the exact type wins over a derived one that stands before it.
    bool TryGetComponent(const TypeInfo& type, T& component, bool inherit) const {
        const int index = IndexOfComponent(type, inherit);
        component = index >= 0 ? items_[index] : T();
        return index >= 0;
    }
    T GetComponent(const TypeInfo& type, bool inherit) const {
        T component;
        TryGetComponent(type, component, inherit);
        return component;
    }
    template <class C>
    bool TryGetComponentAs(ComponentOf<T, C>& component, bool inherit) const {
        const int index = IndexOfComponent(TypeOf<C>(), inherit);
        component = index >= 0 ? AsComponent<C>(items_[index]) : ComponentOf<T, C>();
        return index >= 0;
    }
    template <class C>
    ComponentOf<T, C> GetComponentAs(bool inherit) const {
        ComponentOf<T, C> component;
        TryGetComponentAs<C>(component, inherit);
        return component;
    }

    // True when the component was found or created. False only when `create` gives null, which is added all
    // the same.
    template <class C>
    bool TryGetOrCreateComponentAs(ComponentOf<T, C>& component) {
        return TryGetOrCreateComponentAs<C>(component,
                                            [] { return CreateElement<ComponentOf<T, C>>(TypeOf<C>()); });
    }
    template <class C, class Create>
    bool TryGetOrCreateComponentAs(ComponentOf<T, C>& component, Create create) {
        if (TryGetComponentAs<C>(component, true)) return true;
        TryAddComponentAs<C>(component, create);
        return !IsNull(component);
    }
    template <class C>
    ComponentOf<T, C> GetOrAddComponentAs() {
        ComponentOf<T, C> component;
        TryGetOrCreateComponentAs<C>(component);
        return component;
    }

private:
    int Checked(int index) const {
        if (index < 0 || index >= count_) [[unlikely]]
            Throw<IndexOutOfRangeException>();
        return index;
    }

    void Reserve(int capacity) {
        if (capacity <= capacity_) return;
        const int grown = std::max(capacity, capacity_ * 2);
        auto items = std::make_unique_for_overwrite<T[]>(grown);
        std::move(items_.get(), items_.get() + count_, items.get());
        items_ = std::move(items);
        capacity_ = grown;
    }

    int IndexOfComponent(const TypeInfo& type, bool inherit) const {
        const std::span<const T> items = AsSpan();
        const auto exact = std::find_if(items.begin(), items.end(),
                                        [&](const T& item) { return RuntimeTypeOf(item) == type; });
        if (exact != items.end()) return static_cast<int>(exact - items.begin());
        if (!inherit) return -1;
        const auto derived = std::find_if(items.begin(), items.end(), [&](const T& item) {
            return type.IsAssignableFrom(RuntimeTypeOf(item));
        });
        return derived != items.end() ? static_cast<int>(derived - items.begin()) : -1;
    }

    void Swap(ArrayList& other) noexcept {
        items_.swap(other.items_);
        std::swap(count_, other.count_);
        std::swap(capacity_, other.capacity_);
        ++version_;
        ++other.version_;
    }

    // The places from count_ on hold default values, or anything when T has no destructor to run.
    std::unique_ptr<T[]> items_;
    std::int32_t count_ = 0;
    std::int32_t capacity_ = 0;
    // Changes whenever elements are added, removed or sorted, but not when one gets a new value.
    std::uint32_t version_ = 0;
};

// What helper functions expect of a list type.
template <class L>
concept IArrayList = requires(L& list, int index, typename L::ValueType item,
                              const std::vector<typename L::ValueType>& items) {
    list[index] = item;
    { list.Count() } -> std::convertible_to<int>;
    list.Add(item);
    list.AddRange(items);
    list.Insert(index, item);
    list.RemoveAt(index);
    { list.Remove(item) } -> std::same_as<bool>;
    { list.IndexOf(item) } -> std::convertible_to<int>;
    list.Clear();
};

}  // namespace Varnis
