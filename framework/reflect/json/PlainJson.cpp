#include "framework/reflect/json/PlainJson.h"

#include <cmath>
#include <nlohmann/json.hpp>
#include <string_view>

#include "framework/core/base/DepthLimit.h"
#include "framework/core/types/PropertyExt.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/Utf16.h"
#include "framework/reflect/json/JsonNameAttribute.h"
#include "framework/reflect/text/TextConverters.h"

namespace Varnis::JsonUtil {

namespace {

// The key under which the name of a type is written.
constexpr std::string_view TypeKey = "@type";

class Writer {
public:
    // `isOwn` chooses the format of ToOwnJson.
    explicit Writer(bool isOwn) : isOwn_(isOwn) {}

    void Write(const Value& value, const TypeInfo& place) {
        if (value.IsNull()) {
            text_ += "null";
            return;
        }
        const TypeInfo& type = value.Type();
        switch (type.Kind()) {
            case TypeKind::Bool:
                text_ += value.As<bool>() ? "true" : "false";
                break;
            case TypeKind::Enum:
                text_ += ToText(*value.Integer());
                break;
            case TypeKind::F32:
                WriteFloat(value, value.As<float>());
                break;
            case TypeKind::F64:
                WriteFloat(value, value.As<double>());
                break;
            case TypeKind::DateTime: {
                if (isOwn_) {
                    text_ += ToText(value.As<DateTime>().ToBinary());
                    break;
                }
                const auto time = value.As<DateTime>();
                WriteText(time.ToString("yyyy-MM-dd'T'HH:mm:ss") +
                          (time.Kind() == DateTimeKind::Utc ? "Z" : ""));
                break;
            }
            case TypeKind::Char:
                if (isOwn_)
                    text_ += ToText(*value.Integer());
                else
                    WriteText(value.ToString());
                break;
            case TypeKind::Decimal:
            case TypeKind::BigInteger:
                // Other programs read numbers of JSON without room for all these digits.
                if (isOwn_)
                    WriteText(value.ToString());
                else
                    text_ += value.ToString();
                break;
            case TypeKind::TimeSpan:
                if (isOwn_)
                    text_ += ToText(value.As<TimeSpan>().Ticks());
                else
                    WriteText(value.ToString());
                break;
            case TypeKind::Array:
            case TypeKind::List:
                if (isOwn_ && type.Rank() > 1)
                    throw NotSupportedException("Arrays of our own files have one dimension.");
                WriteParts('[', ']', [&] {
                    for (std::int32_t i = 0; i < type.Container()->Count(value.Address()); ++i) {
                        Separate();
                        Write(type.Container()->GetAt(value.Address(), i), *type.Arguments()[0]);
                    }
                });
                break;
            case TypeKind::Map:
                WriteParts('{', '}', [&] {
                    type.Container()->ForEachEntry(
                        value.Address(), [&](const Value& key, const Value& entry) {
                            WriteMember(key.ToString(), entry, *type.Arguments()[1]);
                            return false;
                        });
                });
                break;
            case TypeKind::Class:
            case TypeKind::Struct:
                WriteParts('{', '}', [&] {
                    if (isOwn_ && type != place) WriteMember(TypeKey, type.FullName(), type);
                    for (const FieldInfo* field : type.FieldsRootFirst())
                        if (!field->Has(FieldFlags::Private))
                            WriteMember(isOwn_ ? field->Name : NameOf(*field), field->Get(value.Address()),
                                        field->Type());
                });
                break;
            default:
                if (PropertyExt::IsNumberType(type))
                    text_ += value.ToString();
                else
                    WriteText(value.ToString());
        }
    }

    std::string Text() && { return std::move(text_); }

private:
    static std::string_view NameOf(const FieldInfo& field) {
        const auto name = PropertyExt::GetAttribute<JsonNameAttribute>(field, true);
        return name != nullptr ? name->Name.View() : field.Name;
    }

    void WriteFloat(const Value& value, double number) {
        if (!std::isfinite(number)) {
            WriteText(value.ToString());  // JSON knows no infinity
        } else if (number == 0 && std::signbit(number)) {
            text_ += "-0.0";  // "-0" would be read as a whole number, which has no such zero
        } else {
            text_ += value.ToString();
        }
    }

    void WriteText(std::string_view text) {
        text_ += '"';
        // Invalid UTF-8 is replaced, because a reader would refuse the whole document.
        for (const char sign : ReplaceInvalidUtf8(text)) {
            if (sign == '"' || sign == '\\') {
                text_ += {'\\', sign};
            } else if (static_cast<unsigned char>(sign) < 0x20) {
                text_ += Format("\\u{0:x4}", static_cast<std::int32_t>(sign));
            } else {
                text_ += sign;
            }
        }
        text_ += '"';
    }

    void WriteMember(std::string_view name, const Value& value, const TypeInfo& place) {
        if (value.IsNull()) return;
        Separate();
        WriteText(name);
        text_ += ':';
        Write(value, place);
    }

    template <class Parts>
    void WriteParts(char opening, char closing, Parts parts) {
        if (++depth_ > DepthLimit) throw Exception(NestingOverflow());
        text_ += opening;
        parts();
        text_ += closing;
        --depth_;
    }
    void Separate() {
        if (text_.back() != '[' && text_.back() != '{') text_ += ',';
    }

    const bool isOwn_;
    std::string text_;
    int depth_ = 0;
};

// Restores the values that a Writer has written in the format of ToOwnJson.
class Reader {
public:
    // `isDamaged` leaves out what does not fit its place.
    explicit Reader(bool isDamaged) : isDamaged_(isDamaged) {}

    Value Read(const Value& json, const TypeInfo& place) const {
        if (json.IsNull()) return place.Zero();
        switch (place.Kind()) {
            case TypeKind::Any:
            case TypeKind::Class:
            case TypeKind::Struct:
            case TypeKind::Interface:
                return ReadObject(json, place);
            case TypeKind::Array:
            case TypeKind::List:
                return ReadList(json, place);
            case TypeKind::Map:
                return ReadMap(json, place);
            case TypeKind::DateTime:
                return DateTime::FromBinary(json.As<std::int64_t>());
            case TypeKind::TimeSpan:
                return TimeSpan(json.As<std::int64_t>());
            case TypeKind::Char:
                return static_cast<char16_t>(json.As<std::int64_t>());
            case TypeKind::Enum:
                return Value::OfEnum(place, json.As<std::int64_t>());
            default:
                return single_.Decode(place, json.ToString());
        }
    }

private:
    using Members = HashMap<Text, Value>;

    Value ReadObject(const Value& json, const TypeInfo& place) const {
        const Ref<Members> members = ObjectOf<Members>(json);
        const TypeInfo* type = &place;
        if (members != nullptr && members->ContainsKey(TypeKey)) {
            type = ReflectionUtil::GetDataType(members->Get(TypeKey).As<Text>());
            if (type == nullptr || !place.IsAssignableFrom(*type)) type = &place;
        }
        if (type->Kind() == TypeKind::Any) return json;
        if (!type->CanCreate()) return nullptr;
        const Value object = type->Create();
        for (const auto& [name, member] : *members)
            if (const FieldInfo* const field = type->Field(name))
                ReadPart([&] { field->Set(object.Address(), Read(member, field->Type())); });
        return object;
    }

    template <class Action>
    void ReadPart(Action read) const {
        try {
            read();
        } catch (const Exception&) {
            if (!isDamaged_) throw;
        }
    }

    Value ReadList(const Value& json, const TypeInfo& place) const {
        const auto elements = json.As<Ref<ArrayList<Value>>>();
        const ContainerAccess& access = *place.Container();
        const std::int32_t count = elements->Count();
        Value list = access.New(place, {&count, 1});
        for (std::int32_t i = 0; i < count; ++i)
            ReadPart([&] {
                const Value element = Read((*elements)[i], *place.Arguments()[0]);
                if (place.Kind() == TypeKind::Array)
                    access.SetAt(list.Address(), i, element);
                else
                    access.Add(list.Address(), element);
            });
        return list;
    }

    Value ReadMap(const Value& json, const TypeInfo& place) const {
        const ContainerAccess& access = *place.Container();
        Value map = access.New(place, {});
        for (const auto& [key, entry] : *json.As<Ref<Members>>())
            ReadPart([&] {
                access.PutEntry(map.Address(), single_.Decode(*place.Arguments()[0], key),
                                Read(entry, *place.Arguments()[1]));
            });
        return map;
    }

    const bool isDamaged_;
    const TextConverters single_;
};

// Receives the parts of a JSON text in their order and builds the value.
class Builder : public nlohmann::json_sax<nlohmann::json> {
public:
    Value TakeResult() { return std::move(result_); }

    bool null() override { return Take(Value()); }
    bool boolean(bool value) override { return Take(value); }
    bool number_integer(std::int64_t value) override { return Take(value); }
    bool number_unsigned(std::uint64_t value) override {
        return std::in_range<std::int64_t>(value) ? Take(static_cast<std::int64_t>(value)) : Take(value);
    }
    bool number_float(double value, const std::string&) override { return Take(value); }
    bool string(std::string& value) override { return Take(std::move(value)); }
    bool binary(nlohmann::json::binary_t&) override { return false; }

    bool start_object(std::size_t) override {
        Open({.map = MakeRef<HashMap<Text, Value>>()});
        return true;
    }
    bool key(std::string& name) override {
        open_.back().key = std::move(name);
        return true;
    }
    bool end_object() override { return Close(); }
    bool start_array(std::size_t) override {
        Open({.list = MakeRef<ArrayList<Value>>()});
        return true;
    }
    bool end_array() override { return Close(); }

    bool parse_error(std::size_t place, const std::string&, const nlohmann::json::exception&) override {
        Fail(place);
    }
    // The text of the error would quote the input, which may hold a secret.
    [[noreturn]] static void Fail(std::size_t place) {
        throw FormatException("No JSON at byte " + std::to_string(place));
    }

private:
    // Either `map` or `list` is set.
    struct Container {
        Ref<HashMap<Text, Value>> map;
        Ref<ArrayList<Value>> list;
        Text key;
    };

    void Open(Container container) {
        if (open_.size() == DepthLimit) throw FormatException(NestingOverflow());
        open_.push_back(std::move(container));
    }
    bool Close() {
        const Container closed = std::move(open_.back());
        open_.pop_back();
        return closed.map ? Take(closed.map) : Take(closed.list);
    }
    bool Take(Value value) {
        if (open_.empty()) {
            result_ = std::move(value);
        } else if (open_.back().map) {
            open_.back().map->Put(open_.back().key, std::move(value));
        } else {
            open_.back().list->Add(std::move(value));
        }
        return true;
    }

    std::vector<Container> open_;
    Value result_;
};

}  // namespace

std::string ToPlainJson(const Value& value) {
    Writer writer(false);
    writer.Write(value, TypeOf<Value>());
    return std::move(writer).Text();
}

std::string ToOwnJson(const Value& value) {
    Writer writer(true);
    writer.Write(value, value.Type());
    return std::move(writer).Text();
}

Value FromOwnJson(const Value& json, const TypeInfo& type) {
    return Reader(false).Read(json, type);
}

Value FromDamagedJson(const Value& json, const TypeInfo& type) {
    return Reader(true).Read(json, type);
}

Value FromPlainJson(std::string_view text) {
    Builder builder;
    nlohmann::json::sax_parse(text, &builder);
    // The parser takes a zero byte for the end of the text.
    if (const std::size_t end = text.find('\0'); end != std::string_view::npos) Builder::Fail(end + 1);
    return builder.TakeResult();
}

std::string TextOfJson(const Value& value) {
    const TypeKind kind = value.Type().Kind();
    return kind == TypeKind::Map || kind == TypeKind::List ? ToPlainJson(value) : value.ToString();
}

}  // namespace Varnis::JsonUtil
