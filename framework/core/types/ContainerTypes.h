/*
 * Gives ArrayList, ArrayND and HashMap types a TypeInfo through which code that does not know the
 * C++ type can read and change them. ListAccess, ArrayAccess and MapAccess consist of static
 * functions that cast an untyped pointer back to the container and pass its contents as Value by
 * way of AccessTo; a constant Table gathers their addresses. The TypeEntry specializations hand
 * this Table to Describe on the first call of Get and return the same description afterwards.
 * Their Noted members register Get during static initialization, without describing the type yet.
 */
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <functional>
#include <span>
#include <string_view>
#include <vector>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/ArrayND.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/types/TypeInfo.h"
#include "framework/core/types/Value.h"

// Type descriptions of lists, arrays and maps. Include this where a container is boxed or described.
namespace Varnis {

namespace ContainerTypes {

// `arguments` are the types of the elements, or of the keys and the values; `rank` is the number of
// dimensions of an array, else 0.
const TypeInfo& Describe(TypeKind kind, std::span<const TypeFunction> arguments, std::int32_t rank,
                         const ContainerAccess& access);
// The full name of the generic definition; arrays have none.
constexpr std::string_view DefinitionOf(TypeKind kind) {
    return kind == TypeKind::List ? "Varnis.ArrayList`1" : kind == TypeKind::Map ? "Varnis.HashMap`2" : "";
}

// Notes a container type; always true. Every one that appears in the program's code is noted before main
// begins, so that a look-up by name finds the same description that the code uses. Types in code that the
// linker has dropped are missing, but nothing uses them.
bool Note(TypeFunction type);
// The container types noted since the last call.
std::vector<TypeFunction> TakeNoted();

// Starts from an empty T and lets AccessTo fill it, so T must be default constructible.
template <class T>
T Unboxed(const Value& value) {
    T place{};
    AccessTo<T>.Set(&place, value);
    return place;
}

// The casts are unchecked: a pointer given to these functions must lead to exactly this List type.
// That holds as long as the table is used with the objects of the description it belongs to.
template <class List>
struct ListAccess {
    using T = typename List::ValueType;

    // The lengths are there because the table has one signature for all kinds of container; a list
    // starts empty whatever they are.
    static Value New(const TypeInfo& type, std::span<const std::int32_t>) {
        return Value::OfBox(type, NewShared<List>());
    }
    static std::int32_t Count(const void* list) { return static_cast<const List*>(list)->Count(); }
    static Value GetAt(const void* list, std::int32_t index) {
        return AccessTo<T>.Get(&(*static_cast<const List*>(list))[index]);
    }
    static void SetAt(void* list, std::int32_t index, const Value& value) {
        AccessTo<T>.Set(&(*static_cast<List*>(list))[index], value);
    }
    // The value is unboxed before the list is touched, so a failure there adds no element.
    static void Add(void* list, const Value& value) { static_cast<List*>(list)->Add(Unboxed<T>(value)); }
    // Grows the list first and returns the address of the new element, so that the caller can fill
    // it in place without boxing a Value.
    static void* AddPlace(void* list) { return &static_cast<List*>(list)->AddPlace(); }

    static constexpr ContainerAccess Table{.Count = &Count,
                                           .GetAt = &GetAt,
                                           .SetAt = &SetAt,
                                           .Add = &Add,
                                           .Elements = &AccessTo<T>,
                                           .AddPlace = &AddPlace,
                                           .New = &New};
};

template <class T, std::size_t Rank>
struct ArrayAccess {
    using Array = ArrayND<T, Rank>;

    // Creates the array with the given lengths, one for each dimension.
    static Value New(const TypeInfo& type, std::span<const std::int32_t> lengths) {
        typename Array::Indices all{};
        // Lengths that are not given stay 0 and extra ones are ignored. For rank 2, {5} gives 5 by
        // 0 and {5, 6, 7} gives 5 by 6.
        std::copy_n(lengths.begin(), std::min(lengths.size(), Rank), all.begin());
        // NewShared gets no lengths, so the array is made empty first and then replaced by one of
        // the wanted size.
        std::shared_ptr<void> array = NewShared<Array>();
        *static_cast<Array*>(array.get()) = Array(all);
        return Value::OfBox(type, std::move(array));
    }
    static std::int32_t Count(const void* array) { return static_cast<const Array*>(array)->Count(); }
    // The index counts through the elements of all dimensions as one sequence: a 2 by 3 array
    // takes 0 to 5. GetAt, SetAt and PlaceAt rely on the range check here, since a span does not
    // check its index.
    static T& At(const void* array, std::int32_t index) {
        // AsSpan has to give writable elements for SetAt and PlaceAt, hence the removed const; the
        // array must therefore not be an object that was itself defined const.
        const std::span<T> elements = const_cast<Array*>(static_cast<const Array*>(array))->AsSpan();
        if (index < 0 || index >= static_cast<std::int32_t>(elements.size()))
            throw IndexOutOfRangeException();
        return elements[static_cast<std::size_t>(index)];
    }
    static Value GetAt(const void* array, std::int32_t index) { return AccessTo<T>.Get(&At(array, index)); }
    static void SetAt(void* array, std::int32_t index, const Value& value) {
        AccessTo<T>.Set(&At(array, index), value);
    }
    static void* PlaceAt(void* array, std::int32_t index) { return &At(array, index); }
    static std::vector<std::int32_t> Lengths(const void* array) {
        const auto& lengths = static_cast<const Array*>(array)->Lengths();
        return {lengths.begin(), lengths.end()};
    }

    // Has PlaceAt where a list has AddPlace: existing elements can be filled in place, but none
    // can be added.
    static constexpr ContainerAccess Table{.Count = &Count,
                                           .GetAt = &GetAt,
                                           .SetAt = &SetAt,
                                           .Elements = &AccessTo<T>,
                                           .PlaceAt = &PlaceAt,
                                           .Lengths = &Lengths,
                                           .New = &New};
};

template <class K, class V>
struct MapAccess {
    using Map = HashMap<K, V>;

    static Value New(const TypeInfo& type, std::span<const std::int32_t>) {
        return Value::OfBox(type, NewShared<Map>());
    }
    static std::int32_t Count(const void* map) { return static_cast<const Map*>(map)->Count(); }
    // Boxes each key and value just for the call. The visitor returns true to stop early, and the
    // result tells whether it did.
    static bool ForEachEntry(const void* map,
                             const std::function<bool(const Value& key, const Value& value)>& visit) {
        for (const auto& [key, value] : *static_cast<const Map*>(map))
            if (visit(AccessTo<K>.Get(&key), AccessTo<V>.Get(&value))) return true;
        return false;
    }
    static void AddEntry(void* map, const Value& key, const Value& value) {
        // Key and value are both unboxed before Add runs, so a value that cannot be unboxed leaves
        // the map as it was.
        static_cast<Map*>(map)->Add(Unboxed<K>(key), Unboxed<V>(value));
    }
    static void PutEntry(void* map, const Value& key, const Value& value) {
        static_cast<Map*>(map)->Put(Unboxed<K>(key), Unboxed<V>(value));
    }

    // There is no access by index; entries are read through ForEachEntry.
    static constexpr ContainerAccess Table{.Count = &Count,
                                           .ForEachEntry = &ForEachEntry,
                                           .AddEntry = &AddEntry,
                                           .PutEntry = &PutEntry,
                                           .New = &New};
};

}  // namespace ContainerTypes

template <class T>
struct TypeEntry<ArrayList<T>> {
    static const TypeInfo& Get() {
        // One description exists for each T, and C++ makes its first initialization safe when
        // several threads call Get at once.
        static const TypeInfo& type = ContainerTypes::Describe(
            TypeKind::List, Types<T>, 0, ContainerTypes::ListAccess<ArrayList<T>>::Table);
        // A static member of a class template is instantiated only if something uses it. Naming
        // Noted here makes its initializer, and with it the call of Note, part of any program that
        // uses Get.
        return (void)Noted, type;
    }
    // Passes the address of Get without calling it, so the order in which static variables are
    // initialized does not matter to the element type. Being inline, it exists once in the program
    // even if many source files include this header.
    inline static const bool Noted = ContainerTypes::Note(&Get);
};

template <class T, std::size_t Rank>
struct TypeEntry<ArrayND<T, Rank>> {
    static const TypeInfo& Get() {
        // The rank goes into the description, so arrays with the same elements but different
        // numbers of dimensions are different types.
        static const TypeInfo& type = ContainerTypes::Describe(TypeKind::Array, Types<T>, Rank,
                                                               ContainerTypes::ArrayAccess<T, Rank>::Table);
        return (void)Noted, type;
    }
    inline static const bool Noted = ContainerTypes::Note(&Get);
};

template <class K, class V>
struct TypeEntry<HashMap<K, V>> {
    static const TypeInfo& Get() {
        // The key type comes first and the value type second; code that reads the arguments by
        // position depends on this order.
        static const TypeInfo& type =
            ContainerTypes::Describe(TypeKind::Map, Types<K, V>, 0, ContainerTypes::MapAccess<K, V>::Table);
        return (void)Noted, type;
    }
    inline static const bool Noted = ContainerTypes::Note(&Get);
};

}  // namespace Varnis
