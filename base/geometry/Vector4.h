/*
 * Supplies component arithmetic, lengths and matrix transforms for four floats held by value. The
 * operators and the two-argument Dot are what VectorFunctions builds its named functions on,
 * calling back into this type through its template parameter. The smaller vectors convert both
 * ways, but their constructors from a Vector4 can only be defined once this type is complete.
 */
#pragma once

#include <cmath>

#include "base/geometry/Vector2.h"
#include "base/geometry/Vector3.h"

namespace Varnis::Geometry {

// Four floats: a point with its weight, or a colour (red, green, blue, alpha). Any float may stand in them.
struct Vector4 : VectorFunctions<Vector4> {
    float X = 0;
    float Y = 0;
    float Z = 0;
    float W = 0;

    constexpr Vector4() = default;
    constexpr Vector4(float x, float y, float z, float w) : X(x), Y(y), Z(z), W(w) {}
    // Explicit, so a lone float does not turn into a vector unasked; `v * 2.0f` goes to the
    // overload that scales.
    explicit constexpr Vector4(float value) : X(value), Y(value), Z(value), W(value) {}
    constexpr Vector4(const Vector2& value, float z, float w) : X(value.X), Y(value.Y), Z(z), W(w) {}
    constexpr Vector4(const Vector3& value, float w) : X(value.X), Y(value.Y), Z(value.Z), W(w) {}
    // The missing components are 0, also W.
    constexpr Vector4(const Vector2& value) : Vector4(value, 0, 0) {}
    // Implicit, so a Vector3 passed as a Vector4 gets W = 0, while Transform has its own overload
    // that counts it as a point with W = 1.
    constexpr Vector4(const Vector3& value) : Vector4(value, 0) {}

    static const Vector4 Zero;
    static const Vector4 One;
    static const Vector4 UnitX;
    static const Vector4 UnitY;
    static const Vector4 UnitZ;
    static const Vector4 UnitW;

    // Compares the empty base first and then the floats, so it needs the base's own operator==. A
    // NaN component makes a vector unequal to itself; 0 and -0 are equal.
    friend constexpr bool operator==(const Vector4&, const Vector4&) = default;
    friend constexpr Vector4 operator+(const Vector4& a, const Vector4& b) {
        return {a.X + b.X, a.Y + b.Y, a.Z + b.Z, a.W + b.W};
    }
    friend constexpr Vector4 operator-(const Vector4& a, const Vector4& b) {
        return {a.X - b.X, a.Y - b.Y, a.Z - b.Z, a.W - b.W};
    }
    friend constexpr Vector4 operator*(const Vector4& a, const Vector4& b) {
        return {a.X * b.X, a.Y * b.Y, a.Z * b.Z, a.W * b.W};
    }
    friend constexpr Vector4 operator/(const Vector4& a, const Vector4& b) {
        return {a.X / b.X, a.Y / b.Y, a.Z / b.Z, a.W / b.W};
    }
    friend constexpr Vector4 operator*(const Vector4& v, float scale) {
        return {v.X * scale, v.Y * scale, v.Z * scale, v.W * scale};
    }
    friend constexpr Vector4 operator*(float scale, const Vector4& v) { return v * scale; }
    friend constexpr Vector4 operator/(const Vector4& v, float divider) {
        return {v.X / divider, v.Y / divider, v.Z / divider, v.W / divider};
    }
    // Never gives a negative zero.
    friend constexpr Vector4 operator-(const Vector4& v) { return {0 - v.X, 0 - v.Y, 0 - v.Z, 0 - v.W}; }

    using VectorFunctions::Distance;
    using VectorFunctions::DistanceSquared;
    using VectorFunctions::Dot;
    using VectorFunctions::Normalize;

    // Hides the base functions of the same name, which is why the using lines above bring back the
    // forms with `result`.
    static constexpr float Dot(const Vector4& a, const Vector4& b) {
        return a.X * b.X + a.Y * b.Y + a.Z * b.Z + a.W * b.W;
    }

    constexpr float LengthSquared() const { return Dot(*this, *this); }
    float Length() const { return std::sqrt(LengthSquared()); }
    static constexpr float DistanceSquared(const Vector4& a, const Vector4& b) {
        return (a - b).LengthSquared();
    }
    static float Distance(const Vector4& a, const Vector4& b) { return (a - b).Length(); }

    // The same direction with length 1; NaN for a vector of length 0.
    static Vector4 Normalize(const Vector4& v) { return v * (1 / v.Length()); }
    void Normalize() { *this = Normalize(*this); }

    // Uses all four columns of the matrix. A Vector2 or Vector3 counts as a point, with W = 1. See Matrix.h.
    static constexpr Vector4 Transform(const Vector2& position, const Matrix& matrix);
    static constexpr Vector4 Transform(const Vector3& position, const Matrix& matrix);
    static constexpr Vector4 Transform(const Vector4& value, const Matrix& matrix);
    template <class V>
    static constexpr void Transform(const V& value, const Matrix& matrix, Vector4& result) {
        // The transformed vector is complete before the assignment, so `result` may be `value`
        // itself.
        result = Transform(value, matrix);
    }

    // "{X:1 Y:2.5 Z:-3 W:0}"
    std::string ToString() const;
    std::string DebugDisplayString() const;
    std::int32_t GetHashCode() const noexcept;

    template <class Archive>
    void io(Archive& archive) {
        // The archive meets the floats in this order, so swapping lines changes the layout it
        // handles.
        archive.F32(X);
        archive.F32(Y);
        archive.F32(Z);
        archive.F32(W);
    }
};

// Defined after the struct because a constant of its own type needs the complete type; inline lets
// several sources include the header and share one object.
inline constexpr Vector4 Vector4::Zero{0, 0, 0, 0};
inline constexpr Vector4 Vector4::One{1, 1, 1, 1};
inline constexpr Vector4 Vector4::UnitX{1, 0, 0, 0};
inline constexpr Vector4 Vector4::UnitY{0, 1, 0, 0};
inline constexpr Vector4 Vector4::UnitZ{0, 0, 1, 0};
inline constexpr Vector4 Vector4::UnitW{0, 0, 0, 1};

// Drops Z and W without dividing by W, so a weighted point keeps its weight in X and Y.
constexpr Vector2::Vector2(const Vector4& value) : Vector2(value.X, value.Y) {}
constexpr Vector3::Vector3(const Vector4& value) : Vector3(value.X, value.Y, value.Z) {}

}  // namespace Varnis::Geometry
