#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "framework/reflect/text/ParserAdapter.h"

namespace Varnis {

// The text form of values.
//
//     12   -0.5   True   member names   characters as their code: 65   bytes as hexadecimal digits: 0aff
//     20240131_235959_123   time spans as ticks of 100 nanoseconds
//     1,2,3                     arrays and lists
//     {a},{b}                   the same of texts, objects or collections
//     {1,2},{3,4}               arrays of two dimensions, a region for each row
//     {1,{a}},{2,{b}}           maps
//     {id=1},{name=n}           objects: their public fields that are not null
//
// Null becomes the empty text. Texts are written as they are, so a text with brackets may be read back
// differently.
//
// Reading accepts numbers such as "0x1F", "1,000" and "12.0". In a collection or an object, a value that does
// not convert becomes zero or null. Entries of a map without a key are left out.
//
// A type with an adapter of its own (Parser::RegistParser) has the format of that adapter. An error in a
// conversion is logged and gives null. Values that are nested deeper than DepthLimit, such as a graph that
// leads back to itself, fail as a whole.
class BaseParserAdapter : public ParserAdapter {
public:
    inline static char16_t REGION_L = u'{';
    inline static char16_t REGION_R = u'}';
    inline static char16_t SEPARATOR = u',';

    // If the text cannot be read, `value` is zero for numbers, characters, date-times and time spans, and
    // null for everything else.
    bool TryParse(const Text& text, const TypeInfo& type, Value& value) const override;
    Text ToString(const Value& value) const override;

protected:
    // These functions call one another, TryParse and ToString, so a derived class that overrides one also
    // changes nested values. If an Encode function returns false, the text is that of Value::ToString().
    virtual bool DecodeArray(std::string_view text, const TypeInfo& arrayType, Value& array) const;
    virtual bool EnocdeArray(const Value& array, Text& text) const;
    virtual bool DecodeList(std::string_view text, const TypeInfo& listType, Value& list) const;
    virtual bool EncodeList(const Value& list, Text& text) const;
    virtual bool DecodeDictionary(std::string_view text, const TypeInfo& mapType, Value& map) const;
    virtual bool EncodeDictionary(const Value& map, Text& text) const;
    virtual bool DecodeFields(std::string_view text, const TypeInfo& type, Value& object) const;
    virtual bool EncodeFields(const Value& object, Text& text) const;

    // Whether elements of this type are written in brackets.
    virtual bool IsRegionElement(const TypeInfo& type) const;

private:
    bool Parse(const Text& text, const TypeInfo& type, Value& value) const;
    Text Write(const Value& value) const;

    std::vector<Value> DecodeElements(std::string_view text, const TypeInfo& type) const;
    std::string EncodeElements(std::span<const Value> elements, const TypeInfo& type) const;
    std::string EncodeElement(const Value& element, const TypeInfo& type) const;
};

}  // namespace Varnis
