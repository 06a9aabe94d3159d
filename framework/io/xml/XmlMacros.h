#pragma once

#include <cstdint>
#include <functional>
#include <string_view>

#include "framework/reflect/xml/XmlDocument.h"

// Parts that a document uses in several places, or takes from other documents. Upper and lower case only
// matter in the names of parameters.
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
// Defines are children of the root, and are applied in their order. If a name comes several times, the last
// define counts, in the place of the first. The content for a reference, a call or an INCLUDE is put behind
// the other children of its parent. References to unknown names stay as they are.
//
// Expansion always ends: a define is not known inside its own expansion, and a document is not included in
// itself. A document that becomes larger than MacroLimit or too deep raises an XmlException. So does one that
// takes far more time than others of its size.
namespace Varnis::XmlUtil {

// The largest size of a whole document in bytes, at first 64 MiB. Set it only at start-up.
std::int64_t MacroLimit() noexcept;
void SetMacroLimit(std::int64_t bytes) noexcept;

void ProcessMacroDefine(const XmlDocument& doc);

// Gives the document that an INCLUDE element names, or null.
using IncludeLoader = std::function<XmlDocument(const pugi::xml_node& include)>;
// Returns the given document, which may be null.
XmlDocument IncludeXML(XmlDocument templateDoc, const IncludeLoader& loadInclude);
// Includes resources by their full path. Defines in them are not applied.
XmlDocument IncludeXML(XmlDocument templateDoc);

// Replaces the parameters of `function` by the attributes of `invoker` or by their defaults.
void ProcessMacroParameter(pugi::xml_node function, const pugi::xml_node& invoker);

// In the attributes and texts of everything below the node. Text that was put in is not searched again.
void ReplaceAllText(pugi::xml_node node, std::string_view src, std::string_view dst);

}  // namespace Varnis::XmlUtil
