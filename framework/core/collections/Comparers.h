#pragma once

#include <string>
#include <utility>

#include "framework/core/base/Exceptions.h"
#include "framework/core/collections/Ordering.h"
#include "framework/core/types/TypeInfo.h"
#include "framework/core/types/Value.h"
#include "framework/core/util/TextOrder.h"

// Orders for lists that are printed or written, so that they come out the same every time. Each can be given
// to Sort as it is. Names and texts are compared as people read them (TextOrder.h). A null argument raises
// NullReferenceException.
namespace Varnis {

// Types by full name, so a.Zulu comes before z.Alpha.
struct TypeComparer {
    int Compare(const TypeInfo* x, const TypeInfo* y) const {
        if (x == nullptr || y == nullptr) throw NullReferenceException();
        return CompareText(x->FullName(), y->FullName());
    }
    int operator()(const TypeInfo* x, const TypeInfo* y) const { return Compare(x, y); }
};

// Fields and properties by name.
struct FieldComparer {
    int Compare(const MemberInfo* x, const MemberInfo* y) const {
        if (x == nullptr || y == nullptr) throw NullReferenceException();
        return CompareText(x->Name, y->Name);
    }
    int operator()(const MemberInfo* x, const MemberInfo* y) const { return Compare(x, y); }
};
using PropertyComparer = FieldComparer;

// Values of any type that can be boxed, by their texts.
template <class T = Value>
struct ToStringComparer {
    int Compare(const T& x, const T& y) const { return CompareText(TextOf(x), TextOf(y)); }
    int operator()(const T& x, const T& y) const { return Compare(x, y); }

private:
    static std::string TextOf(const Value& value) {
        if (value.IsNull()) throw NullReferenceException();
        return value.ToString();
    }
};

// A comparison function as a comparer of typed and of boxed values.
template <class T>
struct ValueComparer {
    template <class Compare>
    explicit ValueComparer(Compare compare) : Comparison(ToComparison<T>(std::move(compare))) {}

    int Compare(const T& x, const T& y) const { return Comparison(x, y); }
    // A value of another type raises InvalidCastException.
    int CompareBoxed(const Value& x, const Value& y) const { return Compare(x.As<T>(), y.As<T>()); }
    int operator()(const T& x, const T& y) const { return Compare(x, y); }

    Varnis::Comparison<T> Comparison;
};

}  // namespace Varnis
