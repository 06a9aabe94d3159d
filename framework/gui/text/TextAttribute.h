#pragma once

#include <optional>

#include "framework/gui/data/Texts.schema.h"
#include "framework/gui/text/Drawable.h"
#include "framework/gui/text/RichText.schema.h"

namespace Varnis::GUI::RichText {

// The look of letters, and their link. A value that is 0, null or empty is not set.
struct TextAttribute {
    Display::Color fontColor;
    float fontSize = 0;
    Text fontName;
    Display::FontStyle fontStyle = Display::FontStyle::STYLE_PLAIN;
    RichTextAlignment anchor = RichTextAlignment::taNA;  // of the whole line
    Data::TextBorderCount borderCount = Data::TextBorderCount::Null;
    Display::Color borderColor;
    // Drawn in place of each letter: a picture ("path", or "#resource,atlas,tile" from a cell project), a
    // sprite ("resource,sprite,animation"), or `drawable`.
    Text resImage;
    Text resSprite;
    std::optional<ImageZoom> resImageZoom;
    Text link;
    Ref<TextDrawable> drawable;

    // Whether anything except the font style is set.
    bool IsValid() const;
    // Takes over the values that are set in the other attribute. Without `isCover`, the other link is
    // appended to the present one.
    void Combine(const TextAttribute& other, bool isCover);
    static TextAttribute Combine(TextAttribute src, const TextAttribute& dst);

    // Underlining is a part of fontStyle, which has a member for each combination.
    bool Underline() const;
    void SetUnderline(bool value);

    bool operator==(const TextAttribute& other) const;
};

}  // namespace Varnis::GUI::RichText
