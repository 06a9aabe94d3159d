#pragma once

#include <cstdint>

#include "framework/core/collections/ArrayND.h"

namespace Varnis::IO {

// The bytes that a field of a data class holds, as Ref<ByteArray>.
using ByteArray = Array<std::uint8_t>;

}  // namespace Varnis::IO
