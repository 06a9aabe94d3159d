#include "framework/reflect/xml/XmlSerializer.h"

#include <algorithm>
#include <typeinfo>
#include <utility>
#include <vector>

#include "framework/core/collections/ArrayND.h"
#include "framework/core/collections/Untyped.h"
#include "framework/core/types/ContainerTypes.h"
#include "framework/core/types/CreateInstance.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/TextOrder.h"
#include "framework/reflect/ReflectionUtil.h"
#include "framework/reflect/text/Parser.h"
#include "framework/reflect/text/ScalarText.h"
#include "framework/reflect/xml/XmlHandle.h"

namespace Varnis {

using XmlUtil::IsThere;

namespace {

// The arrays of a document together may have this many more slots than child nodes.
constexpr std::int32_t EmptySlotsLimit = 65535;

// True for values that do not consist of others.
bool IsSingle(const TypeInfo& type) {
    const TypeKind kind = type.Kind();
    return (kind >= TypeKind::Bool && kind <= TypeKind::Enum) || IsByteBlock(type);
}

void SetText(pugi::xml_node element, const Text& text) {
    if (text.View().find('\0') != std::string_view::npos)
        throw ArgumentException("XML cannot hold the character 0.");
    if (!text.IsNullOrEmpty()) element.append_child(pugi::node_pcdata).set_value(text.Str().c_str());
}

Value DecodeSingle(const pugi::xml_node& element, const TypeInfo& type) {
    std::string text = XmlUtil::GetXmlNodeText(element);
    if (type.Kind() == TypeKind::Text) return PlaceOf<std::string>::Box(std::move(text));
    return IsByteBlock(type) ? ReadByteBlock(text) : Parser::StringToObject(text, type);
}

PlaceReader ElementReader(const ContainerAccess& container) {
    return container.Elements != nullptr ? PlaceReader(*container.Elements) : PlaceReader();
}

// Whether an element was written for a part of a collection.
bool IsSlot(const pugi::xml_node& element) {
    const pugi::xml_node parent = element.parent();
    return parent.attribute("element_type") || parent.parent().attribute("value_type");
}

pugi::xml_node AsElement(const pugi::xml_node& node) {
    return node.type() == pugi::node_element ? node : pugi::xml_node();
}

const TypeInfo& Existing(const TypeInfo* type) {
    if (type == nullptr) throw NotSupportedException("There is no such collection.");
    return *type;
}

std::vector<std::int32_t> LengthsOf(const pugi::xml_node& array) {
    if (const pugi::xml_attribute ranges = array.attribute("ranges")) {
        const auto lengths = Parser::StringToObject<Ref<Array<std::int32_t>>>(ranges.value());
        return {lengths->begin(), lengths->end()};
    }
    const pugi::xml_attribute length = array.attribute("length");
    return {length ? ParseNumber<std::int32_t>(length.value()) : 0};
}

// The type of the value in an element: the type that the element names, or else the declared one. A
// collection gets the element types that the element names.
const TypeInfo& TypeOfElement(const pugi::xml_node& element, const TypeInfo& declared) {
    const TypeInfo& type = *XmlSerializer::GetTypeFromAttribute(element, "type", &declared);
    const auto named = [&](const char* attribute, std::size_t argument) {
        return XmlSerializer::GetTypeFromAttribute(element, attribute, type.Arguments()[argument]);
    };
    const auto withArguments = [&](std::initializer_list<const TypeInfo*> arguments) -> const TypeInfo& {
        if (std::ranges::equal(arguments, type.Arguments())) return type;
        return Existing(ReflectionUtil::GetGenericType(type.Definition(), arguments));
    };
    if (type.Kind() == TypeKind::List) return withArguments({named("element_type", 0)});
    if (type.Kind() == TypeKind::Map) return withArguments({named("key_type", 0), named("value_type", 1)});
    if (type.Kind() != TypeKind::Array) return type;
    const std::string_view ranges = element.attribute("ranges").value();
    const auto rank = static_cast<std::int32_t>(1 + std::ranges::count(ranges, ','));
    return Existing(ReflectionUtil::GetArrayType(*named("element_type", 0), rank));
}

}  // namespace

struct XmlSerializer::Converters {
    std::vector<TypeConverter> ofTypes;
    std::vector<FieldConverter> ofFields;

    static Converters& Shared() {
        static auto& converters = *new Converters;
        return converters;
    }
};

XmlSerializer::XmlSerializer(bool clone) : cloning_(clone), converters_(Converters::Shared()) {}

// Counts one more nested element as long as this object exists.
class XmlSerializer::Nesting {
public:
    explicit Nesting(XmlSerializer& serializer) : depth_(serializer.depth_) {
        XmlUtil::CheckNesting(depth_ + 1);
        ++depth_;
    }
    ~Nesting() { --depth_; }

private:
    int& depth_;
};

void XmlSerializer::AddTypeConverter(TypeConverter func) {
    Converters::Shared().ofTypes.push_back(std::move(func));
}

void XmlSerializer::AddFieldConverter(FieldConverter func) {
    Converters::Shared().ofFields.push_back(std::move(func));
}

// ---- Documents

XmlDocument XmlSerializer::ObjectToXml(const Value& data, const Text& root_name) {
    // The name of an element cannot contain brackets, nor the mark of a generic type.
    const std::string_view typeName = data.Type().Name();
    const std::string name(root_name.IsNull() ? typeName.substr(0, typeName.find_first_of("`["))
                                              : root_name.View());
    auto doc = MakeRef<pugi::xml_document>();
    EncodeToXML(doc->append_child(name.c_str()), data, nullptr);
    return doc;
}

Value XmlSerializer::XmlToObject(const XmlDocument& doc) {
    const TypeInfo* const type = GetTypeFromAttribute(doc->document_element(), "type", nullptr);
    if (type == nullptr) throw Exception("type Attribute not found");
    // What a collection holds, and its dimensions, stand in attributes of their own.
    return XmlToObject(type->Container() != nullptr ? TypeOf<Value>() : *type, doc);
}

Value XmlSerializer::XmlToObject(const TypeInfo& type, const XmlDocument& doc) {
    return DecodeFromXml(doc->document_element(), type);
}

// ---- Members

bool XmlSerializer::AcceptField(const TypeInfo&, const XmlMember& field) const {
    if (field.Mark == nullptr) return !field.Member->Has(FieldFlags::Private);
    return !field.Mark->NoSerialize() && !(cloning_ && field.Mark->IgnoreClone());
}

bool XmlSerializer::AcceptProperty(const TypeInfo& type, const XmlMember& property) const {
    return property.Mark != nullptr && AcceptField(type, property);
}

bool XmlSerializer::Accepts(const TypeInfo& type, const XmlMember& member) const {
    return member.Member->Kind == MemberKind::Field ? AcceptField(type, member)
                                                    : AcceptProperty(type, member);
}

// ---- Writing

void XmlSerializer::EncodeToXML(pugi::xml_node data_element, const Value& data,
                                const TypeInfo* decleardType) {
    if (data.IsNull()) return;
    const Nesting nesting(*this);
    const TypeInfo& type = data.Type();
    if (&type != decleardType) SetTypeToAttribute(data_element, "type", type);
    if (IsSingle(type)) return SetText(data_element, Parser::ObjectToString(data));
    switch (type.Kind()) {
        case TypeKind::Array:
            return EncodeToXMLElementArray(data_element, data);
        case TypeKind::Map:
            return EncodeToXMLElementMap(data_element, data);
        case TypeKind::List:
            return EncodeToXMLElementList(data_element, data);
        default:
            return EncodeToXMLElementFields(data_element, data);
    }
}

void XmlSerializer::EncodeToXMLElementFields(pugi::xml_node data_element, const Value& data) {
    const TypeInfo& type = data.Type();
    for (const XmlMember& member : XmlMembers::Of(type).InOrder()) {
        if (!Accepts(type, member) || !DependOnPropertyAttribute::IsDepend(member.Conditions, data)) continue;
        Value value = member.Member->Get(data.Address());
        if (value.IsNull() && member.IsNotNull) {
            value = ReflectionUtil::CreateDefaultInstance(*member.Type);
            member.Member->Set(data.Address(), value);
        }
        if (!value.IsNull())
            EncodeToXML(data_element.append_child(member.Element.c_str()), value, member.Type);
    }
}

void XmlSerializer::EncodeElements(pugi::xml_node data_element, const Value& elements) {
    const TypeInfo& elementType = *elements.Type().Arguments()[0];
    ForEachElement(elements, [&](const Value& element) {
        EncodeToXML(data_element.append_child("element"), element, &elementType);
        return false;
    });
}

void XmlSerializer::EncodeToXMLElementArray(pugi::xml_node data_element, const Value& array) {
    const TypeInfo& type = array.Type();
    std::string lengths;
    for (const std::int32_t length : type.Container()->Lengths(array.Address()))
        lengths += (lengths.empty() ? "" : ",") + ToText(length);
    SetTypeToAttribute(data_element, "element_type", *type.Arguments()[0]);
    data_element.append_attribute("rank") = type.Rank();
    data_element.append_attribute(type.Rank() == 1 ? "length" : "ranges") = lengths.c_str();
    EncodeElements(data_element, array);
}

void XmlSerializer::EncodeToXMLElementList(pugi::xml_node data_element, const Value& list) {
    SetTypeToAttribute(data_element, "element_type", *list.Type().Arguments()[0]);
    EncodeElements(data_element, list);
}

void XmlSerializer::EncodeToXMLElementMap(pugi::xml_node data_element, const Value& map) {
    const auto types = map.Type().Arguments();
    SetTypeToAttribute(data_element, "key_type", *types[0]);
    SetTypeToAttribute(data_element, "value_type", *types[1]);

    struct Entry {
        std::string text;
        Value key;
        Value value;
    };
    std::vector<Entry> entries;
    ForEachEntry(map, [&](const Value& key, const Value& value) {
        entries.push_back({key.ToString(), key, value});
        return false;
    });
    std::ranges::stable_sort(entries,
                             [](const Entry& a, const Entry& b) { return CompareText(a.text, b.text) < 0; });

    const Nesting nesting(*this);
    for (const Entry& entry : entries) {
        pugi::xml_node element = data_element.append_child("element");
        EncodeToXML(element.append_child("key"), entry.key, types[0]);
        EncodeToXML(element.append_child("value"), entry.value, types[1]);
    }
}

// ---- Reading

void XmlSerializer::Report(const std::exception& error) {
    XmlUtil::Log().Warn(error.what(), error);
    OnError(error);
}

Value XmlSerializer::DecodeFromXml(const pugi::xml_node& data_element, const TypeInfo& type) {
    bool isFitting = true;
    try {
        if (!data_element) throw NullReferenceException();
        if (depth_ == 0) emptySlots_ = 0;
        const Nesting nesting(*this);
        if (Value data; ConvertType(data_element, type, data)) return data;

        const bool hasAttributes = IsThere(data_element.first_attribute());
        const TypeInfo& actual = hasAttributes ? TypeOfElement(data_element, type) : type;
        isFitting = &actual == &type || type.IsAssignableFrom(actual);
        if (!isFitting) throw InvalidCastException("A " + actual.FullName() + " is no " + type.FullName());
        if (IsSingle(actual)) return DecodeSingle(data_element, actual);
        // Collections are written with attributes. An empty element without any, as written by hand, is an
        // empty collection.
        const bool isEmpty = !hasAttributes && !data_element.first_child();
        if (isEmpty && (actual.Container() == nullptr || IsSlot(data_element))) return nullptr;
        if (actual.Kind() == TypeKind::Array) return DecodeFromXMLElementArray(data_element, actual);
        if (actual.Kind() == TypeKind::Map) return DecodeFromXMLElementMap(data_element, actual);
        if (actual.Kind() == TypeKind::List) return DecodeFromXMLElementList(data_element, actual);
        return DecodeFromXMLElementFields(data_element, actual);
    } catch (const std::exception& error) {
        // Callers must learn that the type does not fit. No object has been made yet.
        if (!isFitting) throw;
        Report(error);
        return nullptr;
    }
}

bool XmlSerializer::ConvertType(const pugi::xml_node& element, const TypeInfo& type, Value& data) {
    return std::ranges::any_of(converters_.ofTypes, [&](const TypeConverter& convert) {
        return convert(*this, element, type, data);
    });
}

bool XmlSerializer::ConvertPart(const pugi::xml_node& element, const Value& owner, const MemberKey& key,
                                Value& data) {
    return std::ranges::any_of(converters_.ofFields, [&](const FieldConverter& convert) {
        return convert(*this, element, owner, key, data);
    });
}

const char* XmlSerializer::PlainText(const pugi::xml_node& element) const {
    // Type converters and derived classes have to see every element.
    if (!converters_.ofTypes.empty() || typeid(*this) != typeid(XmlSerializer)) return nullptr;
    const pugi::xml_node text = element.first_child();
    const bool isPlain = text.type() == pugi::node_pcdata && !IsThere(text.next_sibling()) &&
                         !IsThere(element.first_attribute());
    return isPlain ? text.value() : nullptr;
}

template <class Key, class Place>
bool XmlSerializer::DecodePart(const pugi::xml_node& element, const Value& owner, Key key,
                               const TypeInfo& type, Value& data, const PlaceReader& reader, Place place) {
    if (converters_.ofFields.empty() || !ConvertPart(AsElement(element), owner, key(), data)) {
        if (const char* const text = reader ? PlainText(element) : nullptr) {
            reader.Read(text, place());
            return false;
        }
        data = DecodeFromXml(AsElement(element), type);
    }
    if (data.IsNull()) data = type.Zero();
    return true;
}

Value XmlSerializer::DecodeFromXMLElementFields(const pugi::xml_node& data_element, const TypeInfo& type) {
    Value object = ReflectionUtil::CreateInstance(type);
    const XmlMembers& members = XmlMembers::Of(type);
    std::size_t next = 0;
    for (pugi::xml_node child = data_element.first_child(); IsThere(child); child = child.next_sibling()) {
        try {
            bool isHandled = false;
            if (!OnTrySetField.IsEmpty()) OnTrySetField(*this, object, AsElement(child), isHandled);
            if (isHandled) continue;
            const XmlMember* const member = members.Find(child.name(), next);
            if (member != nullptr && Accepts(type, *member)) DecodeMember(child, object, *member);
        } catch (const std::exception& error) {
            Report(error);
        }
    }
    return object;
}

void XmlSerializer::DecodeMember(const pugi::xml_node& child, const Value& object, const XmlMember& member) {
    const MemberInfo& info = *member.Member;
    const auto key = [&] { return MemberKey{&info, nullptr}; };
    const auto place = [&] { return static_cast<std::byte*>(object.Address()) + info.Offset; };
    Value value;
    if (DecodePart(child, object, key, *member.Type, value, member.Reader, place))
        info.Set(object.Address(), value);
}

Value XmlSerializer::DecodeFromXMLElementArray(const pugi::xml_node& data_element, const TypeInfo& type) {
    ParseNumber<std::int32_t>(data_element.attribute("rank").value());
    const std::vector<std::int32_t> lengths = LengthsOf(data_element);
    const auto children = std::distance(data_element.begin(), data_element.end());
    emptySlots_ += std::max<std::int64_t>(CountOfElements(lengths) - children, 0);
    if (emptySlots_ > EmptySlotsLimit) throw FormatException("Too many empty slots.");

    const ContainerAccess& access = *type.Container();
    const PlaceReader reader = ElementReader(access);
    Value array = access.New(type, lengths);
    std::int32_t index = 0;
    const auto key = [&] { return MemberKey{nullptr, index}; };
    const auto place = [&] { return access.PlaceAt(array.Address(), index); };
    for (pugi::xml_node child = data_element.first_child(); IsThere(child);
         child = child.next_sibling(), ++index) {
        Value element;
        if (DecodePart(child, array, key, *type.Arguments()[0], element, reader, place))
            access.SetAt(array.Address(), index, element);
    }
    return array;
}

Value XmlSerializer::DecodeFromXMLElementList(const pugi::xml_node& data_element, const TypeInfo& type) {
    const ContainerAccess& access = *type.Container();
    const PlaceReader reader = ElementReader(access);
    Value list = type.Create();
    std::int32_t index = 0;
    const auto key = [&] { return MemberKey{nullptr, index}; };
    const auto place = [&] { return access.AddPlace(list.Address()); };
    for (pugi::xml_node child = data_element.first_child(); IsThere(child);
         child = child.next_sibling(), ++index) {
        Value element;
        if (DecodePart(child, list, key, *type.Arguments()[0], element, reader, place))
            access.Add(list.Address(), element);
    }
    return list;
}

Value XmlSerializer::DecodeFromXMLElementMap(const pugi::xml_node& data_element, const TypeInfo& type) {
    Value map = type.Create();
    for (pugi::xml_node entry = data_element.first_child(); IsThere(entry); entry = entry.next_sibling()) {
        const pugi::xml_node first = entry.first_child();
        const Value key = DecodeFromXml(AsElement(first), *type.Arguments()[0]);
        if (key.IsNull()) throw ArgumentNullException();
        Value value;
        DecodePart(
            first.next_sibling(), map,
            [&] {
                return MemberKey{nullptr, key};
            },
            *type.Arguments()[1], value, PlaceReader(), [] { return nullptr; });
        type.Container()->AddEntry(map.Address(), key, value);
    }
    return map;
}

}  // namespace Varnis
