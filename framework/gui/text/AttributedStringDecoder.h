#pragma once

#include "framework/gui/text/AttributedString.h"
#include "framework/reflect/xml/XmlDocument.h"

namespace Varnis::GUI::RichText {

// Reads texts from markup, which is XML:
//
//     <t color="FFFF0000" size="20">Hi<br/><s style="1" link="home">there</s></t>
//
// <br/> ends a line. <p/> is a blank, because white space between two elements is dropped. Other elements may
// have any name; only their attributes matter, and they apply to everything inside: color and bcolor
// (AARRGGBB), size, face, style, border, img, img_zoom, spr, link, anchor, and those that the
// TextDrawableFactory knows.
//
// An error ends the text at its place and is logged; so does a markup that needs more than MostInherited. A
// wrong anchor is only logged.
class AttributedStringDecoder {
public:
    // In bytes. Each element has a copy of the texts that it inherits, so a short markup could fill the
    // memory.
    static constexpr std::size_t MostInherited = std::size_t{4} << 20;

    virtual ~AttributedStringDecoder() = default;

    // A text that is no XML raises an XmlException. Without `defaultTA`, letters are white and have the
    // size 16.
    Ref<AttributedString> CreateFromXML(std::string_view text, const Ref<TextAttribute>& defaultTA = nullptr);
    virtual Ref<AttributedString> CreateFromXML(const XmlDocument& xml,
                                                Ref<TextAttribute> defaultTA = nullptr);

protected:
    // Applies an attribute of an element.
    virtual void DecodeAttribute(const pugi::xml_attribute& x_attr, TextAttribute& attr);

private:
    // `room` is what is left of MostInherited, in bytes.
    void Decode(const pugi::xml_node& element, const Ref<TextAttribute>& inherited, std::size_t& room,
                AttributedString& text);
};

}  // namespace Varnis::GUI::RichText
