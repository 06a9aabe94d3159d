#pragma once

#include "platform/lockstep/numbers/FixedVector3.h"

namespace Lockstep {

// A rotation. In a product the right factor turns first. Angles are in degrees; a positive one about Up turns
// forward to the right.
struct FixedQuaternion {
    Fixed X;
    Fixed Y;
    Fixed Z;
    Fixed W;

    static const FixedQuaternion Identity;

    // All parts are 0, as in memory that nobody has filled yet. That is no rotation.
    constexpr FixedQuaternion() noexcept = default;
    constexpr FixedQuaternion(Fixed x, Fixed y, Fixed z, Fixed w) noexcept : X(x), Y(y), Z(z), W(w) {}

    // The axis can have any length. A zero axis gives Identity.
    static FixedQuaternion AngleAxis(Fixed angle, const FixedVector3& axis) noexcept;
    // Turns about Z, then X, then Y.
    static FixedQuaternion Euler(const FixedVector3& angles) noexcept;
    // Turns in the same order, with angles in radians: yaw about Y, pitch about X, roll about Z.
    static FixedQuaternion YawPitchRoll(Fixed yaw, Fixed pitch, Fixed roll) noexcept;
    // Turns Forward to `forward`, and Up as near to `up` as that allows. Identity for a zero direction.
    static FixedQuaternion LookRotation(const FixedVector3& forward,
                                        const FixedVector3& up = FixedVector3::Up) noexcept;

    // The shorter way from one rotation to the other, and on beyond it when t leaves [0, 1]. Lerp is the
    // cheaper one; Slerp turns at an even speed.
    static FixedQuaternion LerpUnclamped(const FixedQuaternion& from, const FixedQuaternion& to,
                                         Fixed t) noexcept;
    static FixedQuaternion SlerpUnclamped(const FixedQuaternion& from, const FixedQuaternion& to,
                                          Fixed t) noexcept;
    // In degrees, from 0 to 180.
    static Fixed Angle(const FixedQuaternion& from, const FixedQuaternion& to) noexcept;

    // The angles for Euler, in degrees: X between -90 and 90, Y and Z between -180 and 180.
    FixedVector3 EulerAngles() const noexcept;
    // Only right for a rotation of length 1.
    constexpr FixedQuaternion Inverse() const noexcept { return {-X, -Y, -Z, W}; }
    // The same rotation with length 1, from which long chains of products drift away. Zero stays zero.
    FixedQuaternion Normalized() const noexcept;

    friend constexpr FixedQuaternion operator*(const FixedQuaternion& a, const FixedQuaternion& b) noexcept {
        const auto part = [](std::int64_t products) {
            return Fixed::FromRaw((products + Fixed::Half.Raw) >> 16);
        };
        return {part(a.W.Raw * b.X.Raw + a.X.Raw * b.W.Raw + a.Y.Raw * b.Z.Raw - a.Z.Raw * b.Y.Raw),
                part(a.W.Raw * b.Y.Raw + a.Y.Raw * b.W.Raw + a.Z.Raw * b.X.Raw - a.X.Raw * b.Z.Raw),
                part(a.W.Raw * b.Z.Raw + a.Z.Raw * b.W.Raw + a.X.Raw * b.Y.Raw - a.Y.Raw * b.X.Raw),
                part(a.W.Raw * b.W.Raw - a.X.Raw * b.X.Raw - a.Y.Raw * b.Y.Raw - a.Z.Raw * b.Z.Raw)};
    }
    friend constexpr FixedVector3 operator*(const FixedQuaternion& rotation,
                                            const FixedVector3& vector) noexcept {
        const FixedVector3 axis(rotation.X, rotation.Y, rotation.Z);
        const FixedVector3 turn = FixedVector3::Cross(axis, vector) * 2;
        return vector + turn * rotation.W + FixedVector3::Cross(axis, turn);
    }
    friend constexpr bool operator==(const FixedQuaternion&, const FixedQuaternion&) noexcept = default;
};

inline constexpr FixedQuaternion FixedQuaternion::Identity{0, 0, 0, 1};

}  // namespace Lockstep
