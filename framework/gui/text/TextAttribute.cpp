/*
 * Merges, compares and checks the attributes of letters, and turns zooms into text and back. A
 * value equal to its default counts as not set; IsValid and Combine both build on that. A new
 * field has to be considered in these two and in operator==. The parser for zooms is registered
 * while the static variables of this file are set up.
 */
#include "framework/gui/text/TextAttribute.h"

#include <algorithm>
#include <tuple>

#include "framework/core/types/EnumText.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/TextUtils.h"
#include "framework/gui/text/ImageZoomParser.h"
#include "framework/reflect/text/Parser.h"

namespace Varnis::GUI::RichText {

using Display::FontStyle;

namespace {

// Each style without a line below the letters, and with one.
constexpr std::pair<FontStyle, FontStyle> Underlined[] = {
    {FontStyle::STYLE_PLAIN, FontStyle::STYLE_UNDERLINED},
    {FontStyle::STYLE_BOLD, FontStyle::STYLE_BOLD_UNDERLINED},
    {FontStyle::STYLE_ITALIC, FontStyle::STYLE_ITALIC_UNDERLINED},
    {FontStyle::STYLE_BOLD_ITALIC, FontStyle::STYLE_BOLD_ITALIC_UNDERLINED}};

// Stands here since whoever has zooms links this file.
[[maybe_unused]] const bool areZoomsTexts = (Parser::RegistParser(MakeRef<ImageZoomParser>()), true);

}  // namespace

std::optional<ImageZoom> ImageZoom::FromString(std::string_view text) {
    std::vector<std::string_view> parts = CUtils::Split(text, ',');
    // Empty parts are dropped before counting: "32,,16" gives width 32 and height 16, while "32,"
    // has a single part and gives nothing.
    std::erase(parts, "");
    if (parts.size() < 2) return {};
    ImageZoom zoom{ParseNumber<float>(parts[0]), ParseNumber<float>(parts[1])};
    // Without a third part, Filling keeps its default.
    if (parts.size() > 2) zoom.Filling = ParseEnum(TypeOf<ImageFill>(), parts[2], true).As<ImageFill>();
    return zoom;
}

std::string ImageZoom::ToString() const {
    return Format("{0},{1},{2}", Width, Height, Filling);
}

bool TextAttribute::IsValid() const {
    return fontColor != 0 || fontSize != 0 || !fontName.IsNullOrEmpty() ||
           anchor != RichTextAlignment::taNA || static_cast<int>(borderCount) > 0 || borderColor != 0 ||
           !resImage.IsNullOrEmpty() || !resSprite.IsNullOrEmpty() || resImageZoom || !link.IsNullOrEmpty() ||
           drawable;
}

void TextAttribute::Combine(const TextAttribute& other, bool isCover) {
    // Values that are not set in `other` leave the present ones alone, so merging can add or
    // replace but not clear: bold 20 over red 12 gives red bold 20, and a plain style does not
    // remove bold.
    const auto take = [](auto& mine, const auto& given, bool isSet) {
        if (isSet) mine = given;
    };
    take(fontColor, other.fontColor, other.fontColor != 0);
    take(fontSize, other.fontSize, other.fontSize != 0);
    take(fontName, other.fontName, !other.fontName.IsNullOrEmpty());
    take(fontStyle, other.fontStyle, other.fontStyle != FontStyle::STYLE_PLAIN);
    take(anchor, other.anchor, other.anchor != RichTextAlignment::taNA);
    take(borderCount, other.borderCount, static_cast<int>(other.borderCount) > 0);
    take(borderColor, other.borderColor, other.borderColor != 0);
    take(resImage, other.resImage, !other.resImage.IsNullOrEmpty());
    take(resSprite, other.resSprite, !other.resSprite.IsNullOrEmpty());
    take(resImageZoom, other.resImageZoom, other.resImageZoom.has_value());
    // Cloned instead of shared, because a drawable belongs to its attribute.
    if (other.drawable) drawable = other.drawable->Clone();
    if (!isCover) {
        // The present link comes first: "a" and "b" give "ab".
        link = link.Str() + other.link.Str();
    } else if (!other.link.IsNullOrEmpty()) {
        link = other.link;
    }
}

// `src` is a copy, so the caller's attribute stays as it is. Where both have a value, `dst` wins.
TextAttribute TextAttribute::Combine(TextAttribute src, const TextAttribute& dst) {
    src.Combine(dst, true);
    return src;
}

bool TextAttribute::Underline() const {
    return std::ranges::any_of(Underlined, [this](const auto& pair) { return pair.second == fontStyle; });
}

void TextAttribute::SetUnderline(bool value) {
    for (const auto& [plain, underlined] : Underlined) {
        // Searches for the present style on the side that it has to leave. With true, STYLE_BOLD
        // becomes STYLE_BOLD_UNDERLINED, and a second call finds no match and changes nothing.
        if (fontStyle != (value ? plain : underlined)) continue;
        fontStyle = value ? underlined : plain;
        return;
    }
}

// TestSplitByAttribute uses this to join letters into regions, so a field that is left out here
// would let letters of different looks share one region.
bool TextAttribute::operator==(const TextAttribute& other) const {
    const auto values = [](const TextAttribute& a) {
        return std::tie(a.fontColor.RGBA, a.fontSize, a.fontStyle, a.anchor, a.borderCount,
                        a.borderColor.RGBA, a.fontName, a.resImage, a.resSprite, a.resImageZoom, a.link);
    };
    if (this == &other) return true;
    // After this line, either both drawables are there or neither is.
    if (values(*this) != values(other) || !drawable != !other.drawable) return false;
    // Two null references are equal at the first test, so Equals is called only when both exist.
    // It is needed because clones are separate objects.
    return drawable == other.drawable || drawable->Equals(*other.drawable);
}

}  // namespace Varnis::GUI::RichText
