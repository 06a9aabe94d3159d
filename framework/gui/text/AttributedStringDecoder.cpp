/*
 * Walks an XML tree and appends its text to an AttributedString, each piece with the attribute in
 * force at that place. Decode calls itself for nested elements: it combines an element's own
 * values with the inherited attribute and hands the result down. DecodeAttribute turns one XML
 * attribute into a field of those own values. Errors that it lets through climb up the recursion
 * to CreateFromXML, which logs them.
 */
#include "framework/gui/text/AttributedStringDecoder.h"

#include <charconv>

#include "framework/core/log/LoggerFactory.h"
#include "framework/core/types/EnumText.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/TextUtils.h"
#include "framework/gui/text/TextDrawableFactory.h"

namespace Varnis::GUI::RichText {

namespace {

void Report(const std::exception& error) {
    Log::LoggerFactory::GetLogger("AttributedStringDecoder")->Error(error.what(), error);
}

Display::Color ParseColor(std::string_view text) {
    text = CUtils::Trim(text);
    std::uint32_t argb = 0;
    // from_chars takes no 0x prefix, so "0xFF" stops at the x and is refused, as is a number of
    // more than 32 bits.
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), argb, 16);
    if (error != std::errc() || end != text.data() + text.size())
        throw FormatException("No colour: " + std::string(text));
    return Display::Color::ToRGBA(argb);
}

// The text is the name or the number of a member.
template <class T>
T ParseMember(std::string_view text, bool ignoreCase = false) {
    return ParseEnum(TypeOf<T>(), text, ignoreCase).template As<T>();
}

}  // namespace

Ref<AttributedString> AttributedStringDecoder::CreateFromXML(std::string_view text,
                                                             const Ref<TextAttribute>& defaultTA) {
    // Parsing happens outside the try block of the other overload, so its exceptions reach the
    // caller.
    return CreateFromXML(XmlUtil::FromString(text), defaultTA);
}

Ref<AttributedString> AttributedStringDecoder::CreateFromXML(const XmlDocument& xml,
                                                             Ref<TextAttribute> defaultTA) {
    if (!defaultTA)
        defaultTA =
            MakeRef<TextAttribute>(TextAttribute{.fontColor = Display::Color::COLOR_WHITE, .fontSize = 16});
    // Created before the try block, so that the letters decoded before an error are still
    // returned.
    const auto text = MakeRef<AttributedString>();
    std::size_t room = MostInherited;
    try {
        Decode(xml->document_element(), defaultTA, room, *text);
    } catch (const std::exception& error) {
        Report(error);
    }
    return text;
}

void AttributedStringDecoder::Decode(const pugi::xml_node& element, const Ref<TextAttribute>& inherited,
                                     std::size_t& room, AttributedString& text) {
    // The sizes come off one budget for the whole tree, since room is passed by reference: an
    // inherited link of 1024 bytes uses up the 4194304 bytes after 4096 elements.
    for (const Text* const one :
         {&inherited->fontName, &inherited->resImage, &inherited->resSprite, &inherited->link}) {
        if (one->View().size() > room) throw FormatException("Too many elements inherit long values.");
        room -= one->View().size();
    }
    TextAttribute own;
    for (const pugi::xml_attribute& attribute : element.attributes()) DecodeAttribute(attribute, own);
    const auto combined = MakeRef<TextAttribute>(TextAttribute::Combine(*inherited, own));
    // If the combination is not valid, the element's own values are dropped and its content looks
    // like its surroundings.
    const Ref<TextAttribute>& attribute = combined->IsValid() ? combined : inherited;

    for (const pugi::xml_node& child : element.children()) {
        const pugi::xml_node_type type = child.type();
        if (type == pugi::node_pcdata || type == pugi::node_cdata) text.Append(child.value(), attribute);
        if (type == pugi::node_element) Decode(child, attribute, room, text);
    }
    // Added after the children, so the content of a p or br element comes before its blank or line
    // break.
    const std::string_view name = element.name();
    if (name == "br") text.Append("\n", attribute);
    if (name == "p") text.Append(" ", attribute);
}

void AttributedStringDecoder::DecodeAttribute(const pugi::xml_attribute& x_attr, TextAttribute& attr) {
    const std::string_view name = x_attr.name(), value = x_attr.value();
    if (name == "color") attr.fontColor = ParseColor(value);
    if (name == "size") attr.fontSize = static_cast<float>(ParseNumber<std::int32_t>(value));
    if (name == "face") attr.fontName = value;
    if (name == "style") attr.fontStyle = ParseMember<Display::FontStyle>(value);
    if (name == "border")
        attr.borderCount = static_cast<Data::TextBorderCount>(ParseNumber<std::int32_t>(value));
    if (name == "bcolor") attr.borderColor = ParseColor(value);
    if (name == "img") attr.resImage = value;
    if (name == "img_zoom") attr.resImageZoom = ImageZoom::FromString(value);
    if (name == "spr") attr.resSprite = value;
    if (name == "link") attr.link = value;
    if (name == "anchor") {
        // Caught here, so that decoding goes on; an exception from another attribute ends it.
        try {
            attr.anchor = ParseMember<RichTextAlignment>(value, true);
        } catch (const std::exception& error) {
            Report(error);
        }
    }
    // The factory is asked about every name, also those handled above.
    if (const auto drawable = TextDrawableFactory::Current().CreateTextDrawable(name, value))
        attr.drawable = drawable;
}

}  // namespace Varnis::GUI::RichText
