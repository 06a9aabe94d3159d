#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/events/Event.h"
#include "framework/core/base/Ref.h"
#include "framework/core/base/Text.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/types/Value.h"
#include "framework/sdk/SDKTypes.schema.h"

namespace Global::Common::SDK {

// What travels to and from the publisher's SDK: values by name (see SDKKey), in their order, sent as JSON.
// Main thread only.
class SDKEventData {
public:
    using Map = Varnis::HashMap<Varnis::Text, Varnis::Value>;

    // These two number the object, decimal, under "InstanceKey".
    SDKEventData();
    // Copies the map; null is an ArgumentNullException.
    explicit SDKEventData(const Varnis::Ref<Map>& map);
    // As String2Data.
    explicit SDKEventData(std::string_view json) { String2Data(json); }

    // Never null.
    const Varnis::Ref<Map>& AttrMap();

    // All are kept as texts: numbers in decimal, flags as 1 or 0.
    void Set(std::string_view key, std::string_view value);
    void Set(std::string_view key, const char* value) { Set(key, std::string_view(value)); }
    void Set(std::string_view key, std::int32_t value);
    void Set(std::string_view key, bool value) { Set(key, value ? 1 : 0); }
    void Set(std::string_view key, SDKPushIntervalType value) { Set(key, static_cast<std::int32_t>(value)); }

    // The text of the value, empty when there is none. A JSON null raises NullReferenceException.
    std::string Get(std::string_view key);
    // 0 for what is no number.
    std::int32_t GetAsInt(std::string_view key);
    // True for 1 only.
    bool GetAsBool(std::string_view key) { return GetAsInt(key) == 1; }

    // Empty when there are no values.
    std::string Data2String();
    // Replaces all values by those of a JSON object; any other JSON leaves none. What is no JSON raises
    // FormatException.
    SDKEventData& String2Data(std::string_view json);

    // From now on the two share their values.
    void CopyFrom(SDKEventData& other) { attrMap_ = other.AttrMap(); }

    // Signs the values, but for "InstanceKey", in their order, under "sign".
    void FreshSign();

private:
    void SetInstanceKey();

    Varnis::Ref<Map> attrMap_;
};

// The JSON without the login tokens in it, for the log. A text with a token that is no JSON gives nothing.
std::string WithoutToken(const std::string& json);

// An event of the publisher's SDK.
class SDKEventArgs {
public:
    SDKEventType Key = SDKEventType::None;
    Varnis::Ref<SDKEventData> Data;  // null when there is none

    // The data as JSON. That of a login holds the player's token: the log gets it through WithoutToken.
    std::string ToString() const { return Data ? Data->Data2String() : ""; }
};

// Takes null when the subscription failed, as it does where there is no SDK: go on without the event.
using EventCallback = Varnis::Listener<const Varnis::Ref<SDKEventArgs>&>;

}  // namespace Global::Common::SDK
