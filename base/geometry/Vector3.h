#pragma once

#include <cmath>
#include <limits>

#include "base/geometry/Vector2.h"

namespace Varnis::Geometry {

// Three floats: a point, a direction or a size. Any float may stand in them.
//
// The named directions are those of a right-handed frame with +Y up and -Z forward. Callers are free to take
// another component as the height; the voxel and zone code takes Z.
struct Vector3 : VectorFunctions<Vector3> {
    float X = 0;
    float Y = 0;
    float Z = 0;

    constexpr Vector3() = default;
    constexpr Vector3(float x, float y, float z) : X(x), Y(y), Z(z) {}
    explicit constexpr Vector3(float value) : X(value), Y(value), Z(value) {}
    constexpr Vector3(const Vector2& value, float z) : X(value.X), Y(value.Y), Z(z) {}
    // With Z = 0.
    constexpr Vector3(const Vector2& value) : Vector3(value, 0) {}
    // W is dropped.
    constexpr Vector3(const Vector4& value);

    static const Vector3 NaN;
    static const Vector3 Zero;
    static const Vector3 One;
    static const Vector3 UnitX;
    static const Vector3 UnitY;
    static const Vector3 UnitZ;
    static const Vector3 Up;
    static const Vector3 Down;
    static const Vector3 Right;
    static const Vector3 Left;
    static const Vector3 Forward;
    static const Vector3 Backward;

    friend constexpr bool operator==(const Vector3&, const Vector3&) = default;
    friend constexpr Vector3 operator+(const Vector3& a, const Vector3& b) {
        return {a.X + b.X, a.Y + b.Y, a.Z + b.Z};
    }
    friend constexpr Vector3 operator-(const Vector3& a, const Vector3& b) {
        return {a.X - b.X, a.Y - b.Y, a.Z - b.Z};
    }
    friend constexpr Vector3 operator*(const Vector3& a, const Vector3& b) {
        return {a.X * b.X, a.Y * b.Y, a.Z * b.Z};
    }
    friend constexpr Vector3 operator/(const Vector3& a, const Vector3& b) {
        return {a.X / b.X, a.Y / b.Y, a.Z / b.Z};
    }
    friend constexpr Vector3 operator*(const Vector3& v, float scale) {
        return {v.X * scale, v.Y * scale, v.Z * scale};
    }
    friend constexpr Vector3 operator*(float scale, const Vector3& v) { return v * scale; }
    friend constexpr Vector3 operator/(const Vector3& v, float divider) {
        return {v.X / divider, v.Y / divider, v.Z / divider};
    }
    // Never gives a negative zero.
    friend constexpr Vector3 operator-(const Vector3& v) { return {0 - v.X, 0 - v.Y, 0 - v.Z}; }

    using VectorFunctions::Distance;
    using VectorFunctions::DistanceSquared;
    using VectorFunctions::Dot;
    using VectorFunctions::Normalize;

    static constexpr float Dot(const Vector3& a, const Vector3& b) {
        return a.X * b.X + a.Y * b.Y + a.Z * b.Z;
    }
    static constexpr Vector3 Cross(const Vector3& a, const Vector3& b) {
        return {a.Y * b.Z - a.Z * b.Y, a.Z * b.X - a.X * b.Z, a.X * b.Y - a.Y * b.X};
    }
    static constexpr void Cross(const Vector3& a, const Vector3& b, Vector3& result) { result = Cross(a, b); }

    constexpr float LengthSquared() const { return Dot(*this, *this); }
    float Length() const { return std::sqrt(LengthSquared()); }
    static constexpr float DistanceSquared(const Vector3& a, const Vector3& b) {
        return (a - b).LengthSquared();
    }
    static float Distance(const Vector3& a, const Vector3& b) { return (a - b).Length(); }

    // The same direction with length 1; NaN for a vector of length 0.
    static Vector3 Normalize(const Vector3& v) { return v / v.Length(); }
    void Normalize() { *this = Normalize(*this); }

    // The vector after it has bounced off a wall. The wall's normal must have length 1.
    static constexpr Vector3 Reflect(const Vector3& vector, const Vector3& normal) {
        return vector - normal * (2 * Dot(vector, normal));
    }
    static constexpr void Reflect(const Vector3& vector, const Vector3& normal, Vector3& result) {
        result = Reflect(vector, normal);
    }

    // Transform moves and turns a point; the matrix's fourth column does not count. TransformNormal is for
    // directions: it leaves out the translation. See Matrix.h.
    static constexpr Vector3 Transform(const Vector3& position, const Matrix& matrix);
    static constexpr Vector3 TransformNormal(const Vector3& normal, const Matrix& matrix);
    static constexpr Vector3 Transform(const Vector3& value, const Quaternion& rotation);

    template <class By>
    static constexpr void Transform(const Vector3& value, const By& by, Vector3& result) {
        result = Transform(value, by);
    }
    template <class By>
    static constexpr void TransformNormal(const Vector3& normal, const By& by, Vector3& result) {
        result = TransformNormal(normal, by);
    }

    // Transform `length` elements of an array, or all. Raise std::invalid_argument when the elements do not
    // fit.
    static void Transform(std::span<const Vector3> sourceArray, std::int32_t sourceIndex,
                          const Matrix& matrix, std::span<Vector3> destinationArray,
                          std::int32_t destinationIndex, std::int32_t length);
    static void Transform(std::span<const Vector3> sourceArray, std::int32_t sourceIndex,
                          const Quaternion& rotation, std::span<Vector3> destinationArray,
                          std::int32_t destinationIndex, std::int32_t length);
    static void TransformNormal(std::span<const Vector3> sourceArray, std::int32_t sourceIndex,
                                const Matrix& matrix, std::span<Vector3> destinationArray,
                                std::int32_t destinationIndex, std::int32_t length);
    static void Transform(std::span<const Vector3> sourceArray, const Matrix& matrix,
                          std::span<Vector3> destinationArray);
    static void Transform(std::span<const Vector3> sourceArray, const Quaternion& rotation,
                          std::span<Vector3> destinationArray);
    static void TransformNormal(std::span<const Vector3> sourceArray, const Matrix& matrix,
                                std::span<Vector3> destinationArray);

    constexpr bool IsNaN() const { return X != X || Y != Y || Z != Z; }

    // "{X:1 Y:2.5 Z:-3}"
    std::string ToString() const;
    std::string DebugDisplayString() const;
    std::int32_t GetHashCode() const noexcept;

    template <class Archive>
    void io(Archive& archive) {
        archive.F32(X);
        archive.F32(Y);
        archive.F32(Z);
    }
};

inline constexpr Vector3 Vector3::NaN{std::numeric_limits<float>::quiet_NaN()};
inline constexpr Vector3 Vector3::Zero{0, 0, 0};
inline constexpr Vector3 Vector3::One{1, 1, 1};
inline constexpr Vector3 Vector3::UnitX{1, 0, 0};
inline constexpr Vector3 Vector3::UnitY{0, 1, 0};
inline constexpr Vector3 Vector3::UnitZ{0, 0, 1};
inline constexpr Vector3 Vector3::Up{0, 1, 0};
inline constexpr Vector3 Vector3::Down{0, -1, 0};
inline constexpr Vector3 Vector3::Right{1, 0, 0};
inline constexpr Vector3 Vector3::Left{-1, 0, 0};
inline constexpr Vector3 Vector3::Forward{0, 0, -1};
inline constexpr Vector3 Vector3::Backward{0, 0, 1};

constexpr Vector2::Vector2(const Vector3& value) : Vector2(value.X, value.Y) {}

}  // namespace Varnis::Geometry
