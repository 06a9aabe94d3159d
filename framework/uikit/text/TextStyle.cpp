#include "framework/uikit/text/TextStyle.h"

#include <algorithm>
#include <cmath>

namespace Kui {

Colour CornerColours::At(const Vector2& share) const {
    if (IsOneColour()) return UpperLeft;
    const float x = std::clamp(share.X, 0.0f, 1.0f), y = std::clamp(share.Y, 0.0f, 1.0f);
    const auto mix = [&](std::uint8_t Colour::*part) {
        const auto between = [](float a, float b, float way) { return a + (b - a) * way; };
        const float upper = between(UpperLeft.*part, UpperRight.*part, x);
        const float lower = between(LowerLeft.*part, LowerRight.*part, x);
        return static_cast<std::uint8_t>(std::lround(between(upper, lower, y)));
    };
    return {mix(&Colour::R), mix(&Colour::G), mix(&Colour::B), mix(&Colour::A)};
}

}  // namespace Kui
