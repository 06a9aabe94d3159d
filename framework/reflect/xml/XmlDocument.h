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

// An XML document. Its nodes are those of pugixml, and valid only as long as a reference to the document
// exists.
using XmlDocument = Ref<pugi::xml_document>;

DEFINE_EXCEPTION(XmlException, FormatException, "The text is no XML.");

struct XmlWriterSettings {
    bool Indent = true;       // a line for each element, two spaces for each level
    bool Declaration = true;  // at the beginning of a document
};

// See also XmlObjects.h for objects as XML, and framework/io/xml/XmlUtil.h for files.
namespace XmlUtil {

// Receives the errors after which the reading of XML goes on.
Log::Logger& Log();

// ---- Reading. Text that is no XML raises an XmlException that tells the line. So does an element that has
// an attribute twice, and a document whose elements are nested deeper than DepthLimit, so code that walks
// through a document needs no limit of its own. Entities that a document defines itself stay as they are
// written, and nothing outside of the document is ever read.

// Comments stay in the document. Text that is only white space is dropped, unless preserveWhitespace is true
// or the text was written as character references.
XmlDocument FromString(std::string_view xmltext, bool preserveWhitespace = false);
// False, and a null `doc`, if the text is no XML.
bool TryFromString(std::string_view xmltext, XmlDocument& doc, bool preserveWhitespace = false);

// Reads a whole file, in the encoding that it names; an unknown encoding is an error. Comments are dropped.
// Errors contain `name`.
XmlDocument LoadXML(std::span<const std::uint8_t> data, std::string_view name = {});

// Raises an XmlException if more than DepthLimit elements are nested. For code that adds to a document after
// it was read, and for recursive walks.
void CheckNesting(const pugi::xml_document& doc);
void CheckNesting(int depth);

// ---- Writing. FromString gives back every text as it was, also carriage returns and mere white space.

std::string ToXmlString(const XmlDocument& doc, const XmlWriterSettings& settings = {});
// One element with its content.
std::string ToXmlString(const pugi::xml_node& element, const XmlWriterSettings& settings = {});

// ---- Texts

// All text inside a node, joined.
std::string GetXmlNodeText(const pugi::xml_node& e);

}  // namespace XmlUtil

}  // namespace Varnis
