#pragma once

#include "framework/core/types/TypeInfo.h"

// Most of the time that objects take to be read goes into single values and lists of them. These read the
// frequent ones straight from their plain text, without a boxed value between. They answer false, and change
// nothing, for every other text: Parser has to read it. What both can read they read alike.
namespace Varnis {

using PlaceReader = bool (*)(const char* text, const PlaceAccess& access, void* place);
// Null for types that have none.
PlaceReader PlaceReaderOf(const PlaceAccess& access);

// Adds an element to a list.
using ElementReader = bool (*)(const char* text, void* list);
ElementReader ElementReaderOf(const TypeInfo& listType);

}  // namespace Varnis
