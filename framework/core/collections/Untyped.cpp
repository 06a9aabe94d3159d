#include "framework/core/collections/Untyped.h"

#include "framework/core/base/Exceptions.h"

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
    if (access.ForEachEntry == nullptr) throw InvalidCastException();
    return access.ForEachEntry(map.Address(), visit);
}

}  // namespace Varnis
