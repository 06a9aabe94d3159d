#pragma once

#include <cstdint>

#include "framework/core/types/TypeInfo.h"
#include "framework/core/types/Value.h"
#include "framework/core/util/Random.h"

// Generated test data: random values of any described type.
//
// Arrays, lists and maps get from `arrayLengthMin` up to, not including, `arrayLengthMax` elements; exactly
// `arrayLengthMin` when the other is not larger. A negative length gives null.
namespace Varnis::Test {

// A new object has all its public fields filled. An abstract class gives one of its concrete ones, the
// general object type a value of any plain kind.
//
// Null for decimals, structures and interfaces, for whatever cannot be made, and for objects and collections
// that are nested too deep, since a class may have fields of its own type.
Value GetRandomValue(Random& random, const TypeInfo& type, std::int32_t arrayLengthMin,
                     std::int32_t arrayLengthMax);

// T is the type of a place: GetRandomValue<Ref<Player>>(random, 1, 4). InvalidCastException when the place
// cannot hold the value.
template <class T>
T GetRandomValue(Random& random, std::int32_t arrayLengthMin, std::int32_t arrayLengthMax) {
    return GetRandomValue(random, TypeOf<T>(), arrayLengthMin, arrayLengthMax).template As<T>();
}

// Gives every public field of the object a random value. Returns the object, or null after an error; what was
// set before it stays.
Value FillRandomValue(Random& random, const Value& ret, std::int32_t arrayLengthMin,
                      std::int32_t arrayLengthMax);

}  // namespace Varnis::Test
