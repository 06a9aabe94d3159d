/*
 * Turns shapes into solids in world space and finds where a line enters them. Solid::Make builds
 * the axes, centre and bounds and sets Kind last, so a solid that failed on the way stays None.
 * FindLineHit then picks the test by Kind; the capsule falls back on the sphere test for its round
 * ends. Everything is integer arithmetic: positions are raw Fixed values, and directions carry 30
 * fractional bits, which explains the shifts by 30 after a product and before a division.
 */
#include "platform/lockstep/physics/Solid.h"

#include "platform/lockstep/numbers/FixedMath.h"

namespace Lockstep {
namespace {

using FixedMath::Abs;
using FixedMath::Clamp;
using FixedMath::Max;
using Precise::One;

// Bounds each coordinate of a centre, both ways from the origin, which keeps the raw products and
// the 32-bit bounds in range.
constexpr Fixed WorldSize{4096};
constexpr Fixed LargestShape{2048};

// Half of the way that a line has inside a sphere, or -1 when the line misses it. `nearest` is the point of
// the line that is nearest to the middle, seen from there.
std::int64_t HalfChord(const FixedVector3& nearest, Fixed radius) noexcept {
    // Must come before the squares: once no part exceeds the radius, no square below can be larger
    // than that of the radius.
    for (const Fixed part : {nearest.X, nearest.Y, nearest.Z})
        if (Abs(part) > radius) return -1;
    // With a radius of 5 and a nearest point 3 from the middle, 25 - 9 leaves 16, so half the
    // chord is 4.
    const std::int64_t square = radius.Raw * radius.Raw - nearest.X.Raw * nearest.X.Raw -
                                nearest.Y.Raw * nearest.Y.Raw - nearest.Z.Raw * nearest.Z.Raw;
    return square < 0 ? -1 : static_cast<std::int64_t>(Precise::Root(static_cast<std::uint64_t>(square)));
}

std::optional<LineHit> HitSphere(const FixedVector3& centre, Fixed radius, const FixedVector3& from,
                                 const Direction& direction, Fixed length) noexcept {
    const FixedVector3 offset = from - centre;
    // How far along the line its nearest point to the centre lies. A start at (-10, 3, 0) going
    // along X gives 10; with a radius of 5 the half chord is 4, so the line enters at 6.
    const Fixed middle = -Along(offset, direction);
    const std::int64_t half = HalfChord(offset + Times(direction, middle), radius);
    const Fixed distance = middle - Fixed::FromRaw(half);
    // A negative distance means that the line begins inside the sphere or has already passed it.
    // The -1 of a miss has gone into distance too, so half must be tested as well.
    if (half < 0 || distance < 0 || distance > length) return {};
    return LineHit{distance, DirectionOf(offset + Times(direction, distance))};
}

std::optional<LineHit> HitCapsule(const Solid& solid, const FixedVector3& from, const Direction& direction,
                                  Fixed length) noexcept {
    const Direction& axis = solid.Axes[1];
    const FixedVector3 offset = from - solid.Centre;
    const Fixed height = Along(offset, axis);
    const Fixed reach = solid.Half.Y;
    // A line that begins inside hits nothing.
    const FixedVector3 out = offset - Times(axis, Clamp(height, -reach, reach));
    // The offset from the nearest point of the inner line serves as a chord here: the result is
    // above 0 only for a start that is closer than the radius. A start on the surface goes on.
    if (HalfChord(out, solid.Radius) > 0) return {};

    const std::int64_t rise = Precise::Dot(direction, axis);
    const std::int64_t flat = One - Precise::Multiply(rise, rise);  // the squared share across the axis
    // Stands for a line that is almost parallel to the axis: it can only meet a cap, and the side
    // of the start decides which one.
    Fixed end = height;
    // Keeps the divisions below away from tiny values. The limit is a sine of 1/64 between line
    // and axis.
    if (flat > One / 4096) {
        const FixedVector3 beside = offset - Times(axis, height);
        // The direction without its share along the axis, which reduces the side to a circle. Its
        // length is the root of flat, not One.
        const Direction across{direction[0] - Precise::Multiply(axis[0], rise),
                               direction[1] - Precise::Multiply(axis[1], rise),
                               direction[2] - Precise::Multiply(axis[2], rise)};
        // Dividing by the squared length of across gives a distance along the real line. If across
        // is half as long as One, flat is 1/4, and a product of -2 gives 8.
        const std::int64_t middle = (-Along(beside, across).Raw << 30) / flat;
        const std::int64_t half = HalfChord(beside + Times(across, Fixed::FromRaw(middle)), solid.Radius);
        // A line that misses the endless cylinder around the axis misses the caps too, as they lie
        // within it.
        if (half < 0) return {};
        // The length of across with 30 fractional bits. It stretches the half chord of the circle
        // to the slanted line: at a slant of 1/2, a half chord of 3 takes 6 along the line.
        const std::int64_t slant =
            static_cast<std::int64_t>(Precise::Root(static_cast<std::uint64_t>(flat) << 30));
        const Fixed distance = Fixed::FromRaw(middle - (half << 30) / slant);
        // The height above the centre at which the line enters the endless cylinder. Within reach
        // it hits the side; beyond, only the cap at that end can be hit first.
        end = height + Fixed::FromRaw((distance.Raw * rise) >> 30);
        if (Abs(end) <= reach) {
            if (distance < 0 || distance > length) return {};
            return LineHit{distance, DirectionOf(beside + Times(across, distance))};
        }
    }
    const FixedVector3 cap = solid.Centre + Times(axis, end < 0 ? -reach : reach);
    return HitSphere(cap, solid.Radius, from, direction, length);
}

std::optional<LineHit> HitBox(const Solid& solid, const FixedVector3& from, const Direction& direction,
                              Fixed length) noexcept {
    const Precise::Vector start = ToParts(solid.ToLocal(from)), half = ToParts(solid.Half);
    // Each pair of faces narrows the stretch from enter to leave that is inside the box. Starting
    // leave at the length also rejects boxes that are too far away.
    std::int64_t enter = INT64_MIN, leave = length.Raw;
    Direction normal{};
    for (int i = 0; i < 3; ++i) {
        const std::int64_t speed = Precise::Dot(direction, solid.Axes[i]);
        // A line parallel to these faces never crosses them, so it is either between them all the
        // way or misses the box.
        if (speed == 0) {
            if (start[i] < -half[i] || start[i] > half[i]) return {};
            continue;
        }
        const std::int64_t side = speed > 0 ? half[i] : -half[i];
        // With half 1, a start at -5 and full speed, the line enters at 4 and leaves at 6.
        const std::int64_t in = ((-side - start[i]) << 30) / speed;
        // The line is inside only after the last entry, so that face gives the normal. On a tie
        // the earlier axis keeps it.
        if (in > enter) {
            enter = in;
            normal = speed > 0 ? Opposite(solid.Axes[i]) : solid.Axes[i];
        }
        leave = std::min(leave, ((side - start[i]) << 30) / speed);
    }
    // A negative entry is a start inside the box or a box behind it. What remains lies between 0
    // and the length.
    if (enter < 0 || enter > leave) return {};
    return LineHit{Fixed::FromRaw(enter), normal};
}

}  // namespace

bool IsInWorld(const FixedVector3& point) noexcept {
    const auto isInside = [](Fixed part) { return part >= -WorldSize && part <= WorldSize; };
    return isInside(point.X) && isInside(point.Y) && isInside(point.Z);
}

std::array<Direction, 3> AxesOf(const FixedQuaternion& rotation) noexcept {
    // Gives exact axes without rounding, whatever W is, and keeps a rotation of four zeros away
    // from Normalise.
    if ((rotation.X.Raw | rotation.Y.Raw | rotation.Z.Raw) == 0)
        return {Direction{One, 0, 0}, Direction{0, One, 0}, Direction{0, 0, One}};
    const auto [x, y, z, w] = Precise::Normalise(
        std::array<std::int64_t, 4>{rotation.X.Raw, rotation.Y.Raw, rotation.Z.Raw, rotation.W.Raw});
    // Twice the sum of two products.
    const auto twice = [](std::int64_t a, std::int64_t b, std::int64_t c, std::int64_t d) {
        // One bit less than the usual 30 doubles the sum. For a quarter turn about Z, z and w are
        // both the root of 1/2, so the first axis becomes (0, 1, 0).
        return (a * b + c * d) >> 29;
    };
    return {Direction{One - twice(y, y, z, z), twice(x, y, w, z), twice(x, z, -w, y)},
            Direction{twice(x, y, -w, z), One - twice(x, x, z, z), twice(y, z, w, x)},
            Direction{twice(x, z, w, y), twice(y, z, -w, x), One - twice(x, x, y, y)}};
}

Solid Solid::Make(const Shape3D& shape, const Transform3D& pose) noexcept {
    Solid solid;
    if (!IsInWorld(pose.Position)) return solid;
    // Negative sizes become 0.
    const auto size = [](Fixed part) { return Clamp(part, 0, LargestShape); };
    const auto offset = [](Fixed part) { return Clamp(part, -LargestShape, LargestShape); };
    switch (shape.Kind) {
        case ShapeKind3D::Box:
            solid.Half = {size(shape.HalfExtents.X), size(shape.HalfExtents.Y), size(shape.HalfExtents.Z)};
            break;
        case ShapeKind3D::Capsule:
            solid.Radius = size(shape.Radius);
            // Height includes both caps: a height of 4 and a radius of 0.5 leave 1.5. A capsule
            // shorter than its two caps becomes a sphere.
            solid.Half.Y = Max(size(Fixed::FromRaw(shape.Height.Raw / 2)) - solid.Radius, 0);
            break;
        case ShapeKind3D::Sphere:
            solid.Radius = size(shape.Radius);
            break;
        default:
            return solid;
    }
    solid.Axes = AxesOf(pose.Rotation);
    solid.Centre = pose.Position;
    // ToWorld reads Axes and Centre, so both must be set before. The offset turns with the pose.
    solid.Centre = solid.ToWorld({offset(shape.Offset.X), offset(shape.Offset.Y), offset(shape.Offset.Z)});
    // The offset can carry the centre out: 4000 + 200 is beyond 4096.
    if (!IsInWorld(solid.Centre)) return solid;
    solid.Kind = shape.Kind;
    solid.Enclose();
    return solid;
}

// Has to run after each change of Centre, Axes, Half or Radius, or Around no longer fits.
void Solid::Enclose() noexcept {
    const Precise::Vector centre = ToParts(Centre);
    for (int i = 0; i < 3; ++i) {
        const auto part = [i](const Direction& axis, Fixed half) {
            return half.Raw * (axis[i] < 0 ? -axis[i] : axis[i]);
        };
        // Adds up what each half extent reaches along this world axis. A box with halves of 1,
        // turned by 45 degrees about Z, reaches about 1.414 along X. The last 1 makes up for what
        // the shift rounds away.
        const std::int64_t reach =
            Radius.Raw + ((part(Axes[0], Half.X) + part(Axes[1], Half.Y) + part(Axes[2], Half.Z)) >> 30) + 1;
        Around.Min[i] = static_cast<std::int32_t>(centre[i] - reach);
        Around.Max[i] = static_cast<std::int32_t>(centre[i] + reach);
    }
}

// On false, Centre has already moved while Around is still that of the old place.
bool Solid::Move(const FixedVector3& by) noexcept {
    Centre += by;
    if (!IsInWorld(Centre)) return false;
    Enclose();
    return true;
}

Fixed Solid::Size() const noexcept {
    return IsBox() ? FixedMath::Min(Half.X, FixedMath::Min(Half.Y, Half.Z)) : Radius;
}

// Half gives the share of the box and Radius that of the ball; a capsule adds both. For a cube
// with halves of 1.5, 6.75 * 2 / 9 is 1.5, the squared result.
Fixed Solid::Gyration() const noexcept {
    // The mean of what a homogeneous body has about each axis.
    return FixedMath::Sqrt(Half.SqrLength() * 2 / 9 + Radius * Radius * 2 / 5);
}

// The direction must have a length of One, since its products are taken as distances. A solid of
// Kind None is never hit.
std::optional<LineHit> FindLineHit(const Solid& solid, const FixedVector3& from, const Direction& direction,
                                   Fixed length) noexcept {
    switch (solid.Kind) {
        case ShapeKind3D::Box:
            return HitBox(solid, from, direction, length);
        case ShapeKind3D::Capsule:
            return HitCapsule(solid, from, direction, length);
        case ShapeKind3D::Sphere:
            return HitSphere(solid.Centre, solid.Radius, from, direction, length);
        default:
            return {};
    }
}

}  // namespace Lockstep
