#pragma once

#include <cstddef>
#include <cstdint>

#include "framework/core/base/Ref.h"
#include "framework/core/base/Text.h"
#include "framework/core/types/TypeInfo.h"

// What every header of generated data classes needs. It is kept small, because a file that uses one message
// includes it. Fields only refer to lists, arrays and maps; code that looks into one includes its header,
// too.
namespace Varnis {

template <class T>
class ArrayList;
template <class T, std::size_t Rank>
class ArrayND;
template <class K, class V>
class HashMap;

}  // namespace Varnis
