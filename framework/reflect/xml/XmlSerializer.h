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
// Fields stand in the order of their names, behind them the properties that have the mark XmlSerializable;
// null ones are left out. "type" is there when a value has another type than its place. Arrays are written
// row by row, maps in the order of their keys' texts.
//
// Single values have the text that Parser gives them. Texts come back unchanged, but a null one in a list or
// an array comes back empty, and so do null bytes. Whatever else is null there stays null, or zero where
// there is no null.
//
// Writing raises its errors. Reading goes on without what fails: each error is a warning in the log, and
// OnError tells it. A value that fails is null; a member of an object whose value does not fit keeps what it
// had. Data can only create objects of types that are registered as data and fit their places. Collections
// are read by child node: a comment between elements takes a place.
//
// A serializer keeps nothing between calls. Types, converters and aliases are registered at program start,
// before other threads use any.
class XmlSerializer {
public:
    // With `clone` it is made for copies: members with the mark IgnoreClone take no part.
    explicit XmlSerializer(bool clone = false);
    virtual ~XmlSerializer() = default;

    // Every error that reading goes on without.
    Event<const std::exception&> OnError;

    // Offers each child node of an object before its member is looked for; the element is null for other
    // nodes. A handler says in `isHandled` whether it has taken the child. The last one decides.
    Event<XmlSerializer& /* ser */, const Value& /* data */, const pugi::xml_node& /* e */,
          bool& /* isHandled */>
        OnTrySetField;

    // ---- Whole documents

    // The root element is named after the value's type when there is no name. Null raises
    // NullReferenceException.
    XmlDocument ObjectToXml(const Value& data, const Text& root_name = nullptr);

    // By the type that the root element names; an Exception when it names none.
    Value XmlToObject(const XmlDocument& doc);
    // A root element that names a type which does not fit raises InvalidCastException.
    Value XmlToObject(const TypeInfo& type, const XmlDocument& doc);
    // T is a C++ type of places: Ref<Terrain>.
    template <class T>
    T XmlToObject(const XmlDocument& doc) {
        return XmlToObject(TypeOf<T>(), doc).template As<T>();
    }

    // ---- Single elements, for converters and handlers

    // Without a declared type, the element names that of the value.
    virtual void EncodeToXML(pugi::xml_node data_element, const Value& data, const TypeInfo* decleardType);

    // The element may name a type of its own. One that does not fit raises InvalidCastException; other errors
    // are told as above and give null.
    virtual Value DecodeFromXml(const pugi::xml_node& data_element, const TypeInfo& type);
    // Null raises InvalidCastException when a T cannot be null.
    template <class T>
    T DecodeFromXml(const pugi::xml_node& data_element) {
        return DecodeFromXml(data_element, TypeOf<T>()).template As<T>();
    }

    // ---- Converters of the whole process, asked in the order in which they were added. The first that
    // answers true gives the value.

    using TypeConverter = std::function<bool(XmlSerializer& ser, const pugi::xml_node& dataElement,
                                             const TypeInfo& decleardType, Value& data)>;
    // For what an object, a list, an array or a map holds. `field` tells where.
    using FieldConverter = std::function<bool(XmlSerializer& ser, const pugi::xml_node& dataElement,
                                              const Value& owner, const MemberKey& field, Value& data)>;
    static void AddTypeConverter(TypeConverter func);
    static void AddFieldConverter(FieldConverter func);

    // ---- Names of types, also for the whole process

    using TypeEncodeAlias = std::function<bool(const TypeInfo& type, std::string& typeName)>;
    using TypeDecodeAlias = std::function<bool(std::string_view typeName, const TypeInfo*& outType)>;
    static void AddTypeEncodeAlias(TypeEncodeAlias encode, TypeDecodeAlias decode);

    // Old names in documents, and what they are called now: whole names, and their beginnings. They count
    // only for names that no type has.
    static void SetTypeAlias(const Text& name, const Text& replace);
    static void SetTypeAliasPrefix(const Text& prefix, const Text& replace);
    static void ClearTypeAlias();
    // From the elements SetTypeAlias and SetTypeAliasPrefix in the root, each with a Key and a Value.
    static void LoadAlias(const XmlDocument& doc);

    // The full name, but arrays of every rank end in "[]".
    static std::string EncodeTypeName(const TypeInfo& type);
    // Null for names that data must not use, and for all others that are unknown.
    static const TypeInfo* DecodeTypeName(std::string_view name);
    // With the aliases.
    static const TypeInfo* TryGetAliasType(std::string_view name);

    static void SetTypeToAttribute(pugi::xml_node e, const char* name, const TypeInfo& type);
    // `defaultType` when there is no such attribute, or when it names no type.
    static const TypeInfo* GetTypeFromAttribute(const pugi::xml_node& e, const char* name,
                                                const TypeInfo* defaultType);

protected:
    // Whether a member takes part.
    virtual bool AcceptField(const TypeInfo& type, const XmlMember& field) const;
    virtual bool AcceptProperty(const TypeInfo& type, const XmlMember& property) const;

    // EncodeToXML and DecodeFromXml come to these for everything that is no single value. `type` is that of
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
    // Null when the element holds anything else than one text, or when someone else has to see it.
    const char* PlainText(const pugi::xml_node& element) const;

    // Reads what a child node holds for a place of that type, which key() tells. False when the reader has
    // put plain text into the memory that place() gives.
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
