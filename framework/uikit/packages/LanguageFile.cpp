#include "framework/uikit/packages/LanguageFile.h"

#include <pugixml.hpp>
#include <sstream>

#include "framework/core/base/Exceptions.h"

namespace Kui {

LanguageTexts ReadTexts(std::string_view xml) {
    pugi::xml_document document;
    const auto result = document.load_buffer(
        xml.data(), xml.size(), pugi::parse_default | pugi::parse_ws_pcdata_single, pugi::encoding_utf8);
    const pugi::xml_node root = document.child("texts");
    if (!result || !root)
        throw Varnis::FormatException(std::string("This is no file of texts: ") + result.description());
    LanguageTexts texts;
    for (const pugi::xml_node& text : root.children("text"))
        texts[text.attribute("key").value()] = text.text().get();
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
    return stream.str();
}

}  // namespace Kui
