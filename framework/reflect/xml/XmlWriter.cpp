#include <algorithm>

#include "framework/reflect/xml/XmlDocument.h"

namespace Varnis::XmlUtil {

namespace {

constexpr std::string_view WhiteSpace = " \t\r\n";

bool IsText(const pugi::xml_node& node) {
    return node.type() == pugi::node_pcdata || node.type() == pugi::node_cdata;
}

bool IsName(std::string_view text) {
    constexpr std::string_view notFirst = "-.0123456789";
    constexpr std::string_view others = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ_:";
    const auto canStand = [&](char letter) {
        return static_cast<unsigned char>(letter) >= 0x80 ||
               notFirst.find(letter) != std::string_view::npos ||
               others.find(letter) != std::string_view::npos;
    };
    return !text.empty() && notFirst.find(text[0]) == std::string_view::npos &&
           std::ranges::all_of(text, canStand);
}

class Writer {
public:
    explicit Writer(const XmlWriterSettings& settings) : settings_(settings) {}

    std::string Output;

    void Write(const pugi::xml_node& node, int level) {
        switch (node.type()) {
            case pugi::node_element:
                WriteElement(node, level);
                break;
            case pugi::node_pcdata:
                WriteText(node);
                break;
            case pugi::node_cdata:
                Output.append("<![CDATA[").append(node.value()).append("]]>");
                break;
            case pugi::node_comment:
                Output.append("<!--").append(node.value()).append("-->");
                break;
            default:
                break;
        }
    }

    void BreakLine(int level) {
        if (!settings_.Indent) return;
        Output += '\n';
        Output.append(static_cast<std::size_t>(level) * 2, ' ');
    }

private:
    void WriteElement(const pugi::xml_node& element, int level) {
        CheckNesting(level + 1);
        // A document with such a name could not be read again.
        if (!IsName(element.name()))
            throw XmlException("No name of an element : " + std::string(element.name()));
        Output.append("<").append(element.name());
        for (const pugi::xml_attribute& attribute : element.attributes()) {
            Output.append(" ").append(attribute.name()).append("=\"");
            AppendEscaped(attribute.value(), "\"\t\n");
            Output += '"';
        }
        if (!element.first_child()) {
            Output += " />";
            return;
        }
        Output += '>';
        // White space beside a text would become part of it.
        const bool isIndented = !element.find_child(IsText);
        for (const pugi::xml_node& child : element.children()) {
            if (isIndented) BreakLine(level + 1);
            Write(child, level + 1);
        }
        if (isIndented) BreakLine(level);
        Output.append("</").append(element.name()).append(">");
    }

    void WriteText(const pugi::xml_node& node) {
        // A text that is only white space would be read as indentation, so it is escaped.
        const std::string_view text = node.value();
        const bool isAlone = !node.previous_sibling() && !node.next_sibling();
        const bool isBlank = text.find_first_not_of(WhiteSpace) == std::string_view::npos;
        AppendEscaped(text, isAlone && isBlank ? WhiteSpace : "");
    }

    // Writes control characters, and the characters in `special`, as character references.
    void AppendEscaped(std::string_view text, std::string_view special) {
        for (const char letter : text) {
            const bool isControl = letter >= 0 && letter < ' ' && letter != '\t' && letter != '\n';
            if (letter == '&')
                Output += "&amp;";
            else if (letter == '<')
                Output += "&lt;";
            else if (letter == '>')
                Output += "&gt;";
            else if (isControl || special.find(letter) != std::string_view::npos)
                Output.append("&#").append(std::to_string(letter)).append(";");
            else
                Output += letter;
        }
    }

    const XmlWriterSettings settings_;
};

}  // namespace

std::string ToXmlString(const XmlDocument& doc, const XmlWriterSettings& settings) {
    Writer writer(settings);
    if (settings.Declaration) writer.Output = "<?xml version=\"1.0\" encoding=\"utf-8\"?>";
    for (const pugi::xml_node& child : doc->children()) {
        if (!writer.Output.empty()) writer.BreakLine(0);
        writer.Write(child, 0);
    }
    return std::move(writer.Output);
}

std::string ToXmlString(const pugi::xml_node& element, const XmlWriterSettings& settings) {
    Writer writer(settings);
    writer.Write(element, 0);
    return std::move(writer.Output);
}

}  // namespace Varnis::XmlUtil
