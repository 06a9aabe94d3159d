#pragma once

#include <optional>

#include "framework/gui/data/Texts.schema.h"
#include "framework/gui/text/Drawable.h"
#include "framework/gui/text/RichText.schema.h"

namespace Varnis::GUI::RichText {

// The size that a picture is to have.
struct ImageZoom {
    float Width = 0;
    float Height = 0;
    ImageFill Filling = ImageFill::Clamp;

    // "24,24" or "24,24,Repeat"; nothing for fewer numbers. A broken one raises FormatException.
    static std::optional<ImageZoom> FromString(std::string_view text);

    bool operator==(const ImageZoom&) const = default;
};

// How letters look, and what they lead to. What is 0, null or empty says nothing.
struct TextAttribute {
    Display::Color fontColor;
    float fontSize = 0;
    Text fontName;
    Display::FontStyle fontStyle = Display::FontStyle::STYLE_PLAIN;
    RichTextAlignment anchor = RichTextAlignment::taNA;  // of the whole line
    Data::TextBorderCount borderCount = Data::TextBorderCount::Null;
    Display::Color borderColor;
    // In the place of each letter: a picture ("path", or "#resource,atlas,tile" out of a cell project), a
    // sprite
    // ("resource,sprite,animation"), or something else.
    Text resImage;
    Text resSprite;
    std::optional<ImageZoom> resImageZoom;
    Text link;
    Ref<TextDrawable> drawable;

    // Whether it says anything but a style.
    bool IsValid() const;
    // Takes over what the other one says. Without `isCover`, its link follows the present one.
    void Combine(const TextAttribute& other, bool isCover);
    static TextAttribute Combine(TextAttribute src, const TextAttribute& dst);

    // Of the style, which has a name for each mixture.
    bool Underline() const;
    void SetUnderline(bool value);

    bool operator==(const TextAttribute& other) const;
};

}  // namespace Varnis::GUI::RichText
