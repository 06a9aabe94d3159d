#pragma once

#include <filesystem>
#include <string>
#include <string_view>

#include "framework/core/stream/Stream.h"
#include "framework/core/threading/Task.h"
#include "framework/io/xml/XmlMacros.h"
#include "framework/io/xml/XmlNodes.h"
#include "framework/reflect/json/JsonUtil.h"
#include "framework/reflect/xml/XmlObjects.h"

// Everything for XML: documents and their texts (XmlDocument.h), objects as XML (XmlObjects.h), what stands
// in a document (XmlNodes.h), parts that documents share (XmlMacros.h), and here documents in files,
// resources and streams.
namespace Varnis::XmlUtil {

// ---- Reading. A resource or a file that does not exist gives null. Other failures are raised; an
// XmlException tells the path. Comments are dropped.

// From the stream's position to its end. With autoDisposeStream the stream is closed, also after a failure.
XmlDocument LoadXML(IO::Stream& input, bool autoDisposeStream = false);

// With `macro` the defines of a resource are worked through, and then its INCLUDE elements. Each names a
// resource by its full path, or by the one from the folder of the document that includes it. Included
// documents are loaded in the same way.
XmlDocument LoadXML(std::string_view path, bool macro = false);
// The same from a stream that is open already and stays so. The path serves the INCLUDE elements.
XmlDocument LoadXML(std::string_view path, bool macro, IO::Stream& stream);
Task<XmlDocument> LoadXMLAsync(std::string path);

// From a file of this machine, whose INCLUDE elements name such files.
XmlDocument LoadXMLFile(const std::filesystem::path& file, bool macro = false);

// By the type T, a C++ type of places; T's default when there is no such resource.
template <class T>
T LoadXMLObject(std::string_view path) {
    const XmlDocument doc = LoadXML(path);
    return doc != nullptr ? XmlToObject<T>(doc) : T();
}

// ---- Writing, as UTF-8 with a byte-order mark. A file takes the place of an old one.

// With autoDisposeStream the stream is closed, also after a failure.
void SaveXML(IO::Stream& output, const XmlDocument& doc, bool autoDisposeStream = false);
void SaveXML(const std::filesystem::path& path, const XmlDocument& xml);

// An object as the document that ObjectToXml makes of it.
void SaveToXML(IO::Stream& output, const Value& data, bool autoDisposeStream = false);
void SaveXMLObject(const std::filesystem::path& path, const Value& data);

// An object as type-tagged JSON that names its type, and back.
inline std::string ObjectToJson(const Value& data) {
    return JsonUtil::EncodeObject(data);
}
inline Value JsonToObject(std::string_view text, const TypeInfo& type) {
    return JsonUtil::DecodeObject(text, type);
}
template <class T>
T JsonToObject(std::string_view text) {
    return JsonUtil::DecodeObject<T>(text);
}

// Whether two objects give the same document. If not, both are written to these files.
bool EaualsAndDump(XmlSerializer& ser, const Value& a, const Value& b, const std::filesystem::path& fileA,
                   const std::filesystem::path& fileB);

}  // namespace Varnis::XmlUtil
