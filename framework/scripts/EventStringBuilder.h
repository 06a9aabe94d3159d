#pragma once

#include <concepts>
#include <span>
#include <string>
#include <string_view>

#include "framework/core/types/Value.h"
#include "framework/reflect/xml/XmlDocument.h"
#include "framework/scripts/EventNodes.schema.h"

namespace Varnis::EventTrigger {

// Writes events the way people read them: as markup in which <c color='…'> gives keywords, constants and
// comments their colours, with blocks that are indented by four spaces a level.
class EventStringBuilder {
public:
    static constexpr std::string_view KeywordColor = "FF0000FF";
    static constexpr std::string_view ConstantColor = "FFFF0000";
    static constexpr std::string_view CommentColor = "FF008000";

    // The text that was written so far.
    const std::string& ToString() const { return text_; }

    // ---- Pieces

    // Appends markup as it is.
    EventStringBuilder& Append(std::string_view markup);
    // Appends a node by its own text, an operator by its caption, a collection element by element, and null
    // as a constant.
    EventStringBuilder& AppendValue(const Value& value);
    // "{0}" is the first of the values.
    EventStringBuilder& AppendFormat(std::string_view format, std::span<const Value> values);
    template <class... Values>
    EventStringBuilder& AppendFormat(std::string_view format, const Values&... values) {
        return AppendFormat(format, std::span<const Value>({Value(values)...}));
    }

    static std::string Keyword(std::string_view word) { return Colored(KeywordColor, word); }
    static std::string Constant(std::string_view markup) { return Colored(ConstantColor, markup); }
    // Turns any text into markup that shows it.
    static std::string Plain(std::string_view text);

    // ---- Lines

    EventStringBuilder& AppendLine();
    EventStringBuilder& AppendLine(const Value& value) { return AppendValue(value).AppendLine(); }
    // With a negative number, the indent that the last line break has written is taken back as well.
    EventStringBuilder& Indent(int levels);
    // Writes a pair of braces, and between them what `write` writes, line by line.
    template <std::invocable Write>
    EventStringBuilder& AppendBlock(Write write) {
        Indent(1).Append("{").AppendLine();
        write();
        return Indent(-1).Append("}");
    }
    EventStringBuilder& AppendBlock(const Value& value) {
        return AppendBlock([&] { AppendLine(value); });
    }

    // ---- Documents

    static XmlDocument FunctionDocument(const Data::EventExternalizable& node);
    // Shows a whole event in four sections, whose headings are <f color='…'>.
    static XmlDocument FunctionDocument(const IEventDataNode& event);

private:
    static std::string Colored(std::string_view color, std::string_view markup);

    template <class List>
    void AppendSection(const List& list, std::string_view heading, std::string_view separator);

    std::string text_;
    std::string indent_;
};

}  // namespace Varnis::EventTrigger
