#pragma once

#include <string>
#include <vector>

#include "framework/uikit/Basics.h"

namespace Kui {

// A colour for each corner of an area, from which the colours between them are mixed.
struct CornerColours {
    Colour UpperLeft, UpperRight, LowerLeft, LowerRight;

    static constexpr CornerColours Of(const Colour& colour) { return {colour, colour, colour, colour}; }
    // The colour at a point, which is given as shares of the size.
    Colour At(const Vector2& share) const;
    constexpr bool IsOneColour() const {
        return UpperLeft == UpperRight && UpperLeft == LowerLeft && UpperLeft == LowerRight;
    }
    friend constexpr bool operator==(const CornerColours&, const CornerColours&) = default;
};

// How letters look. art/ui/styles.txt has all styles.
struct TextStyle {
    // The letters drawn once more below themselves: for outlines, thick lower rims and shadows.
    struct Coat {
        Kui::Colour Colour;
        float Width = 0;  // how much thicker on each side, in units
        float Drop = 0;   // how much further down, in units
    };

    std::string Name;
    std::string Font;  // see FontList; empty for the usual font
    float Size = 36;
    // Across, the colours spread over the whole text; down, over each line.
    CornerColours Colours = CornerColours::Of(Colour::Of(0));
    std::vector<Coat> Coats;  // the first one lies next to the letters
};

}  // namespace Kui
