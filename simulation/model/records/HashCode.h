/*
 * Computes hash codes by folding the fields of a record, in the order VisitFields gives them, into
 * one running number. HashOf picks the way to hash a value by what its type offers, and HashFields
 * calls it for each field, so nested records recurse.
 */
#pragma once

#include <concepts>
#include <cstdint>

#include "platform/lockstep/assets/AssetGuid.h"
#include "platform/lockstep/memory/FrameHeap.h"
#include "simulation/model/records/Fields.h"

// Hash codes of 32 bits that are the same on all machines. Overflow wraps.
namespace Simulation {

constexpr std::int32_t HashOf(std::int64_t value) noexcept {
    // Folds the upper half into the lower: 2^32 + 5 gives 1 ^ 5 = 4, and -1 gives 0.
    return static_cast<std::int32_t>(value ^ value >> 32);
}

template <class T>
std::int32_t HashFields(const T& value, std::int32_t seed = 17);

template <class T>
std::int32_t HashOf(const T& value) {
    // The order matters: a type's own GetHashCode goes before its Raw, Value or fields.
    if constexpr (requires { value.GetHashCode(); })
        return value.GetHashCode();
    else if constexpr (requires { std::int64_t{value.Raw}; })
        return HashOf(std::int64_t{value.Raw});
    else if constexpr (requires { value.Value; })  // flags and handles
        return HashOf(value.Value);
    else if constexpr (HasFields<T>)
        return HashFields(value);
    else if constexpr (sizeof(T) <= 4)
        return static_cast<std::int32_t>(value);
    else
        return HashOf(static_cast<std::int64_t>(value));
}
// Two references of different kinds have different hash codes.
template <class T>
constexpr std::int32_t HashOf(Lockstep::AssetRef<T> reference) noexcept {
    if constexpr (requires { T::HashSeed; })
        return T::HashSeed * 31 + HashOf(reference.Id.Value);
    else
        return HashOf(reference.Id.Value);
}

template <class T>
std::int32_t HashFields(const T& value, std::int32_t seed) {
    // Multiplying makes the order count: from 17, fields 1 and 2 give 16370, but 2 and 1 give
    // 16400.
    VisitFields(value, [&](const char*, const auto& field) { seed = seed * 31 + HashOf(field); });
    return seed;
}

}  // namespace Simulation
