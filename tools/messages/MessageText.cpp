#include "tools/messages/MessageText.h"

#include <algorithm>

#include "framework/core/base/DepthLimit.h"
#include "framework/core/collections/ArrayND.h"
#include "framework/core/types/ContainerTypes.h"
#include "framework/core/types/Convert.h"
#include "framework/core/types/CreateInstance.h"
#include "framework/core/types/EnumText.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/core/util/Hex.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/Utf16.h"
#include "framework/reflect/text/ScalarText.h"

namespace Tools::Messages {

using namespace Varnis;

namespace {

constexpr std::string_view DatePattern = "yyyy-MM-dd'T'HH:mm:ss.fffffff";

// Whether a field can hold values of several types.
bool IsOpen(const TypeInfo& place) {
    return place.Kind() == TypeKind::Any || place.Kind() == TypeKind::Class ||
           place.Kind() == TypeKind::Interface;
}

class Writer {
public:
    std::string Write(const Value& value, const TypeInfo& place) {
        if (value.IsNull()) return "null";
        const TypeInfo& type = value.Type();
        return (IsOpen(place) ? type.FullName() + " " : "") + Content(value, type);
    }

private:
    std::string Content(const Value& value, const TypeInfo& type) {
        switch (type.Kind()) {
            case TypeKind::Text:
                return Quoted(value.ToString());
            case TypeKind::DateTime: {
                const DateTime time = value.As<DateTime>();
                const DateTimeKind kind = time.Kind();
                return time.ToString(DatePattern) + (kind == DateTimeKind::Utc     ? "Z"
                                                     : kind == DateTimeKind::Local ? " local"
                                                                                   : "");
            }
            case TypeKind::TimeSpan:
                return std::to_string(value.As<TimeSpan>().Ticks() / TimeSpan::TicksPerMillisecond) + "ms";
            case TypeKind::Char:
                return std::to_string(*value.Integer());
            case TypeKind::Enum:
                return type.MemberOf(*value.Integer()) != nullptr ? value.ToString()
                                                                  : std::to_string(*value.Integer());
            case TypeKind::Array:
                if (IsByteBlock(type))
                    return CUtils::BinToHex(value.As<Ref<Array<std::uint8_t>>>()->AsSpan(), true);
                [[fallthrough]];
            case TypeKind::List:
                return Block('[', ']', [&] {
                    for (std::int32_t i = 0; i < type.Container()->Count(value.Address()); ++i)
                        Line(Write(type.Container()->GetAt(value.Address(), i), *type.Arguments()[0]));
                });
            case TypeKind::Map:
                return Block('{', '}', [&] {
                    type.Container()->ForEachEntry(value.Address(), [&](const Value& key,
                                                                        const Value& element) {
                        Line(Write(key, *type.Arguments()[0]) + ": " + Write(element, *type.Arguments()[1]));
                        return false;
                    });
                });
            case TypeKind::Any:  // a bare object
            case TypeKind::Class:
            case TypeKind::Struct:
                return Block('{', '}', [&] {
                    for (const FieldInfo* field : type.FieldsRootFirst())
                        if (!field->Has(FieldFlags::Local))
                            Line(std::string(field->Name) + ": " +
                                 Write(field->Get(value.Address()), field->Type()));
                });
            default:
                return value.ToString();
        }
    }

    // Writes a block in braces. `fill` adds its lines.
    template <class Fill>
    std::string Block(char open, char close, const Fill& fill) {
        if (depth_ == DepthLimit) throw Exception(NestingOverflow());
        ++depth_;
        std::string outer = std::exchange(block_, {});
        fill();
        std::string lines = std::exchange(block_, std::move(outer));
        --depth_;
        return open + (lines.empty() ? "" : "\n" + lines + Indent()) + close;
    }
    void Line(const std::string& text) { block_ += Indent() + text + "\n"; }
    std::string Indent() const { return std::string(static_cast<std::size_t>(depth_) * 4, ' '); }

    static std::string Quoted(std::string_view text) {
        std::string quoted = "\"";
        while (!text.empty()) {
            const Utf8Character character = FirstCharacter(text);
            const std::string_view bytes = text.substr(0, character.size);
            if (character.code == '"' || character.code == '\\')
                (quoted += '\\') += bytes;
            else if (character.code == '\n')
                quoted += "\\n";
            else if (character.code < ' ' || !character.isValid)
                for (const char byte : bytes) quoted += "\\x" + CUtils::BinToHex(BytesOf({&byte, 1}));
            else
                quoted += bytes;
            text.remove_prefix(character.size);
        }
        return quoted + '"';
    }

    std::string block_;
    int depth_ = 0;
};

class Reader {
public:
    explicit Reader(std::string_view text) : text_(text), rest_(text) {}

    Value ReadAll() {
        try {
            const Value value = Read(TypeOf<Value>());
            SkipSpace();
            if (!rest_.empty()) throw FormatException("Something follows.");
            return value;
        } catch (const std::exception& error) {
            const std::string_view before = text_.substr(0, text_.size() - rest_.size());
            throw Exception(
                "Line " + std::to_string(1 + std::ranges::count(before, '\n')) + ": " + error.what(),
                std::current_exception());
        }
    }

private:
    Value Read(const TypeInfo& place) {
        SkipSpace();
        if (rest_.starts_with("null")) return Word(), Value();
        if (!IsOpen(place)) return Content(place);
        const std::string name(Word());
        const TypeInfo* const type = ReflectionUtil::GetDataType(name);
        if (type == nullptr || !place.IsAssignableFrom(*type))
            throw FormatException("No " + place.FullName() + " has the type \"" + name + "\".");
        return Content(*type);
    }

    Value Content(const TypeInfo& type) {
        SkipSpace();
        switch (type.Kind()) {
            case TypeKind::Text:
                return Quoted();
            case TypeKind::Enum:
                return ParseEnum(type, Word());
            case TypeKind::BigInteger:
                return ParseNumber<BigInteger>(Word());
            case TypeKind::Char:
                return static_cast<char16_t>(ConvertTo<std::uint16_t>(std::string(Word())));
            case TypeKind::DateTime:
                return Date();
            case TypeKind::TimeSpan: {
                std::string_view count = Word();
                if (!count.ends_with("ms")) throw FormatException("A time span ends with \"ms\".");
                count.remove_suffix(2);
                return TimeSpan::FromMilliseconds(ConvertTo<std::int64_t>(std::string(count)));
            }
            case TypeKind::Array:
                if (IsByteBlock(type)) return ReadByteBlock(Word());
                [[fallthrough]];
            case TypeKind::List:
                return List(type);
            case TypeKind::Map: {
                const Value map = ReflectionUtil::CreateInstance(type);
                Elements('{', '}', [&] {
                    const Value key = Read(*type.Arguments()[0]);
                    Take(':');
                    type.Container()->AddEntry(map.Address(), key, Read(*type.Arguments()[1]));
                });
                return map;
            }
            case TypeKind::Any:
            case TypeKind::Class:
            case TypeKind::Struct: {
                const Value object = ReflectionUtil::CreateInstance(type);
                Elements('{', '}', [&] {
                    const std::string name(Word());
                    Take(':');
                    const FieldInfo* const field = type.Field(name);
                    if (field == nullptr)
                        throw FormatException(type.FullName() + " has no field \"" + name + "\".");
                    field->Set(object.Address(), Read(field->Type()));
                });
                return object;
            }
            default:
                return Convert(std::string(Word()), type);
        }
    }

    Value List(const TypeInfo& type) {
        std::vector<Value> elements;
        Elements('[', ']', [&] { elements.push_back(Read(*type.Arguments()[0])); });
        const bool isArray = type.Kind() == TypeKind::Array;
        const Value list = ReflectionUtil::CreateInstance(
            type,
            isArray ? std::vector<Value>{static_cast<std::int32_t>(elements.size())} : std::vector<Value>());
        for (std::size_t i = 0; i < elements.size(); ++i) {
            if (isArray)
                type.Container()->SetAt(list.Address(), static_cast<std::int32_t>(i), elements[i]);
            else
                type.Container()->Add(list.Address(), elements[i]);
        }
        return list;
    }

    Value Date() {
        std::string_view text = Word();
        DateTimeKind kind = DateTimeKind::Unspecified;
        if (text.ends_with('Z')) {
            kind = DateTimeKind::Utc;
            text.remove_suffix(1);
        } else if (rest_.starts_with(" local")) {
            kind = DateTimeKind::Local;
            Word();
        }
        DateTime date;
        if (!DateTime::TryParseExact(text, DatePattern, date))
            throw FormatException("No date: " + std::string(text));
        return date.WithKind(kind);
    }

    std::string Quoted() {
        Take('"');
        std::string text;
        while (!rest_.starts_with('"')) {
            if (rest_.size() < 2) throw FormatException("A text does not end.");
            if (rest_[0] != '\\') {
                text += rest_[0];
                rest_.remove_prefix(1);
            } else if (rest_[1] == 'x') {
                text += AsText(CUtils::HexToBin(rest_.substr(2, 2)));
                rest_.remove_prefix(std::min<std::size_t>(4, rest_.size()));
            } else {
                text += rest_[1] == 'n' ? '\n' : rest_[1];
                rest_.remove_prefix(2);
            }
        }
        rest_.remove_prefix(1);
        return text;
    }

    template <class ReadElement>
    void Elements(char open, char close, const ReadElement& read) {
        if (depth_ == DepthLimit) throw Exception(NestingOverflow());
        ++depth_;
        Take(open);
        for (SkipSpace(); !rest_.starts_with(close); SkipSpace()) {
            if (rest_.empty()) throw FormatException(std::string("\"") + close + "\" is missing.");
            read();
        }
        Take(close);
        --depth_;
    }

    // The text up to the next space or brace, without a colon at its end.
    std::string_view Word() {
        SkipSpace();
        std::string_view word = rest_.substr(0, rest_.find_first_of(" \t\r\n{}"));
        if (word.ends_with(':')) word.remove_suffix(1);
        rest_.remove_prefix(word.size());
        return word;
    }
    void Take(char mark) {
        SkipSpace();
        if (!rest_.starts_with(mark)) throw FormatException(std::string("\"") + mark + "\" is missing.");
        rest_.remove_prefix(1);
    }
    void SkipSpace() { rest_.remove_prefix(std::min(rest_.find_first_not_of(" \t\r\n"), rest_.size())); }

    const std::string_view text_;
    std::string_view rest_;
    int depth_ = 0;
};

}  // namespace

std::string ToText(const Value& value) {
    return Writer().Write(value, TypeOf<Value>());
}

Value FromText(std::string_view text) {
    return Reader(text).ReadAll();
}

}  // namespace Tools::Messages
