#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "framework/core/collections/ObjectParts.h"
#include "framework/reflect/PropertyUtil.h"

// Walks through an object and all that it holds, directly or through others: elements, values of maps, public
// fields. They are meant for trees. An object that is reached twice is visited twice, and a graph that leads
// back to itself raises an Exception at DepthLimit. Errors of members and callbacks reach the caller.
namespace Varnis::PropertyUtil {

// How a walk goes on after a value: into it, past it, or out of the object that holds it.
enum class WalkStep : std::uint8_t { Into, Past, Out };

// Shows `visit` each value below `data`, also those that are null.
void WalkObjects(
    const Value& data,
    const std::function<WalkStep(const Value& owner, const MemberKey& key, const Value& value)>& visit);

// The same for callers that need no more than an end: true for a field ends the walk through its object, and
// the objects around it go on.
using CollectFieldValue = std::function<bool(const Value& owner, const MemberKey& key, const Value& value)>;
void CollectFieldValues(const Value& data, const CollectFieldValue& action);

// A field with a mark, in the object where a walk met it.
template <class A, class T = Value>
struct FieldAttributeValue {
    Ref<const A> AttributeData;
    const FieldInfo* Field;
    Value FieldOwner;
    T FieldValue;

    // Writes the field; FieldValue stays.
    void SetValue(const Value& value) const { SetMemberValue(Field, FieldOwner, value); }
};

// Appends every field that carries an A and holds a T. The walk does not go into fields that carry an A.
template <class A, class T = Value>
void CollectFieldAttributeValues(const Value& data, std::vector<FieldAttributeValue<A, T>>& list) {
    WalkObjects(data, [&](const Value& owner, const MemberKey& key, const Value& value) {
        Ref<const A> attribute;
        if (value.IsNull() || key.Member == nullptr || !TryGetAttribute(*key.Member, attribute, true))
            return WalkStep::Into;
        if (value.Is<T>())
            list.push_back({attribute, static_cast<const FieldInfo*>(key.Member), owner, value.As<T>()});
        return WalkStep::Past;
    });
}
template <class A, class T = Value>
std::vector<FieldAttributeValue<A, T>> CollectFieldAttributeValues(const Value& data) {
    std::vector<FieldAttributeValue<A, T>> list;
    CollectFieldAttributeValues(data, list);
    return list;
}

// Appends every T, `data` itself among them, each before those that it holds. T is a C++ type of places, such
// as Ref<Record>.
template <class T>
void CollectFieldTypeValues(const Value& data, std::vector<T>& list) {
    const auto take = [&](const Value& value) {
        if (!value.IsNull() && value.Is<T>()) list.push_back(value.As<T>());
    };
    take(data);
    WalkObjects(data, [&](const Value&, const MemberKey&, const Value& value) {
        take(value);
        return WalkStep::Into;
    });
}

}  // namespace Varnis::PropertyUtil
