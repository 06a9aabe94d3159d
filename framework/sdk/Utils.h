#pragma once

#include <string>
#include <string_view>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/types/Value.h"
#include "framework/reflect/json/PlainJson.h"

// Main thread only.
namespace Global::Common::Utils {

// The MD5 digest of the text's ASCII bytes as 32 upper-case hexadecimal digits. Every UTF-16 unit outside
// ASCII counts as a "?".
std::string GenMd5(std::string_view data);

// Reads the JSON value in the preferences under this key. False when there is none, or when it is no JSON,
// which is an error in the log.
bool TryLoadPersistence(std::string_view key, Varnis::Value& value);

// Reads the JSON in the preferences under this key. T is a list or a map of values: ArrayList<Value>,
// HashMap<Text, Value>. Empty when there is none or it is broken; null when it is of another kind.
template <class T>
Varnis::Ref<T> LoadPersistence(std::string_view key) {
    Varnis::Value value;
    if (!TryLoadPersistence(key, value)) return Varnis::MakeRef<T>();
    return Varnis::JsonUtil::ContainerOfJson<T>(value);
}
void SavePersistence(std::string_view key, const Varnis::Value& data);

// Reports one of the events for analytics (see SDKKey) to the publisher. Each event is reported once for this
// installation of the game.
void SDKFireCustom(std::string_view sdkKey);

}  // namespace Global::Common::Utils
