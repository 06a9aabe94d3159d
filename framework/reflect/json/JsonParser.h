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
// read it: texts stand in it unchanged, behind their length in UTF-16 units.
//
//     {"@t":"Samples.Unit","@C":{"name":"3+abc","hp":"100","tags":{"@L":["1+x","2+yz"]},
//      "ids":{"@c":"2","@A":["1","2"]},"extra":{"@t":"long","@V":"7"},"prices":{"@M":{"1+x":"5"}}}}
//
// Every value is a quoted text or stands in braces. There "@t" names its type, when it has another one than
// its place; "@C" holds the fields of an object, "@A" an array, "@L" a list, "@M" a map, "@V" a single value.
// "@c" is the length of an array, and "0" for what holds nothing. Null is "". The members of an object are
// those that DynamicTypeFactory describes.
//
// What does not come back: a null array of bytes is an empty one, an array of higher rank has one dimension,
// and a number that names no member of its enumeration is 0.
//
// Reading raises an Exception for what is no such text, and for a value whose type does not fit its place;
// data can only create objects of types that are registered as data. Members and types that the program has
// no longer are passed over with a warning. A single value that does not convert is an error in the log, and
// null or zero.
//
// A finished parser may be used by any number of threads.
class JsonParser : public ParserAdapter {
public:
    // The text names the value's type when it is not the declared one. Null stands for no declared type.
    virtual std::string EncodeObject(const Value& obj, const TypeInfo* decleardType) const;
    // Never names the type of the value itself: whoever reads the text has to know it.
    virtual std::string EncodeObject(const Value& obj) const;

    // Reads one value, and nothing behind it. Without a type the text has to name it.
    Value DecodeObject(std::string_view input, const TypeInfo* type) const;
    // False, and null, for every failure.
    bool TryDecodeObject(std::string_view input, const TypeInfo* type, Value& ret) const;

    // The same for those who convert through a ParserAdapter. Reading raises its errors here, too.
    bool TryParse(const Text& text, const TypeInfo& type, Value& value) const override;
    Text ToString(const Value& value) const override { return EncodeObject(value); }

    // One value without regard to its types.
    static JsonNode DecodeJsonNode(std::string_view input);
    static JsonNode DecodeJsonNode(JsonReader& reader);
    // Moves past the value, and gives the text that it took.
    static std::string_view DumpJsonNode(JsonReader& reader);

protected:
    // The members of a type, those of a structure apart.
    virtual Ref<const IDynamicTypeInfo> GetTypeInfo(const TypeInfo& type) const;
    // How the text names types. Null for names that data must not use, and for all that are unknown.
    virtual const TypeInfo* GetType(std::string_view name) const;
    virtual std::string TypeToString(const TypeInfo& type) const;

private:
    class Encoder;
    class Decoder;

    const TextConverters converters_;
};

}  // namespace Varnis
