/*
 * Holds named values for the SDK, turns them into JSON and back, signs them, and strips tokens
 * from JSON meant for the log. The map is made when it is first needed: attrMap_ may be null, and
 * the methods reach it through AttrMap. Values that are set become texts, while values read from
 * JSON keep their types until Get turns them into text.
 */
#include "framework/sdk/SDKEventData.h"

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/NumberText.h"
#include "framework/reflect/json/PlainJson.h"
#include "framework/sdk/SDKKey.h"
#include "framework/sdk/Utils.h"

namespace Global::Common::SDK {

using Varnis::Ref;
using Varnis::Value;
namespace Json = Varnis::JsonUtil;

namespace {

constexpr std::string_view kInstanceKey = "InstanceKey";
constexpr std::string_view kSign = "sign";

// Goes down through objects and lists to any depth and changes them in place.
void RemoveTokens(const Value& value) {
    if (const auto map = Json::ContainerOfJson<SDKEventData::Map>(value)) {
        map->Remove(SDKKey::UserToken);
        for (const Value& entry : map->Values()) RemoveTokens(entry);
    } else if (const auto list = Json::ContainerOfJson<Varnis::ArrayList<Value>>(value)) {
        for (const Value& entry : *list) RemoveTokens(entry);
    }
}

}  // namespace

SDKEventData::SDKEventData() {
    SetInstanceKey();
}

SDKEventData::SDKEventData(const Ref<Map>& map) {
    if (!map) throw Varnis::ArgumentNullException();
    attrMap_ = Varnis::MakeRef<Map>(*map);
    SetInstanceKey();
}

void SDKEventData::SetInstanceKey() {
    // One counter for all objects: the first gets "0", the next "1". A copied map gets a new
    // number in place of the one it brought along.
    static std::int32_t id = 0;
    Set(kInstanceKey, id++);
}

const Ref<SDKEventData::Map>& SDKEventData::AttrMap() {
    if (!attrMap_) attrMap_ = Varnis::MakeRef<Map>();
    return attrMap_;
}

void SDKEventData::Set(std::string_view key, std::string_view value) {
    AttrMap()->Put(key, Varnis::Text(value));
}

void SDKEventData::Set(std::string_view key, std::int32_t value) {
    Set(key, Varnis::ToText(value));
}

std::string SDKEventData::Get(std::string_view key) {
    const Value* value = AttrMap()->Find(key);
    return value != nullptr ? Json::TextOfJson(*value) : "";
}

std::int32_t SDKEventData::GetAsInt(std::string_view key) {
    std::int32_t number = 0;
    // A missing key, an empty text and a real 0 all give 0; use Get to tell them apart.
    return Varnis::TryParseNumber(Get(key), number) ? number : 0;
}

std::string SDKEventData::Data2String() {
    return AttrMap()->Count() > 0 ? Json::ToPlainJson(attrMap_) : "";
}

SDKEventData& SDKEventData::String2Data(std::string_view json) {
    // Also empties the map for objects that share it through CopyFrom; after that, this object has
    // a map of its own. If the JSON cannot be read, the object stays empty.
    AttrMap()->Clear();
    attrMap_ = json.empty() ? nullptr : Json::ContainerOfJson<Map>(Json::FromPlainJson(json));
    return *this;
}

void SDKEventData::FreshSign() {
    std::string signedText;
    for (const auto& [key, value] : *AttrMap()) {
        // The values "6" and "9" give "6|9|", so their order changes the signature. The instance
        // number differs between objects and would give equal data different signatures.
        if (key != kInstanceKey) signedText += Json::TextOfJson(value) + "|";
    }
    Set(kSign, Utils::GenMd5(signedText));
}

std::string WithoutToken(const std::string& json) {
    // Text that does not contain the key is returned as it is, without being parsed, even when it
    // is no JSON.
    if (json.find(SDKKey::UserToken) == std::string::npos) return json;
    try {
        const Value data = Json::FromPlainJson(json);
        RemoveTokens(data);
        return Json::ToPlainJson(data);
    } catch (const Varnis::Exception&) {
        return "";
    }
}

}  // namespace Global::Common::SDK
