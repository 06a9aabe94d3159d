#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "framework/core/collections/ObjectParts.h"
#include "framework/reflect/PropertyUtil.h"

// Walks through an object and everything that it holds, directly or through others: elements, values of maps,
// public fields. Meant for trees: an object that is reached twice is visited twice, and a graph that leads
// back to itself raises an Exception at DepthLimit. Errors of members and callbacks reach the caller.
namespace Varnis::PropertyUtil {

// How a walk continues after a value: into it, past it, or out of the object that holds it.
enum class WalkStep : std::uint8_t { Into, Past, Out };

// Calls `visit` for each value below `data`, nulls included.
void WalkObjects(
    const Value& data,
    const std::function<WalkStep(const Value& owner, const MemberKey& key, const Value& value)>& visit);

// The same with a simpler callback. If it returns true for a field, the walk leaves the object that has this
// field, and goes on with the others. For elements and values of maps the result is ignored.
using CollectFieldValue = std::function<bool(const Value& owner, const MemberKey& key, const Value& value)>;
void CollectFieldValues(const Value& data, const CollectFieldValue& action);

// A field with the mark A, and the object and the value that a walk has found.
template <class A, class T = Value>
struct FieldAttributeValue {
    Ref<const A> AttributeData;
    const FieldInfo* Field;
    Value FieldOwner;
    T FieldValue;

    // Writes the field of the object. FieldValue does not change.
    void SetValue(const Value& value) const { SetMemberValue(Field, FieldOwner, value); }
};

// Appends every field that has the mark A and holds a T. The walk does not go into fields with this mark.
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

// Appends every T, `data` itself included, each before those that it holds. T is the C++ type of a field,
// such as Ref<Record>.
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
