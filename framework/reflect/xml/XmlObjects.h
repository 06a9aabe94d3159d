#pragma once

#include <string>
#include <string_view>

#include "framework/reflect/xml/XmlSerializer.h"

// Objects as XML. Each call uses a new XmlSerializer, which describes the format and what happens to errors.
// T is the C++ type of a field: XmlTextToObject<Ref<Terrain>>(text).
namespace Varnis::XmlUtil {

XmlDocument ObjectToXml(const Value& data, const Text& root_name = nullptr);
std::string ObjectToXmlString(const Value& data, const Text& root_name = nullptr);

// For logs and reports: after an error, the text describes the error.
std::string DataToXmlText(const Value& data);

// Reads the type that the root element names. Raises an Exception if it names none.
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

// A copy of an object and of everything that it holds, made by way of XML. Members with the mark IgnoreClone
// have the values that the constructor gives them. Single values and structures are returned as they are.
Value CloneObject(const Value& src);
template <class T>
T CloneObject(const T& src) {
    return CloneObject(Value(src)).template As<T>();
}

}  // namespace Varnis::XmlUtil
