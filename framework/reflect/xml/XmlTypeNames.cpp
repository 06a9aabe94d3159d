#include <algorithm>
#include <vector>

#include "framework/core/collections/HashMap.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/reflect/xml/XmlSerializer.h"

// The names of types in XML documents.
namespace Varnis {

namespace {

struct Names {
    HashMap<Text, Text> aliases;
    HashMap<Text, Text> prefixes;
    std::vector<XmlSerializer::TypeEncodeAlias> encoders{[](const TypeInfo& type, std::string& name) {
        name = XmlSerializer::EncodeTypeName(type);
        return !type.Arguments().empty();
    }};
    std::vector<XmlSerializer::TypeDecodeAlias> decoders{[](std::string_view name, const TypeInfo*& type) {
        type = XmlSerializer::DecodeTypeName(name);
        return type != nullptr;
    }};
};

Names& Shared() {
    static auto& names = *new Names;
    return names;
}

// Most attributes name the expected type. The name of an array does not tell its number of dimensions, but
// the expected type does.
bool IsNameOf(std::string_view name, const TypeInfo& type) {
    return name == type.FullName() || (name.ends_with(']') && name == XmlSerializer::EncodeTypeName(type));
}

const TypeInfo* FindNamed(std::string_view name) {
    const TypeInfo* type = nullptr;
    for (const auto& decode : Shared().decoders)
        if (decode(name, type)) return type;
    return XmlSerializer::TryGetAliasType(name);
}

}  // namespace

void XmlSerializer::AddTypeEncodeAlias(TypeEncodeAlias encode, TypeDecodeAlias decode) {
    Shared().encoders.push_back(std::move(encode));
    Shared().decoders.push_back(std::move(decode));
}

void XmlSerializer::SetTypeAlias(const Text& name, const Text& replace) {
    Shared().aliases.Put(name, replace);
}

void XmlSerializer::SetTypeAliasPrefix(const Text& prefix, const Text& replace) {
    Shared().prefixes.Put(prefix, replace);
}

void XmlSerializer::ClearTypeAlias() {
    Shared().aliases.Clear();
    Shared().prefixes.Clear();
}

void XmlSerializer::LoadAlias(const XmlDocument& doc) {
    const auto textOf = [](const pugi::xml_node& alias, const char* name) {
        const pugi::xml_node part = alias.child(name);
        if (!part) throw XmlException(std::string(alias.name()) + " without " + name);
        return XmlUtil::GetXmlNodeText(part);
    };
    for (const pugi::xml_node& alias : doc->document_element().children()) {
        const std::string_view name = alias.name();
        if (name == "SetTypeAlias") SetTypeAlias(textOf(alias, "Key"), textOf(alias, "Value"));
        if (name == "SetTypeAliasPrefix") SetTypeAliasPrefix(textOf(alias, "Key"), textOf(alias, "Value"));
    }
}

std::string XmlSerializer::EncodeTypeName(const TypeInfo& type) {
    if (type.Arguments().empty()) return type.FullName();
    if (type.Kind() == TypeKind::Array) return EncodeTypeName(*type.Arguments()[0]) + "[]";
    std::string name(type.Definition());
    for (char separator = '['; const TypeInfo* argument : type.Arguments()) {
        name.append(1, separator).append("[").append(EncodeTypeName(*argument)).append("]");
        separator = ',';
    }
    return name + ']';
}

const TypeInfo* XmlSerializer::DecodeTypeName(std::string_view name) {
    return ReflectionUtil::GetDataType(name);
}

const TypeInfo* XmlSerializer::TryGetAliasType(std::string_view name) {
    if (const Text* replace = Shared().aliases.Find(name)) {
        if (const TypeInfo* type = DecodeTypeName(*replace)) return type;
    }
    for (const auto& [prefix, replace] : Shared().prefixes) {
        if (!name.starts_with(prefix)) continue;
        const TypeInfo* const type =
            DecodeTypeName(replace.Str() + std::string(name.substr(prefix.View().size())));
        if (type != nullptr) return type;
    }
    return DecodeTypeName(name);
}

void XmlSerializer::SetTypeToAttribute(pugi::xml_node e, const char* name, const TypeInfo& type) {
    std::string typeName;
    const auto& encoders = Shared().encoders;
    const bool isEncoded = std::any_of(encoders.begin(), encoders.end(),
                                       [&](const auto& encode) { return encode(type, typeName); });
    e.append_attribute(name).set_value((isEncoded ? typeName : type.FullName()).c_str());
}

const TypeInfo* XmlSerializer::GetTypeFromAttribute(const pugi::xml_node& e, const char* name,
                                                    const TypeInfo* defaultType) {
    const std::string_view typeName = e.attribute(name).value();
    if (typeName.empty() || (defaultType != nullptr && IsNameOf(typeName, *defaultType))) return defaultType;
    const TypeInfo* const type = FindNamed(typeName);
    return type != nullptr && type->IsData() ? type : defaultType;
}

}  // namespace Varnis
