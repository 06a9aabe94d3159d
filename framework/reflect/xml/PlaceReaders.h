#pragma once

#include "framework/core/types/TypeInfo.h"

namespace Varnis {

// Reads the plain text of a single value straight into its place. False, and nothing changes, for every other
// text: Parser then has to read it. What both can read they read alike.
using PlaceReader = bool (*)(const char* text, const PlaceAccess& access, void* place);

// Null for places that have none. Most time of reading objects goes into single values, so those that are
// frequent have one.
PlaceReader PlaceReaderOf(const PlaceAccess& access);

}  // namespace Varnis
