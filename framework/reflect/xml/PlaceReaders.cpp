#include "framework/reflect/xml/PlaceReaders.h"

#include <charconv>
#include <cstring>
#include <typeinfo>
#include <utility>

#include "framework/core/types/ContainerTypes.h"
#include "framework/reflect/text/BaseParserAdapter.h"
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

template <class T, PlaceReader Read>
bool AddTo(const char* text, void* list) {
    T element{};
    const bool isRead = Read(text, AccessTo<T>, &element);
    if (isRead) static_cast<ArrayList<T>*>(list)->Add(std::move(element));
    return isRead;
}

// Whether the program reads such texts in its own way.
bool HasAdapter(const TypeInfo& type) {
    const ParserAdapter& adapter = *Parser::Adapter();
    return typeid(adapter) != typeid(BaseParserAdapter) || Parser::GetTypeAdapter(type) != nullptr;
}

}  // namespace

PlaceReader PlaceReaderOf(const PlaceAccess& access) {
    if (&access == &AccessTo<Text>) return &ReadText;
    if (HasAdapter(access.Type())) return nullptr;
    if (access.Type().Kind() == TypeKind::Enum) return &ReadEnum;
    if (&access == &AccessTo<bool>) return &ReadBool;
    if (&access == &AccessTo<std::int32_t>) return &ReadNumber<std::int32_t>;
    if (&access == &AccessTo<std::int64_t>) return &ReadNumber<std::int64_t>;
    if (&access == &AccessTo<float>) return &ReadNumber<float>;
    return nullptr;
}

ElementReader ElementReaderOf(const TypeInfo& listType) {
    if (listType == TypeOf<ArrayList<Text>>()) return &AddTo<Text, &ReadText>;
    if (listType == TypeOf<ArrayList<std::int32_t>>() && !HasAdapter(TypeOf<std::int32_t>()))
        return &AddTo<std::int32_t, &ReadNumber<std::int32_t>>;
    return nullptr;
}

}  // namespace Varnis
