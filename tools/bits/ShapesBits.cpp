/*
 * Hands the geometry functions to Bits, in five groups that ShapesBits runs one after the other. A
 * function goes in directly where its signature says enough; a lambda picks one of several
 * overloads, gathers coordinates into vectors, or turns results into floats that can be hashed.
 * The text given to Add labels the hash and is what the name on the command line is matched
 * against, and a suffix after a slash keeps variants of one function apart.
 */
#include <array>
#include <cmath>

#include "base/geometry/CMath.h"
#include "base/geometry/MotionHelper.h"
#include "base/geometry/VectorHelper.h"
#include "base/geometry/shapes/CollisionMath.h"
#include "base/geometry/shapes/RayCast.h"
#include "base/geometry/shapes/ShapeTests.h"
#include "base/geometry/shapes/Triangles.h"
#include "base/geometry/shapes/VoxelShapes.h"
#include "tools/bits/Bits.h"

namespace Varnis {

using namespace Geometry;

namespace {

using Polygon = std::array<Vector2, 5>;

// A source of random numbers that returns two given ones.
struct Draws {
    // Used up in order, one for each call of NextDouble. A function under test may therefore draw
    // at most twice from one Draws, which is why the lambdas make a new one for each call.
    std::array<double, 2> Numbers;
    std::size_t Next = 0;
    double NextDouble() { return Numbers[Next++]; }
};

// Plain arithmetic on floats. Bits wraps what it gets in a std::function and deduces the types
// from it, which works only for a callable with a single signature.
void Numbers(Bits& bits) {
    bits.Add("CMath.Min", [](float a, float b, float c) { return CMath::Min(a, b, c); });
    bits.Add("CMath.Max", [](float a, float b, float c) { return CMath::Max(a, b, c); });
    // A template has no address until its type is chosen, so float is named here. For the entries
    // with lambdas, the parameters of the lambda settle the types.
    bits.Add("CMath.MinMax", CMath::MinMax<float>);
    bits.Add("CMath.NormalRect", CMath::NormalRect<float>);
    bits.Add("CMath.Clamp", CMath::Clamp<float>);
    bits.Add("CMath.CycDiv", [](float value, float div) { return CMath::CycDiv(value, div); });
    bits.Add("CMath.RoundMod", [](float value, float div) { return CMath::RoundMod(value, div); });
    bits.Add("CMath.AlignTo", [](float value, float grid) { return CMath::AlignTo(value, grid); });
    bits.Add("CMath.AlignToCenter",
             [](float value, float grid) { return CMath::AlignToCenter(value, grid); });
    // Without a lambda, the function's own signature decides which arguments are drawn. Changing a
    // parameter there changes the series of numbers and so the hash, even if the calculation stays
    // the same.
    bits.Add("CMath.GetRate", CMath::GetRate);
    bits.Add("CMath.RateToReal", CMath::RateToReal);
    bits.Add("CMath.GetDistanceSpeedInTime", CMath::GetDistanceSpeedInTime);
    bits.Add("CMath.GetSpeedDistance", CMath::GetSpeedDistance);
    bits.Add("CMath.GetDistance/2", [](float dx, float dy) { return CMath::GetDistance(dx, dy); });
    // Two vectors draw the same four floats, in the same order, as four separate parameters would.
    bits.Add("CMath.GetDistance/4",
             [](Vector2 a, Vector2 b) { return CMath::GetDistance(a.X, a.Y, b.X, b.Y); });
    bits.Add("CMath.GetDistanceSquare", CMath::GetDistanceSquare);
}

// Functions on angles and directions. The angles are drawn like other floats, so they are not
// confined to one turn: ordinary ones lie between -64 and 64, and special ones can be huge,
// infinite or NaN.
void Angles(Bits& bits) {
    bits.Add("CMath.GetDegree/2", [](float dx, float dy) { return CMath::GetDegree(dx, dy); });
    // The suffix is the number of floats that the function takes, here the four coordinates of two
    // points.
    bits.Add("CMath.GetDegree/4", [](Vector2 a, Vector2 b) { return CMath::GetDegree(a.X, a.Y, b.X, b.Y); });
    bits.Add("CMath.GetDegree/6",
             [](Vector2 a, Vector2 b, Vector2 c) { return CMath::GetDegree(a.X, a.Y, b.X, b.Y, c.X, c.Y); });
    bits.Add("CMath.GetDirection", CMath::GetDirection);
    bits.Add("CMath.AngleToRadian", CMath::AngleToRadian);
    bits.Add("CMath.RadianToAngle", CMath::RadianToAngle);
    bits.Add("CMath.OpitimizeAngles", CMath::OpitimizeAngles);
    bits.Add("CMath.OpitimizeRadians", CMath::OpitimizeRadians);
    bits.Add("CMath.RadiansInRange", CMath::RadiansInRange);
    bits.Add("CMath.GetMinRadians", CMath::GetMinRadians);
    bits.Add("CMath.GetIncludedAngle/points",
             [](Vector3 center, Vector3 a, Vector3 b) { return CMath::GetIncludedAngle(center, a, b); });
    bits.Add("CMath.GetIncludedAngle/facing",
             [](Vector3 a, float direct, Vector3 b) { return CMath::GetIncludedAngle(a, direct, b); });
    bits.Add("CMath.GetVerticalLength", CMath::GetVerticalLength);
    // Bits knows an array only as a row of floats. It fills the 16 bytes of two doubles with four
    // of them, so these are doubles with unusual values and not confined to the range from 0 to 1
    // of a common random source.
    bits.Add("CMath.RandomRadians", [](std::array<double, 2> numbers) {
        Draws draws{numbers};
        return CMath::RandomRadians(draws);
    });
    bits.Add("CMath.RandomPosInRound", [](std::array<double, 2> numbers, Vector3 center, float r) {
        Draws draws{numbers};
        // The function writes its result through a reference. Returning it from the lambda puts it
        // into the hash without drawing three more floats for a parameter.
        Vector3 result;
        CMath::RandomPosInRound(draws, center, r, result);
        return result;
    });
    // Has the same parameters as the entry above. As the random series starts anew for each
    // function, both get exactly the same arguments, and a difference between their hashes comes
    // from the functions themselves.
    bits.Add("CMath.RandomPosInCycle", [](std::array<double, 2> numbers, Vector3 center, float r) {
        Draws draws{numbers};
        Vector3 result;
        CMath::RandomPosInCycle(draws, center, r, result);
        return result;
    });
}

// Functions that move, turn or scale something, many of them in place. A parameter that is a
// reference to non-const is hashed again after the call, so `Vector2& v` has to stay a reference
// in these lambdas: with a copy, a function without a return value would add nothing to the hash.
void Motion(Bits& bits) {
    bits.Add("VectorHelper.MovePolar",
             [](Vector3& v, float degree, float distance) { VectorHelper::MovePolar(v, degree, distance); });
    bits.Add("VectorHelper.MovePolar/time", [](Vector2& v, float degree, float speed, float interval) {
        VectorHelper::MovePolar(v, degree, speed, interval);
    });
    // Both the value returned and the moved `v` go into the hash, in this order.
    bits.Add("VectorHelper.MoveTo", [](Vector2& v, Vector2 target, float distance) {
        return VectorHelper::MoveTo(v, target.X, target.Y, distance);
    });
    bits.Add("VectorHelper.MoveTo/offset", [](Vector2& v, Vector2 target, float distance, float offset) {
        return VectorHelper::MoveTo(v, target.X, target.Y, distance, offset);
    });
    // Passed as they are, these keep the references in their own signatures, so what they change
    // is noticed without a lambda.
    bits.Add("VectorHelper.MoveToX", VectorHelper::MoveToX);
    bits.Add("VectorHelper.MoveToY", VectorHelper::MoveToY);
    bits.Add("VectorHelper.MoveTo3D", VectorHelper::MoveTo3D);
    bits.Add("VectorHelper.Scale", [](Vector2& v, float x, float y) { VectorHelper::Scale(v, x, y); });
    bits.Add("VectorHelper.Rotate", [](Vector2& v, float degree) { VectorHelper::Rotate(v, degree); });
    bits.Add("VectorHelper.Rotate/pivot",
             [](Vector2& v, Vector2 pivot, float degree) { VectorHelper::Rotate(v, pivot, degree); });
    // Takes the vector by value, so only the returned one counts as a result.
    bits.Add("VectorHelper.VectorAdd",
             [](Vector2 v, float distance) { return VectorHelper::VectorAdd(v, distance); });
    bits.Add("VectorHelper.vectorAdd", VectorHelper::vectorAdd);
    bits.Add("VectorHelper.vectorSub", VectorHelper::vectorSub);
    bits.Add("VectorHelper.VectorScale", VectorHelper::VectorScale);
    bits.Add("VectorHelper.VectorDot", [](Vector2 a, Vector2 b) { return VectorHelper::VectorDot(a, b); });
    bits.Add("MotionHelper.UpdateSpeed",
             [](int interval, float& speed, float add, float acceleration, float min, float max) {
                 MotionHelper::UpdateSpeed(interval, speed, add, acceleration, min, max);
             });
    bits.Add("MotionHelper.DirectionChange", MotionHelper::DirectionChange);
    bits.Add("MotionHelper.MoveToTargetTunning", MotionHelper::MoveToTargetTunning);
    bits.Add("MotionHelper.CalculateFlyTimeMS", [](float z, float speed, float limit) {
        // std::fmod keeps the sign and brings height and speed between -9 and 9: 20 becomes 2, -20
        // becomes -2, and even 1e20 ends up in that range. An infinite value turns into NaN.
        // `limit` is passed on as drawn, and the last two arguments are the same for all calls.
        return MotionHelper::CalculateFlyTimeMS(std::fmod(z, 9.0f), std::fmod(speed, 9.0f), limit, 10, 33);
    });
    bits.Add("MotionHelper.CalulateParabolicHeight", MotionHelper::CalulateParabolicHeight);
}

// Functions that find where lines, circles, rays and boxes meet. Several report a point through a
// reference beside their return value, and both parts are hashed.
void Collisions(Bits& bits) {
    bits.Add("CollisionMath.LineLineIntersect",
             [](Vector2 a, Vector2 b, Vector2 c, Vector2 d, Vector2& point) {
                 return CollisionMath::LineLineIntersect(a, b, c, d, point);
             });
    bits.Add("CollisionMath.LineLineIntersectStraight", CollisionMath::LineLineIntersectStraight);
    // Nothing is returned here, so `foot` is all that tells about the result.
    bits.Add("CollisionMath.GetProjectivePoint", [](Vector2 a, Vector2 b, Vector2 out, Vector2& foot) {
        CollisionMath::GetProjectivePoint(a, b, out, foot);
    });
    bits.Add("CollisionMath.GetProjectivePoint/slope",
             [](Vector2 line, double k, Vector2 out, Vector2& foot) {
                 CollisionMath::GetProjectivePoint(line, k, out, foot);
             });
    bits.Add("CollisionMath.MoveToLineBorder", CollisionMath::MoveToLineBorder);
    // Bits needs types of a fixed size, so a polygon is an array of five corners. They are drawn
    // independently, so its sides may cross or its corners coincide.
    bits.Add("CollisionMath.MoveToPolyBorder", [](Vector2 from, Vector2 to, Polygon polygon, Vector2& touch) {
        return CollisionMath::MoveToPolyBorder(from, to, polygon, touch);
    });
    bits.Add("CollisionMath.CircleLineCollide", [](Vector2 center, float radius, Vector2 start, Vector2 end) {
        CollisionMath::CircleLineCollisionResult result;
        const bool hit = CollisionMath::CircleLineCollide(center, radius, start, end, result);
        // The result is repacked into six floats, because Bits can take apart only types made of
        // nothing but floats. `hit` becomes 1 or 0 in the second half of the last vector. Point,
        // normal and distance are hashed for a miss, too, so what the function leaves in them then
        // matters as well.
        return std::array{result.Point, result.Normal, Vector2(result.Distance, hit)};
    });
    bits.Add("CollisionMath.PointOnLineLeft", CollisionMath::PointOnLineLeft);
    bits.Add("CollisionMath.MoveToByRadians", CollisionMath::MoveToByRadians);
    bits.Add("CollisionMath.StripCorners", CollisionMath::StripCorners);
    bits.Add("RayCast.RayPlaneIntersection",
             [](Vector3 center, Vector3 normal, Vector3 point, Vector3 upright) {
                 return RayCast::RayPlaneIntersection(center, normal, point, upright);
             });
    bits.Add("RayCast.RayBoundingBoxIntersection",
             [](Vector3 center, Vector3 normal, Vector3 min, Vector3 max) {
                 // An optional holds more than floats and cannot be hashed, so a miss becomes a
                 // vector of NaN. Bits hashes any NaN as the same number, which keeps a miss the
                 // same on every platform.
                 return RayCast::RayBoundingBoxIntersection(center, normal, min, max).value_or(Vector3::NaN);
             });
    bits.Add("RayCast.CalculateAngle", [](Vector3 a, Vector3 b) { return RayCast::CalculateAngle(a, b); });
    // The triangle is made from raw floats without a constructor that takes corners, so it may be
    // degenerate, with all corners on one line.
    bits.Add("Triangle.AABB", [](Triangle triangle) { return triangle.AABB(); });
    // Static functions of the shapes, so there is no object to pass as the first argument, unlike
    // with the Intersects functions in Tests.
    bits.Add("VoxelStripe.InitFromCenter", VoxelStripe::InitFromCenter);
    bits.Add("VoxelStripe.InitFromRay", VoxelStripe::InitFromRay);
    bits.Add("VoxelStripe.InitFromWideCenter", VoxelStripe::InitFromWideCenter);
    bits.Add("VoxelStripe.InitFromPoint", VoxelStripe::InitFromPoint);
    bits.Add("VoxelRectStripe.InitFromCenter", VoxelRectStripe::InitFromCenter);
    bits.Add("VoxelRectStripe.InitFromRay", VoxelRectStripe::InitFromRay);
}

// These functions return yes or no, which the smallest difference in a float can turn round.
void Tests(Bits& bits) {
    // A bool is hashed as 0 or 1. One answer that turns round among the 10000 calls is enough to
    // change the hash.
    bits.Add("CMath.IncludeRoundPoint", CMath::IncludeRoundPoint);
    bits.Add("CMath.IncludeRoundRound", CMath::IncludeRoundRound);
    bits.Add("CMath.IncludeRoundRect", CMath::IncludeRoundRect);
    bits.Add("CMath.IncludeSphere", CMath::IncludeSphere);
    // Whole numbers from -10 to 10 are drawn often, so points frequently lie exactly on a border.
    // There the choice between < and <= decides, which widely scattered numbers would hardly ever
    // show.
    bits.Add("CMath.IncludeRectPoint", CMath::IncludeRectPoint);
    bits.Add("CMath.IncludeRectPointW", CMath::IncludeRectPointW);
    bits.Add("CMath.IncludeRectRect", CMath::IncludeRectRect);
    bits.Add("CMath.IncludeRectRectW", CMath::IncludeRectRectW);
    bits.Add("CMath.IncludeFanPoint", CMath::IncludeFanPoint);
    bits.Add("CMath.IncludeEllipsePoint", CMath::IncludeEllipsePoint);
    bits.Add("CMath.IncludeEllipseRect", CMath::IncludeEllipseRect);
    bits.Add("CMath.IncludeStripWidthPoint", CMath::IncludeStripWidthPoint);
    // The lambda fixes the type of the polygon to the array of five corners, as Bits has to know
    // how many floats to draw.
    bits.Add("CMath.IncludePolygonPoint",
             [](Polygon polygon, float x, float y) { return CMath::IncludePolygonPoint(polygon, x, y); });
    bits.Add("CMath.IncludePolygonRect", [](Polygon polygon, float x1, float y1, float x2, float y2) {
        return CMath::IncludePolygonRect(polygon, x1, y1, x2, y2);
    });
    // Include3D exists for boxes and for spheres. The type of the first parameter selects the
    // overload, and the suffix tells the two hashes apart.
    bits.Add("CMath.Include3D/box", [](BoundingBox box, Vector3 o) { return CMath::Include3D(box, o); });
    bits.Add("CMath.Include3D/sphere",
             [](BoundingSphere sphere, Vector3 o) { return CMath::Include3D(sphere, o); });
    bits.Add("CMath.IntersectRound", CMath::IntersectRound);
    bits.Add("CMath.IntersectSphere", CMath::IntersectSphere);
    bits.Add("CMath.Intersects3D",
             [](Vector3 a, Vector3 b, float distance) { return CMath::Intersects3D(a, b, distance); });
    bits.Add("CMath.IntersectRect", CMath::IntersectRect);
    bits.Add("CMath.IntersectRectW", CMath::IntersectRectW);
    bits.Add("CMath.IntersectRectEllipse", CMath::IntersectRectEllipse);
    bits.Add("CMath.IntersectRectEllipseW", CMath::IntersectRectEllipseW);
    bits.Add("CMath.IntersectRectRound", CMath::IntersectRectRound);
    bits.Add("CMath.IntersectRectRoundW", CMath::IntersectRectRoundW);
    bits.Add("CMath.IntersectRectLine", CMath::IntersectRectLine);
    bits.Add("CMath.IntersectRectLineW", CMath::IntersectRectLineW);
    bits.Add("CMath.IntersectLine", CMath::IntersectLine);
    bits.Add("CMath.IntersectLinePoint", CMath::IntersectLinePoint);
    bits.Add("CMath.PointOnLine", CMath::PointOnLine);
    bits.Add("CMath.IntersectLineRound", CMath::IntersectLineRound);
    bits.Add("CMath.IntersectFanRound", CMath::IntersectFanRound);
    bits.Add("CMath.IntersectRoundStripCapsule", CMath::IntersectRoundStripCapsule);
    bits.Add("CMath.IntersectRoundStripWidth", CMath::IntersectRoundStripWidth);
    bits.Add("CMath.IntersectRectStripWidth", CMath::IntersectRectStripWidth);
    bits.Add("CMath.IntersectRectStripWidthW", CMath::IntersectRectStripWidthW);
    bits.Add("CMath.IntersectRectTriangle", CMath::IntersectRectTriangle);
    // The centre is drawn as one vector and split for the call, which takes its coordinates
    // singly.
    bits.Add("CMath.IntersectRoundPolygon", [](Vector2 center, float r, Polygon polygon) {
        return CMath::IntersectRoundPolygon(center.X, center.Y, r, polygon);
    });
    bits.Add("CMath.IntersectRectPolygon", [](Vector2 min, Vector2 max, Polygon polygon) {
        return CMath::IntersectRectPolygon(min.X, min.Y, max.X, max.Y, polygon);
    });
    // Gives its answer only through `min` and `max`. Both start with random values and are hashed
    // after the call, so a corner that is not set shows up.
    bits.Add("CMath.ToBoundingBox",
             [](Polygon polygon, Vector2& min, Vector2& max) { CMath::ToBoundingBox(polygon, min, max); });
    // The shape is the first argument, filled with random floats like a vector. Its fields skip
    // whatever checks a constructor might make, so sizes can be negative, infinite or NaN, and the
    // hash records how Intersects answers then.
    bits.Add("VoxelCylinder.Intersects/point", [](VoxelCylinder a, Vector3 b) { return a.Intersects(b); });
    bits.Add("VoxelCylinder.Intersects/cylinder",
             [](VoxelCylinder a, VoxelCylinder b) { return a.Intersects(b); });
    bits.Add("VoxelFan.Intersects/point", [](VoxelFan a, Vector3 b) { return a.Intersects(b); });
    bits.Add("VoxelFan.Intersects/cylinder", [](VoxelFan a, VoxelCylinder b) { return a.Intersects(b); });
    bits.Add("VoxelStripe.Intersects", [](VoxelStripe a, VoxelCylinder b) { return a.Intersects(b); });
    bits.Add("VoxelRectStripe.Intersects",
             [](VoxelRectStripe a, VoxelCylinder b) { return a.Intersects(b); });
}

}  // namespace

// The order of the groups settles only the order of the printed lines. Bits starts afresh for each
// function, so an entry can be added or moved without changing the hashes of the others.
void ShapesBits(Bits& bits) {
    Numbers(bits);
    Angles(bits);
    Motion(bits);
    Collisions(bits);
    Tests(bits);
}

}  // namespace Varnis
