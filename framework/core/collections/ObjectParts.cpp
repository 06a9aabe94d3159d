/*
 * Takes a boxed value apart one level deep, choosing the walk by the kind of its type: collections
 * go through the untyped walks, objects through their field list.
 */
#include "framework/core/collections/ObjectParts.h"

#include <algorithm>
#include <cstdint>

#include "framework/core/collections/Untyped.h"

namespace Varnis {

bool ForEachPart(const Value& owner,
                 const std::function<bool(const MemberKey& key, const Value& part)>& visit) {
    // Null counts as having no parts, whereas the untyped walks raise an exception for it.
    if (owner.IsNull()) return false;
    const TypeInfo& type = owner.Type();
    std::int32_t position = 0;
    switch (type.Kind()) {
        case TypeKind::Array:
        case TypeKind::List:
            // The first element gets key 0, the next 1.
            return ForEachElement(owner,
                                  [&](const Value& element) { return visit({.Key = position++}, element); });
        case TypeKind::Map:
            return ForEachEntry(
                owner, [&](const Value& key, const Value& value) { return visit({.Key = key}, value); });
        case TypeKind::Class:
            return std::any_of(type.Fields().begin(), type.Fields().end(), [&](const FieldInfo* field) {
                // A private field is skipped before its value is read.
                return !field->Has(FieldFlags::Private) &&
                       visit({field, nullptr}, field->Get(owner.Address()));
            });
        default:
            return false;
    }
}

}  // namespace Varnis
