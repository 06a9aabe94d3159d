#pragma once

#include <concepts>
#include <functional>
#include <string_view>
#include <type_traits>
#include <vector>

#include "framework/core/base/Text.h"
#include "framework/reflect/text/Parser.h"
#include "framework/reflect/xml/XmlDocument.h"

namespace Varnis {
class Properties;
}

// Finds attributes, children and texts in XML documents. Names must match exactly. Only elements have names,
// so what is found by name is an element.
namespace Varnis::XmlUtil {

// ---- Attributes. An empty one counts as missing, unless NotNull is false. With IgnoreCase, a name that
// differs only in upper and lower case is taken if no name matches exactly.

bool TryGetAttribute(const pugi::xml_node& e, std::string_view key, Text& value, bool NotNull = true,
                     bool IgnoreCase = false);
// Null if there is no such attribute.
Text GetAttribute(const pugi::xml_node& e, std::string_view key, bool NotNull = true,
                  bool IgnoreCase = false);

// The value as Parser reads it; T's default if there is no such attribute, or if it does not convert.
template <class T>
T GetAttributeAs(const pugi::xml_node& e, std::string_view key, bool NotNull = true,
                 bool IgnoreCase = false) {
    Text text;
    return TryGetAttribute(e, key, text, NotNull, IgnoreCase) ? Parser::StringToObject<T>(text) : T();
}
// Here an empty attribute counts as missing even if NotNull is false.
template <class T>
bool TryGetAttributeAs(const pugi::xml_node& e, std::string_view key, T& value, bool NotNull = true,
                       bool IgnoreCase = false) {
    value = T();
    Text text;
    return TryGetAttribute(e, key, text, NotNull, IgnoreCase) && !text.IsNullOrEmpty() &&
           Parser::TryStringToObject(text, value);
}

// ---- Children. With `deep`, everything below them follows: first all children of a node, then the children
// of each child.

using NodePredicate = std::function<bool(const pugi::xml_node& node)>;

// The first one that matches, or a null node.
pugi::xml_node FindChild(const pugi::xml_node& e, std::string_view childName, bool deep = false);
pugi::xml_node FindChild(const pugi::xml_node& e, const NodePredicate& condition, bool deep = false);
// Return whether there is such a child, and put it into `ret`.
bool TryFindChild(const pugi::xml_node& e, std::string_view childName, pugi::xml_node& ret,
                  bool deep = false);
bool TryFindChild(const pugi::xml_node& e, const NodePredicate& condition, pugi::xml_node& ret,
                  bool deep = false);

template <class Visit>
concept NodeVisit = std::invocable<Visit&, const pugi::xml_node&>;

// Calls `visit` for each child. If `visit` returns true, the walk ends and returns true as well. `visit` may
// remove the node that it gets, and append others. Appended nodes are not visited, but with `deep` the nodes
// inside them are.
template <NodeVisit Visit>
bool ForEachChilds(const pugi::xml_node& node, Visit visit, bool deep = false) {
    const auto isLast = [&](const pugi::xml_node& child) {
        if constexpr (std::is_void_v<std::invoke_result_t<Visit&, const pugi::xml_node&>>) {
            visit(child);
            return false;
        } else {
            return visit(child);
        }
    };
    return !FindChild(node, isLast, deep).empty();
}
// Visits only elements of that name.
template <NodeVisit Visit>
bool ForEachChilds(const pugi::xml_node& node, std::string_view subname, Visit visit, bool deep = false) {
    using Result = std::invoke_result_t<Visit&, const pugi::xml_node&>;
    const auto visitNamed = [&](const pugi::xml_node& child) {
        return child.name() == subname ? visit(child) : Result();
    };
    return ForEachChilds(node, visitNamed, deep);
}

std::vector<pugi::xml_node> ToList(const pugi::xml_node& parent);

// ---- Texts. All text in a node: GetXmlNodeText in XmlDocument.h.

// The text of the first child if that is a text, otherwise null.
Text GetTextValue(const pugi::xml_node& e);

template <class T>
T GetXmlNodeTextAs(const pugi::xml_node& e) {
    return Parser::StringToObject<T>(GetXmlNodeText(e));
}

// ---- Building

// Makes a child element for each key, with its value as text. A key "a.b" makes an element b in an element a.
// With `replace`, an element that exists already gets the new text; otherwise another one is added.
void AppendChilds(pugi::xml_node xml, const Properties& prop, bool replace = true,
                  std::string_view subSplit = ".");

}  // namespace Varnis::XmlUtil
