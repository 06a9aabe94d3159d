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

// The functions for XML: documents and their text (XmlDocument.h), objects as XML (XmlObjects.h), the nodes
// of a document (XmlNodes.h), parts that documents share (XmlMacros.h), and here documents in files,
// resources and streams.
namespace Varnis::XmlUtil {

// ---- Reading. A resource or a file that does not exist gives null. Other failures raise an exception; an
// XmlException names the path. Comments in documents are dropped.

// Reads from the stream's position to its end. With autoDisposeStream the stream is closed, also after a
// failure.
XmlDocument LoadXML(IO::Stream& input, bool autoDisposeStream = false);

// With `macro`, the defines of the document are applied, and then its INCLUDE elements (see XmlMacros.h). An
// INCLUDE names a resource by its full path, or by its path from the folder of the document that includes it.
// Included documents are loaded in the same way.
XmlDocument LoadXML(std::string_view path, bool macro = false);
// The same from an open stream, which stays open. INCLUDE elements are searched from the folder of `path`.
XmlDocument LoadXML(std::string_view path, bool macro, IO::Stream& stream);
Task<XmlDocument> LoadXMLAsync(std::string path);

// From a file of this machine. INCLUDE elements also name files of this machine.
XmlDocument LoadXMLFile(const std::filesystem::path& file, bool macro = false);

// T is the C++ type of a field that holds the object, such as Ref<Record>; its default is returned if there
// is no such resource.
template <class T>
T LoadXMLObject(std::string_view path) {
    const XmlDocument doc = LoadXML(path);
    return doc != nullptr ? XmlToObject<T>(doc) : T();
}

// ---- Writing, as UTF-8 with a byte-order mark. An existing file is replaced.

// With autoDisposeStream the stream is closed, also after a failure.
void SaveXML(IO::Stream& output, const XmlDocument& doc, bool autoDisposeStream = false);
void SaveXML(const std::filesystem::path& path, const XmlDocument& xml);

// Write the document that ObjectToXml makes of an object.
void SaveToXML(IO::Stream& output, const Value& data, bool autoDisposeStream = false);
void SaveXMLObject(const std::filesystem::path& path, const Value& data);

// An object as JSON with type names (see JsonParser), and back.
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

// Whether two objects give the same document. If not, the documents are written to the two files.
bool EaualsAndDump(XmlSerializer& ser, const Value& a, const Value& b, const std::filesystem::path& fileA,
                   const std::filesystem::path& fileB);

}  // namespace Varnis::XmlUtil
