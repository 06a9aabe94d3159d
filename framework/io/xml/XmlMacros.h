#pragma once

#include <cstdint>
#include <functional>
#include <string_view>

#include "framework/reflect/xml/XmlDocument.h"

// Parts that a document uses in several places, or takes from other documents. Names of elements and of
// attributes may be in any case here, but for those of parameters.
//
//     <root>
//       <define name="title" value="Lobby"/>                every ${title} becomes Lobby
//       <define name="button" param1="label">               a body, with #{label} for its parameter
//         <button text="#{label}"/>
//       </define>
//       <define_ref name="button"/>                         becomes the body
//       <define_call name="button" param1="Start"/>         the same with Start for #{label}
//       <INCLUDE size="12">parts/frame.xml</INCLUDE>        becomes what the root of that document holds
//     </root>
//
//     <frame>
//       <parameter name="size" default="10"/>               every ${size} here becomes 12
//     </frame>
//
// Defines are children of the root, and are worked through in their order; the last one of a name counts, in
// the place of the first. What takes the place of a reference, a call or an INCLUDE comes behind the other
// children of its parent. What names nothing known stays as it is.
//
// Nothing goes on for ever: in its own expansion a define is not known, nor is a document in its own content.
// A document that grows beyond the limit, or too deep, raises an XmlException. So does one that takes far
// more time than others of that size.
namespace Varnis::XmlUtil {

// Of a whole document, in bytes; at first 64 MiB. Set at start-up.
std::int64_t MacroLimit() noexcept;
void SetMacroLimit(std::int64_t bytes) noexcept;

void ProcessMacroDefine(const XmlDocument& doc);

// Gives the document that an INCLUDE element names, or null.
using IncludeLoader = std::function<XmlDocument(const pugi::xml_node& include)>;
// Returns the same document, also null.
XmlDocument IncludeXML(XmlDocument templateDoc, const IncludeLoader& loadInclude);
// From resources by their full path; defines in them stay as they are.
XmlDocument IncludeXML(XmlDocument templateDoc);

// Replaces the parameters of `function` by the attributes of `invoker` or by their defaults.
void ProcessMacroParameter(pugi::xml_node function, const pugi::xml_node& invoker);

// In the attributes and texts of all that is below the node, in one pass: what comes in is not looked at.
void ReplaceAllText(pugi::xml_node node, std::string_view src, std::string_view dst);

}  // namespace Varnis::XmlUtil
