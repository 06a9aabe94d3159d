#include "tools/art/clothes/FacePaint.h"

#include <cmath>

namespace Art {

namespace {

constexpr Vector3 White(1);
constexpr float HeadHeight = 1.37f;

bool IsInOval(float x, float y, float width, float height) {
    const float across = x / width, up = y / height;
    return across * across + up * up < 1;
}

// The distance from the edge of an oval, less than 0 inside.
float FromOval(float x, float y, float width, float height) {
    return (std::hypot(x / width, y / height) - 1) * std::min(width, height);
}

}  // namespace

Vector3 FacePaint::At(const Vector3& place) const {
    if (place.Z < 0) return Skin;
    const float x = std::abs(place.X), y = place.Y - HeadHeight, side = place.X < 0 ? -1.0f : 1.0f;
    const float open = Mood.X, mouth = Mood.Y;

    // From the topmost paint, the mouth, down to the skin.
    const float mouthY = y + 0.155f;
    if (mouth > 0.1f) {
        if (mouthY < 0.012f && IsInOval(x, mouthY - 0.012f, 0.088f, 0.1f * mouth)) {
            if (mouthY > -0.008f) return White;
            return IsInOval(x, mouthY + 0.095f * mouth, 0.055f, 0.045f) ? Vector3(1, 0.22f, 0.28f)
                                                                        : Vector3(0.25f, 0.02f, 0.06f);
        }
    } else {
        const float bent = (mouthY + 0.018f) * (mouth < -0.1f ? -1.0f : 1.0f);
        if (x < 0.058f && std::abs(bent - 6 * x * x) < 0.0105f) return Ink;
    }

    const float browX = x - 0.172f, browY = y - 0.13f - 0.025f * Mood.Z;
    if (std::abs(browX) < 0.05f && std::abs(browY + 5 * browX * browX + 0.12f * browX) < 0.012f)
        return Ink * 1.6f;

    const float eyeX = (x - 0.172f) / (1 + Mood.W), eyeY = (y + 0.015f) / (1 + Mood.W);
    if (open > 0.2f) {
        if (IsInOval(eyeX - 0.022f * side, eyeY + 0.04f * open, 0.01f, 0.01f * open)) return White;
        if (IsInOval(eyeX + 0.018f * side, eyeY - 0.042f * open, 0.023f, 0.025f * open)) return White;
        if (IsInOval(eyeX, eyeY, 0.064f, 0.092f * open)) {
            if (IsInOval(eyeX, eyeY + 0.01f, 0.033f, 0.041f * open)) return Ink;
            if (IsInOval(eyeX, eyeY + 0.06f, 0.034f, 0.021f * open)) return (Eyes + White) * 0.5f;
            return IsInOval(eyeX, eyeY + 0.03f, 0.051f, 0.056f * open) ? Eyes : Ink;
        }
    } else if (eyeY > -0.02f && std::abs(FromOval(eyeX, eyeY + 0.03f, 0.062f, 0.066f)) < 0.013f) {
        return Ink;
    }

    if (IsInOval(x - 0.29f, y + 0.13f, 0.07f, 0.056f)) return Skin * 0.58f + Vector3(1, 0.22f, 0.24f) * 0.42f;
    return Skin;
}

}  // namespace Art
