#pragma once

#include "framework/core/base/Text.h"
#include "framework/core/types/Value.h"

// Single values as text, in the format that Parser and TextConverters share.
namespace Varnis {

// False for a value that consists of others: objects, lists, maps, and all arrays except those of bytes.
//
// A character is written as its code, bytes as hexadecimal digits, a time span as its ticks of 100
// nanoseconds. A member of an enumeration is written as its name; a number without a member as that number.
bool TryWriteScalar(const Value& value, Text& text);

// True for an array of bytes, which counts as a single value. ReadByteBlock reads it from hexadecimal digits,
// as HexToBin does; a null text gives null.
bool IsByteBlock(const TypeInfo& type);
Value ReadByteBlock(const Text& text);

}  // namespace Varnis
