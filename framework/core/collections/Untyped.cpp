/*
 * Counts and walks boxed collections through the ContainerAccess of their type, whose functions
 * get the collection's address. AccessOf comes first everywhere and refuses types that have none.
 */
#include "framework/core/collections/Untyped.h"

#include "framework/core/base/Exceptions.h"
#include "framework/core/collections/ConvertUntyped.h"

namespace Varnis {

namespace {

const ContainerAccess& AccessOf(const Value& collection) {
    const ContainerAccess* access = collection.Type().Container();
    if (access == nullptr) throw InvalidCastException();
    return *access;
}

}  // namespace

int CountOf(const Value& collection) {
    return AccessOf(collection).Count(collection.Address());
}

// The count is read again before each step, so elements that `visit` appends are visited too.
bool ForEachElement(const Value& listOrArray, const std::function<bool(const Value& element)>& visit) {
    const ContainerAccess& access = AccessOf(listOrArray);
    if (access.GetAt == nullptr) throw InvalidCastException();
    // A list may change while it is visited.
    for (int i = 0; i < access.Count(listOrArray.Address()); ++i)
        if (visit(access.GetAt(listOrArray.Address(), i))) return true;
    return false;
}

bool ForEachEntry(const Value& map, const std::function<bool(const Value& key, const Value& value)>& visit) {
    const ContainerAccess& access = AccessOf(map);
    // Having a ContainerAccess is not enough: it may lack the walk over entries.
    if (access.ForEachEntry == nullptr) throw InvalidCastException();
    return access.ForEachEntry(map.Address(), visit);
}

std::vector<Value> CUtils::ToArray(const Value& list, const TypeInfo& etype) {
    std::vector<Value> array = ToArray<Value>(list);
    // Null elements fit every `etype`; one other misfit fails the whole call, so no partial array
    // is returned.
    for (const Value& element : array)
        if (!element.IsNull() && !etype.IsAssignableFrom(element.Type())) throw InvalidCastException();
    return array;
}

}  // namespace Varnis
