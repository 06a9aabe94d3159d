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

// What a type is. The order of the plain kinds is that of their tests when a value is written.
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

// How a place in memory (a field, an element) is read and written as a boxed value. One for each C++ type of
// places, see AccessTo in Value.h. Functions of a class are reached in the same way, see FunctionAccess.h; of
// those, what cannot be read or written is null.
struct PlaceAccess {
    TypeFunction Type;
    Value (*Get)(const void* place);
    // A value of another type raises InvalidCastException and changes nothing.
    void (*Set)(void* place, const Value& value);
};

// Fields are the data of a class: streams, copies and walks go by them. A property looks like one, but only
// those meet it who ask for properties; it may be kept in the object or worked out. A method gives a value
// without arguments, or takes one value and gives nothing.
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

// A member of any kind. Objects have it as their class declares it; no member belongs to a class as a whole.
struct MemberInfo {
    std::string_view Name;
    const PlaceAccess* Access;
    const AttributeList& (*Attributes)();  // null when it has none
    std::uint32_t Offset;                  // of the place in the object; 0 for functions
    FieldFlags Flags;
    MemberKind Kind;

    // That of the value, also of the one that a method takes.
    const TypeInfo& Type() const { return Access->Type(); }
    bool Has(FieldFlags flag) const {
        return (static_cast<std::uint8_t>(Flags) & static_cast<std::uint8_t>(flag)) != 0;
    }
    bool CanRead() const { return Access->Get != nullptr; }
    bool CanWrite() const { return Access->Set != nullptr; }

    // `owner` is the object that declares or inherits this member; none raises NullReferenceException, and a
    // member that cannot be read or written NotSupportedException. Null leaves the zero of its type.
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

// A function of a class that needs no object: a constructor with arguments, or a routine that texts call by
// the names of its class and its own. See FunctionAccess.h.
struct RoutineInfo {
    std::string_view Name;  // none for a constructor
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

// Element access to lists, arrays and maps whose element types are not known where they are used. What a kind
// of container cannot do is null.
struct ContainerAccess {
    std::int32_t (*Count)(const void* container) = nullptr;
    // Lists and arrays; arrays of higher rank count their elements in row-major order.
    Value (*GetAt)(const void* container, std::int32_t index) = nullptr;
    void (*SetAt)(void* container, std::int32_t index, const Value& value) = nullptr;
    void (*Add)(void* list, const Value& value) = nullptr;
    // How the elements of a list or an array are kept, for those who fill the places themselves: one in an
    // array, or a new one of a list. A place is good until the container changes. Null for types that no C++
    // type stands for.
    const PlaceAccess* Elements = nullptr;
    void* (*PlaceAt)(void* array, std::int32_t index) = nullptr;
    void* (*AddPlace)(void* list) = nullptr;
    // Maps, in their own order, until `visit` answers true.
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

// Chooses the constructor of an object whose fields are about to be read, for classes where a new object
// takes more work than a few values:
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
        // Namespace.Outer+Inner. That of a generic type follows from its definition and its arguments.
        std::string_view FullName = {};
        std::int32_t Id = 0;  // under which it travels; 0 when it has none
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
        Value (*Create)() = nullptr;        // null when it cannot be made without arguments
        Value (*CreateToRead)() = nullptr;  // null when there is no constructor for that, see ToRead
        bool IsData = false;                // of a class: data from outside may create its objects
        const ContainerAccess* Container = nullptr;
        const AttributeList& (*Attributes)() = nullptr;
    };

    explicit TypeInfo(const Description& description);
    // The same with type arguments that no C++ type stands for.
    TypeInfo(const Description& description, std::vector<const TypeInfo*> arguments);
    TypeInfo(const TypeInfo&) = delete;
    TypeInfo& operator=(const TypeInfo&) = delete;

    TypeKind Kind() const { return facts_.Kind; }
    std::int32_t Id() const { return facts_.Id; }
    const std::string& FullName() const { return fullName_; }
    // Without namespace and outer classes.
    std::string_view Name() const { return name_; }

    // Null at the root.
    const TypeInfo* Base() const { return facts_.Base != nullptr ? &facts_.Base() : nullptr; }
    std::span<const TypeFunction> Interfaces() const { return facts_.Interfaces; }
    bool IsAbstract() const { return !CanCreate() && facts_.Constructors.empty(); }
    // True when data from outside may create values of this type by its name. Of classes only those that say
    // so, because making any other one might do something.
    bool IsData() const { return facts_.Kind != TypeKind::Class || facts_.IsData; }

    // The class's own fields in declaration order.
    std::span<const FieldInfo> OwnFields() const { return facts_.Fields; }
    // Own fields, then the base's: the order of bodies that name their fields.
    const std::vector<const FieldInfo*>& Fields() const;
    // The root class's fields first.
    const std::vector<const FieldInfo*>& FieldsRootFirst() const;
    // In the order in which people read their names.
    const std::vector<const FieldInfo*>& FieldsByName() const;
    // Null when there is none of that name, own or inherited.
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

    // Its own; `inherit` adds those of the bases, nearest first.
    AttributeList Attributes(bool inherit = false) const;

    // A new object of this type, made without arguments. NotSupportedException when there is no such way.
    Value Create() const;
    // The same for somebody who reads every field of it.
    Value CreateToRead() const;
    // What a place of this type holds before it is set: null where it can, otherwise 0 in every part.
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
