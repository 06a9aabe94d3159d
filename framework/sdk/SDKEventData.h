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

    // The first two constructors number the object: "InstanceKey" gets the number.
    SDKEventData();
    // Copies the map; null is an ArgumentNullException.
    explicit SDKEventData(const Varnis::Ref<Map>& map);
    // Reads the text as String2Data does.
    explicit SDKEventData(std::string_view json) { String2Data(json); }

    // Never null.
    const Varnis::Ref<Map>& AttrMap();

    // All values are kept as texts: numbers in decimal, flags as 1 or 0.
    void Set(std::string_view key, std::string_view value);
    void Set(std::string_view key, const char* value) { Set(key, std::string_view(value)); }
    void Set(std::string_view key, std::int32_t value);
    void Set(std::string_view key, bool value) { Set(key, value ? 1 : 0); }
    void Set(std::string_view key, SDKPushIntervalType value) { Set(key, static_cast<std::int32_t>(value)); }

    // The text of the value, empty when there is none. A JSON null raises NullReferenceException.
    std::string Get(std::string_view key);
    // 0 when the value is no number.
    std::int32_t GetAsInt(std::string_view key);
    // True when the value is 1.
    bool GetAsBool(std::string_view key) { return GetAsInt(key) == 1; }

    // The values as JSON; an empty text when there are none.
    std::string Data2String();
    // Replaces all values by those of a JSON object. Any other JSON leaves no values. A text that is no JSON
    // raises FormatException.
    SDKEventData& String2Data(std::string_view json);

    // From now on, both objects share their values.
    void CopyFrom(SDKEventData& other) { attrMap_ = other.AttrMap(); }

    // Signs all values except "InstanceKey", in their order. The signature is kept under "sign".
    void FreshSign();

private:
    void SetInstanceKey();

    Varnis::Ref<Map> attrMap_;
};

// The JSON without login tokens, for the log. Empty when the text has a token but is no JSON.
std::string WithoutToken(const std::string& json);

// An event of the publisher's SDK.
class SDKEventArgs {
public:
    SDKEventType Key = SDKEventType::None;
    Varnis::Ref<SDKEventData> Data;  // null when there is none

    // The data as JSON. After a login this holds the player's token, so write it to the log through
    // WithoutToken.
    std::string ToString() const { return Data ? Data->Data2String() : ""; }
};

// Gets null when the subscription has failed, as it does where there is no SDK. The game then goes on without
// the event.
using EventCallback = Varnis::Listener<const Varnis::Ref<SDKEventArgs>&>;

}  // namespace Global::Common::SDK
