#pragma once

#include "framework/core/types/TypeInfo.h"

namespace Varnis {

// Most of the time that objects take to be read goes into single values. This reads one from its text, as
// Parser does, but mostly without a boxed value between. A text that does not convert leaves zero.
using PlaceReader = void (*)(const char* text, const PlaceAccess& access, void* place);

// Null for types that have none.
PlaceReader PlaceReaderOf(const PlaceAccess& access);

}  // namespace Varnis
