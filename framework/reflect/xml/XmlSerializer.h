#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "base/events/Event.h"
#include "framework/core/base/Text.h"
#include "framework/core/collections/ObjectParts.h"
#include "framework/reflect/xml/XmlDocument.h"
#include "framework/reflect/xml/XmlMembers.h"

namespace Varnis {

// Turns values of any type into XML documents and back.
//
//     <root type="Samples.Shop">
//       <count>3</count>
//       <extra type="long">7</extra>
//       <grid element_type="int" rank="2" ranges="2,2">
//         <element>1</element> …
//       </grid>
//       <lookup key_type="string" value_type="int">
//         <element><key>x</key><value>1</value></element>
//       </lookup>
//       <tags element_type="string"><element>a</element></tags>
//       <property.Scale>1.5</property.Scale>
//     </root>
//
// Fields are written in the order of their names, followed by the properties with the mark XmlSerializable;
// members that are null are left out. "type" is written if a value has another type than its place. Arrays
// are written row by row, maps in the order of the texts of their keys.
//
// Single values have the text that Parser gives them. Texts come back unchanged, but in a list or an array a
// null text becomes an empty one, and so do null bytes. Other nulls there stay null, or become zero if the
// type has no null.
//
// Errors in writing reach the caller. Reading goes on after an error: it is logged as a warning and passed to
// OnError. A value that fails becomes null; a member whose new value does not fit keeps the old one. Data can
// only create objects of types that are registered as data and fit their places. The elements of a collection
// are its child nodes, so a comment between them counts as one.
//
// A serializer keeps nothing between calls. Register types, converters and aliases at program start, before
// other threads use any serializer.
class XmlSerializer {
public:
    // With `clone`, members with the mark IgnoreClone are left out, as for the copies of
    // XmlUtil::CloneObject.
    explicit XmlSerializer(bool clone = false);
    virtual ~XmlSerializer() = default;

    // Receives every error after which reading goes on.
    Event<const std::exception&> OnError;

    // Called for each child node of an object before its member is looked up; `e` is null for a node that is
    // no element. A handler that has taken the child sets `isHandled`. If there are several handlers, the
    // last one decides.
    Event<XmlSerializer& /* ser */, const Value& /* data */, const pugi::xml_node& /* e */,
          bool& /* isHandled */>
        OnTrySetField;

    // ---- Whole documents

    // If `root_name` is null, the root element is named after the value's type. A null value raises
    // NullReferenceException.
    XmlDocument ObjectToXml(const Value& data, const Text& root_name = nullptr);

    // Reads the type that the root element names. Raises an Exception if it names none.
    Value XmlToObject(const XmlDocument& doc);
    // Raises InvalidCastException if the root element names a type that does not fit `type`.
    Value XmlToObject(const TypeInfo& type, const XmlDocument& doc);
    // T is the C++ type of a field, such as Ref<Terrain>.
    template <class T>
    T XmlToObject(const XmlDocument& doc) {
        return XmlToObject(TypeOf<T>(), doc).template As<T>();
    }

    // ---- Single elements, for converters and handlers

    // The element names the type of the value, unless it is `decleardType`, which may be null.
    virtual void EncodeToXML(pugi::xml_node data_element, const Value& data, const TypeInfo* decleardType);

    // The element may name a type of its own. If that does not fit `type`, InvalidCastException is raised.
    // Other errors are passed to OnError and give null.
    virtual Value DecodeFromXml(const pugi::xml_node& data_element, const TypeInfo& type);
    // Raises InvalidCastException for null if a T cannot be null.
    template <class T>
    T DecodeFromXml(const pugi::xml_node& data_element) {
        return DecodeFromXml(data_element, TypeOf<T>()).template As<T>();
    }

    // ---- Converters of the whole process, asked in the order in which they were added. The first that
    // answers true gives the value.

    using TypeConverter = std::function<bool(XmlSerializer& ser, const pugi::xml_node& dataElement,
                                             const TypeInfo& decleardType, Value& data)>;
    // For the values in an object, a list, an array or a map. `field` is the member, position or key of the
    // value.
    using FieldConverter = std::function<bool(XmlSerializer& ser, const pugi::xml_node& dataElement,
                                              const Value& owner, const MemberKey& field, Value& data)>;
    static void AddTypeConverter(TypeConverter func);
    static void AddFieldConverter(FieldConverter func);

    // ---- Names of types, also for the whole process

    using TypeEncodeAlias = std::function<bool(const TypeInfo& type, std::string& typeName)>;
    using TypeDecodeAlias = std::function<bool(std::string_view typeName, const TypeInfo*& outType)>;
    static void AddTypeEncodeAlias(TypeEncodeAlias encode, TypeDecodeAlias decode);

    // Old names of types in documents, and the present ones: for whole names, and for their beginnings. An
    // alias only counts for names that no type has.
    static void SetTypeAlias(const Text& name, const Text& replace);
    static void SetTypeAliasPrefix(const Text& prefix, const Text& replace);
    static void ClearTypeAlias();
    // Reads aliases from the elements SetTypeAlias and SetTypeAliasPrefix in the root. Each has the child
    // elements Key and Value.
    static void LoadAlias(const XmlDocument& doc);

    // The full name; that of an array ends in "[]", whatever its number of dimensions.
    static std::string EncodeTypeName(const TypeInfo& type);
    // Null for unknown names, and for types that data must not create.
    static const TypeInfo* DecodeTypeName(std::string_view name);
    // Also looks at the aliases.
    static const TypeInfo* TryGetAliasType(std::string_view name);

    static void SetTypeToAttribute(pugi::xml_node e, const char* name, const TypeInfo& type);
    // Returns `defaultType` if there is no such attribute, or if it names no type that data may create.
    static const TypeInfo* GetTypeFromAttribute(const pugi::xml_node& e, const char* name,
                                                const TypeInfo* defaultType);

protected:
    // Whether a member is written and read.
    virtual bool AcceptField(const TypeInfo& type, const XmlMember& field) const;
    virtual bool AcceptProperty(const TypeInfo& type, const XmlMember& property) const;

    // EncodeToXML and DecodeFromXml call these for objects, structures and collections. `type` is the type of
    // the new value.
    virtual void EncodeToXMLElementFields(pugi::xml_node data_element, const Value& data);
    virtual void EncodeToXMLElementArray(pugi::xml_node data_element, const Value& array);
    virtual void EncodeToXMLElementMap(pugi::xml_node data_element, const Value& map);
    virtual void EncodeToXMLElementList(pugi::xml_node data_element, const Value& list);
    virtual Value DecodeFromXMLElementFields(const pugi::xml_node& data_element, const TypeInfo& type);
    virtual Value DecodeFromXMLElementArray(const pugi::xml_node& data_element, const TypeInfo& type);
    virtual Value DecodeFromXMLElementMap(const pugi::xml_node& data_element, const TypeInfo& type);
    virtual Value DecodeFromXMLElementList(const pugi::xml_node& data_element, const TypeInfo& type);

private:
    struct Converters;
    class Nesting;

    bool Accepts(const TypeInfo& type, const XmlMember& member) const;

    void EncodeElements(pugi::xml_node data_element, const Value& elements);

    bool ConvertType(const pugi::xml_node& element, const TypeInfo& type, Value& data);
    bool ConvertPart(const pugi::xml_node& element, const Value& owner, const MemberKey& key, Value& data);
    // The text of an element that holds nothing else and has no attributes. Null for other elements, and if
    // type converters or a derived class have to see every element.
    const char* PlainText(const pugi::xml_node& element) const;

    // Reads the value of a child node for a place of the given type. key() gives the member, position or key
    // for field converters. False if `reader` has put plain text directly into the memory that place() gives;
    // `data` is not set then.
    template <class Key, class Place>
    bool DecodePart(const pugi::xml_node& element, const Value& owner, Key key, const TypeInfo& type,
                    Value& data, const PlaceReader& reader, Place place);
    void DecodeMember(const pugi::xml_node& child, const Value& object, const XmlMember& member);
    void Report(const std::exception& error);

    const bool cloning_;
    const Converters& converters_;
    int depth_ = 0;
    std::int64_t emptySlots_ = 0;
};

}  // namespace Varnis
