#include "framework/reflect/xml/PlaceReaders.h"

#include <charconv>
#include <cstring>

#include "framework/core/types/Value.h"
#include "framework/reflect/text/Parser.h"

namespace Varnis {

namespace {

template <class T>
bool ReadNumber(const char* text, const PlaceAccess&, void* place) {
    const char* const end = text + std::strlen(text);
    T number{};
    const auto [stop, error] = std::from_chars(text, end, number);
    // The library also knows words for what is no number.
    const bool isRead = error == std::errc() && stop == end && end[-1] >= '0' && end[-1] <= '9';
    if (isRead) *static_cast<T*>(place) = number;
    return isRead;
}

bool ReadBool(const char* text, const PlaceAccess&, void* place) {
    const bool isTrue = std::strcmp(text, "True") == 0;
    const bool isRead = isTrue || std::strcmp(text, "False") == 0;
    if (isRead) *static_cast<bool*>(place) = isTrue;
    return isRead;
}

bool ReadText(const char* text, const PlaceAccess&, void* place) {
    *static_cast<Text*>(place) = text;
    return true;
}

bool ReadEnum(const char* text, const PlaceAccess& access, void* place) {
    const TypeInfo& type = access.Type();
    const EnumMember* const member = type.MemberOf(std::string_view(text));
    if (member != nullptr) access.Set(place, Value::OfEnum(type, member->Number));
    return member != nullptr;
}

}  // namespace

PlaceReader PlaceReaderOf(const PlaceAccess& access) {
    if (access.Type().Kind() == TypeKind::Enum) return &ReadEnum;
    if (&access == &AccessTo<Text>) return &ReadText;
    if (Parser::GetTypeAdapter(access.Type()) != nullptr) return nullptr;
    if (&access == &AccessTo<bool>) return &ReadBool;
    if (&access == &AccessTo<std::int32_t>) return &ReadNumber<std::int32_t>;
    if (&access == &AccessTo<std::int64_t>) return &ReadNumber<std::int64_t>;
    if (&access == &AccessTo<float>) return &ReadNumber<float>;
    return nullptr;
}

}  // namespace Varnis
