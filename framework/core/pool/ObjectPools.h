#pragma once

#include <cstdint>

#include "framework/core/base/Symbols.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/diag/Statistics.schema.h"
#include "framework/core/types/TypeInfo.h"
#include "framework/core/types/Value.h"

namespace Varnis {

// Settings and statistics that all object pools of the process share.
namespace ObjectPools {

// Whether thread-safe pools keep released objects at all. Off at first: then they make a new object for every
// request. Pools for one thread ignore this setting.
bool EnableObjectPool() noexcept;
void SetEnableObjectPool(bool enable) noexcept;

// How many idle objects one thread-safe pool keeps. 0, as it is at first, or less means no limit.
std::int32_t MaxObjectCount() noexcept;
void SetMaxObjectCount(std::int32_t count) noexcept;

// Whether thread-safe pools count what they do, and look for an object that is released twice in a row. Off
// at the start.
bool EnableStatistics() noexcept;
void SetEnableStatistics(bool enable) noexcept;

using Tuple = ObjectPools_Tuple;

std::int64_t TotalAllocCount();
std::int64_t TotalPoolCount();
std::int64_t TotalDropCount();

// A copy of all counters.
struct Statistics {
    Tuple Total;
    HashMap<const TypeInfo*, Tuple> Types;
};
Statistics CurrentStatistics();

// These do nothing while statistics are off.
void RecordAlloc(const TypeInfo& type);
void RecordInPool(const TypeInfo& type);
void RecordOutPool(const TypeInfo& type);
void RecordDropPool(const TypeInfo& type);
// Sets every counter back to zero.
void ClearPool();

}  // namespace ObjectPools

// The type under which objects of class T are pooled and counted. Unlike TypeOf it also works for a class
// without a type description.
template <class T>
const TypeInfo& PooledTypeOf() {
    if constexpr (requires { TypeEntry<T>::Get(); }) {
        return TypeOf<T>();
    } else {
        static const auto& type = *new TypeInfo({.FullName = FullNameOf(typeid(T))});
        return type;
    }
}

}  // namespace Varnis
