/*
 * Converts between XML and a map of texts by key. ReadTexts is strict: the first thing it does not
 * expect ends in Refuse, so a caller gets either the whole map or an exception.
 */
#include "framework/uikit/packages/LanguageFile.h"

#include <pugixml.hpp>
#include <sstream>

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/TextUtils.h"
#include "framework/core/util/Utf16.h"

namespace Kui {

namespace {

[[noreturn]] void Refuse(const std::string& reason) {
    throw Varnis::FormatException("This is no file of texts: " + reason);
}

// Joins the pieces of one text, as pugixml splits it around comments and CDATA: "a<!-- x -->b"
// arrives as "a" and "b".
std::string ReadText(const pugi::xml_node& text) {
    std::string whole;
    for (const pugi::xml_node& part : text.children()) {
        if (part.type() == pugi::node_element) Refuse("something stands in a text");
        whole += part.value();
    }
    return whole;
}

}  // namespace

LanguageTexts ReadTexts(std::string_view xml) {
    if (Varnis::ReplaceInvalidUtf8(xml) != xml) Refuse("it is no UTF-8");
    pugi::xml_document document;
    // By default pugixml drops text that is only whitespace. The extra flag keeps it where it is
    // the only child, so a text of one space survives.
    const auto result = document.load_buffer(
        xml.data(), xml.size(), pugi::parse_default | pugi::parse_ws_pcdata_single, pugi::encoding_utf8);
    if (!result) Refuse(result.description());
    LanguageTexts texts;
    for (const pugi::xml_node& text : document.document_element().children()) {
        if (text.type() != pugi::node_element) continue;
        const std::string key = text.attribute("key").value();
        if (text.name() != std::string_view("text") || key.empty()) Refuse("a text has no key");
        // The map would silently keep the first of two equal keys, so a failed emplace is refused.
        if (!texts.emplace(key, ReadText(text)).second) Refuse("\"" + key + "\" is there twice");
    }
    if (document.document_element().name() != std::string_view("texts")) Refuse("it has no texts");
    return texts;
}

std::string WriteTexts(const LanguageTexts& texts) {
    pugi::xml_document document;
    pugi::xml_node root = document.append_child("texts");
    for (const auto& [key, text] : texts) {
        pugi::xml_node node = root.append_child("text");
        node.append_attribute("key") = key.c_str();
        node.text() = text.c_str();
    }
    std::ostringstream stream;
    document.save(stream, "  ", pugi::format_default, pugi::encoding_utf8);
    // An unmarked "\r" would be read as the end of a line.
    return Varnis::CUtils::ReplaceAll(stream.str(), "\r", "&#13;");
}

}  // namespace Kui
