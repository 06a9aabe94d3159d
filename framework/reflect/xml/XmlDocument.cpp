#include "framework/reflect/xml/XmlDocument.h"

#include <algorithm>

#include "framework/core/base/DepthLimit.h"
#include "framework/core/log/LazyLogger.h"
#include "framework/core/util/Utf16.h"

namespace Varnis::XmlUtil {

namespace {

// The first element that stands too deep; a null node when there is none.
pugi::xml_node FindTooDeep(pugi::xml_node doc) {
    struct Search : pugi::xml_tree_walker {
        pugi::xml_node Found;

        bool for_each(pugi::xml_node& node) override {
            // The root element has depth 0.
            if (depth() < DepthLimit || node.type() != pugi::node_element) return true;
            Found = node;
            return false;
        }
    } search;
    doc.traverse(search);
    return search.Found;
}

// Text, or an element, beside the root element. White space may stand there; it is removed.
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

// A reference to the character 0, such as "&#x0;". XML has none, but pugixml would take it for the end of the
// text around it. Nobody writes one in a comment or a CDATA section, where it would be harmless.
std::size_t FindZero(std::string_view text) {
    std::size_t found = 0;
    while ((found = text.find("&#", found)) != std::string_view::npos) {
        const std::size_t digits = found + (text.substr(found + 2).starts_with('x') ? 3 : 2);
        const std::size_t end = text.find_first_not_of('0', digits);
        if (end != std::string_view::npos && end != digits && text[end] == ';') return found;
        found = digits;
    }
    return found;
}

XmlDocument Read(std::span<const std::uint8_t> text, std::string_view name, unsigned options,
                 pugi::xml_encoding encoding) {
    auto doc = MakeRef<pugi::xml_document>();
    // As a whole document, pugixml would drop all text beside the root element.
    options |= pugi::parse_default | pugi::parse_fragment;
    const pugi::xml_parse_result result = doc->load_buffer(text.data(), text.size(), options, encoding);

    const auto fail = [&](const std::string& reason, std::ptrdiff_t offset) {
        // It counts bytes of UTF-8, whatever the text is written in.
        const bool isUtf16 =
            result.encoding == pugi::encoding_utf16_le || result.encoding == pugi::encoding_utf16_be;
        const std::size_t end =
            static_cast<std::size_t>(std::max<std::ptrdiff_t>(offset, 0)) * (isUtf16 ? 2 : 1);
        const auto line = 1 + std::ranges::count(text.first(std::min(end, text.size())), std::uint8_t{'\n'});
        throw XmlException(reason + " in line " + std::to_string(line) +
                           (name.empty() ? "" : " : " + std::string(name)));
    };
    if (!result) fail(result.description(), result.offset);
    const std::size_t zero = FindZero({reinterpret_cast<const char*>(text.data()), text.size()});
    if (zero != std::string_view::npos)
        fail("Reference to the character 0", static_cast<std::ptrdiff_t>(zero));
    if (!doc->document_element()) fail("No document element found", 0);
    if (const pugi::xml_node stray = FindStray(*doc)) {
        const bool isElement = stray.type() == pugi::node_element;
        fail(isElement ? "More than one root element" : "Text beside the root element", stray.offset_debug());
    }
    if (const pugi::xml_node deep = FindTooDeep(*doc)) fail(NestingOverflow("elements"), deep.offset_debug());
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
    return Read(BytesOf(xmltext), {}, options, pugi::encoding_utf8);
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
    return Read(data, name, 0, pugi::encoding_auto);
}

void CheckNesting(const pugi::xml_document& doc) {
    if (FindTooDeep(doc)) throw XmlException(NestingOverflow("elements"));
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
