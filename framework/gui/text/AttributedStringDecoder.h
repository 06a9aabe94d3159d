#pragma once

#include "framework/gui/text/AttributedString.h"
#include "framework/reflect/xml/XmlDocument.h"

namespace Varnis::GUI::RichText {

// Texts out of markup, which is XML:
//
//     <t color="FFFF0000" size="20">Hi<br/><s style="1" link="home">there</s></t>
//
// <br/> ends a line, <p/> is a blank: those between two elements are dropped. Whatever else the elements are
// called, only their attributes count, for all that is in them: color and bcolor (AARRGGBB), size, face,
// style, border, img, img_zoom, spr, link, anchor, and what the TextDrawableFactory knows.
//
// What cannot be read ends the text there, with an error in the log, and so does more than MostInherited. A
// wrong anchor is left out.
class AttributedStringDecoder {
public:
    // In bytes. Each element has a copy of what those around it say, so a short markup could fill the memory.
    static constexpr std::size_t MostInherited = std::size_t{4} << 20;

    virtual ~AttributedStringDecoder() = default;

    // What is no XML raises an XmlException. Without an attribute to begin with, letters are white and 16
    // high.
    Ref<AttributedString> CreateFromXML(std::string_view text, const Ref<TextAttribute>& defaultTA = nullptr);
    virtual Ref<AttributedString> CreateFromXML(const XmlDocument& xml,
                                                Ref<TextAttribute> defaultTA = nullptr);

protected:
    // Applies an attribute of an element.
    virtual void DecodeAttribute(const pugi::xml_attribute& x_attr, TextAttribute& attr);

private:
    // `room` is left of MostInherited.
    void Decode(const pugi::xml_node& element, const Ref<TextAttribute>& inherited, std::size_t& room,
                AttributedString& text);
};

}  // namespace Varnis::GUI::RichText
