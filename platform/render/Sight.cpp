#include "platform/render/Sight.h"

#include <cmath>

namespace Render {

namespace {

using Engine::Surroundings;
namespace Space = Engine::Space;

// The colour of outlines and of drawn faces.
constexpr Engine::Colour Ink = Engine::Colour::Of(0x2B2350);
constexpr float ShadowSoftness = 0.09f;  // metres

Vector4 Add(const Vector3& light, float last = 0) {
    return {light, last};
}

}  // namespace

Frustum::Frustum(const Matrix& m) {
    const Vector4 x{m.M11, m.M21, m.M31, m.M41}, y{m.M12, m.M22, m.M32, m.M42}, z{m.M13, m.M23, m.M33, m.M43},
        w{m.M14, m.M24, m.M34, m.M44};
    using Varnis::Geometry::Plane;
    planes_ = {Plane(w + x), Plane(w - x), Plane(w + y), Plane(w - y), Plane(w + z), Plane(w - z)};
}

bool Frustum::Sees(const BoundingBox& box) const {
    const Vector3 middle = (box.Min + box.Max) / 2, half = (box.Max - box.Min) / 2;
    for (const auto& [normal, distance] : planes_) {
        const float reach =
            std::abs(normal.X) * half.X + std::abs(normal.Y) * half.Y + std::abs(normal.Z) * half.Z;
        // Written so that a box that contains NaN is not seen either.
        if (!(Vector3::Dot(normal, middle) + distance + reach >= 0)) return false;
    }
    return true;
}

Vector4 ToLinear(const Engine::Colour& colour) {
    const auto part = [](std::uint8_t value) { return std::pow(static_cast<float>(value) / 255, 2.2f); };
    return {part(colour.R), part(colour.G), part(colour.B), static_cast<float>(colour.A) / 255};
}

Vector3 Sight::Sun(const Surroundings& surroundings) const {
    return Vector3::Normalize(Studio ? Space::Turn(*Studio, Surroundings::FrontLight) : surroundings.Sun);
}

Matrix Sight::Light(const Surroundings& surroundings) const {
    if (ShadowReach <= 0) return Matrix::Identity;
    const Vector3 sun = Sun(surroundings);
    const auto rotation = Space::LookRotation(-sun);
    // The map moves by whole pixels of its own, which keeps the edges of shadows still.
    const float pixel = 2 * ShadowReach / ShadowMapSize;
    const Vector3 right = Space::Turn(rotation, Space::Right), up = Space::Turn(rotation, Space::Up);
    const auto rest = [&](const Vector3& axis) {
        const float place = Vector3::Dot(ShadowCentre, axis);
        return axis * (place - std::floor(place / pixel) * pixel);
    };
    const Vector3 centre = ShadowCentre - rest(right) - rest(up);
    // Objects up to this many metres towards the sun cast shadows into the square.
    const float back = std::max(10.0f, ShadowReach * 2.7f);
    return Space::View(centre + sun * back, rotation) *
           Space::Orthographic(ShadowReach, 1, 0.5f, back * 2.5f);
}

ViewBlock Sight::Block(const Surroundings& surroundings, const Matrix& light) const {
    const Matrix toTexture{{0.5f, 0, 0, 0}, {0, 0.5f, 0, 0}, {0, 0, 0.5f, 0}, {0.5f, 0.5f, 0.5f, 1}};
    const bool isFlat = surroundings.AroundMode == Surroundings::Around::Flat;
    const float softness = ShadowReach > 0 ? ShadowSoftness / (2 * ShadowReach) : 0;
    const float length = surroundings.FogEnd - surroundings.FogStart;
    const bool isLinear = surroundings.FogMode == Surroundings::FogMode::Linear;
    const bool isSquared = surroundings.FogMode == Surroundings::FogMode::ExponentialSquared;
    ViewBlock block;
    block.ToScreen = ToScreen;
    block.FromScreen = Matrix::Invert(ToScreen);
    // Without shadows, every place lies outside of the shadow map.
    block.ToShadow = ShadowReach > 0 ? light * toTexture : Matrix{{}, {}, {}, {9, 9, 9, 1}};
    block.Eye = Add(Eye, Seconds);
    block.Sun = Add(Sun(surroundings), softness);
    block.SunLight = Add(surroundings.SunLight);
    block.AboveLight = Add(isFlat ? surroundings.AroundFlat : surroundings.AroundAbove);
    block.BelowLight = Add(isFlat ? surroundings.AroundFlat : surroundings.AroundBelow);
    block.SkyTop = ToLinear(surroundings.SkyTop);
    block.SkyLow = ToLinear(surroundings.SkyLow);
    block.Fog = Vector4(Vector3(ToLinear(surroundings.FogColour)), isSquared ? 1.0f : 0.0f);
    if (HasFog && surroundings.HasFog)
        block.FogReach = {surroundings.FogDensity, surroundings.FogStart,
                          isLinear ? 1 / std::max(length, 1e-3f) : 0, 0};
    block.Outline = Vector4(Vector3(ToLinear(Ink)), OutlineWidth);
    return block;
}

}  // namespace Render
