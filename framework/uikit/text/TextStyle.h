#pragma once

#include <string>
#include <vector>

#include "framework/uikit/Basics.h"

namespace Kui {

// A colour for each corner of something, and all between them for what lies in it.
struct CornerColours {
    Colour UpperLeft, UpperRight, LowerLeft, LowerRight;

    static constexpr CornerColours Of(const Colour& colour) { return {colour, colour, colour, colour}; }
    // At a point, as a share of the size.
    Colour At(const Vector2& share) const;
    constexpr bool IsOneColour() const {
        return UpperLeft == UpperRight && UpperLeft == LowerLeft && UpperLeft == LowerRight;
    }
    friend constexpr bool operator==(const CornerColours&, const CornerColours&) = default;
};

// How letters look. art/ui/styles.txt has all of them.
struct TextStyle {
    // The letters once more, below themselves: outlines, thick lower rims and shadows.
    struct Coat {
        Kui::Colour Colour;
        float Width = 0;  // thicker on each side
        float Drop = 0;   // further down
    };

    std::string Name;
    std::string Font;  // see FontList; empty for that of all others
    float Size = 36;
    // Of the whole text across, and of each line down.
    CornerColours Colours = CornerColours::Of(Colour::Of(0));
    std::vector<Coat> Coats;  // the first one lies next to the letters
};

}  // namespace Kui
