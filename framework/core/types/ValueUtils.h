#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "framework/core/types/Value.h"

namespace Varnis::CUtils {

// Like Convert (framework/core/types/Convert.h), but logs an error in place of raising it; then the result is
// false, and `target` is null. False also for a null `src`.
bool TryConvertTo(const Value& src, const TypeInfo& targetType, Value& target);
bool TryConvertTo(const Value& src, const TypeInfo& targetType);

// Like ParseEnum, but returns false in place of an error; `result` is null then.
bool TryParseEnum(const TypeInfo& type, std::string_view value, Value& result);
bool TryParseEnum(const TypeInfo& type, std::string_view value, bool ignoreCase, Value& result);

// The address of the object in memory; 0 for null and for plain values, which have no address of their own.
std::intptr_t ToIntPtr(const Value& obj);

// The 16 bytes of a GUID, its first three fields with the lowest byte first.
BigInteger ToBigInteger(std::span<const std::uint8_t, 16> guid);

// The call stack, a line for each call: its number, a tab, the file of its code, ':' and the position there,
// which addr2line turns into a source line. Number 0 is this function.
std::string GetStackInfo();

// A line for each public field that is not null, sorted by name: name, value and caption, in columns.
std::string GetObjectFieldsInfo(const Value& object);

}  // namespace Varnis::CUtils
