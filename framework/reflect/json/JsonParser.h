#pragma once

#include <string>
#include <string_view>

#include "framework/reflect/dynamic/IDynamicTypeInfo.h"
#include "framework/reflect/json/JsonNode.h"
#include "framework/reflect/json/JsonReader.h"
#include "framework/reflect/text/ParserAdapter.h"
#include "framework/reflect/text/TextConverters.h"

namespace Varnis {

// Turns values of any type into a compact text and back. The text looks like JSON, but only this class can
// read it: texts are written unchanged, behind their length in UTF-16 units.
//
//     {"@t":"Samples.Unit","@C":{"name":"3+abc","hp":"100","tags":{"@L":["1+x","2+yz"]},
//      "ids":{"@c":"2","@A":["1","2"]},"extra":{"@t":"long","@V":"7"},"prices":{"@M":{"1+x":"5"}}}}
//
// Every value is a quoted text or stands in braces. In the braces, "@t" names the type if it is not that of
// the place; "@C" has the fields of an object, "@A" an array, "@L" a list, "@M" a map, "@V" a single value.
// "@c" is the length of an array; alone, with "0", it stands for an object or a collection without parts.
// Null is "". The members of an object are those that DynamicTypeFactory describes.
//
// Some values change on the way: a null array of bytes becomes an empty one, and an array of several
// dimensions gets a single one.
//
// Reading raises an Exception for text of another format, and for a value whose type does not fit its place.
// Data can only create objects of types that are registered as data. Members and types that the program no
// longer has are skipped with a warning. A single value that does not convert is logged as an error, and
// becomes null or zero.
//
// A finished parser may be used by any number of threads.
class JsonParser : public ParserAdapter {
public:
    // The text names the value's type if it is not the declared one. `decleardType` may be null.
    virtual std::string EncodeObject(const Value& obj, const TypeInfo* decleardType) const;
    // Never names the type of the value itself, so the reader has to know it.
    virtual std::string EncodeObject(const Value& obj) const;

    // Reads one value and ignores any text behind it. If `type` is null, the text has to name the type.
    Value DecodeObject(std::string_view input, const TypeInfo* type) const;
    // False, and a null `ret`, for every failure.
    bool TryDecodeObject(std::string_view input, const TypeInfo* type, Value& ret) const;

    // The same for code that converts through a ParserAdapter. Unlike other adapters, TryParse raises an
    // error if the text cannot be read.
    bool TryParse(const Text& text, const TypeInfo& type, Value& value) const override;
    Text ToString(const Value& value) const override { return EncodeObject(value); }

    // Read one value without looking at its types.
    static JsonNode DecodeJsonNode(std::string_view input);
    static JsonNode DecodeJsonNode(JsonReader& reader);
    // Moves the reader behind the next value, and returns the text of that value.
    static std::string_view DumpJsonNode(JsonReader& reader);

protected:
    // Describes the members of a type. Null for a structure, whose public fields are used directly.
    virtual Ref<const IDynamicTypeInfo> GetTypeInfo(const TypeInfo& type) const;
    // The names of types in the text. GetType returns null for unknown names, and for types that data must
    // not create.
    virtual const TypeInfo* GetType(std::string_view name) const;
    virtual std::string TypeToString(const TypeInfo& type) const;

private:
    class Encoder;
    class Decoder;

    const TextConverters converters_;
};

}  // namespace Varnis
