#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "framework/core/base/Ref.h"

namespace Varnis {

class Attribute;
class TypeInfo;
class Value;

// What a type is. The order counts: code checks for ranges of kinds, such as Bool to Char.
enum class TypeKind : std::uint8_t {
    Any,  // the general object type: a place of this type holds every value
    Void,
    Bool,
    U8,
    S8,
    U16,
    S16,
    U32,
    S32,
    U64,
    S64,
    F32,
    F64,
    Char,  // one UTF-16 unit
    Decimal,
    Text,
    DateTime,
    TimeSpan,
    BigInteger,
    Enum,
    Struct,     // held by value
    Class,      // held by reference
    Interface,  // held by reference; no object has it as its own type
    Array,
    List,
    Map,
};

using AttributeList = std::vector<Ref<const Attribute>>;
using TypeFunction = const TypeInfo& (*)();

// Functions that read and write a place in memory (a field, an element) as a boxed value. There is one table
// for each C++ type, see AccessTo in Value.h. Properties and methods have such a table, too, see
// FunctionAccess.h; in it, Get or Set is null when the member cannot be read or written.
struct PlaceAccess {
    TypeFunction Type;
    Value (*Get)(const void* place);
    // A value of another type raises InvalidCastException and changes nothing.
    void (*Set)(void* place, const Value& value);
};

// Fields are the data of a class: streams, copies and walks through objects use only them. A property is read
// and written like a field, but by functions, and only code that asks for properties sees it. A method either
// returns a value and takes no argument, or takes one value and returns nothing.
enum class MemberKind : std::uint8_t { Field, Property, Method };

enum class FieldFlags : std::uint8_t {
    None = 0,
    Private = 1,
    Local = 2,     // the program fills it itself: no stream, file or table carries it
    Authored = 4,  // a designer may set it
};

constexpr FieldFlags operator|(FieldFlags a, FieldFlags b) {
    return static_cast<FieldFlags>(static_cast<std::uint8_t>(a) | static_cast<std::uint8_t>(b));
}

// A member of any kind. It always belongs to an object; for functions without one see RoutineInfo.
struct MemberInfo {
    std::string_view Name;
    const PlaceAccess* Access;
    const AttributeList& (*Attributes)();  // null when the member has no marks
    std::uint32_t Offset;                  // of the place in the object; 0 for functions
    FieldFlags Flags;
    MemberKind Kind;

    // The type of the value that is read or written.
    const TypeInfo& Type() const { return Access->Type(); }
    bool Has(FieldFlags flag) const {
        return (static_cast<std::uint8_t>(Flags) & static_cast<std::uint8_t>(flag)) != 0;
    }
    bool CanRead() const { return Access->Get != nullptr; }
    bool CanWrite() const { return Access->Set != nullptr; }

    // `owner` is an object whose class has this member; null raises NullReferenceException. A member that
    // cannot be read or written raises NotSupportedException. Setting null stores the type's Zero().
    Value Get(const void* owner) const;
    void Set(void* owner, const Value& value) const;
};

template <MemberKind OfKind>
struct MemberOfKind : MemberInfo {
    static constexpr MemberKind OwnKind = OfKind;

    constexpr MemberOfKind(std::string_view name, const PlaceAccess* access, std::uint32_t offset = 0,
                           FieldFlags flags = FieldFlags::None,
                           const AttributeList& (*attributes)() = nullptr)
        : MemberInfo{name, access, attributes, offset, flags, OfKind} {}
};
struct FieldInfo : MemberOfKind<MemberKind::Field> {
    using MemberOfKind::MemberOfKind;
};
struct PropertyInfo : MemberOfKind<MemberKind::Property> {
    using MemberOfKind::MemberOfKind;
};
struct MethodInfo : MemberOfKind<MemberKind::Method> {
    using MemberOfKind::MemberOfKind;
};

// A function of a class that needs no object: a constructor with arguments, or a static function that is
// found by the name of its class and its own name. See FunctionAccess.h.
struct RoutineInfo {
    std::string_view Name;  // empty for a constructor
    std::span<const TypeFunction> Parameters;
    // An argument of another type raises InvalidCastException.
    Value (*Call)(std::span<const Value> arguments);

    // True when each argument can stand in the place of its parameter.
    bool Takes(std::span<const Value> arguments) const;
};

struct EnumMember {
    std::string_view Name;
    std::int64_t Number;  // an unsigned 64-bit number stands here as its bits
    const AttributeList& (*Attributes)() = nullptr;
};

// A named number that belongs to a class. With a caption it is a result code: the caption is the text to
// show, and `Fields` are the names of the fields that fill its placeholders.
struct ConstantInfo {
    std::string_view Name;
    std::int64_t Number;
    std::string_view Caption = {};
    std::span<const std::string_view> Fields = {};
};

// Access to the elements of lists, arrays and maps for code that does not know their C++ types. Functions
// that a kind of container does not have are null.
struct ContainerAccess {
    std::int32_t (*Count)(const void* container) = nullptr;
    // Lists and arrays; arrays of higher rank count their elements in row-major order.
    Value (*GetAt)(const void* container, std::int32_t index) = nullptr;
    void (*SetAt)(void* container, std::int32_t index, const Value& value) = nullptr;
    void (*Add)(void* list, const Value& value) = nullptr;
    // For code that writes elements in place: how they are stored, the place of an element of an array, and a
    // new place at the end of a list. A place is valid until the container changes. All three are null for
    // the containers of BoxedContainers.h.
    const PlaceAccess* Elements = nullptr;
    void* (*PlaceAt)(void* array, std::int32_t index) = nullptr;
    void* (*AddPlace)(void* list) = nullptr;
    // Visits the entries of a map in its order until `visit` returns true; returns whether that happened.
    bool (*ForEachEntry)(const void* map,
                         const std::function<bool(const Value& key, const Value& value)>& visit) = nullptr;
    // A present key raises DuplicateKeyException.
    void (*AddEntry)(void* map, const Value& key, const Value& value) = nullptr;
    // A present key gets the new value.
    void (*PutEntry)(void* map, const Value& key, const Value& value) = nullptr;
    // The lengths of an array's dimensions.
    std::vector<std::int32_t> (*Lengths)(const void* array) = nullptr;
    // An empty container of that type. An array gets the given lengths; missing ones are 0.
    Value (*New)(const TypeInfo& type, std::span<const std::int32_t> lengths) = nullptr;
};

// Selects a constructor for objects whose fields are all read from a stream right afterwards. It is for
// classes whose ordinary constructor does more than to set a few values:
//
//     Report();                                // draws a number and looks at the clock
//     explicit Report(::Varnis::ToRead) {}
struct ToRead {};

// What the system knows of a type at run time: static data, made once and never destroyed, so that pointers
// to it stay good and two equal types have one address.
class TypeInfo {
public:
    // The facts of a type, given by generated code or by a short entry written by hand (see TypeEntry below).
    // What they point to lives as long as the program.
    struct Description {
        TypeKind Kind = TypeKind::Class;
        // Namespace.Outer+Inner. Empty for a generic type, whose name follows from its definition and
        // arguments.
        std::string_view FullName = {};
        std::int32_t Id = 0;  // stands for the type in messages; 0 when it has none
        TypeFunction Base = nullptr;
        std::span<const TypeFunction> Interfaces = {};  // Types<IFirst, ISecond>
        std::span<const FieldInfo> Fields = {};
        std::span<const PropertyInfo> Properties = {};
        std::span<const MethodInfo> Methods = {};
        std::span<const RoutineInfo> Constructors = {};  // with arguments
        std::span<const RoutineInfo> Routines = {};
        std::span<const EnumMember> Members = {};
        std::span<const ConstantInfo> Constants = {};
        TypeFunction Underlying = nullptr;             // of an enumeration
        std::span<const TypeFunction> Arguments = {};  // element, or key and value, or other type arguments
        std::string_view Definition = {};   // full name of the generic definition, with its backquote
        std::int32_t Rank = 0;              // of an array
        Value (*Create)() = nullptr;        // null when an object needs arguments
        Value (*CreateToRead)() = nullptr;  // null without such a constructor, see ToRead
        bool IsData = false;                // of a class: data from outside may create its objects
        const ContainerAccess* Container = nullptr;
        const AttributeList& (*Attributes)() = nullptr;
    };

    explicit TypeInfo(const Description& description);
    // For a container that no C++ type stands for, see BoxedContainers.h: its type arguments are `arguments`.
    TypeInfo(const Description& description, std::vector<const TypeInfo*> arguments);
    TypeInfo(const TypeInfo&) = delete;
    TypeInfo& operator=(const TypeInfo&) = delete;

    TypeKind Kind() const { return facts_.Kind; }
    std::int32_t Id() const { return facts_.Id; }
    const std::string& FullName() const { return fullName_; }
    // The name without namespace and outer classes.
    std::string_view Name() const { return name_; }

    // Null for a type without a base.
    const TypeInfo* Base() const { return facts_.Base != nullptr ? &facts_.Base() : nullptr; }
    std::span<const TypeFunction> Interfaces() const { return facts_.Interfaces; }
    bool IsAbstract() const { return !CanCreate() && facts_.Constructors.empty(); }
    // True when data from outside may create values of this type by its name. A class has to allow it by
    // Description::IsData, because the constructors of other classes may have side effects.
    bool IsData() const { return facts_.Kind != TypeKind::Class || facts_.IsData; }

    // The class's own fields in declaration order.
    std::span<const FieldInfo> OwnFields() const { return facts_.Fields; }
    // Own fields first, then those of the base. Streams that write the names of fields keep this order.
    const std::vector<const FieldInfo*>& Fields() const;
    // The root class's fields first.
    const std::vector<const FieldInfo*>& FieldsRootFirst() const;
    // Sorted by name, as CompareText does.
    const std::vector<const FieldInfo*>& FieldsByName() const;
    // An own or inherited field; null when there is none of that name.
    const FieldInfo* Field(std::string_view name) const;

    // The class's own, in declaration order.
    std::span<const PropertyInfo> OwnProperties() const { return facts_.Properties; }
    std::span<const MethodInfo> OwnMethods() const { return facts_.Methods; }

    std::span<const RoutineInfo> Constructors() const { return facts_.Constructors; }
    std::span<const RoutineInfo> Routines() const { return facts_.Routines; }

    // In declaration order.
    std::span<const EnumMember> Members() const { return facts_.Members; }
    // Null for a number or a name that no member has. Of several members with one number the first counts.
    const EnumMember* MemberOf(std::int64_t number) const;
    const EnumMember* MemberOf(std::string_view name, bool ignoreCase = false) const;
    const TypeInfo& Underlying() const { return facts_.Underlying(); }

    // The class's own, in declaration order.
    std::span<const ConstantInfo> Constants() const { return facts_.Constants; }

    std::span<const TypeInfo* const> Arguments() const { return arguments_; }
    std::string_view Definition() const { return facts_.Definition; }
    std::int32_t Rank() const { return facts_.Rank; }
    // Null for types that hold no elements.
    const ContainerAccess* Container() const { return facts_.Container; }

    // The type's own marks; `inherit` adds those of the bases, nearest first.
    AttributeList Attributes(bool inherit = false) const;

    // A new object of this type, made without arguments. NotSupportedException when there is no such way.
    Value Create() const;
    // A new object whose fields are all read from a stream right afterwards, see ToRead.
    Value CreateToRead() const;
    // What a place of this type holds before it is set: null if the type has a null, otherwise 0 in every
    // part.
    Value Zero() const;
    bool CanCreate() const { return facts_.Create != nullptr || facts_.Container != nullptr; }

    // True when a place of this type can hold a value whose own type is `other`.
    bool IsAssignableFrom(const TypeInfo& other) const;
    // True when a place of this type can hold null: references, texts and boxed values.
    bool HasNull() const;

    friend bool operator==(const TypeInfo& a, const TypeInfo& b) { return &a == &b; }

private:
    struct FieldOrders;
    const FieldOrders& Orders() const;

    Description facts_;
    std::vector<const TypeInfo*> arguments_;
    std::string fullName_;
    std::string_view name_;
    mutable std::atomic<const FieldOrders*> orders_{nullptr};
};

// Specialised for every described type: a function Get that gives its TypeInfo. Generated code does it for
// data classes, ContainerTypes.h for containers. By hand it takes DESCRIBE_TYPE outside of all namespaces in
// the header and one definition of TypeEntry<T>::Get in a source file.
template <class T>
struct TypeEntry;

#define DESCRIBE_TYPE(TYPE)           \
    namespace Varnis {                \
    template <>                       \
    struct TypeEntry<TYPE> {          \
        static const TypeInfo& Get(); \
    };                                \
    }                                 \
    static_assert(true)

template <class T>
struct TypeEntry<Ref<T>> : TypeEntry<std::remove_const_t<T>> {};

// TypeOf<std::int32_t>(), TypeOf<HashMap<Text, Ref<Player>>>() …; Ref<T> and T have one type.
template <class T>
const TypeInfo& TypeOf() {
    return TypeEntry<std::remove_cv_t<T>>::Get();
}

// A list of types for a TypeInfo::Description.
template <class... T>
inline constexpr TypeFunction Types[] = {&TypeOf<T>...};

// Base of classes whose objects know their type.
class Object {
public:
    virtual ~Object() = default;
    virtual const TypeInfo& GetType() const = 0;

protected:
    Object() = default;
    Object(const Object&) = default;
    Object& operator=(const Object&) = default;
};

// Base of marks on types, fields and enumeration members.
class Attribute : public Object {};

}  // namespace Varnis
