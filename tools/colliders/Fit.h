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

// The shape of a collider in its own space, offset included.
class Solid {
public:
    explicit Solid(const Lockstep::Shape3D& shape);

    // From a point to the surface, 0 inside.
    float DistanceTo(const Vector3& point) const;
    // All over its surface, corners and edges included.
    std::vector<Vector3> SurfacePoints() const;
    // A centimetre outwards from a point of the surface.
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
    float Outside = 0;  // the most that something drawn stands out
    float Gap = 0;      // from the collider's surface to what is drawn, at the worst place

    // A centimetre, and what rounding makes of it far from the start.
    static constexpr float MostOutside = 0.0101f, WidestGap = 0.05f;
    bool IsGood() const { return Outside <= MostOutside && Gap <= WidestGap; }
};

// All in the collider's space. Those of its `points` count that somebody can touch.
float FindGap(std::span<const Vector3> points, std::span<const Triangle> drawn);
Fit Compare(const Solid& solid, std::span<const Triangle> drawn);

// Adds the triangles of a mesh, as they lie in the space to which `place` leads.
void AddTriangles(const Engine::Mesh& mesh, const Matrix& place, std::vector<Triangle>& triangles);

}  // namespace Colliders
