#include "framework/reflect/xml/XmlDocument.h"

#include <algorithm>
#include <cstring>
#include <vector>

#include "framework/core/base/DepthLimit.h"
#include "framework/core/log/LazyLogger.h"
#include "framework/reflect/xml/XmlEncoding.h"
#include "framework/reflect/xml/XmlHandle.h"

namespace Varnis::XmlUtil {

namespace {

// Looks for the first element that is nested too deep or, with `Attributes`, has an attribute twice. Every
// document passes here, so the usual element takes few steps.
template <bool Attributes>
struct Inspection : pugi::xml_tree_walker {
    pugi::xml_node Found;
    std::string Fault;

    explicit Inspection(pugi::xml_node doc) { doc.traverse(*this); }

    bool for_each(pugi::xml_node& node) override {
        // The root element has depth 0.
        const bool isDeep = depth() >= DepthLimit;
        if (isDeep && node.type() == pugi::node_element) return Report(node, NestingOverflow("elements"));
        const pugi::xml_attribute first = Attributes ? node.first_attribute() : pugi::xml_attribute();
        if (!IsThere(first) || !IsThere(first.next_attribute())) return true;
        names_.clear();
        for (auto attribute = first; IsThere(attribute); attribute = attribute.next_attribute())
            names_.push_back(attribute.name());
        std::ranges::sort(names_, [](const char* a, const char* b) { return std::strcmp(a, b) < 0; });
        const auto twice = std::ranges::adjacent_find(
            names_, [](const char* a, const char* b) { return std::strcmp(a, b) == 0; });
        return twice == names_.end() ||
               Report(node, "Attribute " + std::string(*twice) + " stands there twice");
    }

private:
    // Ends the search.
    bool Report(pugi::xml_node node, std::string fault) {
        Found = node;
        Fault = std::move(fault);
        return false;
    }

    std::vector<const char*> names_;  // of one element's attributes
};

// The first text or element beside the root element. White space there is removed.
pugi::xml_node FindStray(pugi::xml_document& doc) {
    const pugi::xml_node root = doc.document_element();
    for (pugi::xml_node node = doc.first_child(), next; node; node = next) {
        next = node.next_sibling();
        const bool isText = node.type() == pugi::node_pcdata;
        if (isText && std::string_view(node.value()).find_first_not_of(" \t\r\n") == std::string_view::npos)
            doc.remove_child(node);
        else if (isText || node.type() == pugi::node_cdata ||
                 (node.type() == pugi::node_element && node != root))
            return node;
    }
    return {};
}

// Finds a reference to the character 0, such as "&#x0;". XML has no such character, but pugixml would take it
// for the end of the text around it. In comments and CDATA sections it would be harmless, but is refused as
// well.
std::size_t FindZero(std::string_view text) {
    // Searches for "#", because "&" is more common.
    for (std::size_t hash = text.find('#'); hash != std::string_view::npos; hash = text.find('#', hash + 1)) {
        if (hash == 0 || text[hash - 1] != '&') continue;
        const std::size_t digits = hash + (text.substr(hash + 1).starts_with('x') ? 2 : 1);
        const std::size_t end = text.find_first_not_of('0', digits);
        if (end != std::string_view::npos && end != digits && text[end] == ';') return hash - 1;
    }
    return std::string_view::npos;
}

// `before` is the text in front of the place.
[[noreturn]] void Fail(const std::string& reason, std::string_view before, std::string_view name) {
    const auto line = 1 + std::ranges::count(before, '\n');
    throw XmlException(reason + " in line " + std::to_string(line) +
                       (name.empty() ? "" : " : " + std::string(name)));
}

XmlDocument Read(std::string_view text, std::string_view name, unsigned options) {
    const auto fail = [&](const std::string& reason, std::size_t place) {
        Fail(reason, text.substr(0, place), name);
    };
    const auto failAt = [&](const std::string& reason, std::ptrdiff_t place) {
        fail(reason, static_cast<std::size_t>(std::max<std::ptrdiff_t>(place, 0)));
    };
    // pugixml would take this character for the end of the text.
    if (const std::size_t end = text.find('\0'); end != std::string_view::npos) fail("The character 0", end);

    auto doc = MakeRef<pugi::xml_document>();
    // Without parse_fragment, pugixml would silently drop all text beside the root element.
    options |= pugi::parse_default | pugi::parse_fragment;
    const pugi::xml_parse_result result =
        doc->load_buffer(text.data(), text.size(), options, pugi::encoding_utf8);
    if (!result) failAt(result.description(), result.offset);
    const std::size_t zero = FindZero(text);
    if (zero != std::string_view::npos) fail("Reference to the character 0", zero);
    if (!doc->document_element()) fail("No document element found", 0);
    if (const pugi::xml_node stray = FindStray(*doc)) {
        const bool isElement = stray.type() == pugi::node_element;
        failAt(isElement ? "More than one root element" : "Text beside the root element",
               stray.offset_debug());
    }
    if (const Inspection<true> inspection(*doc); inspection.Found)
        failAt(inspection.Fault, inspection.Found.offset_debug());
    return doc;
}

void AppendText(std::string& text, const pugi::xml_node& node) {
    for (const pugi::xml_node& child : node.children()) {
        const bool isText = child.type() == pugi::node_pcdata || child.type() == pugi::node_cdata;
        if (isText) text += child.value();
        if (child.type() == pugi::node_element) AppendText(text, child);
    }
}

}  // namespace

Log::Logger& Log() {
    static auto& log = *new Log::LazyLogger("XmlUtil");
    return log;
}

XmlDocument FromString(std::string_view xmltext, bool preserveWhitespace) {
    const unsigned options = pugi::parse_comments | (preserveWhitespace ? pugi::parse_ws_pcdata : 0U);
    return Read(xmltext, {}, options);
}

bool TryFromString(std::string_view xmltext, XmlDocument& doc, bool preserveWhitespace) {
    try {
        doc = FromString(xmltext, preserveWhitespace);
    } catch (const XmlException&) {
        doc = nullptr;
    }
    return doc != nullptr;
}

XmlDocument LoadXML(std::span<const std::uint8_t> data, std::string_view name) {
    std::string converted;
    std::string fault;
    const std::string_view text = ToUtf8(data, converted, fault);
    if (!fault.empty()) Fail(fault, text, name);
    return Read(text, name, 0);
}

void CheckNesting(const pugi::xml_document& doc) {
    if (const Inspection<false> inspection(doc); inspection.Found) throw XmlException(inspection.Fault);
}

void CheckNesting(int depth) {
    if (depth > DepthLimit) throw XmlException(NestingOverflow("elements"));
}

std::string GetXmlNodeText(const pugi::xml_node& e) {
    // Elements have no value of their own.
    const pugi::xml_node first = e.first_child();
    if (first && !first.next_sibling() && first.type() == pugi::node_pcdata) return first.value();
    std::string text = e.value();
    AppendText(text, e);
    return text;
}

}  // namespace Varnis::XmlUtil
