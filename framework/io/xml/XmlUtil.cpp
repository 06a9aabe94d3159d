/*
 * Loads XML documents from streams and saves documents or objects to streams and files. Objects
 * become a document first, and both ways of saving get their bytes from FileTextOf, so the output
 * has the same form in a stream and in a file.
 */
#include "framework/io/xml/XmlUtil.h"

#include "framework/core/util/TextEncoding.h"
#include "framework/core/util/Utf16.h"
#include "framework/io/Resource.h"
#include "framework/io/files/CFiles.h"
#include "framework/io/files/StreamReads.h"
#include "framework/io/xml/StreamCloser.h"

namespace Varnis::XmlUtil {

namespace {

std::string FileTextOf(const XmlDocument& doc) {
    return std::string(CUtils::UTF8_BOM) + ReplaceInvalidUtf8(ToXmlString(doc));
}

}  // namespace

XmlDocument LoadXML(IO::Stream& input, bool autoDisposeStream) {
    const StreamCloser closer(autoDisposeStream ? &input : nullptr);
    return LoadXML(IO::IOUtil::ReadToEnd(input));
}

// The path is taken by value because the coroutine still needs it after the wait. Macros and
// includes are not processed.
Task<XmlDocument> LoadXMLAsync(std::string path) {
    const Ref<IO::Stream> stream = co_await IO::Resource::OpenStreamAsync(path);
    if (stream == nullptr) co_return nullptr;
    const StreamCloser closer(stream.Get());
    co_return LoadXML(path, false, *stream);
}

void SaveXML(IO::Stream& output, const XmlDocument& doc, bool autoDisposeStream) {
    const StreamCloser closer(autoDisposeStream ? &output : nullptr);
    output.Write(BytesOf(FileTextOf(doc)));
    output.Flush();
    // The closer hides errors, but this call passes them on.
    if (autoDisposeStream) output.Dispose();
}

void SaveXML(const std::filesystem::path& path, const XmlDocument& xml) {
    // The whole text is made before the file is touched, so an error in the conversion leaves an
    // existing file as it was.
    IO::CFiles::WriteAllBytes(path, BytesOf(FileTextOf(xml)));
}

void SaveToXML(IO::Stream& output, const Value& data, bool autoDisposeStream) {
    SaveXML(output, ObjectToXml(data), autoDisposeStream);
}

void SaveXMLObject(const std::filesystem::path& path, const Value& data) {
    SaveXML(path, ObjectToXml(data));
}

// Compares what the serializer writes, so a difference that does not show in the XML counts as
// equal. If the texts are equal, files from an earlier call stay.
bool EaualsAndDump(XmlSerializer& ser, const Value& a, const Value& b, const std::filesystem::path& fileA,
                   const std::filesystem::path& fileB) {
    const std::string textA = ToXmlString(ser.ObjectToXml(a));
    const std::string textB = ToXmlString(ser.ObjectToXml(b));
    if (textA == textB) return true;
    IO::CFiles::WriteAllText(fileA, textA);
    IO::CFiles::WriteAllText(fileB, textB);
    return false;
}

}  // namespace Varnis::XmlUtil
