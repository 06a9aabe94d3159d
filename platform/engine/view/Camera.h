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

// Shows its scene along the Forward of its object. While it is on, every frame draws it; otherwise it draws
// when Render is called.
class Camera final : public Component {
public:
    using Component::Component;

    // What is there before anything is drawn. All but Nothing clear the depth.
    enum class Clear { Sky, Colour, Depth, Nothing };

    float FieldOfView = 60;  // from the lower edge to the upper one, in degrees
    bool IsOrthographic = false;
    float HalfHeight = 5;  // of what an orthographic one sees
    float NearDistance = 0.3f;
    float FarDistance = 1000;
    Clear Clears = Clear::Sky;
    Vector4 Background{0, 0, 0, 0};
    float Depth = 0;                            // those with a lower one draw first
    std::uint32_t CullingMask = Layers::World;  // the layers that it sees
    bool IsMain = false;                        // the one that others ask for as the main camera
    Vector4 Part{0, 0, 1, 1};                   // of its target: left, bottom, width and height
    std::shared_ptr<Texture> Target;            // a render target; null for the screen
    // Shadows fall within a square around a point so far ahead; its sides are so far from there.
    float ShadowDistance = 22;
    float ShadowReach = 30;

    // Draws once, now. Without a graphics device nothing happens.
    void Render();

    // The size in pixels of the part that it fills.
    Vector2 PixelSize() const;
    Matrix View() const;
    Matrix Projection() const;
    // Of what it sees, in the order left, right, bottom, top, near, far; a point inside is on the positive
    // side of all.
    std::array<Varnis::Geometry::Plane, 6> Planes() const;

    // Points of the world as pixels from the bottom left of the target or screen, and the other way round. Z
    // is the distance ahead, below 0 for what is behind.
    Vector3 WorldToScreen(const Vector3& point) const;
    Vector3 ScreenToWorld(const Vector3& point) const;
    // The same with its own part of the target as 0 to 1.
    Vector3 WorldToViewport(const Vector3& point) const;
    Vector3 ViewportToWorld(const Vector3& point) const;

    void Describe(Fields& fields) override;
};

}  // namespace Engine
