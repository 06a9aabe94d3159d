/*
 * Expands defines and parameters in place in a pugixml tree. Declarations first moves the
 * declaring elements out of the tree, then each is applied in turn to what is left: Replacement
 * swaps a marker such as ${title} for a text, and BodyExpansion swaps references for copies of a
 * body. Both charge an XmlGrowth before they add content, so a limit that is exceeded throws first
 * and leaves the tree partly expanded.
 */
#include "framework/io/xml/XmlMacros.h"

#include "framework/core/collections/HashMap.h"
#include "framework/core/util/TextOrder.h"
#include "framework/io/xml/XmlGrowth.h"
#include "framework/io/xml/XmlNodes.h"

namespace Varnis::XmlUtil {

namespace {

std::int64_t macroLimit = 64 << 20;

// Takes the children with the name `element` out of a node, and lists them by their attribute "name". If such
// a name comes again, the later child replaces the earlier one and keeps its place.
class Declarations {
public:
    Declarations(pugi::xml_node parent, std::string_view element) {
        for (const pugi::xml_node& child : ToList(parent)) {
            Text name;
            if (!EqualsIgnoreCase(child.name(), element)) continue;
            if (!TryGetAttribute(child, "name", name, true, true)) continue;
            // The handle points into taken_, so removing the original does not hurt it, but it is
            // valid only while this object lives.
            ByName.Put(name, taken_.append_copy(child));
            parent.remove_child(child);
        }
    }

    HashMap<Text, pugi::xml_node> ByName;

private:
    pugi::xml_document taken_;
};

bool IsParameter(const pugi::xml_attribute& attribute) {
    return StartsWithIgnoreCase(attribute.name(), "param");
}

class Replacement : public pugi::xml_tree_walker {
public:
    Replacement(std::string_view src, std::string_view dst, XmlGrowth& growth)
        : src_(src), dst_(dst), growth_(growth) {}

    // The walk starts below the node given to traverse, so that node's own attributes stay
    // unchanged. So do CDATA sections, which are not node_pcdata.
    bool for_each(pugi::xml_node& node) override {
        for (pugi::xml_attribute& attribute : node.attributes()) Apply(attribute);
        if (node.type() == pugi::node_pcdata) Apply(node);
        return true;
    }

private:
    // With ${a} as src and x as dst, the value 1${a}2 gives replaced = 1x and rest = 2, and 1x2 is
    // stored. The bytes of src are not subtracted from the growth.
    void Apply(auto& place) {
        std::string_view rest = place.value();
        std::string replaced;
        for (std::size_t found; (found = rest.find(src_)) != std::string_view::npos;) {
            growth_.Add(dst_.size());
            replaced.append(rest.substr(0, found)).append(dst_);
            rest.remove_prefix(found + src_.size());
        }
        if (rest.data() != place.value()) place.set_value(replaced.append(rest).c_str());
    }

    const std::string_view src_;
    const std::string_view dst_;
    XmlGrowth& growth_;
};

void ReplaceAllText(pugi::xml_node node, std::string_view src, std::string_view dst, XmlGrowth& growth) {
    Replacement replacement(src, dst, growth);
    node.traverse(replacement);
}

// Replaces the references to a define, and its calls, by copies of its body.
class BodyExpansion {
public:
    BodyExpansion(const Text& name, const pugi::xml_node& define, XmlGrowth& growth)
        : name_(name), define_(define), growth_(growth) {}

    void Expand(pugi::xml_node parent, int depth = 1) {
        CheckNesting(depth);
        // The copies are not expanded further, because a define is not known inside its own expansion.
        std::vector<pugi::xml_node> others;
        for (const pugi::xml_node& child : ToList(parent)) {
            if (Names(child, "define_ref")) {
                Append(parent, define_);
            } else if (Names(child, "define_call")) {
                // The markers are filled in on a copy, so the next call finds the define
                // unchanged. The copy must live until Append has taken its children.
                pugi::xml_document called;
                Append(parent, Fill(called.append_copy(define_), child));
            } else {
                if (child.type() == pugi::node_element) others.push_back(child);
                continue;
            }
            parent.remove_child(child);
        }
        for (const pugi::xml_node& other : others) Expand(other, depth + 1);
    }

private:
    bool Names(const pugi::xml_node& node, std::string_view element) const {
        return EqualsIgnoreCase(node.name(), element) && GetAttribute(node, "name", true, true) == name_;
    }

    // If the call has param1="Start" and the define param1="label", Start replaces #{label}. The
    // attribute names must match exactly here. A parameter without an argument keeps its marker,
    // and the text of an argument is searched again for the markers of later ones.
    pugi::xml_node Fill(pugi::xml_node body, const pugi::xml_node& call) {
        for (const pugi::xml_attribute& argument : call.attributes()) {
            const pugi::xml_attribute parameter = define_.attribute(argument.name());
            if (!parameter || !IsParameter(parameter)) continue;
            const std::string marker = "#{" + std::string(parameter.value()) + "}";
            ReplaceAllText(body, marker, argument.value(), growth_);
        }
        return body;
    }

    void Append(pugi::xml_node parent, const pugi::xml_node& body) {
        growth_.AddCopy(body);
        for (const pugi::xml_node& node : body.children()) parent.append_copy(node);
    }

    const Text& name_;
    const pugi::xml_node define_;
    XmlGrowth& growth_;
};

std::string MarkerOf(const Text& name) {
    return "${" + name.Str() + "}";
}

}  // namespace

std::int64_t MacroLimit() noexcept {
    return macroLimit;
}

void SetMacroLimit(std::int64_t bytes) noexcept {
    macroLimit = bytes;
}

void ProcessMacroDefine(const XmlDocument& doc) {
    XmlWork work;
    ProcessMacroDefine(doc, work);
}

// What a define puts in is searched for later defines, not for earlier ones. If a comes before b,
// a reference to b in the body of a is expanded in b's turn, while a reference to a in the body of
// b stays.
void ProcessMacroDefine(const XmlDocument& doc, XmlWork& work) {
    const pugi::xml_node root = doc->document_element();
    const Declarations defines(root, "define");
    if (defines.ByName.Count() == 0) return;
    XmlGrowth growth(*doc, work);
    for (const auto& [name, define] : defines.ByName) {
        // Charged for each define, used or not, because its search goes through the whole tree.
        growth.AddWalk();
        Text value;
        if (TryGetAttribute(define, "value", value, false, true))
            ReplaceAllText(root, MarkerOf(name), value, growth);
        else
            BodyExpansion(name, define, growth).Expand(root);
    }
    // Expand checks the depth of the elements that it enters, and the copies from its own pass are
    // not among them.
    CheckNesting(*doc);
}

void ProcessMacroParameter(pugi::xml_node function, const pugi::xml_node& invoker) {
    XmlWork work;
    ProcessMacroParameter(function, invoker, work);
}

void ProcessMacroParameter(pugi::xml_node function, const pugi::xml_node& invoker, XmlWork& work) {
    const Declarations parameters(function, "parameter");
    if (parameters.ByName.Count() == 0) return;
    XmlGrowth growth(function, work);
    for (const auto& [name, parameter] : parameters.ByName) {
        growth.AddWalk();
        Text value;
        // An empty attribute of the invoker counts as given: size="" makes ${size} vanish instead
        // of using the default.
        if (!TryGetAttribute(invoker, name, value, false))
            value = GetAttribute(parameter, "default", true, true);
        ReplaceAllText(function, MarkerOf(name), value, growth);
    }
}

void ReplaceAllText(pugi::xml_node node, std::string_view src, std::string_view dst) {
    // The loop in Apply would find an empty src at position 0 again and again without moving on.
    if (src.empty()) throw ArgumentException();
    XmlWork work;
    XmlGrowth growth(node, work);
    ReplaceAllText(node, src, dst, growth);
}

}  // namespace Varnis::XmlUtil
