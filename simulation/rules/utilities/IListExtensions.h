#pragma once

#include <algorithm>
#include <utility>

#include "platform/lockstep/memory/FrameHeap.h"
#include "simulation/model/frame/Frame.h"
#include "simulation/model/records/RecordFunctions.h"

// What lists lack, for those of a frame and for std::vector alike. A frame's list that reads as false is a
// missing one.
namespace Simulation::IListExtensions {

template <class TList>
using ElementOf = std::remove_cvref_t<decltype(*std::declval<const TList&>().begin())>;

template <class TList>
int SafeCount(const TList& list) noexcept {
    if constexpr (requires { static_cast<bool>(list); })
        if (!list) return 0;
    return static_cast<int>(list.end() - list.begin());
}
// The default value for an index outside the list.
template <class TList>
ElementOf<TList> SafeGet(const TList& list, int index) {
    return index >= 0 && index < SafeCount(list) ? list.begin()[index] : ElementOf<TList>{};
}
template <class TList>
ElementOf<TList> LastOrDefault(const TList& list) {
    return SafeGet(list, SafeCount(list) - 1);
}

// -1 when there is none.
template <class TList, class TPredicate>
int FindIndex(const TList& list, const TPredicate& predicate) {
    const auto found = std::find_if(list.begin(), list.end(), predicate);
    return found == list.end() ? -1 : static_cast<int>(found - list.begin());
}
// The default value when there is none.
template <class TList, class TPredicate>
ElementOf<TList> Find(const TList& list, const TPredicate& predicate) {
    return SafeGet(list, FindIndex(list, predicate));
}
// A choice by weights: `draw` is a number from 0 up to their sum. -1 when it is too large.
template <class TList, class TNumber, class TWeightOf>
int FindByWeight(const TList& list, TNumber draw, const TWeightOf& weightOf) {
    for (int i = 0; i < SafeCount(list); ++i)
        if ((draw -= weightOf(list.begin()[i])) < 0) return i;
    return -1;
}
template <class TList>
bool Contains(const TList& list, const ElementOf<TList>& item) {
    return std::find(list.begin(), list.end(), item) != list.end();
}
template <class TList, class TOther>
bool ContainsAll(const TList& list, const TOther& other) {
    return std::all_of(other.begin(), other.end(), [&](const auto& item) { return Contains(list, item); });
}
template <class TList>
void AddUnique(TList& list, const ElementOf<TList>& item) {
    if (Contains(list, item)) return;
    if constexpr (requires { list.Add(item); })
        list.Add(item);
    else
        list.push_back(item);
}

// The last element takes the place of the one that goes.
template <class TList>
void RemoveBySwap(TList& list, int index) {
    if constexpr (requires { list.RemoveBySwap(index); }) {
        list.RemoveBySwap(index);
    } else {
        if (&list.at(index) != &list.back()) list[index] = std::move(list.back());
        list.pop_back();
    }
}
template <class TList, class TPredicate>
void RemoveBySwapIf(TList& list, const TPredicate& predicate) {
    const int index = FindIndex(list, predicate);
    if (index >= 0) RemoveBySwap(list, index);
}

template <class TList>
void Swap(TList& list, int a, int b) {
    std::swap(list[a], list[b]);
}
// An empty list in the place of the one that the handle names, if any, which is freed with all lists in it.
template <class T>
Lockstep::FrameList<T> Renew(Frame& frame, Lockstep::ListHandle<T>& list, int capacity = 0) {
    ClearHandle(list, frame.Heap());
    list = frame.Heap().AllocateList<T>(capacity);
    return frame.Heap().Resolve(list);
}
// For a copy of a record: each component frees the lists in it, so none may hold those of another one.
template <class T>
Lockstep::ListHandle<T> Copy(Frame& frame, Lockstep::ListHandle<T> list) {
    const auto values = frame.Heap().TryResolve(list);
    if (!values) return {};
    const auto copy = frame.Heap().AllocateList<T>(values.Count());
    frame.Heap().Resolve(copy).CopyFrom(values);
    return copy;
}
// Every element gets another place.
template <class TList>
void Shuffle(TList& list, Frame& frame) {
    for (int i = SafeCount(list) - 1; i > 0; --i) Swap(list, i, frame.Random().Next(0, i));
}

}  // namespace Simulation::IListExtensions
