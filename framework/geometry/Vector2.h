/*
 * Defines a pair of floats with arithmetic by component, lengths and distances, mostly usable in
 * constant expressions. The measuring functions build on each other: Distance takes the Length of
 * a difference, Length is the root of LengthSquared, and that is the Dot of a vector with itself.
 * The functions that need a square root are not constexpr.
 */
#pragma once

#include <cmath>
#include <limits>

namespace Varnis::Geometry {

// Declarations are enough here, since the two constructors that take these types are only declared
// below.
struct Vector3;
struct Vector4;

// Two floats: a point, a direction or a size. Any float may stand in them.
struct Vector2 {
    float X = 0;
    float Y = 0;

    constexpr Vector2() = default;
    constexpr Vector2(float x, float y) : X(x), Y(y) {}
    explicit constexpr Vector2(float value) : X(value), Y(value) {}
    // The further components are dropped.
    constexpr Vector2(const Vector3& value);
    constexpr Vector2(const Vector4& value);

    // Callers use it to mean "no point".
    static const Vector2 NaN;
    static const Vector2 Zero;
    static const Vector2 One;
    static const Vector2 UnitX;
    static const Vector2 UnitY;

    // Compares as floats do: 0 equals -0, and NaN differs from itself. So v == Vector2::NaN is
    // false even for Vector2::NaN, and a test for "no point" has to look at the components with
    // std::isnan.
    friend constexpr bool operator==(const Vector2&, const Vector2&) = default;
    friend constexpr Vector2 operator+(const Vector2& a, const Vector2& b) { return {a.X + b.X, a.Y + b.Y}; }
    friend constexpr Vector2 operator-(const Vector2& a, const Vector2& b) { return {a.X - b.X, a.Y - b.Y}; }
    friend constexpr Vector2 operator*(const Vector2& a, const Vector2& b) { return {a.X * b.X, a.Y * b.Y}; }
    friend constexpr Vector2 operator/(const Vector2& a, const Vector2& b) { return {a.X / b.X, a.Y / b.Y}; }
    friend constexpr Vector2 operator*(const Vector2& v, float scale) { return {v.X * scale, v.Y * scale}; }
    friend constexpr Vector2 operator*(float scale, const Vector2& v) { return v * scale; }
    friend constexpr Vector2 operator/(const Vector2& v, float divider) {
        return {v.X / divider, v.Y / divider};
    }
    // Never gives a negative zero.
    friend constexpr Vector2 operator-(const Vector2& v) { return {0 - v.X, 0 - v.Y}; }

    static constexpr float Dot(const Vector2& a, const Vector2& b) { return a.X * b.X + a.Y * b.Y; }

    // Enough for comparing lengths, without the root: (3, 4) gives 25, where Length gives 5.
    constexpr float LengthSquared() const { return Dot(*this, *this); }
    float Length() const { return std::sqrt(LengthSquared()); }
    static constexpr float DistanceSquared(const Vector2& a, const Vector2& b) {
        return (a - b).LengthSquared();
    }
    static float Distance(const Vector2& a, const Vector2& b) { return (a - b).Length(); }

    // The same direction with length 1; NaN for a vector of length 0.
    static Vector2 Normalize(const Vector2& v) { return v * (1 / v.Length()); }
    // Changes this vector, while the static form returns a new one: (3, 4) becomes about (0.6,
    // 0.8).
    void Normalize() { *this = Normalize(*this); }

    template <class Archive>
    void io(Archive& archive) {
        // X goes before Y in the archive; stored data depends on this order.
        archive.F32(X);
        archive.F32(Y);
    }
};

// Defined outside the class, because a constexpr object needs the complete type. The constructor
// with one value puts NaN in both components.
inline constexpr Vector2 Vector2::NaN{std::numeric_limits<float>::quiet_NaN()};
inline constexpr Vector2 Vector2::Zero{0, 0};
inline constexpr Vector2 Vector2::One{1, 1};
inline constexpr Vector2 Vector2::UnitX{1, 0};
inline constexpr Vector2 Vector2::UnitY{0, 1};

}  // namespace Varnis::Geometry
