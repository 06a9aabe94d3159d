#pragma once

#include <string>
#include <string_view>

#include "framework/reflect/xml/XmlSerializer.h"

// Objects as XML, each call with a new XmlSerializer, which tells the form and what becomes of errors. T is a
// C++ type of places: XmlTextToObject<Ref<Terrain>>(text).
namespace Varnis::XmlUtil {

XmlDocument ObjectToXml(const Value& data, const Text& root_name = nullptr);
std::string ObjectToXmlString(const Value& data, const Text& root_name = nullptr);

// For logs and reports: an error is told in the text.
std::string DataToXmlText(const Value& data);

// By the type that the root element names; an Exception when it names none.
Value XmlToObject(const XmlDocument& doc);
Value XmlToObject(const XmlDocument& doc, const TypeInfo& type);
template <class T>
T XmlToObject(const XmlDocument& doc) {
    return XmlToObject(doc, TypeOf<T>()).template As<T>();
}

// The same from text, as FromString reads it.
Value XmlTextToObject(std::string_view xml);
Value XmlTextToObject(std::string_view xml, const TypeInfo& type);
template <class T>
T XmlTextToObject(std::string_view xml) {
    return XmlTextToObject(xml, TypeOf<T>()).template As<T>();
}

// An object of the same type with copies of all that it holds, by way of XML. Members with the mark
// IgnoreClone have what the constructor gives them. Single values and structures are their own copies.
Value CloneObject(const Value& src);
template <class T>
T CloneObject(const T& src) {
    return CloneObject(Value(src)).template As<T>();
}

}  // namespace Varnis::XmlUtil
