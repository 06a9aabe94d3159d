/*
 * Wraps member functions, free functions and constructors in plain function pointers that take and
 * return Value, for use in constexpr tables. SignatureOf finds the class and value type of a
 * getter or setter, and MakeAccess builds the pair of accessors from it. Routine does the same for
 * functions with a list of arguments, and ConstructorOf reuses it through Construct. The wrapped
 * function is a template argument, so nothing has to be stored at run time.
 */
#pragma once

#include <cstddef>
#include <span>
#include <string_view>
#include <type_traits>
#include <utility>

#include "framework/core/types/TypeInfo.h"
#include "framework/core/types/Value.h"

// How a description written by hand names the functions of its class:
//
//     static constexpr PropertyInfo properties[] = {{"Speed", &AccessBy<&Unit::Speed, &Unit::SetSpeed>}};
//     static constexpr MethodInfo methods[] = {{"IsAlive", &AccessBy<&Unit::IsAlive>}};
//     static constexpr RoutineInfo constructors[] = {ConstructorOf<Unit, std::int32_t, Text>};
//     static constexpr RoutineInfo routines[] = {RoutineOf<&Unit::CountAll>("CountAll")};
namespace Varnis {

namespace Detail {

// Left undefined, so a function that fits none of the forms below fails to compile.
template <class Function>
struct SignatureOf;
// noexcept belongs to a function's type, so it is deduced here; otherwise noexcept getters would
// not match.
template <class Class, class Result, bool IsNoexcept>
struct SignatureOf<Result (Class::*)() const noexcept(IsNoexcept)> {
    using Owner = Class;
    using Place = std::remove_cvref_t<Result>;
};
template <class Class, class Result, bool IsNoexcept>
struct SignatureOf<Result (Class::*)() noexcept(IsNoexcept)> {
    using Owner = Class;
    using Place = std::remove_cvref_t<Result>;
};
// A setter returns void and takes one argument. Its const and reference are stripped, so const
// Text& is handled as Text.
template <class Class, class Argument, bool IsNoexcept>
struct SignatureOf<void (Class::*)(Argument) noexcept(IsNoexcept)> {
    using Owner = Class;
    using Place = std::remove_cvref_t<Argument>;
};

template <auto Function>
using OwnerOf = typename SignatureOf<decltype(Function)>::Owner;
template <auto Function>
using PlaceOfFunction = typename SignatureOf<decltype(Function)>::Place;

template <auto Function>
constexpr bool IsGiven = !std::is_same_v<decltype(Function), std::nullptr_t>;

template <auto Getter, auto Setter>
constexpr PlaceAccess MakeAccess() {
    // Starts out empty, so the side that is not given keeps its null pointer.
    PlaceAccess access{};
    if constexpr (IsGiven<Setter>) {
        access.Type = &PlaceOf<PlaceOfFunction<Setter>>::Type;
        // The lambda captures nothing and so converts to a function pointer. The owner must point
        // to exactly the class that declares the setter, as a cast from void* adjusts no base
        // class.
        access.Set = [](void* owner, const Value& value) {
            (static_cast<OwnerOf<Setter>*>(owner)->*Setter)(value.As<PlaceOfFunction<Setter>>());
        };
    }
    if constexpr (IsGiven<Getter>) {
        // With both functions given, the getter's type replaces the setter's.
        access.Type = &PlaceOf<PlaceOfFunction<Getter>>::Type;
        access.Get = [](const void* owner) {
            // The const is removed because getters without const are accepted too.
            auto* const object = static_cast<OwnerOf<Getter>*>(const_cast<void*>(owner));
            return PlaceOf<PlaceOfFunction<Getter>>::Box((object->*Getter)());
        };
    }
    return access;
}

template <class Function>
struct Routine;
template <class Result, class... Arguments>
struct Routine<Result (*)(Arguments...)> {
    static constexpr std::span<const TypeFunction> Parameters() {
        if constexpr (sizeof...(Arguments) == 0) {
            return {};
        } else {
            return Types<std::remove_cvref_t<Arguments>...>;
        }
    }

    template <auto Function>
    static Value Call(std::span<const Value> arguments) {
        // Must come before the arguments are read, as indexing a span does not check the range.
        if (arguments.size() != sizeof...(Arguments)) throw ArgumentException();
        // The index sequence pairs argument types with positions: for two arguments, 0 and 1.
        return Call<Function>(arguments, std::index_sequence_for<Arguments...>());
    }

private:
    template <auto Function, std::size_t... Index>
    static Value Call([[maybe_unused]] std::span<const Value> arguments, std::index_sequence<Index...>) {
        // A void result cannot be handed to Value, so such a call returns an empty one.
        if constexpr (std::is_void_v<Result>) {
            Function(arguments[Index].template As<std::remove_cvref_t<Arguments>>()...);
            return Value();
        } else {
            return Value(Function(arguments[Index].template As<std::remove_cvref_t<Arguments>>()...));
        }
    }
};

// Gives a constructor, whose address cannot be taken, the form of an ordinary function.
template <class T, class... Arguments>
Ref<T> Construct(Arguments... arguments) {
    return MakeRef<T>(std::move(arguments)...);
}

}  // namespace Detail

// How a property or a method is read and written: by its getter and its setter. nullptr stands for a missing
// one.
template <auto Getter, auto Setter = nullptr>
inline constexpr PlaceAccess AccessBy = Detail::MakeAccess<Getter, Setter>();

template <auto Function>
constexpr RoutineInfo RoutineOf(std::string_view name) {
    using Routine = Detail::Routine<decltype(Function)>;
    // Call<Function> is a separate function for this one target, yet has the signature that
    // RoutineInfo shares among routines.
    return {name, Routine::Parameters(), &Routine::template Call<Function>};
}

// Constructors are entered with an empty name.
template <class T, class... Arguments>
inline constexpr RoutineInfo ConstructorOf = RoutineOf<&Detail::Construct<T, Arguments...>>({});

}  // namespace Varnis
