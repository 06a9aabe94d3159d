#pragma once

#include <vector>

#include "platform/engine/view/Looks.h"
#include "tools/art/solids/Solids.h"

namespace Art {

// What a surface is painted with: a colour, or two and the pattern that they make.
struct Paint {
    Engine::Colour First;
    Engine::Colour Second = First;
    Engine::Look Look = Engine::Look::Plain;

    friend bool operator==(const Paint&, const Paint&) = default;
};

// Solids of one paint, welded into one surface.
struct Skin {
    Paint Coat;
    float Weld;  // metres, how wide the seams between the solids are
    float Cell;  // metres, of the grid that finds the surface; use a third of the thinnest solid
    std::vector<Solid> Solids;

    // The distance from a point to the surface, less than 0 inside.
    float Distance(const Vector3& point) const;
    BoundingBox Around() const;
    friend bool operator==(const Skin&, const Skin&) = default;
};

// A thing of round solids, in one skin for each paint. Another colour is another skin that simply sticks in
// the first, which gives edges as sharp as with real paint:
//
//     Shape ball(0.05f);
//     ball.In({coral}).Ball({0, 0, 0}, Vector3(0.5f));
//     ball.In({cream}).Ring({0, 0.3f, 0}, 0.4f, 0.04f);
//     const std::shared_ptr<Engine::Mesh> mesh = MakeMesh(ball);
struct Shape {
    std::vector<Skin> Skins;

    // `cell` is Skin::Cell of all skins.
    explicit Shape(float cell) : cell_(cell) {}

    // Begins a skin, to which all solids belong that are added after it.
    Shape& In(const Paint& paint, float weld = 0.02f);

    Shape& Ball(const Vector3& centre, const Vector3& radii, const Vector3& degrees = {});
    Shape& Limb(const Vector3& start, float radius, const Vector3& end, float endRadius);
    Shape& Ring(const Vector3& centre, float radius, float rodRadius,
                const Vector3& axis = Engine::Space::Up);
    Shape& Disc(const Vector3& centre, float radius, float halfHeight, float edge,
                const Vector3& axis = Engine::Space::Up);
    Shape& Box(const Vector3& centre, const Vector3& half, float edge, const Vector3& degrees = {});
    // Limbs of one thickness, from point to point.
    Shape& Tube(const std::vector<Vector3>& points, float radius);
    Shape& Add(const Solid& solid);

    // Turns the last solid into a cut: it takes away from the solids before it.
    Shape& Cut();

private:
    float cell_;
};

}  // namespace Art
