#include <optional>

#include "base/geometry/BoundingBox.h"
#include "base/geometry/BoundingBox2D.h"
#include "base/geometry/BoundingFrustum.h"
#include "base/geometry/BoundingSphere.h"
#include "base/geometry/DataUtil.h"
#include "base/geometry/Ray.h"
#include "base/geometry/Rectangle.h"
#include "tools/bits/Bits.h"

namespace Varnis {

using namespace Geometry;

namespace {

template <class A, class B>
void Meet(Bits& bits, const std::string& name) {
    bits.Add(name + ".Contains", [](A a, B b) { return a.Contains(b); });
    bits.Add(name + ".Intersects", [](A a, B b) { return static_cast<std::int32_t>(a.Intersects(b)); });
}

template <class Target>
void Hit(Bits& bits, const std::string& name) {
    bits.Add("Ray.Intersects" + name,
             [](Ray ray, Target target) { return ray.Intersects(target).value_or(-1); });
}

void Frustums(Bits& bits) {
    bits.Add("BoundingFrustum.GetCorners",
             [](Matrix matrix) { return BoundingFrustum(matrix).GetCorners(); });
    bits.Add("BoundingFrustum.Contains",
             [](Matrix matrix, BoundingBox box, BoundingSphere sphere, Vector3 point) {
                 const BoundingFrustum frustum(matrix);
                 return std::array{
                     static_cast<float>(frustum.Contains(box)), static_cast<float>(frustum.Contains(sphere)),
                     static_cast<float>(frustum.Contains(point)), static_cast<float>(box.Contains(frustum)),
                     static_cast<float>(sphere.Contains(frustum))};
             });
    bits.Add("BoundingFrustum.Intersects",
             [](Matrix matrix, Ray ray) { return BoundingFrustum(matrix).Intersects(ray).value_or(-1); });
    bits.Add("BoundingSphere.CreateFromFrustum",
             [](Matrix matrix) { return BoundingSphere::CreateFromFrustum(BoundingFrustum(matrix)); });
}

}  // namespace

void VolumesBits(Bits& bits) {
    Meet<BoundingBox, BoundingBox>(bits, "BoundingBox+BoundingBox");
    Meet<BoundingBox, BoundingSphere>(bits, "BoundingBox+BoundingSphere");
    Meet<BoundingSphere, BoundingSphere>(bits, "BoundingSphere+BoundingSphere");
    Meet<BoundingSphere, BoundingBox>(bits, "BoundingSphere+BoundingBox");
    Meet<BoundingBox2D, BoundingBox2D>(bits, "BoundingBox2D+BoundingBox2D");
    Hit<BoundingBox>(bits, "BoundingBox");
    Hit<BoundingSphere>(bits, "BoundingSphere");
    Hit<Plane>(bits, "Plane");
    bits.Add("BoundingBox.IntersectsPlane",
             [](BoundingBox box, Plane plane) { return box.Intersects(plane); });
    bits.Add("BoundingBox.Size", [](BoundingBox box) { return box.Size(); });
    bits.Add("BoundingBox.CreateFromPoints",
             [](std::array<Vector3, 5> points) { return BoundingBox::CreateFromPoints(points); });
    bits.Add("BoundingBox.CreateFromSphere", BoundingBox::CreateFromSphere);
    bits.Add("BoundingBox.CreateMerged",
             [](BoundingBox a, BoundingBox b) { return BoundingBox::CreateMerged(a, b); });
    bits.Add("BoundingBox.ExpandCube", BoundingBox::ExpandCube);
    bits.Add("BoundingBox2D.CreateFromPoints",
             [](std::array<Vector2, 5> points) { return BoundingBox2D::CreateFromPoints(points); });
    bits.Add("BoundingBox2D.CreateMerged",
             [](BoundingBox2D a, BoundingBox2D b) { return BoundingBox2D::CreateMerged(a, b); });
    bits.Add("BoundingSphere.CreateMerged",
             [](BoundingSphere a, BoundingSphere b) { return BoundingSphere::CreateMerged(a, b); });
    bits.Add("BoundingSphere.CreateFromBoundingBox", BoundingSphere::CreateFromBoundingBox);
    bits.Add("BoundingSphere.CreateFromPoints",
             [](std::array<Vector3, 5> points) { return BoundingSphere::CreateFromPoints(points); });
    bits.Add("BoundingSphere.Transform",
             [](BoundingSphere sphere, Matrix matrix) { return sphere.Transform(matrix); });
    bits.Add("BoundingSphere.IntersectsPlane",
             [](BoundingSphere sphere, Plane plane) { return sphere.Intersects(plane); });
    bits.Add("Plane.FromPoints", [](Vector3 a, Vector3 b, Vector3 c) { return Plane(a, b, c); });
    bits.Add("Plane.Dot", [](Plane plane, Vector4 v) { return plane.Dot(v); });
    bits.Add("Plane.DotCoordinate", [](Plane plane, Vector3 p) { return plane.DotCoordinate(p); });
    bits.Add("Plane.Rotate", [](Plane plane, Quaternion by) { return Plane::Transform(plane, by); });
    bits.Add("Plane.Normalize", [](Plane plane) { return Plane::Normalize(plane); });
    bits.Add("Plane.Transform", [](Plane plane, Matrix matrix) { return Plane::Transform(plane, matrix); });
    Frustums(bits);
    bits.Add("RectangleF.Intersect", [](RectangleF a, RectangleF b) { return RectangleF::Intersect(a, b); });
    bits.Add("RectangleF.Union", [](RectangleF a, RectangleF b) { return RectangleF::Union(a, b); });
    bits.Add("RectangleF.Center", [](RectangleF rectangle) { return rectangle.Center(); });
    bits.Add("RectangleF.Inflate", [](RectangleF& rectangle, float x, float y) { rectangle.Inflate(x, y); });
    bits.Add("Rectangle.Inflate", [](float x, float y) {
        Rectangle rectangle(1, 2, 3, 4);
        rectangle.Inflate(x, y);
        return rectangle.GetHashCode();
    });
    bits.Add("DataUtil.FoeEachChunkLocation", [](BoundingBox box, std::int32_t size) {
        std::int32_t sum = 0;
        std::int32_t count = 0;
        DataUtil::FoeEachChunkLocation({size, size, size}, box, [&](const Location3D& chunk) {
            sum += chunk.GetHashCode();
            return ++count == 100;
        });
        return sum;
    });
}

}  // namespace Varnis
