#pragma once

#include <iterator>
#include <list>
#include <mutex>
#include <type_traits>
#include <utility>
#include <vector>

#include "framework/core/base/Exceptions.h"
#include "framework/core/base/Ref.h"
#include "framework/core/collections/AnyCollection.h"
#include "framework/core/collections/ConcurrentHashMap.h"
#include "framework/core/collections/Elements.h"
#include "framework/core/collections/Ordering.h"
#include "framework/core/collections/Synchronized.h"
#include "framework/core/collections/Visitors.h"

// Helpers for the collections of this project and the standard ones. For collections whose types are not
// known, see Untyped.h.
namespace Varnis::CollectionsExt {

// Also for a Ref to a collection, which may be null, and for a boxed one.
template <class Collection>
bool IsNullOrEmpty(const Collection& collection) {
    if constexpr (IsRef<Collection>) {
        return collection == nullptr || CountOf(*collection) == 0;
    } else {
        return IsNull(collection) || CountOf(collection) == 0;
    }
}
template <class Collection>
bool IsNotEmpty(const Collection& collection) {
    return !IsNullOrEmpty(collection);
}

// The first element; the default of its type when there is none.
template <class Sequence>
ElementOf<Sequence> First(const Sequence& list) {
    for (const auto& element : list) return element;
    return ElementOf<Sequence>();
}

// ---- Copies, into the first parameter

template <class List, class Sequence>
void AddRange(List& src, const Sequence& list) {
    for (const auto& element : list) AddTo(src, element);
}

// Replaces present values.
template <class Map, class Source>
void PutAll(Map& src, const Source& map) {
    for (const auto& [key, value] : map) src.Put(key, value);
}

// Stops at the first present key with DuplicateKeyException; what was added before it stays.
template <class Map, class Source>
void AddAll(Map& src, const Source& map) {
    for (const auto& [key, value] : map) src.Add(key, value);
}

// ---- Queues and stacks. `item` becomes T's default when there is nothing to take.

template <class Queue, class T>
bool TryDequeue(Queue& queue, T& item) {
    if (queue.empty()) {
        item = T();
        return false;
    }
    item = std::move(queue.front());
    queue.pop();
    return true;
}
template <class Stack, class T>
bool TryPeek(const Stack& stack, T& item) {
    item = stack.empty() ? T() : stack.top();
    return !stack.empty();
}
template <class Stack, class T>
bool TryTake(Stack& stack, T& item) {
    if (stack.empty()) {
        item = T();
        return false;
    }
    item = std::move(stack.top());
    stack.pop();
    return true;
}
template <class Stack>
void Clear(Stack& stack) {
    while (!stack.empty()) stack.pop();
}

// TryDequeue, TryTake and TryPeek under the collection's own lock. The old value of `item` is destroyed
// outside the lock.
template <class Queue, class T>
bool SynchronizedTryDequeue(Synchronized<Queue>& queue, T& item) {
    [[maybe_unused]] const T old = std::exchange(item, T());
    const std::scoped_lock lock(queue.Lock());
    return TryDequeue(queue, item);
}
template <class Stack, class T>
bool SynchronizedTryTake(Synchronized<Stack>& stack, T& item) {
    [[maybe_unused]] const T old = std::exchange(item, T());
    const std::scoped_lock lock(stack.Lock());
    return TryTake(stack, item);
}
template <class Stack, class T>
bool SynchronizedTryPeek(const Synchronized<Stack>& stack, T& item) {
    [[maybe_unused]] const T old = std::exchange(item, T());
    const std::scoped_lock lock(stack.Lock());
    return TryPeek(stack, item);
}

// ---- Ordered linked lists. `compareTo` gives a signed number; the default is T's own order.

// Where SortedInsert puts a value: at the start if it is not above the first value, at the end if it is not
// below the last one, otherwise in front of the first value that is not below it. Both ends take no search.
template <class T, class Compare = DefaultOrder>
typename std::list<T>::iterator SortedPlace(std::list<T>& list, const T& value, Compare compareTo = {}) {
    if (list.empty() || compareTo(value, list.front()) <= 0) return list.begin();
    if (compareTo(value, list.back()) >= 0) return list.end();
    auto place = std::next(list.begin());
    while (place != list.end() && compareTo(*place, value) < 0) ++place;
    return place;
}
template <class T, class Compare = DefaultOrder>
void SortedInsert(std::list<T>& list, std::type_identity_t<T> value, Compare compareTo = {}) {
    const auto place = SortedPlace(list, value, compareTo);
    list.insert(place, std::move(value));
}
// Moves a node into its place, so that iterators to it stay valid. `insertNode` holds exactly this node.
template <class T, class Compare = DefaultOrder>
void SortedInsert(std::list<T>& list, std::list<T>&& insertNode, Compare compareTo = {}) {
    if (insertNode.size() != 1) throw InvalidOperationException("There is not exactly one node to insert.");
    list.splice(SortedPlace(list, insertNode.front(), compareTo), insertNode);
}
// Ascending and stable; moves nodes, not values.
template <class T, class Compare>
void Sort(std::list<T>& list, Compare compareTo) {
    list.sort(Before(compareTo));
}

// `value` becomes the map's value for this key; `create` makes one if the key is absent. Returns false when
// this call ran `create`, even if the value of another thread was kept.
template <class K, class V, class Create>
bool TryGetOrCreate(ConcurrentHashMap<K, V>& map, KeyArgument<K> key, V& value, Create create) {
    bool present = true;
    value = map.GetOrAdd(key, [&](const K& absent) {
        present = false;
        return create(absent);
    });
    return present;
}

// ---- Visits over a copy, so that the action may change the collection

template <class Map, class Action>
void WritableForEachDictionary(const Map& map, Action action) {
    std::vector<ElementOf<Map>> entries;
    for (const auto& [key, value] : map) entries.emplace_back(key, value);
    for (const auto& [key, value] : entries) action(key, value);
}

// A visitor that returns nothing gets every element. One that returns bool stops the visit with true; the
// result is that element, or the type's default when no call returned true.
template <class Sequence, class Visitor>
auto WritableForEach(const Sequence& list, Visitor action) {
    using T = ElementOf<Sequence>;
    const std::vector<T> elements(std::begin(list), std::end(list));
    if constexpr (std::is_same_v<std::invoke_result_t<Visitor&, const T&>, bool>) {
        for (const T& element : elements)
            if (action(element)) return element;
        return T();
    } else {
        for (const T& element : elements) action(element);
    }
}

}  // namespace Varnis::CollectionsExt
