#include "framework/reflect/xml/PlaceReaders.h"

#include <charconv>
#include <cstring>
#include <type_traits>
#include <typeinfo>

#include "framework/core/types/NumberKinds.h"
#include "framework/core/types/Value.h"
#include "framework/reflect/text/BaseParserAdapter.h"
#include "framework/reflect/text/Parser.h"

namespace Varnis {

namespace {

void ReadBoxed(const char* text, const PlaceAccess& access, void* place) {
    const TypeInfo& type = access.Type();
    const Value value = Parser::StringToObject(text, type);
    access.Set(place, value.IsNull() ? type.Zero() : value);
}

void ReadText(const char* text, const PlaceAccess&, void* place) {
    static_cast<Text*>(place)->Assign(text);
}

template <class T>
void ReadNumber(const char* text, const PlaceAccess& access, void* place) {
    const char* const end = text + std::strlen(text);
    T number{};
    const auto [stop, error] = std::from_chars(text, end, number);
    // This function also accepts words such as "inf" and "nan", which are left to Parser.
    if (error == std::errc() && stop == end && end[-1] >= '0' && end[-1] <= '9')
        *static_cast<T*>(place) = number;
    else
        ReadBoxed(text, access, place);
}

void ReadBool(const char* text, const PlaceAccess& access, void* place) {
    const bool isTrue = std::strcmp(text, "True") == 0;
    if (isTrue || std::strcmp(text, "False") == 0)
        *static_cast<bool*>(place) = isTrue;
    else
        ReadBoxed(text, access, place);
}

void ReadEnum(const char* text, const PlaceAccess& access, void* place) {
    const TypeInfo& type = access.Type();
    if (const EnumMember* const member = type.MemberOf(std::string_view(text)))
        access.Set(place, Value::OfEnum(type, member->Number));
    else
        ReadBoxed(text, access, place);
}

// True if the program has replaced the way in which texts of this type are read.
bool HasAdapter(const TypeInfo& type) {
    const ParserAdapter& adapter = *Parser::Adapter();
    return typeid(adapter) != typeid(BaseParserAdapter) || Parser::GetTypeAdapter(type) != nullptr;
}

}  // namespace

PlaceReader::PlaceReader(const PlaceAccess& access) : access_(&access) {
    if (&access == &AccessTo<Text>) {
        read_ = &ReadText;
        return;
    }
    const TypeInfo& type = access.Type();
    if (type.Kind() == TypeKind::Bool) read_ = &ReadBool;
    if (type.Kind() == TypeKind::Enum) read_ = &ReadEnum;
    VisitNumberKind(type.Kind(), [&]<class T>(T) {
        if constexpr (std::is_arithmetic_v<T>) read_ = &ReadNumber<T>;
    });
    if (read_ != nullptr && HasAdapter(type)) read_ = nullptr;
}

}  // namespace Varnis
