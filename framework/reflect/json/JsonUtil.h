#pragma once

#include <string>
#include <string_view>
#include <type_traits>

#include "framework/reflect/json/JsonParser.h"

// Values in the format of JsonParser and back, through one parser for the whole process. T is the C++ type of
// a field: DecodeObject<Ref<Record>>(text).
namespace Varnis::JsonUtil {

const Ref<const JsonParser>& Parser();
// Call this only at program start, before other threads use the parser.
void SetParser(Ref<const JsonParser> parser);

// The text names the type of the value, so that DecodeObject needs no type.
std::string EncodeObject(const Value& obj);
// The text names the type only if it is not the declared one.
std::string EncodeObject(const Value& obj, const TypeInfo& decleardType);
template <class T>
std::string EncodeObject(const std::type_identity_t<T>& obj) {
    return EncodeObject(obj, TypeOf<T>());
}

Value DecodeObject(std::string_view input);
Value DecodeObject(std::string_view input, const TypeInfo& type);
template <class T>
T DecodeObject(std::string_view input) {
    return DecodeObject(input, TypeOf<T>()).template As<T>();
}

// False, and a null or default `ret`, for every failure.
bool TryDecodeObject(std::string_view input, Value& ret);
bool TryDecodeObject(std::string_view input, const TypeInfo& type, Value& ret);
template <class T>
bool TryDecodeObject(std::string_view input, T& ret) {
    Value value;
    const bool isRead = TryDecodeObject(input, TypeOf<T>(), value);
    ret = isRead ? value.As<T>() : T();
    return isRead;
}

}  // namespace Varnis::JsonUtil
