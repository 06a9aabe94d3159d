#pragma once

#include <string>
#include <string_view>

#include "framework/core/base/Ref.h"
#include "framework/core/log/Logger.h"
#include "framework/reflect/text/ParserAdapter.h"
#include "framework/reflect/text/TypeParserAdapter.h"

// Values as text, for every place that keeps them so: property maps, tables, XML. BaseParserAdapter describes
// the texts; they do not depend on the machine's language.
//
// Adapters and settings are changed at program start, before other threads convert.
namespace Varnis::Parser {

// The one pattern of date-times: 20240131_235959_123.
inline constexpr std::string_view DateTimeFormat = "yyyyMMdd_HHmmss_fff";

// Receives every error that a conversion raises.
Log::Logger& Log();

// What every conversion goes through; at first a BaseParserAdapter.
const Ref<ParserAdapter>& Adapter();
void SetAdapter(Ref<ParserAdapter> adapter);

// The form of floats and decimals, as FormatNumber knows it; at first empty.
const std::string& FloatFormat();
void SetFloatFormat(std::string format);

// Families of types are asked in the order in which they were registered. A second adapter for exactly the
// same type raises DuplicateKeyException.
void RegistParser(Ref<const TypeParserAdapter> parser);
// The adapter for exactly this type, or else the first that accepts it; null when there is none.
const TypeParserAdapter* GetTypeAdapter(const TypeInfo& type);

Text ObjectToString(const Value& value);

bool TryStringToObject(const Text& text, const TypeInfo& type, Value& value);
// Null when the text does not convert.
Value StringToObject(const Text& text, const TypeInfo& type);

// Leaves the place as it is when the text gives no value. Raises nothing: errors are logged.
bool TryStringToPlace(const Text& text, const PlaceAccess& access, void* place);

// T's default when the text does not convert.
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
