#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "base/geometry/Plane.h"
#include "platform/engine/scene/Component.h"
#include "platform/engine/scene/Layers.h"
#include "platform/engine/scene/Space.h"

namespace Engine {

class Texture;

// Shows objects along the Forward of its own object. While it is on, it is drawn in every frame; otherwise
// only when Render is called.
class Camera final : public Component {
public:
    using Component::Component;

    // How the picture begins. All values but Nothing also clear the depth.
    enum class Clear { Sky, Colour, Depth, Nothing };

    float FieldOfView = 60;  // from the lower to the upper edge, in degrees
    bool IsOrthographic = false;
    float HalfHeight = 5;  // half the height that an orthographic camera sees, in metres
    float NearDistance = 0.3f;
    float FarDistance = 1000;
    Clear Clears = Clear::Sky;
    Vector4 Background{0, 0, 0, 0};
    float Depth = 0;                            // cameras with a lower value are drawn first
    std::uint32_t CullingMask = Layers::World;  // the layers that the camera shows
    bool IsMain = false;                        // marks the main camera
    Vector4 Part{0, 0, 1, 1};         // the part of the target that it fills: left, bottom, width and height
    std::shared_ptr<Texture> Target;  // a render target; null for the screen
    // Shadows fall within a square around a point that is ShadowDistance metres ahead. ShadowReach is half
    // the length of its sides, in metres.
    float ShadowDistance = 22;
    float ShadowReach = 30;

    // Draws the camera now. Does nothing without a graphics device.
    void Render();

    // The size in pixels of the part that it fills.
    Vector2 PixelSize() const;
    Matrix View() const;
    Matrix Projection() const;
    // The borders of the visible space: left, right, bottom, top, near, far. A point inside is on the
    // positive side of all.
    std::array<Varnis::Geometry::Plane, 6> Planes() const;

    // Convert between points of the world and pixels from the bottom left of the target or screen. Z is the
    // distance ahead of the camera in metres, below 0 for points behind it.
    Vector3 WorldToScreen(const Vector3& point) const;
    Vector3 ScreenToWorld(const Vector3& point) const;
    // The same, but X and Y go from 0 to 1 in the part of the target that the camera fills.
    Vector3 WorldToViewport(const Vector3& point) const;
    Vector3 ViewportToWorld(const Vector3& point) const;

    void Describe(Fields& fields) override;
};

}  // namespace Engine
