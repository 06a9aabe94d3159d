#pragma once

#include "platform/lockstep/numbers/Precise.h"

namespace Lockstep {

// X points right, Y up and Z forward.
struct FixedVector3 {
    Fixed X;
    Fixed Y;
    Fixed Z;

    static const FixedVector3 Zero;
    static const FixedVector3 One;
    static const FixedVector3 Right;
    static const FixedVector3 Up;
    static const FixedVector3 Forward;

    constexpr FixedVector3() noexcept = default;
    constexpr FixedVector3(Fixed x, Fixed y, Fixed z) noexcept : X(x), Y(y), Z(z) {}

    constexpr Fixed SqrLength() const noexcept { return Dot(*this, *this); }
    Fixed Length() const noexcept;
    // Takes a square root only when the length is close to `length`.
    bool IsLongerThan(Fixed length) const noexcept {
        const auto size = [](Fixed part) { return part < 0 ? -part : part; };
        if (size(X) > length || size(Y) > length || size(Z) > length) return true;
        return size(X) + size(Y) + size(Z) > length && Length() > length;
    }
    // With length 1; zero stays zero.
    FixedVector3 Normalized() const noexcept {
        const Precise::Vector unit = Precise::Normalise(Precise::Vector{X.Raw, Y.Raw, Z.Raw});
        return {Precise::Round(unit[0]), Precise::Round(unit[1]), Precise::Round(unit[2])};
    }
    // The vector without its height.
    constexpr FixedVector3 Horizontal() const noexcept { return {X, Fixed::Zero, Z}; }

    static constexpr Fixed Dot(const FixedVector3& a, const FixedVector3& b) noexcept {
        return Fixed::FromRaw((a.X.Raw * b.X.Raw + a.Y.Raw * b.Y.Raw + a.Z.Raw * b.Z.Raw) >> 16);
    }
    static constexpr FixedVector3 Cross(const FixedVector3& a, const FixedVector3& b) noexcept {
        return {Fixed::FromRaw((a.Y.Raw * b.Z.Raw - a.Z.Raw * b.Y.Raw) >> 16),
                Fixed::FromRaw((a.Z.Raw * b.X.Raw - a.X.Raw * b.Z.Raw) >> 16),
                Fixed::FromRaw((a.X.Raw * b.Y.Raw - a.Y.Raw * b.X.Raw) >> 16)};
    }
    static Fixed Distance(const FixedVector3& a, const FixedVector3& b) noexcept { return (a - b).Length(); }
    // Zero when `onto` is zero.
    static FixedVector3 Project(const FixedVector3& vector, const FixedVector3& onto) noexcept;
    // The part of `vector` that lies in the plane. The normal can have any length.
    static FixedVector3 ProjectOnPlane(const FixedVector3& vector, const FixedVector3& normal) noexcept {
        return vector - Project(vector, normal);
    }
    // In degrees, from 0 to 180; 0 when one of the vectors is zero.
    static Fixed Angle(const FixedVector3& from, const FixedVector3& to) noexcept;
    // The same angle, negative when the shorter turn from `from` to `to` is one against `axis`.
    static Fixed SignedAngle(const FixedVector3& from, const FixedVector3& to,
                             const FixedVector3& axis) noexcept;

    constexpr FixedVector3 operator-() const noexcept { return {-X, -Y, -Z}; }
    constexpr FixedVector3& operator+=(const FixedVector3& other) noexcept { return *this = *this + other; }
    constexpr FixedVector3& operator-=(const FixedVector3& other) noexcept { return *this = *this - other; }
    constexpr FixedVector3& operator*=(Fixed factor) noexcept { return *this = *this * factor; }
    friend constexpr FixedVector3 operator+(const FixedVector3& a, const FixedVector3& b) noexcept {
        return {a.X + b.X, a.Y + b.Y, a.Z + b.Z};
    }
    friend constexpr FixedVector3 operator-(const FixedVector3& a, const FixedVector3& b) noexcept {
        return {a.X - b.X, a.Y - b.Y, a.Z - b.Z};
    }
    friend constexpr FixedVector3 operator*(const FixedVector3& vector, Fixed factor) noexcept {
        return {vector.X * factor, vector.Y * factor, vector.Z * factor};
    }
    friend constexpr FixedVector3 operator*(Fixed factor, const FixedVector3& vector) noexcept {
        return vector * factor;
    }
    friend constexpr FixedVector3 operator/(const FixedVector3& vector, Fixed divisor) noexcept {
        return {vector.X / divisor, vector.Y / divisor, vector.Z / divisor};
    }
    friend constexpr bool operator==(const FixedVector3&, const FixedVector3&) noexcept = default;
};

inline constexpr FixedVector3 FixedVector3::Zero{};
inline constexpr FixedVector3 FixedVector3::One{1, 1, 1};
inline constexpr FixedVector3 FixedVector3::Right{1, 0, 0};
inline constexpr FixedVector3 FixedVector3::Up{0, 1, 0};
inline constexpr FixedVector3 FixedVector3::Forward{0, 0, 1};

// The bare numbers of X, Y and Z, in the unit of Fixed.
constexpr Precise::Vector ToParts(const FixedVector3& vector) noexcept {
    return {vector.X.Raw, vector.Y.Raw, vector.Z.Raw};
}

}  // namespace Lockstep
