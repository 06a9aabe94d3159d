#include "framework/reflect/xml/XmlObjects.h"

#include "framework/core/base/ExceptionExt.h"

namespace Varnis::XmlUtil {

XmlDocument ObjectToXml(const Value& data, const Text& root_name) {
    return XmlSerializer().ObjectToXml(data, root_name);
}

std::string ObjectToXmlString(const Value& data, const Text& root_name) {
    return ToXmlString(ObjectToXml(data, root_name));
}

std::string DataToXmlText(const Value& data) {
    try {
        return ObjectToXmlString(data);
    } catch (const std::exception& error) {
        return error.what() + ExceptionExt::StackTrim(error) + '\n';
    }
}

Value XmlToObject(const XmlDocument& doc) {
    return XmlSerializer().XmlToObject(doc);
}

Value XmlToObject(const XmlDocument& doc, const TypeInfo& type) {
    return XmlSerializer().XmlToObject(type, doc);
}

Value XmlTextToObject(std::string_view xml) {
    return XmlToObject(FromString(xml));
}

Value XmlTextToObject(std::string_view xml, const TypeInfo& type) {
    return XmlToObject(FromString(xml), type);
}

Value CloneObject(const Value& src) {
    if (src.IsNull()) return src;
    const TypeInfo& type = src.Type();
    const bool isValue = !type.HasNull() || type.Kind() == TypeKind::Text;
    if (isValue) return src;
    XmlSerializer serializer(true);
    return serializer.XmlToObject(type, serializer.ObjectToXml(src, "cloning"));
}

}  // namespace Varnis::XmlUtil
