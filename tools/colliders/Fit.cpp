#include "tools/colliders/Fit.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/lockstep/numbers/Floats.h"

namespace Colliders {

namespace {

using Lockstep::ShapeKind3D;

// The regions around a triangle tell which of its parts is nearest.
float Distance(const Vector3& point, const Triangle& triangle) {
    const auto& [a, b, c] = triangle;
    const Vector3 normal = Vector3::Cross(b - a, c - a);
    const float area = normal.Length();
    const auto toEdge = [&](const Vector3& from, const Vector3& to) {
        const Vector3 way = to - from;
        const float share = Vector3::Dot(point - from, way) / std::max(way.LengthSquared(), 1e-12f);
        return Vector3::Distance(point, from + way * std::clamp(share, 0.0f, 1.0f));
    };
    const auto isInside = [&](const Vector3& from, const Vector3& to) {
        return Vector3::Dot(Vector3::Cross(to - from, point - from), normal) >= 0;
    };
    if (area > 1e-9f && isInside(a, b) && isInside(b, c) && isInside(c, a))
        return std::abs(Vector3::Dot(point - a, normal)) / area;
    return std::min({toEdge(a, b), toEdge(b, c), toEdge(c, a)});
}

}  // namespace

Solid::Solid(const Lockstep::Shape3D& shape)
    : kind_(shape.Kind), centre_(ToVector(shape.Offset)), radius_(shape.Radius.ToFloat()) {
    const float half = shape.Height.ToFloat() / 2;
    reach_ = kind_ == ShapeKind3D::Box      ? ToVector(shape.HalfExtents)
             : kind_ == ShapeKind3D::Sphere ? Vector3(radius_)
                                            : Vector3(radius_, std::max(half, radius_), radius_);
}

float Solid::DistanceTo(const Vector3& point) const {
    const Vector3 way = point - centre_;
    if (kind_ == ShapeKind3D::Box) return Vector3::Distance(way, Vector3::Clamp(way, -reach_, reach_));
    const float line = reach_.Y - radius_;
    return std::max(Vector3::Distance(way, {0, std::clamp(way.Y, -line, line), 0}) - radius_, 0.0f);
}

std::vector<Vector3> Solid::SurfacePoints() const {
    std::vector<Vector3> points;
    if (kind_ == ShapeKind3D::Box) {
        // Neighbouring points are about 40 cm apart, with 5 to 21 of them along a side.
        const auto stepsOf = [](float half) { return std::clamp(static_cast<int>(half * 5), 4, 20); };
        const int x = stepsOf(reach_.X), y = stepsOf(reach_.Y), z = stepsOf(reach_.Z);
        for (int i = 0; i <= x; ++i)
            for (int j = 0; j <= y; ++j)
                for (int k = 0; k <= z; ++k) {
                    if (i % x != 0 && j % y != 0 && k % z != 0) continue;
                    const auto share = [](int step, int steps) {
                        return 2 * static_cast<float>(step) / static_cast<float>(steps) - 1;
                    };
                    points.push_back(centre_ + reach_ * Vector3(share(i, x), share(j, y), share(k, z)));
                }
        return points;
    }
    // Points on a spiral are evenly spread over a ball. Its halves are then moved apart.
    constexpr int count = 400;
    const float line = reach_.Y - radius_;
    for (int i = 0; i < count; ++i) {
        const float height = 1 - 2 * (static_cast<float>(i) + 0.5f) / count;
        const float angle = static_cast<float>(i) * std::numbers::pi_v<float> * (3 - std::sqrt(5.0f));
        const float across = std::sqrt(1 - height * height);
        const Vector3 way(across * std::cos(angle), height, across * std::sin(angle));
        points.push_back(centre_ + way * radius_ + Vector3(0, std::copysign(line, height), 0));
    }
    return points;
}

Vector3 Solid::InFrontOf(const Vector3& point) const {
    return centre_ + (point - centre_) * (reach_ + Vector3(0.01f)) / reach_;
}

float FindGap(std::span<const Vector3> points, std::span<const Triangle> drawn) {
    float widest = 0;
    for (const Vector3& point : points) {
        float nearest = 10;
        for (const Triangle& triangle : drawn) {
            // The bounds are compared first, since most triangles are too far away.
            const Vector3 low = Vector3::Min(Vector3::Min(triangle[0], triangle[1]), triangle[2]);
            const Vector3 high = Vector3::Max(Vector3::Max(triangle[0], triangle[1]), triangle[2]);
            if (Vector3::Distance(point, Vector3::Clamp(point, low, high)) < nearest)
                nearest = std::min(nearest, Distance(point, triangle));
            if (nearest <= widest) break;
        }
        widest = std::max(widest, nearest);
    }
    return widest;
}

Fit Compare(const Solid& solid, std::span<const Triangle> drawn) {
    Fit fit;
    // Colliders are convex, so no point of a triangle is farther outside than its corners.
    for (const Triangle& triangle : drawn)
        for (const Vector3& corner : triangle) fit.Outside = std::max(fit.Outside, solid.DistanceTo(corner));
    fit.Gap = FindGap(solid.SurfacePoints(), drawn);
    return fit;
}

void AddTriangles(const Engine::Mesh& mesh, const Matrix& place, std::vector<Triangle>& triangles) {
    std::vector<Vector3> corners;
    for (const Engine::Vertex& vertex : mesh.Vertices)
        corners.push_back(Vector3::Transform(vertex.Place, place));
    for (std::size_t i = 0; i < mesh.Triangles.size(); i += 3)
        triangles.push_back(
            {corners[mesh.Triangles[i]], corners[mesh.Triangles[i + 1]], corners[mesh.Triangles[i + 2]]});
}

}  // namespace Colliders
