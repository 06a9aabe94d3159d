/*
 * Implements lists, arrays and maps that hold their contents as Value instead of a C++ element
 * type. DescribeBoxed puts one of three function tables into a new TypeInfo, and callers reach a
 * container through that table, whose functions take an untyped pointer and cast it back to
 * Elements or Entries. New gives the container a reference to its type information, which later
 * writes use to check incoming values before they store them.
 */
#include "framework/core/types/BoxedContainers.h"

#include <functional>
#include <span>
#include <utility>

#include "framework/core/types/ContainerTypes.h"

namespace Varnis::ContainerTypes {

namespace {

// Null is decided by HasNull alone, other values by IsAssignableFrom. Nothing is converted: a
// value that fits comes back as the same reference, so the call can stand inside the expression
// that stores it.
const Value& Checked(const TypeInfo& place, const Value& value) {
    if (value.IsNull() ? !place.HasNull() : !place.IsAssignableFrom(value.Type()))
        throw InvalidCastException();
    return value;
}

// Lists and arrays; a list has no lengths.
struct Elements {
    // The type of the elements, not of the container.
    const TypeInfo& type;
    std::vector<std::int32_t> lengths;
    ArrayList<Value> values;

    explicit Elements(const TypeInfo& container, std::span<const std::int32_t> given)
        : type(*container.Arguments()[0]) {
        // A list has rank 0, so it starts empty and the given lengths are ignored.
        if (container.Rank() == 0) return;
        lengths.assign(given.begin(), given.end());
        // Missing lengths become 0 and extra ones are cut off: with rank 2, {3} becomes {3, 0} and
        // {3, 4, 5} becomes {3, 4}.
        lengths.resize(static_cast<std::size_t>(container.Rank()));
        // An array has no unset places, so they are filled at once with null or, where the type
        // has no null, with the value that the type creates.
        const Value empty = type.HasNull() ? Value() : type.Create();
        for (int missing = CountOfElements(lengths); missing > 0; --missing) values.Add(empty);
    }

    static Value New(const TypeInfo& container, std::span<const std::int32_t> lengths) {
        return Value::OfBox(container, std::make_shared<Elements>(container, lengths));
    }
    // The cast is unchecked: the pointer must lead to an object that New made. Removing const lets
    // reading and writing functions share this accessor, and is allowed because New creates the
    // object as non-const.
    static Elements& In(const void* container) {
        return *const_cast<Elements*>(static_cast<const Elements*>(container));
    }
    static std::int32_t Count(const void* container) { return In(container).values.Count(); }
    static Value GetAt(const void* container, std::int32_t index) { return In(container).values[index]; }
    static void SetAt(void* container, std::int32_t index, const Value& value) {
        // The right side of an assignment is evaluated first, so a value of the wrong type is
        // refused before the index is used.
        In(container).values[index] = Checked(In(container).type, value);
    }
    static void Add(void* list, const Value& value) { In(list).values.Add(Checked(In(list).type, value)); }
    static std::vector<std::int32_t> Lengths(const void* array) { return In(array).lengths; }
};

struct Entries {
    // The type of the map itself, unlike in Elements; Fitting takes the key and value types from
    // its arguments.
    const TypeInfo& type;
    HashMap<Value, Value> values;

    static Value New(const TypeInfo& map, std::span<const std::int32_t>) {
        return Value::OfBox(map, std::make_shared<Entries>(map));
    }
    static std::int32_t Count(const void* map) { return static_cast<const Entries*>(map)->values.Count(); }
    // The visitor returns true to stop. The result tells whether it did, so an empty map gives
    // false.
    static bool ForEachEntry(const void* map, const std::function<bool(const Value&, const Value&)>& visit) {
        for (const auto& [key, value] : static_cast<const Entries*>(map)->values)
            if (visit(key, value)) return true;
        return false;
    }
    static void AddEntry(void* map, const Value& key, const Value& value) {
        Fitting(map, key, value).Add(key, value);
    }
    static void PutEntry(void* map, const Value& key, const Value& value) {
        Fitting(map, key, value).Put(key, value);
    }

private:
    // Checks both key and value before it hands out the map, so a refused value cannot leave a
    // half-made entry behind.
    static HashMap<Value, Value>& Fitting(void* map, const Value& key, const Value& value) {
        Entries& entries = *static_cast<Entries*>(map);
        Checked(*entries.type.Arguments()[0], key);
        Checked(*entries.type.Arguments()[1], value);
        return entries.values;
    }
};

constexpr ContainerAccess ListTable{.Count = &Elements::Count,
                                    .GetAt = &Elements::GetAt,
                                    .SetAt = &Elements::SetAt,
                                    .Add = &Elements::Add,
                                    .New = &Elements::New};
// Has no Add, since the number of elements is fixed when the array is made.
constexpr ContainerAccess ArrayTable{.Count = &Elements::Count,
                                     .GetAt = &Elements::GetAt,
                                     .SetAt = &Elements::SetAt,
                                     .Lengths = &Elements::Lengths,
                                     .New = &Elements::New};
constexpr ContainerAccess MapTable{.Count = &Entries::Count,
                                   .ForEachEntry = &Entries::ForEachEntry,
                                   .AddEntry = &Entries::AddEntry,
                                   .PutEntry = &Entries::PutEntry,
                                   .New = &Entries::New};

}  // namespace

// Any kind other than List and Array gets the map's table, so callers must pass one of the three.
// Each call makes a new description, even for the same arguments; it is never freed, which keeps
// the references held by its containers valid.
const TypeInfo& DescribeBoxed(TypeKind kind, std::vector<const TypeInfo*> arguments, std::int32_t rank) {
    const ContainerAccess& access = kind == TypeKind::List    ? ListTable
                                    : kind == TypeKind::Array ? ArrayTable
                                                              : MapTable;
    return *new TypeInfo({.Kind = kind, .Definition = DefinitionOf(kind), .Rank = rank, .Container = &access},
                         std::move(arguments));
}

}  // namespace Varnis::ContainerTypes
