/*
 * Defines the descriptions of the built-in types. Each Get makes its TypeInfo on the first call
 * and returns that same object from then on; none is ever destroyed, so references to them stay
 * valid while the program shuts down. Most types share Plain, while object and void have entries
 * of their own.
 */
#include "framework/core/types/Value.h"

namespace Varnis {

namespace {

// The static variable exists once for each T, so kind and name count on the first call alone, and
// a T must not be used with two names. Create gives the value-initialized T, such as 0, false or
// an empty text.
template <class T>
const TypeInfo& Plain(TypeKind kind, const char* name) {
    static const auto& type =
        *new TypeInfo({.Kind = kind, .FullName = name, .Create = [] { return Value(T()); }});
    return type;
}

// What the type "object" creates: an object without members.
class PlainObject : public Object {
public:
    const TypeInfo& GetType() const override { return TypeOf<Value>(); }
};

}  // namespace

// The keyword is the whole name of a built-in type, in every file and on the wire.
#define BUILTIN_TYPE(TYPE, KIND, NAME)            \
    const TypeInfo& TypeEntry<TYPE>::Get() {      \
        return Plain<TYPE>(TypeKind::KIND, NAME); \
    }

// In C++ char16_t is a type of its own, so "char" and "ushort" get separate entries although both
// have 16 bits.
BUILTIN_TYPE(bool, Bool, "bool")
BUILTIN_TYPE(std::uint8_t, U8, "byte")
BUILTIN_TYPE(std::int8_t, S8, "sbyte")
BUILTIN_TYPE(std::uint16_t, U16, "ushort")
BUILTIN_TYPE(std::int16_t, S16, "short")
BUILTIN_TYPE(std::uint32_t, U32, "uint")
BUILTIN_TYPE(std::int32_t, S32, "int")
BUILTIN_TYPE(std::uint64_t, U64, "ulong")
BUILTIN_TYPE(std::int64_t, S64, "long")
BUILTIN_TYPE(float, F32, "float")
BUILTIN_TYPE(double, F64, "double")
BUILTIN_TYPE(char16_t, Char, "char")
BUILTIN_TYPE(Decimal, Decimal, "decimal")
BUILTIN_TYPE(std::string, Text, "string")
BUILTIN_TYPE(DateTime, DateTime, "DateTime")
BUILTIN_TYPE(TimeSpan, TimeSpan, "TimeSpan")
BUILTIN_TYPE(BigInteger, BigInteger, "BigInteger")

#undef BUILTIN_TYPE

const TypeInfo& TypeEntry<Value>::Get() {
    static const auto& type = *new TypeInfo({.Kind = TypeKind::Any, .FullName = "object", .Create = [] {
                                                 // This runs when an object is created, not while the
                                                 // description is being made.
                                                 return Value::OfNew(new PlainObject());
                                             }});
    return type;
}

const TypeInfo& TypeEntry<void>::Get() {
    // There is no Create here, as void has no values.
    static const auto& type = *new TypeInfo({.Kind = TypeKind::Void, .FullName = "void"});
    return type;
}

}  // namespace Varnis
