#pragma once

#include <algorithm>
#include <concepts>
#include <functional>
#include <iterator>
#include <list>
#include <type_traits>
#include <utility>
#include <vector>

#include "framework/core/base/Exceptions.h"
#include "framework/core/collections/AnyCollection.h"
#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/Clone.h"
#include "framework/core/collections/Components.h"
#include "framework/core/collections/Elements.h"
#include "framework/core/collections/HashMap.h"

// Helpers for arrays and lists, those of this project and the standard ones. New arrays are std::vector, new
// lists ArrayList, new maps HashMap. Functions whose comment speaks of null also take a Ref to a collection.
//
// For random choice and order see RandomChoice.h, for grids Grids.h.
namespace Varnis::CUtils {

// The type of the elements of a collection or of the collection that a Ref names.
template <class Collection>
using ItemOf = ElementOf<std::remove_pointer_t<decltype(Present(std::declval<const Collection&>()))>>;

// ---- Putting arrays together and cutting them up

// Calls visit(array) for every array of T in `parts`: that one itself, or those within an array of arrays.
// Null ones are left out.
template <class T, class Parts, class Visit>
void ForEachPart(const Parts& parts, Visit&& visit) {
    const auto* const present = Present(parts);
    if (present == nullptr) return;
    if constexpr (std::is_same_v<ItemOf<Parts>, T>) {
        visit(*present);
    } else {
        for (const auto& part : *present) ForEachPart<T>(part, visit);
    }
}

// `src`, then `append`, which is one array or an array of arrays. Null arrays count as empty.
template <class Array, class Append>
std::vector<ItemOf<Array>> ArrayLink(const Array& src, const Append& append) {
    std::vector<ItemOf<Array>> linked;
    const auto add = [&](const auto& part) { linked.insert(linked.end(), part.begin(), part.end()); };
    ForEachPart<ItemOf<Array>>(src, add);
    ForEachPart<ItemOf<Array>>(append, add);
    return linked;
}
// The length of what ArrayLink gives.
template <class Array, class Append>
int ArrayTotalLength(const Array& src, const Append& append) {
    int length = 0;
    const auto add = [&](const auto& part) { length += CountOf(part); };
    ForEachPart<ItemOf<Array>>(src, add);
    ForEachPart<ItemOf<Array>>(append, add);
    return length;
}
// `src`, then `append`. A null array raises NullReferenceException.
template <class Array, class Append>
std::vector<ItemOf<Array>> ArrayAppend(const Array& src, const Append& append) {
    if (IsNull(src) || IsNull(append)) throw NullReferenceException();
    return ArrayLink(src, append);
}

template <class Array>
std::vector<ElementOf<Array>> GetRange(const Array& src, int index, int count) {
    if (index < 0 || count < 0 || index > CountOf(src) - count) throw IndexOutOfRangeException();
    const auto begin = std::next(src.begin(), index);
    return {begin, std::next(begin, count)};
}
template <class Array>
std::vector<ElementOf<Array>> SubArray(const Array& src, int start, int count) {
    return GetRange(src, start, count);
}
template <class Array>
std::vector<ElementOf<Array>> SubArray(const Array& src, int start) {
    return GetRange(src, start, CountOf(src) - start);
}

// Consecutive chunks of `everyCount` elements, the last one shorter. None when everyCount is not above 0.
template <class Chunk, class Array>
std::vector<Chunk> SplitInto(const Array& src, int everyCount) {
    std::vector<Chunk> chunks;
    if (everyCount <= 0) return chunks;
    int index = 0;
    for (const auto& element : src) {
        if (index++ % everyCount == 0) chunks.emplace_back();
        AddTo(chunks.back(), element);
    }
    return chunks;
}
template <class Array>
std::vector<std::vector<ElementOf<Array>>> SplitArray(const Array& src, int everyCount) {
    return SplitInto<std::vector<ElementOf<Array>>>(src, everyCount);
}
template <class Array>
std::vector<ArrayList<ElementOf<Array>>> SplitList(const Array& src, int everyCount) {
    return SplitInto<ArrayList<ElementOf<Array>>>(src, everyCount);
}

// ---- Arrays and single elements

// True for the same array, also when both are null; otherwise both must have equal elements.
template <class A, class B>
bool ArraysEqual(const A& a1, const B& a2) {
    const auto* const first = Present(a1);
    const auto* const second = Present(a2);
    if (static_cast<const void*>(first) == second) return true;
    if (first == nullptr || second == nullptr) return false;
    return std::equal(first->begin(), first->end(), second->begin(), second->end());
}

template <class List>
void SwapInList(List& list, int i, int j) {
    CheckIndex(list, i);
    CheckIndex(list, j);
    std::swap(list[i], list[j]);
}
template <class Array>
void SwapInArray(Array& array, int i, int j) {
    SwapInList(array, i, j);
}
template <class T>
void Swap(T& a, T& b) {
    std::swap(a, b);
}

// The element at `index`, or the nearest one that there is. The default value for an empty collection.
template <Indexed Array>
ElementOf<Array> GetMinOrMax(const Array& array, int index) {
    if (CountOf(array) == 0) return ElementOf<Array>();
    return array[std::clamp(index, 0, CountOf(array) - 1)];
}

// `obj`, or what `create` makes when it is null.
template <class T, class Create>
T GetOrCreate(const T& obj, Create create) {
    return IsNull(obj) ? T(create()) : obj;
}

// The elements in the collection's order. An array is handed back itself, not copied.
template <class T>
const std::vector<T>& ToArray(const std::vector<T>& list) {
    return list;
}
template <class T>
std::vector<T> ToArray(std::vector<T>&& list) {
    return std::move(list);
}
template <class Collection>
std::vector<ElementOf<Collection>> ToArray(const Collection& list) {
    std::vector<ElementOf<Collection>> array;
    array.reserve(CountOf(list));
    for (const auto& element : list) array.push_back(element);
    return array;
}

// The elements that are not null, in order.
template <class Array>
std::vector<ElementOf<Array>> ArrayExcludeNull(const Array& src) {
    std::vector<ElementOf<Array>> present;
    std::copy_if(src.begin(), src.end(), std::back_inserter(present),
                 [](const auto& element) { return !IsNull(element); });
    return present;
}

// ---- Converting

// Element i is converter(i, src[i]).
template <class Array, class Converter>
auto Convert1D(const Array& src, Converter converter) {
    std::vector<std::remove_cvref_t<std::invoke_result_t<Converter&, int, const ElementOf<Array>&>>>
        converted;
    converted.reserve(CountOf(src));
    int index = 0;
    for (const auto& element : src) converted.push_back(converter(index++, element));
    return converted;
}

// Adds converter(element) for every element. A map adds entries; a present key raises DuplicateKeyException.
template <class Sequence, class Collection, class Converter>
void ConvertTo(const Sequence& src, Collection& dst, Converter converter) {
    for (const auto& element : src) AddTo(dst, converter(element));
}

template <class T>
constexpr bool IsPair = false;
template <class K, class V>
constexpr bool IsPair<std::pair<K, V>> = true;

// converter(element) for every element: a map gives a HashMap when the converter makes entries, every other
// sized collection an array, a sequence without a size a list.
template <class Sequence, class Converter>
auto ConvertAll(const Sequence& src, Converter converter) {
    using Result = std::remove_cvref_t<std::invoke_result_t<Converter&, const ElementOf<Sequence>&>>;
    if constexpr (IsMap<Sequence> && IsPair<Result>) {
        HashMap<typename Result::first_type, typename Result::second_type> converted(CountOf(src));
        ConvertTo(src, converted, converter);
        return converted;
    } else if constexpr (requires { CountOf(src); }) {
        std::vector<Result> converted;
        converted.reserve(CountOf(src));
        ConvertTo(src, converted, converter);
        return converted;
    } else {
        ArrayList<Result> converted;
        ConvertTo(src, converted, converter);
        return converted;
    }
}

// ---- Cloning: see Clone.h for the elements. A null Ref stays null.

template <class T>
std::vector<T> CloneArray(const std::vector<T>& src) {
    return ConvertAll(src, &TryClone<T>);
}
template <class List>
ArrayList<ElementOf<List>> CloneList(const List& src) {
    ArrayList<ElementOf<List>> clones(CountOf(src));
    ConvertTo(src, clones, &TryClone<ElementOf<List>>);
    return clones;
}
// Clones the values, not the keys.
template <class K, class V>
HashMap<K, V> CloneMap(const HashMap<K, V>& map) {
    HashMap<K, V> clones(map.Count());
    for (const auto& [key, value] : map) clones.Add(key, TryClone(value));
    return clones;
}
template <class T>
Ref<std::vector<T>> CloneArray(const Ref<std::vector<T>>& src) {
    return src != nullptr ? MakeRef<std::vector<T>>(CloneArray(*src)) : nullptr;
}
template <class T>
Ref<ArrayList<T>> CloneList(const Ref<ArrayList<T>>& src) {
    return src != nullptr ? MakeRef<ArrayList<T>>(CloneList(*src)) : nullptr;
}
template <class K, class V>
Ref<HashMap<K, V>> CloneMap(const Ref<HashMap<K, V>>& map) {
    return map != nullptr ? MakeRef<HashMap<K, V>>(CloneMap(*map)) : nullptr;
}

// ---- Adding and removing

// An element as a D. An object of another class raises InvalidCastException; null stays null.
template <class D, class S>
D CastElement(const S& element) {
    if constexpr (std::is_convertible_v<const S&, D>) {
        return element;
    } else {
        return element.template Cast<typename D::Element>();
    }
}

// Adds every element, cast to the element type of `src` if necessary. For a map the elements are entries, and
// a present key raises DuplicateKeyException.
template <class Collection, class Sequence>
void AddRange(Collection& src, const Sequence& add) {
    for (const auto& element : add) AddTo(src, CastElement<ElementOf<Collection>>(element));
}
// Adds add[index], add[index + 1] and so on: `count` elements or as many as there are. Returns their number.
template <class Collection, Indexed List>
int AddRange(Collection& src, const List& add, int index, int count) {
    int added = 0;
    for (; added < count && index + added < CountOf(add); ++added) {
        CheckIndex(add, index + added);
        AddTo(src, add[index + added]);
    }
    return added;
}
// Adds the elements of `dst` that are not null. A null `dst` adds nothing.
template <class Collection, class Sequence>
void AddRangeNotNull(Collection& src, const Sequence& dst) {
    const auto* const present = Present(dst);
    if (present == nullptr) return;
    for (const auto& element : *present)
        if (!IsNull(element)) AddTo(src, CastElement<ElementOf<Collection>>(element));
}
// Adds every element of `src` to `dst`; a queue takes them at its back.
template <class Sequence, class Collection>
void ArrayCopy(const Sequence& src, Collection& dst) {
    for (const auto& element : src) AddTo(dst, element);
}

// Removes `count` elements from `index` on, the last one first.
template <class List>
void RemoveRange(List& list, int index, int count) {
    for (int i = index + count - 1; i >= index; --i) RemoveAt(list, i);
}

// Makes the list `length` elements long: removes from its end, or appends create(current count).
template <class List, class Create>
void SetListSize(List& list, int length, Create create) {
    if (length < CountOf(list)) RemoveRange(list, length, CountOf(list) - length);
    while (CountOf(list) < length) AddTo(list, create(CountOf(list)));
}
template <class List>
void SetListSize(List& list, int length) {
    SetListSize(list, length, [](int) { return ElementOf<List>(); });
}
template <class List, class Create>
void SetListLength(List& list, int length, Create create) {
    SetListSize(list, length, std::move(create));
}
template <class List>
void SetListLength(List& list, int length) {
    SetListSize(list, length);
}

// Removes from `src` every element that `list` contains, except null, and returns `src`.
template <Indexed List, class Collection>
requires requires(const Collection& list) {
    list.begin();
}
List& RemoveAll(List& src, const Collection& list) {
    for (int i = CountOf(src) - 1; i >= 0; --i) {
        const auto& element = src[i];
        if (!IsNull(element) && std::find(list.begin(), list.end(), element) != list.end()) RemoveAt(src, i);
    }
    return src;
}
// Removes the elements that `test` accepts, after it has seen all of them. Each is removed by its value, so
// of several equal elements the first one goes.
template <class Collection, std::predicate<const ElementOf<Collection>&> Test>
void RemoveAll(Collection& list, Test test) {
    std::vector<ElementOf<Collection>> accepted;
    if constexpr (Indexed<Collection>) {
        for (int i = CountOf(list) - 1; i >= 0; --i)
            if (test(list[i])) accepted.push_back(list[i]);
    } else {
        for (const auto& element : list)
            if (test(element)) accepted.push_back(element);
    }
    for (auto element = accepted.rbegin(); element != accepted.rend(); ++element) RemoveFrom(list, *element);
}
// Removes exactly the accepted nodes; `test` sees them from the last to the first.
template <class T, class Test>
void RemoveAll(std::list<T>& list, Test test) {
    std::vector<typename std::list<T>::iterator> accepted;
    for (auto node = list.end(); node != list.begin();)
        if (test(*--node)) accepted.push_back(node);
    for (const auto node : accepted) list.erase(node);
}

// Brings `dst` into line with `src`. Each element of `dst` keeps its place when equal(s, d) finds an element
// of `src` for it that no other one has taken; otherwise doRemove(dst, d) is called. After the removals
// doAdd(dst, s) is called for what is left of `src`, in its order. Nothing else is reordered.
template <class Sequence, class Collection, class Equal, class Add, class Remove>
void SyncToDstList(const Sequence& src, Collection& dst, Equal equal, Add doAdd, Remove doRemove) {
    std::vector<ElementOf<Sequence>> pending(src.begin(), src.end());
    std::vector<ElementOf<Collection>> stale;
    for (const auto& d : dst) {
        const auto found =
            std::find_if(pending.begin(), pending.end(), [&](const auto& s) -> bool { return equal(s, d); });
        if (found != pending.end() && !IsNull(*found)) {
            pending.erase(found);
        } else {
            stale.push_back(d);
        }
    }
    for (const auto& d : stale) doRemove(dst, d);
    for (const auto& s : pending) doAdd(dst, s);
}
template <class Sequence, class Collection>
void SyncToDstList(const Sequence& src, Collection& dst) {
    SyncToDstList(
        src, dst, std::equal_to<>(), [](Collection& list, const auto& s) { AddTo(list, s); },
        [](Collection& list, const auto& d) { RemoveFrom(list, d); });
}

// ---- Searching. Every function returns whether it found something.

// The first equal element among `count` ones from `start` on; `index` is -1 when there is none.
template <Indexed List>
bool TryIndexOf(const List& str, const ElementOf<List>& ch, int& index, int start, int count) {
    index = -1;
    if (start < 0 || count < 0 || start > CountOf(str) - count) throw IndexOutOfRangeException();
    for (int i = start; i < start + count && index < 0; ++i)
        if (str[i] == ch) index = i;
    return index >= 0;
}
template <Indexed List>
bool TryIndexOf(const List& str, const ElementOf<List>& ch, int& index, int start = 0) {
    return TryIndexOf(str, ch, index, start, CountOf(str) - start);
}
// The last equal element among `count` ones that end with the one at `start`.
template <Indexed List>
bool TryLastIndexOf(const List& str, const ElementOf<List>& ch, int& index, int start, int count) {
    index = -1;
    if (CountOf(str) == 0) return false;
    if (start < 0 || start >= CountOf(str) || count < 0 || count > start + 1)
        throw IndexOutOfRangeException();
    for (int i = start; i > start - count && index < 0; --i)
        if (str[i] == ch) index = i;
    return index >= 0;
}
template <Indexed List>
bool TryLastIndexOf(const List& str, const ElementOf<List>& ch, int& index, int start) {
    return TryLastIndexOf(str, ch, index, start, start + 1);
}
template <Indexed List>
bool TryLastIndexOf(const List& str, const ElementOf<List>& ch, int& index) {
    return TryLastIndexOf(str, ch, index, CountOf(str) - 1);
}

// The first element that `ch` accepts, and its position; the default value and -1 when there is none.
template <class Sequence, class Predicate>
bool TryFindIndex(const Sequence& str, Predicate ch, ElementOf<Sequence>& value, int& index) {
    index = 0;
    for (const auto& element : str) {
        if (ch(element)) {
            value = element;
            return true;
        }
        ++index;
    }
    value = ElementOf<Sequence>();
    index = -1;
    return false;
}
template <class Sequence, class Predicate>
bool TryFind(const Sequence& str, Predicate ch, ElementOf<Sequence>& value) {
    int index = 0;
    return TryFindIndex(str, ch, value, index);
}

// The elements that are a D and accepted by `ch`, in order.
template <class D, class Sequence, class Predicate>
bool TryFindTypes(const Sequence& str, Predicate ch, ArrayList<ComponentOf<ElementOf<Sequence>, D>>& value) {
    value.Clear();
    for (const auto& element : str) {
        const auto typed = AsComponent<D>(element);
        if (!IsNull(typed) && ch(typed)) value.Add(typed);
    }
    return value.Count() > 0;
}
// The first element that is a D and accepted by `ch`; null when there is none.
template <class D, class Sequence, class Predicate>
bool TryFindAs(const Sequence& str, Predicate ch, ComponentOf<ElementOf<Sequence>, D>& value) {
    for (const auto& element : str) {
        value = AsComponent<D>(element);
        if (!IsNull(value) && ch(value)) return true;
    }
    value = ComponentOf<ElementOf<Sequence>, D>();
    return false;
}

// ---- Loops that know their last step

// action(index, last)
template <class Action>
void ForEachLast(int count, Action action) {
    for (int i = 0; i < count; ++i) action(i, i == count - 1);
}
// action(index, element, last). A null list does nothing.
template <class List, class Action>
requires(!std::is_convertible_v<List, int>) void ForEachLast(const List& list, Action action) {
    const auto* const present = Present(list);
    if (present == nullptr) return;
    ForEachLast(CountOf(*present), [&](int index, bool last) { action(index, (*present)[index], last); });
}

}  // namespace Varnis::CUtils
