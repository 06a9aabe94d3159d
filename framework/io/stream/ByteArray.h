#pragma once

#include <cstdint>

#include "framework/core/collections/ArrayND.h"

namespace Varnis::IO {

// The bytes that a field of a data class holds, as Ref<ByteArray>.
using ByteArray = ArrayND<std::uint8_t, 1>;

}  // namespace Varnis::IO
