/*
 * Builds, blends and takes apart rotations with 30 fraction bits and rounds to Fixed only for the
 * result. Inputs are first brought to length 1, because the formulas hold only for unit
 * quaternions and directions. Angles are halved before their sines are taken, since a quaternion
 * stores half of its turn. The blends share one path: pick the nearer sign, weigh both ends, add,
 * and normalise.
 */
#include "platform/lockstep/numbers/FixedQuaternion.h"

#include <cstdlib>

#include "platform/lockstep/numbers/Precise.h"

namespace Lockstep {

namespace {

using Precise::Multiply;
using FourParts = std::array<std::int64_t, 4>;

// The parts still have 16 fraction bits. They have to pass through Precise::Normalise before they
// can meet values with 30.
constexpr FourParts ToFour(const FixedQuaternion& rotation) noexcept {
    return {rotation.X.Raw, rotation.Y.Raw, rotation.Z.Raw, rotation.W.Raw};
}

constexpr FixedQuaternion FromFour(const FourParts& parts) noexcept {
    return {Precise::Round(parts[0]), Precise::Round(parts[1]), Precise::Round(parts[2]),
            Precise::Round(parts[3])};
}

std::int64_t Dot(const FourParts& a, const FourParts& b) noexcept {
    // Each product has 60 fraction bits, and the shift brings the sum back to 30. Between unit
    // quaternions the sum stays within 1, which fits in 64 bits.
    return (a[0] * b[0] + a[1] * b[1] + a[2] * b[2] + a[3] * b[3]) >> 30;
}

// Takes half of each angle, in precise radians.
FixedQuaternion FromHalves(std::int64_t yaw, std::int64_t pitch, std::int64_t roll) noexcept {
    const std::int64_t sinYaw = Precise::Sine(yaw), cosYaw = Precise::Cosine(yaw);
    const std::int64_t sinPitch = Precise::Sine(pitch), cosPitch = Precise::Cosine(pitch);
    const std::int64_t sinRoll = Precise::Sine(roll), cosRoll = Precise::Cosine(roll);
    const auto product = [](std::int64_t a, std::int64_t b, std::int64_t c) {
        return Multiply(Multiply(a, b), c);
    };
    // This is the product yaw * pitch * roll written out, so roll turns first and yaw last. With
    // yaw alone, both other sines are 0 and only Y and W remain.
    return FromFour({product(cosYaw, sinPitch, cosRoll) + product(sinYaw, cosPitch, sinRoll),
                     product(sinYaw, cosPitch, cosRoll) - product(cosYaw, sinPitch, sinRoll),
                     product(cosYaw, cosPitch, sinRoll) - product(sinYaw, sinPitch, cosRoll),
                     product(cosYaw, cosPitch, cosRoll) + product(sinYaw, sinPitch, sinRoll)});
}

// The nearer of the two quaternions that mean the rotation `to`.
FourParts Nearer(const FourParts& from, const FourParts& to) noexcept {
    // A quaternion and its negative mean the same rotation. A negative dot product says that the
    // negative one is closer, and blending towards it avoids the long way round.
    if (Dot(from, to) >= 0) return to;
    return {-to[0], -to[1], -to[2], -to[3]};
}

// The weights need not add up to 1, because the sum is normalised afterwards. Only their ratio
// decides the rotation.
FixedQuaternion Mix(const FourParts& a, std::int64_t ofA, const FourParts& b, std::int64_t ofB) noexcept {
    FourParts mixed;
    for (std::size_t index = 0; index < mixed.size(); ++index)
        mixed[index] = Multiply(a[index], ofA) + Multiply(b[index], ofB);
    return FromFour(Precise::Normalise(mixed));
}

}  // namespace

FixedQuaternion FixedQuaternion::AngleAxis(Fixed angle, const FixedVector3& axis) noexcept {
    if (angle == 0) return Identity;
    // The parts of the quaternion are the axis times the sine, which gives length 1 only if the
    // axis has length 1 too.
    const Precise::Vector unit = Precise::Normalise(ToParts(axis));
    if (unit == Precise::Vector{}) return Identity;
    const std::int64_t half = Precise::FromDegrees(angle) / 2;
    const std::int64_t sine = Precise::Sine(half);
    return FromFour(
        {Multiply(unit[0], sine), Multiply(unit[1], sine), Multiply(unit[2], sine), Precise::Cosine(half)});
}

FixedQuaternion FixedQuaternion::Euler(const FixedVector3& angles) noexcept {
    return FromHalves(Precise::FromDegrees(angles.Y) / 2, Precise::FromDegrees(angles.X) / 2,
                      Precise::FromDegrees(angles.Z) / 2);
}

FixedQuaternion FixedQuaternion::YawPitchRoll(Fixed yaw, Fixed pitch, Fixed roll) noexcept {
    // Half of two full turns, 823549 / 65536, is a full turn, which changes nothing.
    const auto half = [](Fixed angle) { return (angle.Raw % 823549) << 13; };
    return FromHalves(half(yaw), half(pitch), half(roll));
}

FixedQuaternion FixedQuaternion::LookRotation(const FixedVector3& forward, const FixedVector3& up) noexcept {
    using Precise::Vector;
    const Vector f = Precise::Normalise(ToParts(forward));
    if (f == Vector{}) return Identity;
    const Vector head = Precise::Normalise(ToParts(up));
    // Perpendicular to both directions, and zero when they are parallel or `up` is zero. It needs
    // normalising, since its length is the sine of the angle between them.
    Vector r = Precise::Normalise(Precise::Cross(head, f));
    // `forward` lies along `up`, which then tells nothing. Up points back when looking up, ahead when looking
    // down, and otherwise straight up.
    if (r == Vector{}) {
        const bool steep = std::abs(f[1]) > Precise::One / 2;
        r = Precise::Normalise(Precise::Cross(steep ? Vector{0, 0, -f[1]} : Vector{0, Precise::One, 0}, f));
    }
    const Vector u = Precise::Cross(f, r);

    // Each sum belongs to one way to compute the same rotation. The way with the largest sum loses the fewest
    // digits.
    const std::int64_t one = Precise::One;
    // For perpendicular unit axes these are four times the squares of X, Y, Z and W. Together they
    // make 4 * One, so the largest is at least about One and the result is well away from zero.
    const std::int64_t sumX = one + r[0] - u[1] - f[2], sumY = one - r[0] + u[1] - f[2];
    const std::int64_t sumZ = one - r[0] - u[1] + f[2], sumW = one + r[0] + u[1] + f[2];
    FourParts rotation;
    if (sumW >= sumX && sumW >= sumY && sumW >= sumZ) {
        // Every part here is the true one times 4 * W, a common factor that normalising removes.
        // Without any turn, r[0], u[1] and f[2] are One, which gives {0, 0, 0, 4 * One} and then
        // Identity. The other branches do the same with X, Y or Z as the factor.
        rotation = {u[2] - f[1], f[0] - r[2], r[1] - u[0], sumW};
    } else if (sumX >= sumY && sumX >= sumZ) {
        rotation = {sumX, u[0] + r[1], f[0] + r[2], u[2] - f[1]};
    } else if (sumY >= sumZ) {
        rotation = {u[0] + r[1], sumY, f[1] + u[2], f[0] - r[2]};
    } else {
        rotation = {f[0] + r[2], f[1] + u[2], sumZ, r[1] - u[0]};
    }
    return FromFour(Precise::Normalise(rotation));
}

FixedQuaternion FixedQuaternion::LerpUnclamped(const FixedQuaternion& from, const FixedQuaternion& to,
                                               Fixed t) noexcept {
    const FourParts a = Precise::Normalise(ToFour(from));
    const FourParts b = Nearer(a, Precise::Normalise(ToFour(to)));
    // Shifting by 14 gives the weights 30 fraction bits, like the parts. Outside [0, 1] one weight
    // is negative, which carries the result beyond that end.
    return Mix(a, (Fixed::One - t).Raw << 14, b, t.Raw << 14);
}

FixedQuaternion FixedQuaternion::SlerpUnclamped(const FixedQuaternion& from, const FixedQuaternion& to,
                                                Fixed t) noexcept {
    const FourParts a = Precise::Normalise(ToFour(from));
    const FourParts b = Nearer(a, Precise::Normalise(ToFour(to)));
    // For unit quaternions the difference is twice the sine of half the angle between them, and
    // the sum twice the cosine. Their ratio gives that half angle precisely even when it is small.
    // Rotations 90 degrees apart have quaternions 45 degrees apart, so `half` is 22.5 degrees.
    const FourParts apart{b[0] - a[0], b[1] - a[1], b[2] - a[2], b[3] - a[3]};
    const FourParts together{b[0] + a[0], b[1] + a[1], b[2] + a[2], b[3] + a[3]};
    const auto length = [](const FourParts& parts) {
        // A part can be twice as large as in a rotation. Halved, its square fits.
        std::uint64_t squares = 0;
        for (const std::int64_t part : parts) squares += static_cast<std::uint64_t>((part / 2) * (part / 2));
        return static_cast<std::int64_t>(Precise::Root(squares));
    };
    const std::int64_t half = Precise::Angle(length(apart), length(together));
    // For nearly equal rotations both ways give the same, and the sines would be too small to compute with.
    if (half < Precise::One / 4096) return Mix(a, (Fixed::One - t).Raw << 14, b, t.Raw << 14);
    // The usual division by the sine of the whole angle is left out, because it scales both
    // weights alike and Mix normalises.
    const auto share = [half](Fixed part) { return Precise::Sine((2 * half * part.Raw) >> 16); };
    return Mix(a, share(Fixed::One - t), b, share(t));
}

Fixed FixedQuaternion::Angle(const FixedQuaternion& from, const FixedQuaternion& to) noexcept {
    // The turn that leads from one to the other. Its first three parts have the sine of half the
    // angle as their length, and W is the cosine.
    const FourParts turn = Precise::Normalise(ToFour(from.Inverse() * to));
    const std::uint64_t sine =
        Precise::Root(static_cast<std::uint64_t>(turn[0] * turn[0] + turn[1] * turn[1] + turn[2] * turn[2]));
    // Dropping the sign of W chooses the shorter way: half the angle lies between 0 and 90
    // degrees, and doubled it reaches 180 at most.
    return Precise::ToDegrees(2 * Precise::Angle(static_cast<std::int64_t>(sine), std::abs(turn[3])));
}

FixedVector3 FixedQuaternion::EulerAngles() const noexcept {
    const auto [x, y, z, w] = Precise::Normalise(ToFour(*this));
    // The direction to which the rotation turns Forward. Yaw and pitch can be read from it; roll
    // does not change it.
    const std::int64_t forwardX = 2 * (Multiply(x, z) + Multiply(w, y));
    const std::int64_t forwardY = 2 * (Multiply(y, z) - Multiply(w, x));
    const std::int64_t forwardZ = Precise::One - 2 * (Multiply(x, x) + Multiply(y, y));
    // The length of that direction on the ground plane, which is the cosine of the pitch. Near 0
    // it leaves too few digits for the yaw.
    const std::int64_t flat = static_cast<std::int64_t>(
        Precise::Root(static_cast<std::uint64_t>(forwardX * forwardX + forwardZ * forwardZ)));
    std::int64_t yaw;
    std::int64_t roll;
    if (flat > Precise::One / 4096) {
        yaw = Precise::Angle(forwardX, forwardZ);
        // The heights of the turned X and Y axes. Both contain the cosine of the pitch, which
        // cancels out in the angle.
        roll = Precise::Angle(2 * (Multiply(x, y) + Multiply(w, z)),
                              Precise::One - 2 * (Multiply(x, x) + Multiply(z, z)));
    } else {
        // Straight up or down, yaw and roll turn about the same line. All of the turn counts as yaw.
        yaw = Precise::Angle(2 * (Multiply(w, y) - Multiply(x, z)),
                             Precise::One - 2 * (Multiply(y, y) + Multiply(z, z)));
        roll = 0;
    }
    // A positive pitch turns Forward down, hence the minus. `flat` is not negative, which keeps X
    // between -90 and 90.
    return {Precise::ToDegrees(Precise::Angle(-forwardY, flat)), Precise::ToDegrees(yaw),
            Precise::ToDegrees(roll)};
}

FixedQuaternion FixedQuaternion::Normalized() const noexcept {
    return FromFour(Precise::Normalise(ToFour(*this)));
}

}  // namespace Lockstep
