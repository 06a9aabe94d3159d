/*
 * Searches pugixml trees and builds elements from Properties. Nodes are handles into the tree, and
 * a null handle stands for nothing found. The searches for children all end in the FindChild that
 * takes a condition, and the walks of ForEachChilds use it too, so its order and its handling of
 * changes during a walk matter to both.
 */
#include "framework/io/xml/XmlNodes.h"

#include <set>
#include <string>

#include "framework/core/util/TextOrder.h"
#include "framework/io/Properties.h"

namespace Varnis::XmlUtil {

// ---- Attributes

bool TryGetAttribute(const pugi::xml_node& e, std::string_view key, Text& value, bool NotNull,
                     bool IgnoreCase) {
    value = nullptr;
    pugi::xml_attribute found =
        e.find_attribute([&](const pugi::xml_attribute& one) { return one.name() == key; });
    if (!found && IgnoreCase)
        found = e.find_attribute(
            [&](const pugi::xml_attribute& one) { return EqualsIgnoreCase(one.name(), key); });
    // An exact match that is empty ends the search: with name="" and NAME="x", the key name fails
    // under NotNull even if IgnoreCase is set.
    if (!found || (NotNull && *found.value() == '\0')) return false;
    value = found.value();
    return true;
}

Text GetAttribute(const pugi::xml_node& e, std::string_view key, bool NotNull, bool IgnoreCase) {
    Text value;
    TryGetAttribute(e, key, value, NotNull, IgnoreCase);
    return value;
}

// ---- Children

std::vector<pugi::xml_node> ToList(const pugi::xml_node& parent) {
    // A copy of the handles, so a loop over it can remove the current child or append others
    // without disturbing its own iteration.
    return {parent.begin(), parent.end()};
}

// The second loop lists the children anew, so it enters nodes that the condition appended and
// skips those that it removed. It finishes everything below one child before it goes to the next.
pugi::xml_node FindChild(const pugi::xml_node& e, const NodePredicate& condition, bool deep) {
    for (const pugi::xml_node& child : ToList(e))
        if (condition(child)) return child;
    if (!deep) return {};
    for (const pugi::xml_node& child : ToList(e))
        if (const pugi::xml_node found = FindChild(child, condition, true)) return found;
    return {};
}

pugi::xml_node FindChild(const pugi::xml_node& e, std::string_view childName, bool deep) {
    return FindChild(
        e, [&](const pugi::xml_node& child) { return child.name() == childName; }, deep);
}

bool TryFindChild(const pugi::xml_node& e, const NodePredicate& condition, pugi::xml_node& ret, bool deep) {
    ret = FindChild(e, condition, deep);
    return !ret.empty();
}

bool TryFindChild(const pugi::xml_node& e, std::string_view childName, pugi::xml_node& ret, bool deep) {
    ret = FindChild(e, childName, deep);
    return !ret.empty();
}

// ---- Texts

Text GetTextValue(const pugi::xml_node& e) {
    // Text behind another node does not count: a node that holds an element and then a text gives
    // null.
    const pugi::xml_node first = e.first_child();
    return first.type() == pugi::node_pcdata ? Text(first.value()) : Text();
}

// ---- Building

namespace {

void Append(pugi::xml_node xml, const Properties& prop, bool replace, std::string_view subSplit, int depth) {
    CheckNesting(depth);
    const auto take = [&](const std::string& name) {
        const pugi::xml_node present = replace ? xml.child(name.c_str()) : pugi::xml_node();
        return present ? present : xml.append_child(name.c_str());
    };
    // Groups whose elements are all made already. Making them again for each of their keys would take very
    // long.
    std::set<std::string> complete;
    for (const auto& [key, text] : prop) {
        const std::size_t split = key.View().find(subSplit);
        if (split == std::string_view::npos || split == 0) {
            pugi::xml_node element = take(key.Str());
            element.remove_children();
            element.text().set(text.Str().c_str());
            // The element for this key has no children now, so a later key of the same group must
            // build them again. With replace, the keys a.b, a, a.c in this order leave the text of
            // a followed by b and c.
            complete.erase(key.Str());
        } else if (const std::string group = key.Str().substr(0, split); complete.insert(group).second) {
            const std::string_view prefix = key.View().substr(0, split + subSplit.size());
            Append(take(group), prop.SubProperties(prefix), replace, subSplit, depth + 1);
        }
    }
}

}  // namespace

void AppendChilds(pugi::xml_node xml, const Properties& prop, bool replace, std::string_view subSplit) {
    Append(xml, prop, replace, subSplit, 1);
}

}  // namespace Varnis::XmlUtil
