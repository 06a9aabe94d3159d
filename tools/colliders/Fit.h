#pragma once

#include <array>
#include <span>
#include <string>
#include <vector>

#include "platform/engine/assets/Mesh.h"
#include "platform/lockstep/physics/Contacts3D.h"

namespace Colliders {

using Engine::Matrix;
using Engine::Vector3;
using Varnis::Geometry::BoundingBox;

using Triangle = std::array<Vector3, 3>;

// The shape of a collider in its own space, including its offset.
class Solid {
public:
    explicit Solid(const Lockstep::Shape3D& shape);

    // The distance from a point to the surface. 0 inside.
    float DistanceTo(const Vector3& point) const;
    // Points all over the surface, including corners and edges.
    std::vector<Vector3> SurfacePoints() const;
    // The point that is one centimetre outside a point of the surface.
    Vector3 InFrontOf(const Vector3& point) const;
    BoundingBox Bounds() const { return {centre_ - reach_, centre_ + reach_}; }

private:
    Lockstep::ShapeKind3D kind_;
    Vector3 centre_;
    Vector3 reach_;  // half the size in each direction
    float radius_;
};

// How well what is drawn fits a collider, in metres.
struct Fit {
    float Outside = 0;  // how far a drawn part sticks out at most
    float Gap = 0;      // the largest distance from the surface of the collider to a drawn part

    // A centimetre, and the rounding errors far from the origin.
    static constexpr float MostOutside = 0.0101f, WidestGap = 0.05f;
    bool IsGood() const { return Outside <= MostOutside && Gap <= WidestGap; }
};

// Both work in the space of the collider. `points` are points of its surface that a player can touch.
float FindGap(std::span<const Vector3> points, std::span<const Triangle> drawn);
Fit Compare(const Solid& solid, std::span<const Triangle> drawn);

// Adds the triangles of a mesh, moved by `place`.
void AddTriangles(const Engine::Mesh& mesh, const Matrix& place, std::vector<Triangle>& triangles);

}  // namespace Colliders
