#pragma once

#include <functional>

#include "framework/core/types/Value.h"

namespace Varnis {

// Where a value lies in the object or collection that holds it.
struct MemberKey {
    // The member of an object; null in a collection.
    const MemberInfo* Member = nullptr;
    // The key in a map; in a list or an array the position, an int.
    Value Key;
};

// Visits what a value holds directly: the elements of a list or an array, the values of a map, or the public
// fields of an object, in their order until `visit` returns true. Plain values, texts and structures hold
// nothing.
bool ForEachPart(const Value& owner,
                 const std::function<bool(const MemberKey& key, const Value& part)>& visit);

}  // namespace Varnis
