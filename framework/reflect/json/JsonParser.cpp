#include "framework/reflect/json/JsonParser.h"

#include <algorithm>
#include <cstdint>
#include <exception>
#include <optional>
#include <utility>
#include <vector>

#include "framework/core/base/DepthLimit.h"
#include "framework/core/base/Exceptions.h"
#include "framework/core/collections/Untyped.h"
#include "framework/core/log/LazyLogger.h"
#include "framework/core/types/CreateInstance.h"
#include "framework/core/types/ReflectionExt.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/Utf16.h"
#include "framework/reflect/dynamic/DynamicTypeFactory.h"

namespace Varnis {

namespace {

// The arrays of a text may have this many more slots than the text has elements for them.
constexpr std::int32_t EmptySlotsLimit = 65535;

Log::Logger& Logger() {
    static auto& log = *new Log::LazyLogger("JsonParser");
    return log;
}

// True if data may also create the elements of the type. Otherwise data could use a list to create objects
// that it must not create.
bool HoldsData(const TypeInfo& type) {
    return std::ranges::all_of(type.Arguments(), [](const TypeInfo* argument) {
        return argument->IsData() && HoldsData(*argument);
    });
}

const ITextConverter& KeyConverter(const TextConverters& converters, const TypeInfo& mapType) {
    const ITextConverter* converter = nullptr;
    if (!converters.TryGetConverter(*mapType.Arguments()[0], converter))
        throw Exception("Dictionary Key Type Not Primitive : " +
                        ReflectionExt::ToTypeDefineFullName(mapType));
    return *converter;
}

}  // namespace

// ---- Writing

class JsonParser::Encoder {
public:
    explicit Encoder(const JsonParser& parser) : parser_(parser) { Output.reserve(256); }

    std::string Output;

    void Encode(const Value& value, const TypeInfo* declared, const ITextConverter* converter = nullptr) {
        if (value.IsNull()) {
            Output += "\"\"";
            return;
        }
        const TypeInfo& type = value.Type();
        if (converter == nullptr) converter = ConverterOf(type);
        if (converter != nullptr && &type == declared) return EncodePayload(value, *converter);

        if (++depth_ > DepthLimit) throw Exception(NestingOverflow());
        Output += '{';
        if (&type != declared) Output.append("\"@t\":\"").append(parser_.TypeToString(type)).append("\",");
        if (converter != nullptr) {
            Output += "\"@V\":";
            EncodePayload(value, *converter);
        } else if (!EncodeParts(value, type)) {
            Output += "\"@c\":\"0\"";
        }
        Output += '}';
        --depth_;
    }

private:
    const ITextConverter* ConverterOf(const TypeInfo& type) const {
        const ITextConverter* converter = nullptr;
        parser_.converters_.TryGetConverter(type, converter);
        return converter;
    }

    void EncodePayload(const Value& value, const ITextConverter& converter) {
        const Text text = converter.Encode(value.Type(), value);
        Output += '"';
        if (value.Type().Kind() == TypeKind::Text) Output.append(ToText(LengthUtf16(text))).append("+");
        Output.append(text).append("\"");
    }

    // False, and nothing is written, for a value without parts.
    bool EncodeParts(const Value& value, const TypeInfo& type) {
        switch (type.Kind()) {
            case TypeKind::Array:
            case TypeKind::List:
                return EncodeElements(value, type);
            case TypeKind::Map:
                return EncodeEntries(value, type);
            default:
                return EncodeFields(value, type);
        }
    }

    bool EncodeElements(const Value& value, const TypeInfo& type) {
        const int count = CountOf(value);
        if (count == 0) return false;
        const TypeInfo& elementType = *type.Arguments()[0];
        const ITextConverter* const converter = ConverterOf(elementType);
        if (type.Kind() == TypeKind::Array)
            Output.append("\"@c\":\"").append(ToText(count)).append("\",\"@A\":");
        else
            Output += "\"@L\":";
        char separator = '[';
        ForEachElement(value, [&](const Value& element) {
            Output += std::exchange(separator, ',');
            Encode(element, &elementType, converter);
            return false;
        });
        Output += ']';
        return true;
    }

    bool EncodeEntries(const Value& map, const TypeInfo& type) {
        const ITextConverter& keyConverter = KeyConverter(parser_.converters_, type);
        if (CountOf(map) == 0) return false;
        const TypeInfo& valueType = *type.Arguments()[1];
        const ITextConverter* const valueConverter = ConverterOf(valueType);
        Output += "\"@M\":";
        char separator = '{';
        ForEachEntry(map, [&](const Value& key, const Value& value) {
            Output += std::exchange(separator, ',');
            EncodePayload(key, keyConverter);
            Output += ':';
            Encode(value, &valueType, valueConverter);
            return false;
        });
        Output += '}';
        return true;
    }

    bool EncodeFields(const Value& object, const TypeInfo& type) {
        char separator = '{';
        const auto encode = [&](std::string_view name, const TypeInfo& fieldType, const Value& value) {
            if (separator == '{') Output += "\"@C\":";
            Output += std::exchange(separator, ',');
            Output.append("\"").append(name).append("\":");
            Encode(value, &fieldType);
        };
        if (const auto info = parser_.GetTypeInfo(type)) {
            for (const auto& field : info->GetFields())
                encode(field->Name(), field->MemberType(), field->GetValue(object));
        } else {
            for (const FieldInfo* field : type.Fields())
                if (!field->Has(FieldFlags::Private))
                    encode(field->Name, field->Type(), field->Get(object.Address()));
        }
        if (separator == '{') return false;
        Output += '}';
        return true;
    }

    const JsonParser& parser_;
    int depth_ = 0;
};

// ---- Reading

class JsonParser::Decoder {
public:
    Decoder(const JsonParser& parser, std::string_view input) : parser_(parser), reader_(input) {}

    Value Decode(const TypeInfo* type, const ITextConverter* converter = nullptr) {
        switch (reader_.MoveToAny(JsonReader::REGION_BEGIN)) {
            case '"':
                return DecodePayload(type, converter != nullptr ? converter : ConverterOf(type));
            case '{':
                return DecodeBraces(type);
            default:
                throw reader_.DumpError();
        }
    }

private:
    const ITextConverter* ConverterOf(const TypeInfo* type) const {
        const ITextConverter* converter = nullptr;
        if (type != nullptr) parser_.converters_.TryGetConverter(*type, converter);
        return converter;
    }

    // Begins behind the opening quote.
    Value DecodePayload(const TypeInfo* type, const ITextConverter* converter) {
        if (converter != nullptr && type->Kind() == TypeKind::Text) return reader_.ReadText();
        const std::string_view payload = reader_.ReadPayload();
        try {
            if (converter != nullptr) return converter->Decode(*type, payload);
        } catch (const std::exception& error) {
            Logger().Error(error.what(), error);
        }
        return type != nullptr ? type->Zero() : Value();
    }

    // Begins behind the opening brace.
    Value DecodeBraces(const TypeInfo* const declared) {
        if (++depth_ > DepthLimit) throw reader_.DumpError();
        const TypeInfo* type = declared;
        std::int32_t count = 0;
        std::optional<Value> result;
        std::string_view key;
        while (reader_.TryReadFieldKey(key)) {
            if (key == "@t") {
                type = NamedType(reader_.ReadFieldValue(), type, declared);
            } else if (key == "@c") {
                count = ParseNumber<std::int32_t>(reader_.ReadFieldValue());
            } else if (key == "@V") {
                reader_.MoveToChar('"');
                result = DecodePayload(type, ConverterOf(type));
            } else if (key == "@A") {
                result = DecodeArray(Expected(type, TypeKind::Array), count);
                if (declared != nullptr && !declared->IsAssignableFrom(result->Type())) {
                    // Only the number of all elements is known, not the lengths of several dimensions.
                    Logger().Error("The shape of the array is lost : " + declared->FullName());
                    result = nullptr;
                }
            } else if (key == "@L") {
                result = DecodeList(Expected(type, TypeKind::List));
            } else if (key == "@M") {
                result = DecodeMap(Expected(type, TypeKind::Map));
            } else if (key == "@C") {
                if (type == nullptr) {
                    Logger().Warn("已删除无用的类型:\n" + std::string(DumpJsonNode(reader_)));
                    return nullptr;
                }
                result = DecodeFields(*type);
            }
            if (reader_.TryEndRegion(JsonReader::NEXT_MEMBER)) break;
        }
        --depth_;
        if (result) return *std::move(result);
        if (type == nullptr) throw reader_.DumpError();
        return ReflectionUtil::CreateInstance(*type);
    }

    // The type that `name` gives the value in the braces. An unknown name leaves the type as it is.
    const TypeInfo* NamedType(std::string_view name, const TypeInfo* type, const TypeInfo* declared) const {
        if (type != nullptr && name == parser_.TypeToString(*type)) return type;
        const TypeInfo* const named = parser_.GetType(name);
        if (named == nullptr) return type;
        if (declared != nullptr && !declared->IsAssignableFrom(*named))
            throw InvalidCastException("A " + named->FullName() + " is no " + declared->FullName());
        return named;
    }

    const TypeInfo& Expected(const TypeInfo* type, TypeKind kind) const {
        if (type == nullptr || type->Kind() != kind) throw reader_.DumpError();
        return *type;
    }

    Value DecodeArray(const TypeInfo& type, std::int32_t count) {
        const TypeInfo& elementType = *type.Arguments()[0];
        const ITextConverter* const converter = ConverterOf(&elementType);
        std::vector<Value> elements;
        reader_.MoveToChar('[');
        do {
            elements.push_back(Decode(&elementType, converter));
        } while (!reader_.TryEndRegion(JsonReader::NEXT_ELEMENT));

        const auto present = static_cast<std::int32_t>(elements.size());
        emptySlots_ += count - present;
        if (count < present || emptySlots_ > EmptySlotsLimit) throw reader_.DumpError();
        const TypeInfo& arrayType = type.Rank() == 1 ? type : *ReflectionUtil::GetArrayType(elementType);
        const Value array = arrayType.Container()->New(arrayType, {&count, 1});
        for (std::int32_t i = 0; i < present; ++i)
            arrayType.Container()->SetAt(array.Address(), i, elements[i]);
        return array;
    }

    Value DecodeList(const TypeInfo& type) {
        const TypeInfo& elementType = *type.Arguments()[0];
        const ITextConverter* const converter = ConverterOf(&elementType);
        Value list = ReflectionUtil::CreateInstance(type);
        reader_.MoveToChar('[');
        do {
            type.Container()->Add(list.Address(), Decode(&elementType, converter));
        } while (!reader_.TryEndRegion(JsonReader::NEXT_ELEMENT));
        return list;
    }

    Value DecodeMap(const TypeInfo& type) {
        const ITextConverter& keyConverter = KeyConverter(parser_.converters_, type);
        const TypeInfo& valueType = *type.Arguments()[1];
        const ITextConverter* const valueConverter = ConverterOf(&valueType);
        Value map = ReflectionUtil::CreateInstance(type);
        reader_.MoveToChar('{');
        do {
            reader_.MoveToChar('"');
            const Value key = DecodePayload(type.Arguments()[0], &keyConverter);
            type.Container()->AddEntry(map.Address(), key, Decode(&valueType, valueConverter));
        } while (!reader_.TryEndRegion(JsonReader::NEXT_MEMBER));
        return map;
    }

    Value DecodeFields(const TypeInfo& type) {
        const auto info = parser_.GetTypeInfo(type);
        Value object = info != nullptr ? info->CreateInstance() : ReflectionUtil::CreateInstance(type);
        reader_.MoveToChar('{');
        std::string_view name;
        while (reader_.TryReadFieldKey(name)) {
            if (info != nullptr ? !DecodeField(object, info->GetField(name))
                                : !DecodeField(object, type.Field(name)))
                Logger().Warn("已删除无用的字段:\n" + std::string(DumpJsonNode(reader_)));
            if (reader_.TryEndRegion(JsonReader::NEXT_MEMBER)) break;
        }
        return object;
    }

    bool DecodeField(const Value& object, const Ref<const IDynamicFieldInfo>& field) {
        if (field != nullptr) field->SetValue(object, Decode(&field->MemberType()));
        return field != nullptr;
    }
    bool DecodeField(const Value& structure, const FieldInfo* field) {
        const bool isKnown = field != nullptr && !field->Has(FieldFlags::Private);
        if (isKnown) field->Set(structure.Address(), Decode(&field->Type()));
        return isKnown;
    }

    const JsonParser& parser_;
    JsonReader reader_;
    int depth_ = 0;
    std::int64_t emptySlots_ = 0;  // of all arrays
};

// ---- The parser

std::string JsonParser::EncodeObject(const Value& obj, const TypeInfo* decleardType) const {
    Encoder encoder(*this);
    encoder.Encode(obj, decleardType);
    return std::move(encoder.Output);
}

std::string JsonParser::EncodeObject(const Value& obj) const {
    return EncodeObject(obj, obj.IsNull() ? nullptr : &obj.Type());
}

Value JsonParser::DecodeObject(std::string_view input, const TypeInfo* type) const {
    return Decoder(*this, input).Decode(type);
}

bool JsonParser::TryDecodeObject(std::string_view input, const TypeInfo* type, Value& ret) const {
    try {
        ret = DecodeObject(input, type);
        return true;
    } catch (const std::exception&) {
        ret = nullptr;
        return false;
    }
}

bool JsonParser::TryParse(const Text& text, const TypeInfo& type, Value& value) const {
    value = DecodeObject(text, &type);
    return true;
}

Ref<const IDynamicTypeInfo> JsonParser::GetTypeInfo(const TypeInfo& type) const {
    return DynamicTypeFactory::Instance().GetTypeInfo(type);
}

const TypeInfo* JsonParser::GetType(std::string_view name) const {
    const TypeInfo* const type = ReflectionUtil::GetDataType(name);
    return type != nullptr && HoldsData(*type) ? type : nullptr;
}

std::string JsonParser::TypeToString(const TypeInfo& type) const {
    return type.FullName();
}

}  // namespace Varnis
