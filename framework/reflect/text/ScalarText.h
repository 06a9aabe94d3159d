#pragma once

#include "framework/core/base/Text.h"
#include "framework/core/types/Value.h"

// Single values as text, for text values and text converters alike.
namespace Varnis {

// False for what consists of other values: objects, lists, maps and all arrays but those of bytes.
//
// A character is its code, bytes are hexadecimal digits, a time span is its ticks. A member of an enumeration
// is its name; a number that no member has gives a null text.
bool TryWriteScalar(const Value& value, Text& text);

// An array of bytes counts as one value. It is read from hexadecimal digits as HexToBin does; null stays
// null.
bool IsByteBlock(const TypeInfo& type);
Value ReadByteBlock(const Text& text);

}  // namespace Varnis
