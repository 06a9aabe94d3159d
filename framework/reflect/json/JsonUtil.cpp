#include "framework/reflect/json/JsonUtil.h"

#include <utility>

namespace Varnis::JsonUtil {

namespace {

Ref<const JsonParser>& Shared() {
    static auto& parser = *new Ref<const JsonParser>(MakeRef<JsonParser>());
    return parser;
}

}  // namespace

const Ref<const JsonParser>& Parser() {
    return Shared();
}

void SetParser(Ref<const JsonParser> parser) {
    Shared() = std::move(parser);
}

std::string EncodeObject(const Value& obj) {
    return Parser()->EncodeObject(obj, nullptr);
}

std::string EncodeObject(const Value& obj, const TypeInfo& decleardType) {
    return Parser()->EncodeObject(obj, &decleardType);
}

Value DecodeObject(std::string_view input) {
    return Parser()->DecodeObject(input, nullptr);
}

Value DecodeObject(std::string_view input, const TypeInfo& type) {
    return Parser()->DecodeObject(input, &type);
}

bool TryDecodeObject(std::string_view input, Value& ret) {
    return Parser()->TryDecodeObject(input, nullptr, ret);
}

bool TryDecodeObject(std::string_view input, const TypeInfo& type, Value& ret) {
    return Parser()->TryDecodeObject(input, &type, ret);
}

}  // namespace Varnis::JsonUtil
