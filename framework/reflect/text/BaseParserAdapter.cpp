#include "framework/reflect/text/BaseParserAdapter.h"

#include <algorithm>

#include "framework/core/base/DepthLimit.h"
#include "framework/core/collections/ConvertUntyped.h"
#include "framework/core/types/NumberKinds.h"
#include "framework/core/types/ReflectionExt.h"
#include "framework/core/types/ValueUtils.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/TextJoin.h"
#include "framework/core/util/TextOrder.h"
#include "framework/core/util/TextUtils.h"
#include "framework/core/util/Utf16.h"
#include "framework/reflect/text/Parser.h"
#include "framework/reflect/text/ScalarText.h"
#include "framework/reflect/text/TextRegionIterator.h"

namespace Varnis {

namespace {

// An array of two dimensions may have this many more slots than its text has elements.
constexpr std::size_t EmptySlotsLimit = 65535;

DEFINE_EXCEPTION(NestingException, Exception, "Nesting overflow");

// The number of nested conversions on this thread, also through other adapters.
thread_local int depth = 0;

struct Nesting {
    Nesting() { ++depth; }
    ~Nesting() { --depth; }
};

// Runs one conversion. An error is logged and gives null.
template <class Result, class Conversion>
void Guard(Result& result, Conversion convert) {
    const Nesting nesting;
    try {
        if (depth > DepthLimit) throw NestingException(NestingOverflow());
        convert();
    } catch (const std::exception& error) {
        // Too deep nesting ends all conversions around it. A graph may lead back to itself in several ways,
        // and going on after each of them would take extremely long.
        if (depth > 1 && dynamic_cast<const NestingException*>(&error) != nullptr) throw;
        Parser::Log().Error(error.what(), error);
        result = nullptr;
    }
}

bool IsNumber(TypeKind kind) {
    return (kind >= TypeKind::Bool && kind <= TypeKind::F64) || kind == TypeKind::Decimal ||
           kind == TypeKind::BigInteger;
}

bool ReadBool(std::string_view text, Value& value) {
    const std::string_view word = CUtils::Trim(text);
    std::int64_t number = 0;
    const bool isTrue = EqualsIgnoreCase(word, "true");
    const bool isRead = isTrue || EqualsIgnoreCase(word, "false") || TryParseNumber(text, number);
    value = isTrue || number != 0;
    return isRead;
}

bool ReadNumberOf(TypeKind kind, std::string_view text, Value& value) {
    if (kind == TypeKind::Bool) return ReadBool(text, value);
    bool isRead = false;
    if (kind == TypeKind::BigInteger) {
        BigInteger number;
        isRead = TryParseNumber(text, number);
        value = number;
    }
    VisitNumberKind(kind, [&](auto number) {
        isRead = ReadTableNumber(text, number);
        value = number;
    });
    return isRead;
}

bool ReadEnum(const TypeInfo& type, std::string_view text, Value& value) {
    if (CUtils::TryParseEnum(type, text, true, value)) return true;
    // Other forms of integers, such as "0x1F", count if a member has that number.
    Value number;
    const bool isNumber = ReadNumberOf(type.Underlying().Kind(), text, number);
    const EnumMember* const member = isNumber ? type.MemberOf(*number.Integer()) : nullptr;
    if (member != nullptr) value = Value::OfEnum(type, member->Number);
    return member != nullptr;
}

bool ReadCharacter(std::string_view text, Value& value) {
    std::uint16_t code = 0;
    const ParseResult read = ReadNumber(text, NumberStyle::Integer, code);
    if (read == ParseResult::OutOfRange) throw OverflowException();
    value = static_cast<char16_t>(code);
    return read == ParseResult::Ok;
}

bool ReadDateTime(std::string_view text, Value& value) {
    DateTime time;
    const bool isRead = DateTime::TryParseExact(text, Parser::DateTimeFormat, time);
    value = time;
    return isRead;
}

bool ReadTimeSpan(std::string_view text, Value& value) {
    std::int64_t ticks = 0;
    const bool isRead = TryParseNumber(text, ticks);
    value = TimeSpan(ticks);
    return isRead;
}

std::string Separator() {
    return FromUtf16({&BaseParserAdapter::SEPARATOR, 1});
}

std::string Region(std::string_view text) {
    return FromUtf16({&BaseParserAdapter::REGION_L, 1})
        .append(text)
        .append(FromUtf16({&BaseParserAdapter::REGION_R, 1}));
}

}  // namespace

bool BaseParserAdapter::TryParse(const Text& text, const TypeInfo& type, Value& value) const {
    bool isRead = false;
    value = nullptr;
    Guard(value, [&] { isRead = Parse(text, type, value); });
    return isRead;
}

bool BaseParserAdapter::Parse(const Text& text, const TypeInfo& type, Value& value) const {
    switch (type.Kind()) {
        case TypeKind::Text:
            value = text;
            return true;
        case TypeKind::Char:
            return ReadCharacter(text, value);
        case TypeKind::Enum:
            return ReadEnum(type, text, value);
        case TypeKind::DateTime:
            return ReadDateTime(text, value);
        case TypeKind::TimeSpan:
            return ReadTimeSpan(text, value);
        default:
            break;
    }
    if (IsByteBlock(type)) {
        value = ReadByteBlock(text);
        return true;
    }
    if (!IsNumber(type.Kind()) && text.IsNullOrEmpty()) return false;
    if (const auto* adapter = Parser::GetTypeAdapter(type)) return adapter->TryParse(text, value);
    if (IsNumber(type.Kind())) return ReadNumberOf(type.Kind(), text, value);
    switch (type.Kind()) {
        case TypeKind::Array:
            return DecodeArray(text, type, value);
        case TypeKind::List:
            return DecodeList(text, type, value);
        case TypeKind::Map:
            return DecodeDictionary(text, type, value);
        default:
            return DecodeFields(text, type, value);
    }
}

Text BaseParserAdapter::ToString(const Value& value) const {
    Text text;
    Guard(text, [&] { text = Write(value); });
    return text;
}

Text BaseParserAdapter::Write(const Value& value) const {
    if (value.IsNull()) return "";
    const TypeInfo& type = value.Type();
    const TypeKind kind = type.Kind();
    if (kind == TypeKind::F32 || kind == TypeKind::F64 || kind == TypeKind::Decimal)
        return FormatValue(value, Parser::FloatFormat());
    Text text;
    if (TryWriteScalar(value, text)) return text;
    if (const auto* adapter = Parser::GetTypeAdapter(type)) return adapter->ToString(value);
    const bool isWritten = kind == TypeKind::Array  ? EnocdeArray(value, text)
                           : kind == TypeKind::List ? EncodeList(value, text)
                           : kind == TypeKind::Map  ? EncodeDictionary(value, text)
                                                    : EncodeFields(value, text);
    return isWritten ? text : Text(value.ToString());
}

bool BaseParserAdapter::IsRegionElement(const TypeInfo& type) const {
    return type.Kind() == TypeKind::Any || type.Kind() == TypeKind::Text || type.Kind() >= TypeKind::Struct;
}

std::vector<Value> BaseParserAdapter::DecodeElements(std::string_view text, const TypeInfo& type) const {
    std::vector<Value> elements;
    for (TextRegionIterator region(text); region.MoveNext();)
        TryParse(region.Current(), type, elements.emplace_back());
    return elements;
}

std::string BaseParserAdapter::EncodeElement(const Value& element, const TypeInfo& type) const {
    const Text text = ToString(element);
    return IsRegionElement(type) ? Region(text) : text.Str();
}

std::string BaseParserAdapter::EncodeElements(std::span<const Value> elements, const TypeInfo& type) const {
    const auto encode = [&](const Value& element) { return EncodeElement(element, type); };
    return CUtils::ListToString(elements, encode, Separator());
}

bool BaseParserAdapter::DecodeArray(std::string_view text, const TypeInfo& arrayType, Value& array) const {
    const auto rank = static_cast<std::size_t>(arrayType.Rank());
    if (rank > 2) throw NotSupportedException("Not Support Array Rank : " + std::to_string(rank));
    const TypeInfo& elementType = *arrayType.Arguments()[0];

    std::vector<std::vector<Value>> rows;
    if (rank == 1) {
        rows.push_back(DecodeElements(text, elementType));
    } else {
        for (TextRegionIterator row(text); row.MoveNext();)
            rows.push_back(DecodeElements(row.Current(), elementType));
    }
    std::size_t columns = 0;
    std::size_t count = 0;
    for (const auto& row : rows) {
        columns = std::max(columns, row.size());
        count += row.size();
    }
    if (rows.size() * columns > count + EmptySlotsLimit) throw FormatException("Too many empty slots.");

    const std::int32_t lengths[] = {static_cast<std::int32_t>(rows.size()),
                                    static_cast<std::int32_t>(columns)};
    array = arrayType.Container()->New(arrayType, std::span(lengths).last(rank));
    for (std::size_t row = 0; row < rows.size(); ++row) {
        auto slot = static_cast<std::int32_t>(row * columns);
        for (const Value& element : rows[row]) {
            if (!element.IsNull()) arrayType.Container()->SetAt(array.Address(), slot, element);
            ++slot;
        }
    }
    return true;
}

bool BaseParserAdapter::EnocdeArray(const Value& array, Text& text) const {
    const TypeInfo& type = array.Type();
    if (type.Rank() > 2) throw NotSupportedException("Not Support Array Rank : " + ToText(type.Rank()));
    const TypeInfo& elementType = *type.Arguments()[0];
    const std::vector<Value> elements = CUtils::ToArray<Value>(array);
    if (type.Rank() == 1) {
        text = EncodeElements(elements, elementType);
        return true;
    }
    const std::vector<std::int32_t> lengths = type.Container()->Lengths(array.Address());
    const auto columns = static_cast<std::size_t>(lengths[1]);
    std::vector<std::string> rows;
    for (std::size_t row = 0; row < static_cast<std::size_t>(lengths[0]); ++row) {
        const auto slots = std::span(elements).subspan(row * columns, columns);
        rows.push_back(Region(EncodeElements(slots, elementType)));
    }
    text = CUtils::ListToString(rows, Separator());
    return true;
}

bool BaseParserAdapter::DecodeList(std::string_view text, const TypeInfo& listType, Value& list) const {
    const TypeInfo* elementType = nullptr;
    if (!ReflectionExt::IsGenericList(listType, elementType))
        throw NotSupportedException("Not Support No Generic List : " + listType.FullName());
    list = listType.Create();
    for (const Value& element : DecodeElements(text, *elementType))
        listType.Container()->Add(list.Address(), element);
    return true;
}

bool BaseParserAdapter::EncodeList(const Value& list, Text& text) const {
    const TypeInfo* elementType = nullptr;
    if (!ReflectionExt::IsGenericList(list.Type(), elementType))
        throw NotSupportedException("Not Support No Generic List : " + list.Type().FullName());
    text = EncodeElements(CUtils::ToArray<Value>(list), *elementType);
    return true;
}

bool BaseParserAdapter::DecodeDictionary(std::string_view text, const TypeInfo& mapType, Value& map) const {
    const TypeInfo* keyType = nullptr;
    const TypeInfo* valueType = nullptr;
    if (!ReflectionExt::IsGenericMap(mapType, keyType, valueType))
        throw NotSupportedException("Not Support No Generic Dictionary : " + mapType.FullName());
    map = mapType.Create();
    for (TextRegionIterator region(text); region.MoveNext();) {
        Value key;
        Value value;
        TextRegionIterator part(region.Current());
        if (part.MoveNext()) TryParse(part.Current(), *keyType, key);
        if (part.MoveNext()) TryParse(part.Current(), *valueType, value);
        if (!key.IsNull()) mapType.Container()->AddEntry(map.Address(), key, value);
    }
    return true;
}

bool BaseParserAdapter::EncodeDictionary(const Value& map, Text& text) const {
    const TypeInfo* keyType = nullptr;
    const TypeInfo* valueType = nullptr;
    if (!ReflectionExt::IsGenericMap(map.Type(), keyType, valueType))
        throw NotSupportedException("Not Support No Generic Dictionary : " + map.Type().FullName());
    const auto encode = [&](const Value& key, const Value& value) {
        return Region(EncodeElement(key, *keyType) + Separator() + EncodeElement(value, *valueType));
    };
    text = CUtils::MapToString(map, encode, Separator());
    return true;
}

bool BaseParserAdapter::DecodeFields(std::string_view text, const TypeInfo& type, Value& object) const {
    object = type.Create();
    for (TextRegionIterator region(text); region.MoveNext();) {
        const std::string_view entry = region.Current();
        const std::size_t split = entry.find('=');
        const FieldInfo* field = type.Field(entry.substr(0, split));
        if (field == nullptr || field->Has(FieldFlags::Private)) continue;
        if (split == std::string_view::npos)
            throw FormatException("No value for " + type.FullName() + "." + std::string(field->Name));
        Value value;
        TryParse(entry.substr(split + 1), field->Type(), value);
        field->Set(object.Address(), value);
    }
    return true;
}

bool BaseParserAdapter::EncodeFields(const Value& object, Text& text) const {
    std::vector<std::string> fields;
    for (const FieldInfo* field : object.Type().Fields()) {
        if (field->Has(FieldFlags::Private)) continue;
        const Value value = field->Get(object.Address());
        if (!value.IsNull()) fields.push_back(Region(std::string(field->Name) + "=" + ToString(value).Str()));
    }
    text = CUtils::ListToString(fields, Separator());
    return true;
}

}  // namespace Varnis
