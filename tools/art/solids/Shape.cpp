/*
 * Builds a shape from skins of solids by chained calls, and measures each skin. In begins a skin,
 * the other calls put a Solid into the newest one through Add, and Cut marks the newest solid. So
 * In must come before the first solid, and a solid before Cut. Distance welds in the order of the
 * list, which is why a cut leaves later solids alone.
 */
#include "tools/art/solids/Shape.h"

#include <algorithm>
#include <cmath>

#include "tools/art/solids/Weld.h"

namespace Art {

float Skin::Distance(const Vector3& point) const {
    Art::Weld weld(Weld);
    for (const Solid& solid : Solids) weld.Add(solid, point);
    return weld.Distance();
}

BoundingBox Skin::Around() const {
    BoundingBox all(BoundingBox::MaxVector3, BoundingBox::MinVector3);
    for (const Solid& solid : Solids) {
        // A cut only takes away, so it cannot widen the box. With nothing else in the skin, the
        // box stays inside out.
        if (solid.IsCut) continue;
        const BoundingBox one = solid.Around();
        all = {Vector3::Min(all.Min, one.Min), Vector3::Max(all.Max, one.Max)};
    }
    return all;
}

Shape& Shape::In(const Paint& paint, float weld) {
    Skins.push_back({paint, weld, cell_, {}});
    return *this;
}

Shape& Shape::Add(const Solid& solid) {
    Skins.back().Solids.push_back(solid);
    return *this;
}

Shape& Shape::Ball(const Vector3& centre, const Vector3& radii, const Vector3& degrees) {
    return Add({Art::Ball{radii}, centre, Axes::Turned(degrees)});
}

Shape& Shape::Limb(const Vector3& start, float radius, const Vector3& end, float endRadius) {
    return Add({Art::Limb{radius, end - start, endRadius}, start, {}});
}

Shape& Shape::Ring(const Vector3& centre, float radius, float rodRadius, const Vector3& axis) {
    return Add({Art::Ring{radius, rodRadius}, centre, Axes::Along(axis)});
}

Shape& Shape::Disc(const Vector3& centre, float radius, float halfHeight, float edge, const Vector3& axis) {
    return Add({Art::Disc{radius, halfHeight, edge}, centre, Axes::Along(axis)});
}

Shape& Shape::Box(const Vector3& centre, const Vector3& half, float edge, const Vector3& degrees) {
    // Rounding uses up this much of each side, so a core must be left: halves of 0.5, 0.1 and 0.3
    // allow an edge of 0.098 at most.
    const float largest = 0.98f * std::min({half.X, half.Y, half.Z});
    return Add({Art::Box{half, std::min(edge, largest)}, centre, Axes::Turned(degrees)});
}

Shape& Shape::Tube(const std::vector<Vector3>& points, float radius) {
    // Fewer than two points add nothing. A Cut after this marks only the last limb.
    for (std::size_t i = 1; i < points.size(); ++i) Limb(points[i - 1], radius, points[i], radius);
    return *this;
}

Shape& Shape::Cut() {
    Skins.back().Solids.back().IsCut = true;
    return *this;
}

}  // namespace Art
