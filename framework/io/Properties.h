#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "framework/core/base/Text.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/types/TypeInfo.h"
#include "framework/core/types/Value.h"
#include "framework/reflect/json/JsonUtil.h"

namespace pugi {
class xml_node;
}

namespace Varnis {

namespace IO {
class IInputStream;
class IOutputStream;
}  // namespace IO

// How property text is written. An empty LinkNextLine, NextLine or Comment means that there is no such mark.
struct PropertiesFormat {
    std::string Separator = "=";
    std::string LinkNextLine = "\\";  // at the end of a line that goes on in the next one
    std::string NextLine = "\n";
    std::string Comment = "#";  // at the beginning of a line

    static const PropertiesFormat& Default();
    // The header lines of HTTP.
    static const PropertiesFormat& HTTP();
};

// A variable outside of any object that property text can set by name.
struct StaticField {
    template <class T>
    StaticField(std::string_view name, T& variable) : Name(name), Access(&AccessTo<T>), Place(&variable) {}

    std::string_view Name;
    const PlaceAccess* Access;
    void* Place;
};

// Texts by key, read from lines such as "key = value".
//
// Values of every type are kept in the text form of Parser (framework/reflect/text/Parser.h). A derived class
// can override the two conversions, and so change the text form for every operation here.
class Properties : public HashMap<Text, Text> {
public:
    using HashMap::HashMap;
    Properties() = default;
    explicit Properties(const HashMap& map) : HashMap(map) {}
    Properties(const Properties&) = default;
    Properties(Properties&&) noexcept = default;
    Properties& operator=(const Properties&) = default;
    Properties& operator=(Properties&&) noexcept = default;
    virtual ~Properties() = default;

    // ---- Reading text. These store the entries over those already here; of equal keys the last one counts.
    // Lines that are comments or have no separator are skipped. The results count the stored entries.

    std::int32_t TryParseText(std::string_view text,
                              const PropertiesFormat& format = PropertiesFormat::Default());
    // Unlike in TryParseText, a mark of continuation at the end of the last line stays in the text.
    std::int32_t TryParseLines(std::span<const std::string> lines,
                               const PropertiesFormat& format = PropertiesFormat::Default());
    // One line that is not continued; true when it stored an entry.
    bool TryParseLine(std::string_view line, const PropertiesFormat& format = PropertiesFormat::Default());

    static Properties ParseText(std::string_view text,
                                const PropertiesFormat& format = PropertiesFormat::Default());
    static Properties ParseLines(std::span<const std::string> lines,
                                 const PropertiesFormat& format = PropertiesFormat::Default());
    // Arguments of a command line, "key=value" each.
    static Properties ParseArgs(std::span<const std::string> args, std::string_view separator);

    // Nothing when there is no such resource.
    static std::optional<Properties> LoadFromResource(
        std::string_view path, const PropertiesFormat& format = PropertiesFormat::Default());
    // The file beside the program that has its name with this extension: "/games/client.ini" for ".ini". A
    // missing one raises IOException.
    static Properties LoadFromCodeBase(std::string_view extension,
                                       const PropertiesFormat& format = PropertiesFormat::Default());

    // ---- From other sources

    // The texts of the keys and values of any map.
    static Properties ParseDictionary(const Value& map);

    // An entry for each child element: its name and all text inside it. Elements deeper inside have longer
    // keys, joined by `sub_split`: "addr", "addr.host". With `includeAttribute`, attributes become entries
    // too. A null element gives nothing; more than 64 MiB of keys and values raise FormatException.
    static std::optional<Properties> LoadFromXML(const pugi::xml_node& xml, std::string_view sub_split);
    static std::optional<Properties> LoadFromXML(const pugi::xml_node& xml, bool includeAttribute,
                                                 std::string_view sub_split);

    // ---- Parts. A prefix is everything that stands before a key, separators included.

    using HashMap::PutAll;
    Properties& PutAll(const HashMap& config, std::string_view prefix);
    void PutSub(std::string_view prefix, const HashMap& sub) { PutAll(sub, prefix); }
    // Raises DuplicateKeyException at the first key that exists already. The entries added before it stay.
    void AddSub(std::string_view prefix, const HashMap& sub);

    // The entries whose keys begin with the prefix (and `split`), under the rest of their keys.
    Properties SubProperties(std::string_view prefix) const;
    Properties SubProperties(std::string_view prefix, std::string_view split) const;
    // Groups the entries by the part of the key up to the first `split`, which belongs to the group's name.
    // Keys without `split` are left out.
    HashMap<Text, Properties> SplitSubProperties(std::string_view split) const;

    // ---- Values. Of a missing key, and of a text that does not convert, the value is T's default.

    template <class T>
    bool TryGetAs(std::string_view key, T& value) const {
        const Text* text = Find(key);
        value = T();
        return text != nullptr && TryStringToObject(*text, value);
    }
    template <class T>
    T GetAs(std::string_view key) const {
        T value{};
        TryGetAs(key, value);
        return value;
    }

    bool GetAsBool(std::string_view key) const { return GetAs<bool>(key); }
    char16_t GetAsChar(std::string_view key) const { return GetAs<char16_t>(key); }
    std::uint8_t GetAsByte(std::string_view key) const { return GetAs<std::uint8_t>(key); }
    std::int8_t GetAsSByte(std::string_view key) const { return GetAs<std::int8_t>(key); }
    std::int16_t GetAsShort(std::string_view key) const { return GetAs<std::int16_t>(key); }
    std::uint16_t GetAsUShort(std::string_view key) const { return GetAs<std::uint16_t>(key); }
    std::int32_t GetAsInt(std::string_view key) const { return GetAs<std::int32_t>(key); }
    std::uint32_t GetAsUInt(std::string_view key) const { return GetAs<std::uint32_t>(key); }
    std::int64_t GetAsLong(std::string_view key) const { return GetAs<std::int64_t>(key); }
    std::uint64_t GetAsULong(std::string_view key) const { return GetAs<std::uint64_t>(key); }
    float GetAsFloat(std::string_view key) const { return GetAs<float>(key); }
    double GetAsDouble(std::string_view key) const { return GetAs<double>(key); }

    bool TryGetAsBool(std::string_view key, bool& value) const { return TryGetAs(key, value); }
    bool TryGetAsChar(std::string_view key, char16_t& value) const { return TryGetAs(key, value); }
    bool TryGetAsByte(std::string_view key, std::uint8_t& value) const { return TryGetAs(key, value); }
    bool TryGetAsSByte(std::string_view key, std::int8_t& value) const { return TryGetAs(key, value); }
    bool TryGetAsShort(std::string_view key, std::int16_t& value) const { return TryGetAs(key, value); }
    bool TryGetAsUShort(std::string_view key, std::uint16_t& value) const { return TryGetAs(key, value); }
    bool TryGetAsInt(std::string_view key, std::int32_t& value) const { return TryGetAs(key, value); }
    bool TryGetAsUInt(std::string_view key, std::uint32_t& value) const { return TryGetAs(key, value); }
    bool TryGetAsLong(std::string_view key, std::int64_t& value) const { return TryGetAs(key, value); }
    bool TryGetAsULong(std::string_view key, std::uint64_t& value) const { return TryGetAs(key, value); }
    bool TryGetAsFloat(std::string_view key, float& value) const { return TryGetAs(key, value); }
    bool TryGetAsDouble(std::string_view key, double& value) const { return TryGetAs(key, value); }

    template <class T>
    T GetAsEnum(std::string_view key) const {
        return GetAs<T>(key);
    }
    template <class T>
    bool TryGetAsEnum(std::string_view key, T& value) const {
        return TryGetAs(key, value);
    }

    // Calls action(value) if the key exists, with T's default if the text does not convert. False for a
    // missing key or a text that does not convert.
    template <class T, class Action>
    bool TryGetAction(std::string_view key, Action action) const {
        if (!ContainsKey(key)) return false;
        T value{};
        const bool isRead = TryGetAs(key, value);
        action(std::move(value));
        return isRead;
    }

    void PutObject(Text key, const Value& value) { Put(std::move(key), ObjectToString(value)); }

    // Objects of any type, kept as JSON with type names. Errors of the JSON codec reach the caller.
    template <class T>
    bool TryGetWithJson(std::string_view key, T& value) const {
        const Text* text = Find(key);
        value = text != nullptr ? JsonUtil::DecodeObject<T>(*text) : T();
        return text != nullptr;
    }
    template <class T>
    T GetWithJson(std::string_view key) const {
        T value{};
        TryGetWithJson(key, value);
        return value;
    }
    void PutWithJson(Text key, const Value& value) { Put(std::move(key), JsonUtil::EncodeObject(value)); }

    // ---- Fields of objects, each under its exact name: all but private ones.

    // A field whose text does not convert becomes zero or null. One whose key is missing keeps its value and
    // is passed to `notExist`.
    void LoadFields(Object& cfg, const std::function<void(const FieldInfo&)>& notExist = nullptr) const;
    void SaveFields(const Object& cfg);

    // A new T with the fields that have a key here.
    template <class T>
    Ref<T> CreateInstance() const {
        const Ref<T> instance = MakeRef<T>();
        LoadFields(*instance);
        return instance;
    }

    // ---- The same for variables that no object holds, given as a table:
    //
    //     const StaticField settings[] = {{"Volume", Settings::Volume}, {"Language", Settings::Language}};

    using StaticFields = std::span<const StaticField>;
    using NoStaticField = std::function<void(const StaticField&)>;

    void LoadStaticFields(StaticFields fields, const NoStaticField& notExist = nullptr) const;
    void SaveStaticFields(StaticFields fields);
    static Properties GetDefaultStaticFields(StaticFields fields, std::string_view prefix);

    // Both return the content of the file. Without a file, loading returns nothing and changes no variable.
    static Properties SaveStaticFieldsToFile(const std::filesystem::path& file, StaticFields fields);
    static std::optional<Properties> LoadStaticFieldsFromFile(
        const std::filesystem::path& file, StaticFields fields, const NoStaticField& notExist = nullptr,
        const PropertiesFormat& format = PropertiesFormat::Default());

    // ---- Writing text: a line for each entry. Nothing is escaped, so a value that has line breaks or ends
    // with the mark of a continued line does not come back.

    virtual std::string ToString() const { return ToString(""); }
    std::string ToString(std::string_view prefix) const {
        return ToString(PropertiesFormat::Default(), prefix);
    }
    std::string ToString(const PropertiesFormat& format, std::string_view prefix) const;

protected:
    virtual bool TryStringToObject(const Text& text, const TypeInfo& type, Value& value) const;
    virtual Text ObjectToString(const Value& value) const;

    // For derived classes: the conversion by C++ type. StringToObject gives T's default if the text does not
    // convert.
    template <class T>
    bool TryStringToObject(const Text& text, T& value) const {
        Value converted;
        const bool isRead = TryStringToObject(text, TypeOf<T>(), converted);
        value = isRead && !converted.IsNull() ? converted.As<T>() : T();
        return isRead;
    }
    template <class T>
    T StringToObject(const Text& text) const {
        T value{};
        TryStringToObject(text, value);
        return value;
    }
    Value StringToObject(const Text& text, const TypeInfo& type) const;

private:
    // Converts the text of this key for a place of the given type. False if there is no such key.
    bool TryGetForPlace(std::string_view key, const TypeInfo& type, Value& value) const;
};

// The binary form: the number of entries, then each key and its value as UTF. Reading adds to the map and
// replaces present entries.
namespace PropertiesExt {

void ReadExternal(Properties& prop, IO::IInputStream& input);
void WriteExternal(const Properties& prop, IO::IOutputStream& output);

}  // namespace PropertiesExt

}  // namespace Varnis
