#include "framework/io/Properties.h"

#include <algorithm>
#include <vector>

#include "framework/core/base/Symbols.h"
#include "framework/core/collections/Untyped.h"
#include "framework/core/util/TextEncoding.h"
#include "framework/core/util/TextUtils.h"
#include "framework/io/Resource.h"
#include "framework/io/files/CFiles.h"
#include "framework/io/stream/IInputStream.h"
#include "framework/io/stream/IOutputStream.h"
#include "framework/reflect/text/Parser.h"
#include "framework/reflect/xml/XmlDocument.h"

namespace Varnis {

namespace {

// Lines as an editor counts them: a line break at the end starts no further line.
std::vector<std::string> SplitLines(std::string_view text) {
    std::vector<std::string> lines;
    while (!text.empty()) {
        const std::size_t end = std::min(text.find_first_of("\r\n"), text.size());
        lines.emplace_back(text.substr(0, end));
        text.remove_prefix(end);
        text.remove_prefix(text.starts_with("\r\n") ? 2 : text.empty() ? 0 : 1);
    }
    return lines;
}

// Reads an element into a map. Text deep inside is stored again for each element around it, so a small
// document could fill the memory if `room` (bytes) did not limit it.
struct ElementReader {
    Properties& properties;
    bool includeAttribute;
    std::string_view sub_split;
    std::size_t room = 64 << 20;

    void Put(const std::string& key, std::string value) {
        const std::size_t size = key.size() + value.size();
        if (size > room) throw FormatException("The properties of an XML element are too large.");
        room -= size;
        properties.Put(key, std::move(value));
    }

    void Read(const pugi::xml_node& xml, const std::string& prefix) {
        if (includeAttribute) {
            for (const pugi::xml_attribute& attribute : xml.attributes())
                Put(prefix + attribute.name(), attribute.value());
        }
        for (const pugi::xml_node& child : xml.children()) {
            if (child.type() != pugi::node_element) continue;
            const std::string name = prefix + child.name();
            Put(name, XmlUtil::GetXmlNodeText(child));
            if (child.first_child()) Read(child, name + std::string(sub_split));
        }
    }
};

}  // namespace

// ---- Formats

const PropertiesFormat& PropertiesFormat::Default() {
    static const auto& format = *new PropertiesFormat;
    return format;
}

const PropertiesFormat& PropertiesFormat::HTTP() {
    static const auto& format = *new PropertiesFormat{":", "", "\n", ""};
    return format;
}

// ---- Reading text

std::int32_t Properties::TryParseText(std::string_view text, const PropertiesFormat& format) {
    const std::string& mark = format.LinkNextLine;
    std::int32_t stored = 0;
    std::string line;
    while (!text.empty()) {
        const std::size_t end = format.NextLine.empty() ? text.size() : text.find(format.NextLine);
        const std::string_view piece = text.substr(0, end);
        text.remove_prefix(std::min(piece.size() + format.NextLine.size(), text.size()));
        line += piece;
        if (!mark.empty() && line.ends_with(mark)) {
            line.resize(line.size() - mark.size());
            if (!text.empty()) continue;
        }
        if (TryParseLine(line, format)) ++stored;
        line.clear();
    }
    return stored;
}

std::int32_t Properties::TryParseLines(std::span<const std::string> lines, const PropertiesFormat& format) {
    const std::string& mark = format.LinkNextLine;
    std::int32_t stored = 0;
    std::string line;
    for (; !lines.empty(); lines = lines.subspan(1)) {
        line += lines.front();
        if (!mark.empty() && line.ends_with(mark) && lines.size() > 1) {
            line.resize(line.size() - mark.size());
            continue;
        }
        if (TryParseLine(line, format)) ++stored;
        line.clear();
    }
    return stored;
}

bool Properties::TryParseLine(std::string_view line, const PropertiesFormat& format) {
    line = CUtils::Trim(line);
    if (!format.Comment.empty() && line.starts_with(format.Comment)) return false;
    const std::size_t split = line.find(format.Separator);
    if (split == std::string_view::npos) return false;
    Put(CUtils::Trim(line.substr(0, split)), CUtils::Trim(line.substr(split + format.Separator.size())));
    return true;
}

Properties Properties::ParseText(std::string_view text, const PropertiesFormat& format) {
    Properties properties;
    properties.TryParseText(text, format);
    return properties;
}

Properties Properties::ParseLines(std::span<const std::string> lines, const PropertiesFormat& format) {
    Properties properties;
    properties.TryParseLines(lines, format);
    return properties;
}

Properties Properties::ParseArgs(std::span<const std::string> args, std::string_view separator) {
    return ParseLines(args, {std::string(separator), "", "\n", ""});
}

std::optional<Properties> Properties::LoadFromResource(std::string_view path,
                                                       const PropertiesFormat& format) {
    const Text text = IO::Resource::LoadAllText(path);
    if (text.IsNull()) return std::nullopt;
    return ParseText(text, format);
}

Properties Properties::LoadFromCodeBase(std::string_view extension, const PropertiesFormat& format) {
    std::filesystem::path file = PlaceOfCode(reinterpret_cast<const void*>(&SplitLines)).File;
    file.replace_extension() += extension;
    return ParseLines(SplitLines(CUtils::ReadAllText(file)), format);
}

// ---- From other sources

Properties Properties::ParseDictionary(const Value& map) {
    Properties properties(CountOf(map));
    ForEachEntry(map, [&](const Value& key, const Value& value) {
        properties.Add(key.ToString(), value.ToString());
        return false;
    });
    return properties;
}

std::optional<Properties> Properties::LoadFromXML(const pugi::xml_node& xml, std::string_view sub_split) {
    return LoadFromXML(xml, false, sub_split);
}

std::optional<Properties> Properties::LoadFromXML(const pugi::xml_node& xml, bool includeAttribute,
                                                  std::string_view sub_split) {
    if (!xml) return std::nullopt;
    Properties properties;
    ElementReader{properties, includeAttribute, sub_split}.Read(xml, "");
    return properties;
}

// ---- Parts

Properties& Properties::PutAll(const HashMap& config, std::string_view prefix) {
    for (const auto& [key, value] : config) Put(std::string(prefix) + key.Str(), value);
    return *this;
}

void Properties::AddSub(std::string_view prefix, const HashMap& sub) {
    for (const auto& [key, value] : sub) Add(std::string(prefix) + key.Str(), value);
}

Properties Properties::SubProperties(std::string_view prefix) const {
    Properties sub;
    for (const auto& [key, value] : *this)
        if (key.Str().starts_with(prefix)) sub.Put(key.Str().substr(prefix.size()), value);
    return sub;
}

Properties Properties::SubProperties(std::string_view prefix, std::string_view split) const {
    return SubProperties(std::string(prefix).append(split));
}

HashMap<Text, Properties> Properties::SplitSubProperties(std::string_view split) const {
    HashMap<Text, Properties> groups;
    for (const auto& [key, value] : *this) {
        const std::size_t found = key.Str().find(split);
        if (found == std::string::npos) continue;
        const std::size_t begin = found + split.size();
        const std::string name = key.Str().substr(0, begin);
        groups.TryAdd(name, Properties());
        groups.Find(name)->Put(key.Str().substr(begin), value);
    }
    return groups;
}

// ---- Values and fields

bool Properties::TryStringToObject(const Text& text, const TypeInfo& type, Value& value) const {
    return Parser::TryStringToObject(text, type, value);
}

Text Properties::ObjectToString(const Value& value) const {
    return Parser::ObjectToString(value);
}

Value Properties::StringToObject(const Text& text, const TypeInfo& type) const {
    Value value;
    return TryStringToObject(text, type, value) ? value : Value();
}

bool Properties::TryGetForPlace(std::string_view key, const TypeInfo& type, Value& value) const {
    const Text* text = Find(key);
    if (text == nullptr) return false;
    value = StringToObject(*text, type);
    if (value.IsNull()) value = type.Zero();
    return true;
}

void Properties::LoadFields(Object& cfg, const std::function<void(const FieldInfo&)>& notExist) const {
    for (const FieldInfo* field : cfg.GetType().Fields()) {
        if (field->Has(FieldFlags::Private)) continue;
        Value value;
        if (TryGetForPlace(field->Name, field->Type(), value))
            field->Set(&cfg, value);
        else if (notExist)
            notExist(*field);
    }
}

void Properties::SaveFields(const Object& cfg) {
    for (const FieldInfo* field : cfg.GetType().Fields())
        if (!field->Has(FieldFlags::Private)) PutObject(field->Name, field->Get(&cfg));
}

void Properties::LoadStaticFields(StaticFields fields, const NoStaticField& notExist) const {
    for (const StaticField& field : fields) {
        Value value;
        if (TryGetForPlace(field.Name, field.Access->Type(), value))
            field.Access->Set(field.Place, value);
        else if (notExist)
            notExist(field);
    }
}

void Properties::SaveStaticFields(StaticFields fields) {
    for (const StaticField& field : fields) PutObject(field.Name, field.Access->Get(field.Place));
}

Properties Properties::GetDefaultStaticFields(StaticFields fields, std::string_view prefix) {
    Properties values;
    values.SaveStaticFields(fields);
    return Properties().PutAll(values, prefix);
}

Properties Properties::SaveStaticFieldsToFile(const std::filesystem::path& file, StaticFields fields) {
    Properties properties;
    properties.SaveStaticFields(fields);
    IO::CFiles::WriteAllText(file, properties.ToString());
    return properties;
}

std::optional<Properties> Properties::LoadStaticFieldsFromFile(const std::filesystem::path& file,
                                                               StaticFields fields,
                                                               const NoStaticField& notExist,
                                                               const PropertiesFormat& format) {
    if (!std::filesystem::exists(file)) return std::nullopt;
    Properties properties = ParseText(CUtils::ReadAllText(file), format);
    properties.LoadStaticFields(fields, notExist);
    return properties;
}

// ---- Writing

std::string Properties::ToString(const PropertiesFormat& format, std::string_view prefix) const {
    std::string text;
    for (const auto& [key, value] : *this)
        text.append(prefix).append(key).append(format.Separator).append(value).append(format.NextLine);
    return text;
}

void PropertiesExt::ReadExternal(Properties& prop, IO::IInputStream& input) {
    for (std::int32_t left = input.GetVS32(); left > 0; --left) {
        Text key = input.GetUTF();
        prop.Put(std::move(key), input.GetUTF());
    }
}

void PropertiesExt::WriteExternal(const Properties& prop, IO::IOutputStream& output) {
    output.PutVS32(prop.Count());
    for (const auto& [key, value] : prop) {
        output.PutUTF(key);
        output.PutUTF(value);
    }
}

}  // namespace Varnis
