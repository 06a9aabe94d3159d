#pragma once

#include <cstdint>
#include <pugixml.hpp>
#include <span>
#include <string>
#include <string_view>

#include "framework/core/base/Exceptions.h"
#include "framework/core/base/Ref.h"
#include "framework/core/log/Logger.h"

namespace Varnis {

// An XML document. Its nodes are those of pugixml, and good as long as somebody holds the document.
using XmlDocument = Ref<pugi::xml_document>;

DEFINE_EXCEPTION(XmlException, FormatException, "The text is no XML.");

struct XmlWriterSettings {
    bool Indent = true;       // a line for each element, two spaces for each level
    bool Declaration = true;  // at the beginning of a document
};

// Everything else that belongs here: XmlObjects.h for objects as XML, framework/io/xml/XmlUtil.h for files.
namespace XmlUtil {

// Where those who read XML write what they go on without.
Log::Logger& Log();

// ---- Reading. What is no XML raises an XmlException that tells the line. So does an attribute that stands
// there twice, and a document whose elements nest deeper than DepthLimit, so that whoever walks through one
// needs no limit. Entities that a document
// defines itself stay as they are written, and nothing outside of it is ever read.

// Comments stay. Text that is only white space is dropped, unless it was written as character references.
XmlDocument FromString(std::string_view xmltext, bool preserveWhitespace = false);
// False, and null, when that fails.
bool TryFromString(std::string_view xmltext, XmlDocument& doc, bool preserveWhitespace = false);

// A whole file, in the encoding that it names; an unknown one is an error. Drops comments, too. Errors tell
// `name`.
XmlDocument LoadXML(std::span<const std::uint8_t> data, std::string_view name = {});

// For documents that grow after they were read, and for those who go down into them: raises an XmlException
// when more than DepthLimit elements stand one inside the other.
void CheckNesting(const pugi::xml_document& doc);
void CheckNesting(int depth);

// ---- Writing. FromString gives back every text as it was, also carriage returns and mere white space.

std::string ToXmlString(const XmlDocument& doc, const XmlWriterSettings& settings = {});
// One element with all it holds.
std::string ToXmlString(const pugi::xml_node& element, const XmlWriterSettings& settings = {});

// ---- Texts

// All text in a node, joined.
std::string GetXmlNodeText(const pugi::xml_node& e);

}  // namespace XmlUtil

}  // namespace Varnis
