#pragma once

#include <array>
#include <optional>

#include "base/geometry/BoundingBox.h"
#include "base/geometry/Plane.h"
#include "platform/engine/view/Quality.h"
#include "platform/engine/view/Surroundings.h"
#include "platform/render/ViewBlock.h"

namespace Render {

using Varnis::Geometry::BoundingBox;

// What lies within a view.
class Frustum {
public:
    explicit Frustum(const Matrix& toScreen);
    bool Sees(const BoundingBox& box) const;

private:
    std::array<Varnis::Geometry::Plane, 6> planes_;
};

// From where something is drawn, and in what light.
struct Sight {
    Vector3 Eye;
    Matrix ToScreen;
    // In a studio there is a light behind whoever looks, wherever the sun stands, so that faces are always
    // lit.
    std::optional<Engine::Quaternion> Studio;
    float Seconds = 0;
    bool HasFog = true;
    float OutlineWidth = 0;  // for each metre of distance

    // The place on which shadows fall: a square around a point, and half its side.
    Vector3 ShadowCentre;
    float ShadowReach = 0;  // 0 for no shadows

    // From the world to the light: x and y from -1 to 1, and the depth.
    Matrix Light(const Engine::Surroundings& surroundings) const;
    Vector3 Sun(const Engine::Surroundings& surroundings) const;
    // All but the spots.
    ViewBlock Block(const Engine::Surroundings& surroundings, const Matrix& light) const;
};

inline constexpr int ShadowMapSize = 2048;

Vector4 ToLinear(const Engine::Colour& colour);

}  // namespace Render
