#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <variant>

#include "framework/core/base/Ref.h"
#include "framework/core/base/Text.h"
#include "framework/core/types/BigInteger.h"
#include "framework/core/types/DateTime.h"
#include "framework/core/types/Decimal.h"
#include "framework/core/types/TimeSpan.h"
#include "framework/core/types/TypeInfo.h"

DESCRIBE_TYPE(bool);
DESCRIBE_TYPE(std::uint8_t);
DESCRIBE_TYPE(std::int8_t);
DESCRIBE_TYPE(std::uint16_t);
DESCRIBE_TYPE(std::int16_t);
DESCRIBE_TYPE(std::uint32_t);
DESCRIBE_TYPE(std::int32_t);
DESCRIBE_TYPE(std::uint64_t);
DESCRIBE_TYPE(std::int64_t);
DESCRIBE_TYPE(float);
DESCRIBE_TYPE(double);
DESCRIBE_TYPE(char16_t);
DESCRIBE_TYPE(Varnis::Decimal);
DESCRIBE_TYPE(std::string);
DESCRIBE_TYPE(Varnis::DateTime);
DESCRIBE_TYPE(Varnis::TimeSpan);
DESCRIBE_TYPE(Varnis::BigInteger);
DESCRIBE_TYPE(Varnis::Value);
DESCRIBE_TYPE(void);

namespace Varnis {

template <>
struct TypeEntry<Text> : TypeEntry<std::string> {};

// Memory for an object, in one allocation with its reference counters.
template <std::size_t Size>
struct SharedRoom {
    alignas(std::max_align_t) std::byte Content[Size];
    void (*Destroy)(void* content) = nullptr;

    SharedRoom() {}
    ~SharedRoom() {
        if (Destroy != nullptr) Destroy(Content);
    }
};
template <std::size_t Size>
[[gnu::noinline]] std::shared_ptr<void> NewInRoom(void* (*create)(void* content), void (*destroy)(void*)) {
    auto room = std::make_shared<SharedRoom<Size>>();
    void* const object = create(room->Content);
    room->Destroy = destroy;
    return {std::move(room), object};
}

// A new T; the pointer holds its address as a Known*. It replaces std::make_shared, whose code the compiler
// makes for each type: here nearly all of it exists once for each size, which counts with thousands of types.
template <class T, class Known = T>
std::shared_ptr<void> NewShared() {
    static_assert(alignof(T) <= alignof(std::max_align_t));
    constexpr std::size_t step = alignof(std::max_align_t);
    constexpr std::size_t size = (sizeof(T) + sizeof(void*) + step - 1) / step * step - sizeof(void*);
    return NewInRoom<size>([](void* content) -> void* { return static_cast<Known*>(::new (content) T()); },
                           [](void* content) { static_cast<T*>(content)->~T(); });
}

// Any value, boxed with its exact type: an int32 does not equal a float of the same number. Copying shares
// objects, lists, arrays and maps; it never copies what they hold.
class Value {
public:
    // A member of an enumeration, or a number that none of its members has.
    struct EnumNumber {
        const TypeInfo* Type;
        std::int64_t Number;
        bool operator==(const EnumNumber&) const = default;
    };

    // Structures, lists, arrays and maps, which do not know their own type.
    struct Box {
        const TypeInfo* Type;
        std::shared_ptr<void> Content;
    };

    // Nothing: the null reference and the null text.
    Value() : content_() {}
    Value(std::nullptr_t) : Value() {}
    // Defined in the source file, because thousands of functions pass values on and would contain this code.
    Value(const Value& other);
    Value(Value&& other) noexcept;
    Value& operator=(const Value& other);
    Value& operator=(Value&& other) noexcept;
    ~Value() {
        if (content_.index() >= FirstWithMemory) content_.~Content();
    }

    // From the C++ type of a place, as PlaceOf describes it: numbers, enumerations, texts, Ref<T>,
    // structures.
    template <class T>
    requires(!std::is_same_v<std::remove_cvref_t<T>, Value>) Value(const T& value);
    Value(const char* text) : Value(Text(text)) {}

    static Value OfEnum(const TypeInfo& type, std::int64_t number);
    static Value OfBox(const TypeInfo& type, std::shared_ptr<void> content);
    static Value OfObject(Ref<Object> object);
    // Takes over a new object.
    static Value OfNew(Object* object);
    // `create` is NewShared<T, Object>.
    static Value OfNew(std::shared_ptr<void> (*create)());

    bool IsNull() const noexcept { return std::holds_alternative<std::monostate>(content_); }

    // The value's own type, for an object that of its class. Null raises NullReferenceException.
    const TypeInfo& Type() const;

    // True when a place of the C++ type T can hold this value; numbers must have exactly that type.
    template <class T>
    bool Is() const;

    // The value as the C++ type of a place; another type raises InvalidCastException. Null fits references,
    // texts and Value itself.
    template <class T>
    T As() const;

    // The number of an integer, a character or a member of an enumeration; an unsigned 64-bit one by its
    // bits. Empty for other kinds.
    std::optional<std::int64_t> Integer() const noexcept;

    // Null when the value holds no Object.
    Object* AsObject() const noexcept;
    // Like AsObject, but takes the object out of the value, which becomes null.
    Ref<Object> TakeObject() noexcept;

    // The address of the object, structure, list, array or map, for FieldInfo and ContainerAccess. Null
    // otherwise.
    void* Address() const noexcept;

    // Same type and same value; not-a-number equals itself. Objects, lists, arrays and maps equal only
    // themselves, structures compare by fields.
    friend bool operator==(const Value& a, const Value& b);
    std::size_t Hash() const;

    // Numbers without regard to the machine's language, members by name, "True", "False"; empty for null.
    // Objects that have no text of their own give their type's full name.
    std::string ToString() const;

    using Content =
        std::variant<std::monostate, bool, char16_t, std::uint8_t, std::int8_t, std::uint16_t, std::int16_t,
                     std::uint32_t, std::int32_t, std::uint64_t, std::int64_t, float, double, Decimal,
                     DateTime, TimeSpan, EnumNumber, std::string, BigInteger, Ref<Object>, Box>;
    const Content& Get() const noexcept { return content_; }

private:
    template <class T>
    friend struct PlaceOf;

    // Alternatives before this index own no memory, so they need no destructor.
    static constexpr std::size_t FirstWithMemory = 17;
    union {
        Content content_;
    };
};
static_assert(std::is_same_v<std::variant_alternative_t<17, Value::Content>, std::string>);

// Converts between the C++ type of a place and a boxed value, by the functions Type, Box and Unbox. Unbox
// returns false, and leaves the place unchanged, when the value does not fit.
template <class T>
struct PlaceOf;

template <class T>
concept PlainPlace = std::is_same_v<T, bool> || std::is_same_v<T, char16_t> ||
    std::is_same_v<T, std::uint8_t> || std::is_same_v<T, std::int8_t> || std::is_same_v<T, std::uint16_t> ||
    std::is_same_v<T, std::int16_t> || std::is_same_v<T, std::uint32_t> || std::is_same_v<T, std::int32_t> ||
    std::is_same_v<T, std::uint64_t> || std::is_same_v<T, std::int64_t> || std::is_same_v<T, float> ||
    std::is_same_v<T, double> || std::is_same_v<T, Decimal> || std::is_same_v<T, std::string> ||
    std::is_same_v<T, DateTime> || std::is_same_v<T, TimeSpan> || std::is_same_v<T, BigInteger>;

template <PlainPlace T>
struct PlaceOf<T> {
    static const TypeInfo& Type() { return TypeOf<T>(); }
    static Value Box(T value) {
        Value boxed;
        boxed.content_.template emplace<T>(std::move(value));
        return boxed;
    }
    static bool Unbox(const Value& value, T& place) {
        const T* held = std::get_if<T>(&value.Get());
        if (held != nullptr) place = *held;
        return held != nullptr;
    }
};

template <>
struct PlaceOf<Text> {
    static const TypeInfo& Type() { return TypeOf<std::string>(); }
    static Value Box(const Text& value);
    static bool Unbox(const Value& value, Text& place);
};

template <>
struct PlaceOf<Value> {
    static const TypeInfo& Type() { return TypeOf<Value>(); }
    static Value Box(const Value& value) { return value; }
    static bool Unbox(const Value& value, Value& place) {
        place = value;
        return true;
    }
};

template <class T>
requires std::is_enum_v<T>
struct PlaceOf<T> {
    static const TypeInfo& Type() { return TypeOf<T>(); }
    static Value Box(T value) {
        return Value::OfEnum(Type(),
                             static_cast<std::int64_t>(static_cast<std::underlying_type_t<T>>(value)));
    }
    static bool Unbox(const Value& value, T& place) {
        const auto* held = std::get_if<Value::EnumNumber>(&value.Get());
        if (held == nullptr || held->Type != &Type()) return false;
        place = static_cast<T>(held->Number);
        return true;
    }
};

[[noreturn]] void ThrowInvalidCast();

// The content of a box of exactly that type, otherwise null.
const std::shared_ptr<void>* ContentOf(const Value& value, const TypeInfo& type);

// A described structure, held by value; boxed as a copy.
template <class T>
requires(std::is_class_v<T> && !std::is_polymorphic_v<T> && !PlainPlace<T>) struct PlaceOf<T> {
    static const TypeInfo& Type() { return TypeOf<T>(); }
    static Value Box(const T& value) {
        std::shared_ptr<void> copy = NewShared<T>();
        *static_cast<T*>(copy.get()) = value;
        return Value::OfBox(Type(), std::move(copy));
    }
    static bool Unbox(const Value& value, T& place) {
        const std::shared_ptr<void>* content = ContentOf(value, Type());
        if (content != nullptr) place = *static_cast<const T*>(content->get());
        return content != nullptr;
    }
};

// Objects of classes and interfaces, and shared lists, arrays and maps.
template <class T>
struct PlaceOf<Ref<T>> {
    static constexpr bool HasOwnType = std::is_polymorphic_v<T>;

    static const TypeInfo& Type() { return TypeOf<T>(); }
    static Value Box(const Ref<T>& value) {
        if constexpr (HasOwnType && std::is_convertible_v<T*, Object*>) {
            return Value::OfObject(value);
        } else if constexpr (HasOwnType) {
            return Value::OfObject(value.template Cast<Object>());
        } else {
            return Value::OfBox(Type(), value.Shared());
        }
    }
    static bool Unbox(const Value& value, Ref<T>& place) {
        if constexpr (HasOwnType) {
            T* const object = dynamic_cast<T*>(value.AsObject());
            if (object == nullptr) return UnboxNull(value, place);
            place = std::shared_ptr<T>(std::get<Ref<Object>>(value.Get()).Shared(), object);
        } else {
            const std::shared_ptr<void>* content = ContentOf(value, Type());
            if (content == nullptr) return UnboxNull(value, place);
            place = std::static_pointer_cast<T>(*content);
        }
        return true;
    }

private:
    static bool UnboxNull(const Value& value, Ref<T>& place) {
        if (value.IsNull()) place = nullptr;
        return value.IsNull();
    }
};

namespace Detail {

// Boxes C++ types that no place has: literals and string views become texts, other integer types the one of
// their width.
template <class T>
Value BoxAny(const T& value) {
    if constexpr (std::is_convertible_v<T, std::string_view> && !std::is_same_v<T, Text>) {
        return PlaceOf<std::string>::Box(std::string(std::string_view(value)));
    } else if constexpr (std::is_same_v<T, char>) {
        return PlaceOf<char16_t>::Box(static_cast<unsigned char>(value));
    } else if constexpr (std::is_same_v<T, long long>) {
        return PlaceOf<std::int64_t>::Box(value);
    } else if constexpr (std::is_same_v<T, unsigned long long>) {
        return PlaceOf<std::uint64_t>::Box(value);
    } else {
        return PlaceOf<T>::Box(value);
    }
}

}  // namespace Detail

template <class T>
requires(!std::is_same_v<std::remove_cvref_t<T>, Value>) Value::Value(const T& value)
    : Value(Detail::BoxAny(value)) {}

template <class T>
bool Value::Is() const {
    T place{};
    return PlaceOf<T>::Unbox(*this, place);
}

template <class T>
T Value::As() const {
    T place{};
    if (!PlaceOf<T>::Unbox(*this, place)) ThrowInvalidCast();
    return place;
}

// The object, list, array or map that a value holds; null when it holds no T.
template <class T>
Ref<T> ObjectOf(const Value& value) {
    Ref<T> object;
    PlaceOf<Ref<T>>::Unbox(value, object);
    return object;
}

// The access functions of places of the C++ type T; one static table each.
template <class T>
inline constexpr PlaceAccess AccessTo{
    &PlaceOf<T>::Type,
    [](const void* place) { return PlaceOf<T>::Box(*static_cast<const T*>(place)); },
    [](void* place, const Value& value) {
        if (!PlaceOf<T>::Unbox(value, *static_cast<T*>(place))) ThrowInvalidCast();
    },
};

// The field inside the object if its C++ type is T, otherwise null. Reading it there saves boxing the value.
template <class T>
const T* PlaceIn(const void* object, const MemberInfo& field) {
    return field.Access == &AccessTo<T>
               ? reinterpret_cast<const T*>(static_cast<const std::byte*>(object) + field.Offset)
               : nullptr;
}
template <class T>
T* PlaceIn(void* object, const MemberInfo& field) {
    return const_cast<T*>(PlaceIn<T>(const_cast<const void*>(object), field));
}

}  // namespace Varnis

template <>
struct std::hash<Varnis::Value> {
    std::size_t operator()(const Varnis::Value& value) const { return value.Hash(); }
};
