#pragma once

#include <string>
#include <string_view>

#include "framework/core/base/Ref.h"
#include "framework/core/log/Logger.h"
#include "framework/reflect/text/ParserAdapter.h"
#include "framework/reflect/text/TypeParserAdapter.h"

// Values as text, wherever they are kept in this way: property maps, tables, XML. BaseParserAdapter describes
// the format, which does not depend on the language of the machine.
//
// Change adapters and settings only at program start, before other threads convert.
namespace Varnis::Parser {

// The format of all date-times, such as 20240131_235959_123.
inline constexpr std::string_view DateTimeFormat = "yyyyMMdd_HHmmss_fff";

// Receives the errors of all conversions.
Log::Logger& Log();

// The adapter that does every conversion; at first a BaseParserAdapter.
const Ref<ParserAdapter>& Adapter();
void SetAdapter(Ref<ParserAdapter> adapter);

// The format of floats and decimals, see FormatNumber; at first empty.
const std::string& FloatFormat();
void SetFloatFormat(std::string format);

// Adapters for families of types are asked in the order in which they were registered. A second adapter for
// exactly the same type raises DuplicateKeyException.
void RegistParser(Ref<const TypeParserAdapter> parser);
// The adapter for exactly this type, or else the first that accepts it; null when there is none.
const TypeParserAdapter* GetTypeAdapter(const TypeInfo& type);

Text ObjectToString(const Value& value);

bool TryStringToObject(const Text& text, const TypeInfo& type, Value& value);
// Null if the text does not convert.
Value StringToObject(const Text& text, const TypeInfo& type);

// Leaves the place unchanged if the text gives no value. Raises no error: errors are logged.
bool TryStringToPlace(const Text& text, const PlaceAccess& access, void* place);

// `value` is T's default if the text does not convert.
template <class T>
bool TryStringToObject(const Text& text, T& value) {
    value = T();
    return TryStringToPlace(text, AccessTo<T>, &value);
}
template <class T>
T StringToObject(const Text& text) {
    T value{};
    TryStringToObject(text, value);
    return value;
}

}  // namespace Varnis::Parser
