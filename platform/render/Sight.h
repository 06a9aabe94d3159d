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

// The space that a camera sees.
class Frustum {
public:
    explicit Frustum(const Matrix& toScreen);
    bool Sees(const BoundingBox& box) const;

private:
    std::array<Varnis::Geometry::Plane, 6> planes_;
};

// The view of one drawing, and its light.
struct Sight {
    Vector3 Eye;
    Matrix ToScreen;
    // Set in a studio, to the rotation of the camera: then the light comes from behind the camera, wherever
    // the sun stands, so that faces are always lit.
    std::optional<Engine::Quaternion> Studio;
    float Seconds = 0;
    bool HasFog = true;
    float OutlineWidth = 0;  // metres for each metre of distance; below 0, metres at any distance

    // Shadows fall within a square: its centre, and half the length of its side in metres.
    Vector3 ShadowCentre;
    float ShadowReach = 0;  // 0 for no shadows

    // The view of the sun for the shadow map: from the world to x and y from -1 to 1, and the depth.
    Matrix Light(const Engine::Surroundings& surroundings) const;
    Vector3 Sun(const Engine::Surroundings& surroundings) const;
    // The values for shaders, without the spots below figures.
    ViewBlock Block(const Engine::Surroundings& surroundings, const Matrix& light) const;
};

inline constexpr int ShadowMapSize = 2048;

Vector4 ToLinear(const Engine::Colour& colour);

}  // namespace Render
