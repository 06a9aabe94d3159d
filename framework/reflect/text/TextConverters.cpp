/*
 * Keeps a table from type to converter and encodes or decodes single values through it. The
 * constructor fills the table with a ScalarConverter for each built-in type; enumerations bypass
 * it and share one EnumConverter. These converters write through TryWriteScalar, while reading
 * goes through Read for scalars and ParseEnum for enumerations. Decode and Encode both look up
 * with the virtual TryGetConverter, so an override changes both directions.
 */
#include "framework/reflect/text/TextConverters.h"

#include <utility>

#include "framework/core/collections/ArrayND.h"
#include "framework/core/types/ContainerTypes.h"
#include "framework/core/types/Convert.h"
#include "framework/core/types/EnumText.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/NumberText.h"
#include "framework/reflect/text/Parser.h"
#include "framework/reflect/text/ScalarText.h"

namespace Varnis {

namespace {

// The general case is for numbers; a type with another text form needs a specialisation like those
// below.
template <class T>
Value Read(const Text& text) {
    return ParseNumber<T>(text);
}
template <>
Value Read<Text>(const Text& text) {
    return text;
}
template <>
Value Read<char16_t>(const Text& text) {
    // Reads the code, not the character: "65" gives 'A'.
    return static_cast<char16_t>(ParseNumber<std::uint16_t>(text));
}
template <>
Value Read<Ref<Array<std::uint8_t>>>(const Text& text) {
    return ReadByteBlock(text);
}
template <>
Value Read<bool>(const Text& text) {
    return ConvertTo<bool>(text);
}
template <>
Value Read<DateTime>(const Text& text) {
    DateTime time;
    if (!DateTime::TryParseExact(text, Parser::DateTimeFormat, time)) throw FormatException();
    return time;
}
template <>
Value Read<TimeSpan>(const Text& text) {
    // The number is a count of ticks: "10000000" is one second.
    return TimeSpan(ParseNumber<std::int64_t>(text));
}

template <class T>
class ScalarConverter : public ITextConverter {
public:
    const TypeInfo& ParserType() const override { return TypeOf<T>(); }
    Text Encode(const TypeInfo&, const Value& value) const override {
        Text text;
        // Null is tested first because Type() of a null value raises NullReferenceException. For
        // null and for values of another type, the converter of texts returns `text` still null,
        // and the others raise.
        if (!value.IsNull() && value.Type() == TypeOf<T>())
            TryWriteScalar(value, text);
        else if (!std::is_same_v<T, Text>)
            throw InvalidCastException();
        return text;
    }
    Value Decode(const TypeInfo&, const Text& text) const override { return Read<T>(text); }
};

class EnumConverter : public ITextConverter {
public:
    // Enumerations have no type in common except the one for any value.
    const TypeInfo& ParserType() const override { return TypeOf<Value>(); }
    Text Encode(const TypeInfo&, const Value& value) const override {
        if (value.Type().Kind() != TypeKind::Enum) throw InvalidCastException();
        Text text;
        TryWriteScalar(value, text);
        return text;
    }
    Value Decode(const TypeInfo& type, const Text& text) const override {
        // `type` must be the enumeration itself, since ParserType says nothing about which one is
        // meant.
        return ParseEnum(type, text, true);
    }
};

template <class... T>
void RegistAll(TextConverters& converters) {
    (converters.Regist(MakeRef<ScalarConverter<T>>()), ...);
}

}  // namespace

TextConverters::TextConverters() : enumConverter_(MakeRef<EnumConverter>()) {
    RegistAll<Text, char16_t, Ref<Array<std::uint8_t>>, bool, std::int32_t, std::uint32_t, std::int64_t,
              std::uint64_t, std::int16_t, std::uint16_t, std::int8_t, std::uint8_t, float, double, Decimal,
              DateTime, TimeSpan, BigInteger>(*this);
}

void TextConverters::Regist(Ref<const ITextConverter> converter) {
    // The key is taken before the move in the next line empties `converter`.
    const TypeInfo& type = converter->ParserType();
    converters_.Put(&type, std::move(converter));
}

bool TextConverters::TryGetConverter(const TypeInfo& type, const ITextConverter*& converter) const {
    // An enumeration gets the shared converter even if another one was registered for its type.
    converter = enumConverter_.Get();
    if (type.Kind() != TypeKind::Enum) converter = converters_.Get(&type).Get();
    return converter != nullptr;
}

Value TextConverters::Decode(const TypeInfo& type, const Text& text) const {
    const ITextConverter* converter = nullptr;
    if (!TryGetConverter(type, converter)) return nullptr;
    try {
        return converter->Decode(type, text);
    } catch (const std::exception& error) {
        // The caught error is handed to the new one, so the cause is not lost.
        throw Exception(
            Format("Can not convert '{0}' to '{1}' : {2}", text, type.FullName(), std::string(error.what())),
            std::current_exception());
    }
}

Text TextConverters::Encode(const TypeInfo& type, const Value& value) const {
    const ITextConverter* converter = nullptr;
    // `type` is only passed through; the converters defined above ignore it when they encode.
    return TryGetConverter(value.Type(), converter) ? converter->Encode(type, value) : "";
}

}  // namespace Varnis
